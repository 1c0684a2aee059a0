import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { ownPeopleScreens } from '../../../common/dictionary/people/screens.ts'
import { badRequest, forbidden, notFound } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { join, name, type Sql, sql } from '../../database/sql.ts'
import { today } from '../../database/today.ts'
import { demandUnused } from '../../entities/demandUnused.ts'
import { hasLeft } from '../../entities/hasLeft.ts'
import { ownBranches, ownDepartments } from '../../entities/ownPeople.ts'
import { isConfined, isPartEditor } from '../../entities/rights.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { demandSamePerson } from './demandSamePerson.ts'

const employees = tableOf('Employee')!
const { departmentEntry, departmentListing, branchListing } = ownPeopleScreens

const units = [
  { field: 'emp_deptid', routes: [departmentEntry, departmentListing], own: ownDepartments },
  { field: 'emp_branchid', routes: [branchListing], own: ownBranches },
]

/** What makes an employee one of the user's own people: his department, his branch, or either. */
const unitsOf = ({ session }: Call) => units.filter(({ routes }) => routes.some((route) => session.rights.has(route)))

const within = (call: Call): Sql | undefined => (isConfined(call.session, employees) ? isOneOfHisOwn(call) : undefined)

/** Whether he writes of his own people alone. One who may read everybody can be the head of a department, too. */
const keepsOwn = (call: Call): boolean =>
  isConfined(call.session, employees) ||
  (unitsOf(call).length > 0 && call.session.rights.get('/HumanResource/Master/Employee') !== 'full')

function isOneOfHisOwn(call: Call): Sql {
  const own = unitsOf(call).map(({ field, own }) => sql`${name(field)} in ${own(call)}`)
  return sql`(emp_id = ${call.session.employeeId} or ${join(own, ' or ')})`
}

/** Whoever keeps the employees of his departments or branches opens, adds, changes and deletes no others. */
export const employeeRule: SavingRule = {
  partRights: {
    [departmentEntry]: { confines: true },
    [departmentListing]: { confines: true, lists: true },
    [branchListing]: { confines: true, lists: true },
    '/HumanResource/Transaction/WorkScheduleGenerate': { lists: true, changes: ['emp_workpattern_day'] },
    '/HumanResource/Transaction/FaceRegistration': { changes: ['emp_picture1'] },
  },
  picked: ['emp_nicname'],
  within,
  workedOut: { emp_employed_flag: sql`(not ${hasLeft(today)})::integer` },
  async prepare(call, values, before) {
    const { session } = call
    await demandSupervisor(call, values, before)
    if (before) keepFormerReturn(values, before)
    if (!keepsOwn(call)) return
    // Faces, week patterns and the import have screens of their own, which reach everyone.
    if (before && isPartEditor(session, employees, Object.keys(values))) return
    if (!before && session.rights.get('/SetupUtilities/UserSetup/ImportEmployee') === 'full') return
    if (before) await demandOwn(call, before)
    await demandOwnUnits(call, values, before)
  },
  async follow(call, after, before) {
    if (after) return before && demandSamePerson(call, after, before)
    await demandOwn(call, before!)
    // Whoever has worked here is set inactive, or his hours and leave would go from every report.
    await demandUnused(call, employees, before!)
  },
}

/** Nobody gets a supervisor who has left. Whoever has one already keeps him until another is chosen. */
async function demandSupervisor({ db }: Call, { emp_parentid: no }: Row, before?: Row) {
  if (!no || no === before?.emp_parentid) return
  if (await db.row(sql`select from thp_employee where emp_id = ${no} and (emp_active = 0 or ${hasLeft(today)})`))
    throw badRequest('This supervisor no longer works here.', ['emp_parentid'])
}

/**
 * Whoever comes each summer has one pair of dates: his next return takes the place of the last one, and the winter before
 * that would be none any more.
 */
function keepFormerReturn(values: Row, before: Row) {
  const records = [before, { ...before, ...values }] as Record<string, string | null>[]
  const [former, next] = records.map((record) => record.emp_daterejoined)
  const left = records.flatMap((record) => [record.emp_dateresigned, record.emp_dateretired])
  if (former && next && left.some((date) => date && former < date && date <= next)) values.emp_former_return = former
}

async function demandOwn(call: Call, { emp_id }: Row) {
  if (!keepsOwn(call)) return
  if (!(await call.db.row(sql`select from thp_employee where emp_id = ${emp_id} and ${isOneOfHisOwn(call)}`)))
    throw notFound()
}

/** A new employee comes into one of the user's units. Nobody is moved to another's, least of all the user himself. */
async function demandOwnUnits(call: Call, values: Row, before?: Row) {
  const chosen = unitsOf(call).filter(({ field }) => !before || (field in values && values[field] !== before[field]))
  if (!chosen.length) return
  const areOwn = chosen.map(({ field, own }) => sql`${values[field] ?? null}::integer in ${own(call)}`)
  if (!(await call.db.row(sql`select where ${join(areOwn, before ? ' and ' : ' or ')}`)))
    throw forbidden('Please choose a department or branch of your own.')
}
