/*
 * Reads, saves and deletes the chain of levels that approves one group of requests. Create and
 * update share one path: the levels are checked, the header is inserted or changed, and then the
 * level rows are replaced as a whole. The rows that fall away are kept in memory, because they
 * tell which running requests must move with their level and whether the audit has a change of
 * approvers to show. A save also answers with the names on levels where nobody can decide.
 */
import type { InputOf } from '../../../common/actions/action.ts'
import type {
  ChainHeader,
  ChainLevel,
  ExtendedApprovalApproverControl,
  SavedChain,
  sentChain,
} from '../../../common/actions/approval/approverControl.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { statuses } from '../../../common/rules/approvalRequests.ts'
import { AppError, badRequest, notFound } from '../../core/appError.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { auditRecords, changedFields } from '../../entities/audit.ts'
import { demandUnchanged } from '../../entities/demandUnchanged.ts'
import { findRow } from '../../entities/read.ts'
import { change, insert, insertAll } from '../../entities/save.ts'
import { nameIdle } from './chains.ts'

type SentChain = InputOf<typeof sentChain>

const chains = tableOf('ApprovalApproverControl')!

export const chainHandlers: Handlers<typeof ExtendedApprovalApproverControl> = {
  async getApproverControl({ db }, { approval_grp_no }) {
    const header = await db.row<ChainHeader>(sql`select * from approval_approver_control
      where approval_grp_no = ${approval_grp_no} and apvctrl_sys_delete_flag = 0`)
    if (!header) throw notFound()
    // A level of the supervisor stores null, which coalesce and string_to_array turn into an empty
    // list, so the caller gets an array for either kind of level.
    const detail = await db.rows<ChainLevel>(sql`
      select apvctrl_no, apvctrlm_order, apvctrlm_by_parent = 1 as apvctrlm_by_parent,
        string_to_array(coalesce(apvctrlm_by_emp_defines, ''), ',')::integer[] as apvctrlm_by_emp_defines
      from approval_approver_control_map where apvctrl_no = ${header.apvctrl_no} order by apvctrlm_order`)
    return { header, detail }
  },

  create: (call, sent) => saveChain(call, sent),
  // The number is taken out of what was sent and passed on its own: its presence is what makes
  // saveChain change a chain instead of inserting one.
  update: (call, { apvctrl_no, ...sent }) => saveChain(call, sent, apvctrl_no),

  async delete(call, { apvctrl_no }) {
    // Only the header is flagged. Its level rows stay, and queries leave them out through the flag
    // of the header they join.
    const deleted = await change(call, chains, { apvctrl_no }, { apvctrl_sys_delete_flag: 1 })
    await auditRecords(call, chains, 'Delete', [deleted])
    return {}
  },
}

async function saveChain(call: Call, { header, detail }: SentChain, number?: number): Promise<SavedChain> {
  const levels = await checkLevels(call, detail)
  if (number !== undefined)
    await demandUnchanged(call, chains, { apvctrl_no: number }, header.apvctrl_sys_last_mod_date)
  // Has to be read before the change below, which overwrites the values that the audit compares
  // with. Further down, undefined means that the chain is new.
  const before = number === undefined ? undefined : await findRow(call.db, chains, { apvctrl_no: number })
  // A header sent without the flag is saved as active, on an update too.
  const values = { approval_grp_no: header.approval_grp_no, apvctrl_active: header.apvctrl_active ?? 1 }
  const saving =
    number === undefined ? insert(call, chains, values) : change(call, chains, { apvctrl_no: number }, values)
  const saved = (await saving.catch(refuseSecond)) as ChainHeader
  const { apvctrl_no } = saved
  // A new chain has no rows to delete, so former is empty and keepTurns has nothing to move.
  const former = await call.db.rows<StoredLevel>(sql`delete from approval_approver_control_map
    where apvctrl_no = ${apvctrl_no} returning apvctrlm_order, apvctrlm_by_emp_defines`)
  // Orders are numbered from 1 without gaps, whatever was sent. Levels [[], [7, 9]] become order 1
  // by parent with null, and order 2 with '7,9'. keepTurns relies on this, as it takes an index
  // for the order of the level before.
  const stored = levels.map((named, place) => ({
    apvctrl_no,
    apvctrlm_order: place + 1,
    apvctrlm_by_parent: named.length ? 0 : 1,
    apvctrlm_by_emp_defines: named.join(',') || null,
  }))
  await insertAll(call, tableOf('ApprovalApproverControlMap')!, stored)
  await keepTurns(call, saved.approval_grp_no, former, stored)
  const fields = before ? changedFields(chains, Object.keys(values), before, { ...saved }) : []
  // Compares the lists as text, so the same employees in another sequence count as a change.
  const isDecidedAlike = !before || approversOf(former).join('/') === approversOf(stored).join('/')
  const changed = isDecidedAlike ? fields : [...fields, 'apvctrlm_by_emp_defines']
  await auditRecords(call, chains, before ? 'Modify' : 'Insert', [{ ...saved }], changed)
  return { ...saved, powerless: await nameIdle(call.db, saved.approval_grp_no, levels) }
}

