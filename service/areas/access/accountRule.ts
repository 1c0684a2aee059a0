import type { Told } from '../../../common/actions/replies.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { type Employment, hasLeft } from '../../../common/rules/isEmployed.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { keptLogins, unnamedLogins } from './mayEnter.ts'
import { forgetSessions } from './sessions.ts'
import { tellStations } from './tellStations.ts'

/** What decides whether an employee's user may sign in. */
export const deciding = ['emp_active', 'emp_dateresigned', 'emp_dateretired', 'emp_daterejoined']

/** Whoever leaves loses his account, and has it again when he comes back. */
export const accountRule: SavingRule = {
  async follow(call, after, before) {
    const { db, session } = call
    if (!before || deciding.every((field) => after?.[field] === before[field])) return
    // Where an administrator comes back, the one who had stayed on in his place is out.
    if (await db.row(sql`select from usermst where user_emp_id = ${before.emp_id}`)) forgetSessions(db, session.company)
    const today = todayIn(session.company.timeZone)
    if (!after) return
    // His next end may be known by then, as that of a season.
    const [, back] = [today, (after.emp_daterejoined as string | null) ?? today].sort()
    if (isAway(before, today) && !isAway(after, back!)) return tellAccounts(call, after)
    if (!isAway(after, lastDay)) return
    const kept = await db.rows<{ login: string }>(keptLogins(after.emp_id as number))
    const unnamed = await db.rows<{ login: string; email: string }>(unnamedLogins(after.emp_id as number))
    return [
      ...kept.map((values) => ({ text: staysOpen, values })),
      ...unnamed.map((values) => ({ text: isUnnamed, values: { ...values } })),
      ...(await tellStations(call, sql`user_emp_id = ${after.emp_id}`)),
    ]
  },
}

const lastDay = '9999-12-31'
const staysOpen =
  'The account "{{login}}" stays open until another administrator has chosen a password. At present there is none.'
const isUnnamed =
  'The account "{{login}}" ({{email}}) stays open, since it names no employee. Enter who uses it now, with his own address, or set it inactive.'

const isAway = (employee: Row, date: string) => !employee.emp_active || hasLeft(employee as unknown as Employment, date)

/** Whoever comes back to another post has the rights of the former one until somebody changes them. */
async function tellAccounts({ db }: Call, { emp_id }: Row): Promise<readonly Told[]> {
  const accounts = await db.rows<{ login: string; roles: string }>(sql`
    select user_login as login, string_agg(role_name1, ', ' order by role_name1) as roles
    from usermst join roleusermap using (user_no) join rolemst using (role_no)
    where user_emp_id = ${emp_id} and user_active = 1 and user_sys_delete_flag = 0 group by user_no order by user_no`)
  return accounts.map((values) => ({ text: hasAccount, values: { ...values } }))
}

const hasAccount = 'The account "{{login}}" opens again with its former roles: {{roles}}.'
