import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../core/call.ts'
import { type Approvals, openApprovals } from '../testing/openApprovals.ts'
import { openTestService, type TestService } from '../testing/openTestService.ts'

let tested: TestService
let a: Approvals
beforeAll(async () => {
  tested = await openTestService()
  a = await openApprovals(tested)
})
afterAll(() => tested.close())

/** How the cashier is called in lists, in a spreadsheet and by his approver's bell. */
async function readNames(aprq_no: number, aprq_docno: string) {
  const { as, id } = a
  const search = { aprq_docno, attributes: 'aprq_emp_request' }
  const [listed] = (await as.accounts.post('/api/ApprovalRequest/Approver/Leave', { aprq_docno })).body.data.rows
  const [exported] = (await as.hr.post('/api/ApprovalRequest/Report/Leave/Export', search)).body.data
  const [budget] = (await as.hr.post('/api/ApprovalBudget', { budget_emp_no: id.cashier })).body.data.rows
  const [{ noti_desc }] = (await as.accounts.get('/api/NotificationEvent/')).body.data.filter((row: Row) =>
    String(row.noti_goto).endsWith(`/Leave/${aprq_no}`),
  )
  return [listed.aprq_emp_request, exported.aprq_emp_request, budget._display_budget_emp_no, noti_desc.split(' · ')[1]]
}

test('Two employees of one name are told apart by their codes, wherever else the name is enough', async () => {
  const { as, id } = a
  const budget = await a.addBudget(5)
  const ask = async (day: string) => {
    const { aprq_no, aprq_docno } = (await as.cashier.put('/api/ApprovalRequest/', a.leave(budget, day))).body
    return readNames(aprq_no, aprq_docno)
  }
  const { emp_code, emp_firstname, emp_lastname } = (await as.hr.get(`/api/Employee/${id.cashier}`)).body
  const name = `${emp_firstname} ${emp_lastname}`
  expect(await ask('2041-03-04')).toEqual([name, name, name, name])
  await as.hr.put(`/api/Employee/${id.staff}`, { emp_firstname, emp_lastname: emp_lastname.toUpperCase() })
  const coded = `${emp_code} : ${name}`
  expect(await ask('2041-03-05')).toEqual([coded, coded, coded, coded])
})