interface StoredLevel {
  apvctrlm_order: number
  /** Nobody where the supervisor decides. */
  apvctrlm_by_emp_defines: string | null
}

/**
 * Rows from "delete ... returning" come in no promised order, hence the sorting.
 */
const approversOf = (levels: readonly StoredLevel[]) =>
  levels
    .toSorted((one, other) => one.apvctrlm_order - other.apvctrlm_order)
    .map((level) => level.apvctrlm_by_emp_defines ?? '')

/**
 * A request knows by its place which level has approved it last. Where an earlier level falls away, the next one moves up
 * and would be passed over: so it keeps its turn.
 */
async function keepTurns({ db }: Call, group: number, former: readonly StoredLevel[], stored: readonly StoredLevel[]) {
  const levels = approversOf(stored)
  for (const [approved, next] of approversOf(former).entries()) {
    // With A, B, C cut down to B, C, a request approved at level 1 waits for B, now at index 0, so
    // its level becomes 0 and B is next again. The same employees may stand on two levels; the
    // later one is taken.
    const place = levels.lastIndexOf(next)
    if (place === -1 || place >= approved) continue
    // The loop climbs, and a request lands on a number already handled, so none is moved twice.
    await db.run(sql`update approval_request_header set aprq_approved_level = ${place}
      where approval_group = ${group} and aprq_approved_level = ${approved}
        and aprq_approval_status = ${statuses.inProgress} and aprq_sys_delete_flag = 0`)
  }
}

/** The employees that each level names; none for a level of the supervisor. */
async function checkLevels({ db }: Call, detail: SentChain['detail']): Promise<number[][]> {
  if (!detail.length) throw badRequest('You need to have at least 1 rows to proceed!')
  if (detail.some((level) => !level.apvctrlm_by_parent && !level.apvctrlm_by_emp_defines?.length))
    throw badRequest('You need to assign Parent or By Employees')
  // Names sent along with a supervisor level are dropped. After the check above, an empty list can
  // only mean the supervisor.
  const levels = detail.map((level) => (level.apvctrlm_by_parent ? [] : [...new Set(level.apvctrlm_by_emp_defines)]))
  const unknown = await db.row(sql`select unnest(${levels.flat()}::integer[]) except select emp_id from thp_employee`)
  if (unknown) throw badRequest('{{fields}} names a record that does not exist.', ['apvctrlm_by_emp_defines'])
  return levels
}

/**
 * Gives the duplicate failure of the save a message about the group; any other failure passes
 * through unchanged.
 */
function refuseSecond(failure: unknown): never {
  if (failure instanceof AppError && failure.code === 'duplicate')
    throw new AppError(409, 'duplicate', 'This module has its approvers already.', ['approval_grp_no'])
  throw failure
}
