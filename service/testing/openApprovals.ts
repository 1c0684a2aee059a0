import type { Row } from '../core/call.ts'
import { raw } from '../database/sql.ts'
import type { Caller, TestService } from './openTestService.ts'

const logins = ['admin', 'hr', 'staff', 'sales', 'accounts', 'cashier', 'reader'] as const
export type Login = (typeof logins)[number]

export type Approvals = Awaited<ReturnType<typeof openApprovals>>

/** The demo's users for tests of approvals: `cashier` reports to `accounts`, and `hr` is every chain's second level. */
export async function openApprovals(test: TestService) {
  const { schema } = test.service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!
  const query = (text: string) => test.service.database.transaction(schema, (db) => db.rows<any>(raw(text)))
  const signedIn = await Promise.all(logins.map(async (login) => [login, await test.signIn(login)]))
  const as = Object.fromEntries(signedIn) as Record<Login, Caller>
  const users = await query('select user_login, user_emp_id from usermst')
  const id = Object.fromEntries(users.map((user) => [user.user_login, user.user_emp_id])) as Record<Login, number>
  await as.admin.put(`/api/Employee/${id.cashier}`, { emp_parentid: id.accounts })
  return {
    as,
    /** Each user's employee. */
    id,
    query,
    /** A budget of emergency leave, which the demo doesn't have. */
    async addBudget(budget_number: number, more: Row = {}): Promise<number> {
      const budget = { budget_emp_no: id.cashier, budget_approval_no: 3, budget_number, ...more }
      return (await as.hr.put('/api/ApprovalBudget/', budget)).body.budget_no
    },
    /** Emergency leave as its entry sends it. */
    leave: (budget_no: number, start: string, end = start, more: Row = {}) => ({
      appRgHeader: { approval_group: 1, budget_no } as Row,
      appRqDetail: [
        { aprdt_objective: 3, aprdt_start_date: start, aprdt_end_date: end, aprdt_description: 'Urgent', ...more },
      ],
    }),
  }
}
