import { requestGroups } from '../../../common/rules/approvalRequests.ts'
import { addDays } from '../../../common/rules/businessDays.ts'
import { covers, readBudgets } from '../../areas/approval/budgets.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { type Outcome, playRequest } from './playRequest.ts'

/** `from` counts days from today; half a day is the afternoon. */
type Line = readonly [
  code: string,
  kind: 'AL' | 'ML' | 'CD',
  from: number,
  days: number,
  reason: string,
  outcome: Outcome,
]

const lines: readonly Line[] = [
  ['E006', 'AL', -86, 3, 'Family trip to Langkawi', 'approved'],
  ['E023', 'ML', -83, 2, 'Back pain', 'approved'],
  ['E014', 'AL', -78, 1, 'Passport renewal', 'approved'],
  ['E033', 'CD', -75, 1, 'Swapping my day off with Thivya', 'approved'],
  ['E003', 'AL', -72, 5, 'Holiday in Japan', 'approved'],
  ['E025', 'AL', -68, 2, 'Going home to Kelantan', 'Two drivers are away that week.'],
  ['E019', 'ML', -64, 1, 'Fever', 'approved'],
  ['E008', 'AL', -61, 0.5, 'Bank appointment', 'approved'],
  ['E026', 'CD', -58, 1, 'Delivering on Sunday instead', 'approved'],
  ['E022', 'AL', -54, 2, "My sister's wedding", 'approved'],
  ['E035', 'ML', -50, 3, 'Dengue, with a certificate', 'approved'],
  ['E016', 'AL', -47, 3, 'Moving house', 'approved'],
  ['E015', 'CD', -44, 1, 'Day off in place of the audit Saturday', 'Please take it after the month is closed.'],
  ['E010', 'AL', -41, 4, 'Visiting my parents in Chiang Mai', 'approved'],
  ['E032', 'ML', -37, 1, 'Dentist', 'approved'],
  ['E024', 'AL', -34, 1, "My son's school day", 'approved'],
  ['E012', 'AL', -31, 2, 'Short break', 'We need you for the trade fair.'],
  ['E037', 'CD', -29, 0.5, 'Working the morning of my day off', 'approved'],
  ['E005', 'AL', -26, 2, 'Family matters', 'approved'],
  ['E029', 'ML', -22, 2, 'Flu', 'approved'],
  ['E022', 'AL', -19, 3, 'Trip to Penang', 'The stock count falls on these days.'],
  ['E020', 'AL', -16, 1, 'Car inspection', 'approved'],
  ['E022', 'CD', -13, 1, 'Counted stock on Sunday', 'approved'],
  ['E034', 'AL', -11, 2, 'Temple festival', 'approved'],
  ['E007', 'ML', -8, 1, 'Migraine', 'approved'],
  ['E017', 'ML', -4, 1, 'Food poisoning', 'passed'],
  ['E011', 'ML', -3, 1, 'Fever', 'waiting'],
  ['E013', 'AL', 3, 2, "My daughter's graduation", 'approved'],
  ['E009', 'AL', 5, 3, 'Family trip to Ipoh', 'approved'],
  ['E032', 'CD', 6, 1, 'Swapping my day off with Azman', 'waiting'],
  ['E005', 'CD', 7, 1, 'Trade fair on Sunday', 'waiting'],
  ['E031', 'AL', 8, 2, 'Church retreat', 'waiting'],
  ['E014', 'CD', 9, 1, 'Closing the books on Saturday', 'passed'],
  ['E003', 'AL', 10, 0.5, 'Parent-teacher meeting', 'waiting'],
  ['E038', 'CD', 11, 2, 'Covering the weekend sale', 'waiting'],
  ['E006', 'AL', 12, 2, 'Wedding in Johor', 'passed'],
  ['E022', 'AL', 15, 2, 'Visiting my grandmother', 'waiting'],
  ['E021', 'AL', 16, 4, 'Umrah preparations', 'approved'],
  ['E015', 'AL', 18, 3, 'Examinations', 'waiting'],
  ['E008', 'CD', 19, 1, 'Customer visit on Saturday', 'waiting'],
  ['E019', 'AL', 21, 2, 'Short break', 'waiting'],
  ['E036', 'AL', 23, 5, 'Holiday in Taiwan', 'Please choose a week after the sale.'],
  ['E002', 'AL', 25, 3, 'Family holiday', 'passed'],
]

/** Leave and changes of date of the last three months and the next, in every state. */
export async function addRequests(call: Call, today: string): Promise<void> {
  for (const [code, kind, from, days, reason, outcome] of lines) {
    const found = await call.db.row<{ employee: number; type: number; start: string | null }>(sql`
      select emp_id as employee, approval_no as type, (select min(ws_date) from thp_workschedule
        where ws_employee = emp_id and ws_date >= ${addDays(today, from)} and ws_normal_start1 is not null) as start
      from thp_employee, approvalmst where emp_code = ${code} and approval_code = ${kind}`)
    const { employee, type } = found!
    const start = found!.start ?? addDays(today, from)
    // No budget reaches over the turn of the year.
    const [end] = [addDays(start, Math.ceil(days) - 1), `${start.slice(0, 4)}-12-31`].sort() as [string, string]
    const half = days < 1 ? 2 : null
    const asked = addDays(today, Math.min(kind === 'ML' ? from + 2 : from - 10, -(from % 4) * Math.sign(from)))
    const budgets = await readBudgets(call.db, employee, type)
    const change = { aprq_start_date: start, aprq_end_date: end, aprq_time_options: half, aprq_objective: reason }
    const row = { aprdt_start_date: start, aprdt_end_date: end, aprdt_time_options: half, aprdt_description: reason }
    const budget_no = budgets.find((budget) => covers(budget, start, end))?.budget_no
    const sent =
      kind === 'CD'
        ? { appRgHeader: { approval_group: requestGroups.changeDate, ...change }, appRqDetail: [] }
        : {
            appRgHeader: { approval_group: requestGroups.leave, budget_no },
            appRqDetail: [{ aprdt_objective: type, ...row }],
          }
    await playRequest(call, employee, asked, sent, outcome)
  }
}
