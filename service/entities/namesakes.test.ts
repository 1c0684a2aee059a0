/*
 * Checks that a name gets its code in front once another record is called the same, and stays
 * plain until then. The first test asks for leave before and after a colleague takes the cashier's
 * name, and reads the name in four places each time. The second creates namesakes among products,
 * customers and document types, sells to one of the customers, and reads the reports that show
 * names alone. Both work on one service, opened once for the file.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { todayIn } from '../../common/rules/businessDays.ts'
import type { Row } from '../core/call.ts'
import { type Approvals, openApprovals } from '../testing/openApprovals.ts'
import { lineOf, openShop } from '../testing/openShop.ts'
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
  // The slash before the number matters: a request 12 must not pick up the notice of request 112.
  const [{ noti_desc }] = (await as.accounts.get('/api/NotificationEvent/')).body.data.filter((row: Row) =>
    String(row.noti_goto).endsWith(`/Leave/${aprq_no}`),
  )
  // The notice is a text of parts separated by ` · `, of which the second is the name.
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
  // Capitals in the last name show that a namesake is recognised whatever the case.
  await as.hr.put(`/api/Employee/${id.staff}`, { emp_firstname, emp_lastname: emp_lastname.toUpperCase() })
  // This is the form that `employeeName` builds: code `E7` with the names `Mei` and `Tan` reads
  // `E7 : Mei Tan`. Without a namesake `concat_ws` skips the null in front.
  const coded = `${emp_code} : ${name}`
  expect(await ask('2041-03-05')).toEqual([coded, coded, coded, coded])
})

test('So are customers, products and types of documents where a list shows their names alone', async () => {
  const shop = openShop(tested)
  const admin = await tested.signIn('admin')
  const prdt_name1 = 'Cable 2 m'
  const [red, drill] = [
    await shop.addProduct({ prdt_code: 'CAB-R', prdt_name1 }),
    await shop.addProduct({ prdt_name1: 'Drill' }),
  ]
  // Only now does the first cable have a namesake; the drill never gets one and serves as the
  // counterexample.
  await shop.addProduct({ prdt_code: 'CAB-B', prdt_name1 })
  const sunrise = { dbtr_name1: 'Sunrise Trading', dbtr_limit: 1000 }
  const head = await shop.addDebtor({ ...sunrise, dbtr_code: 'SUN-1' })
  // A spreadsheet's blanks can't be seen.
  await shop.addDebtor({ ...sunrise, dbtr_name1: 'Sunrise  trading ', dbtr_code: 'SUN-2' })
  // Kuala Lumpur is eight hours ahead of UTC, so a UTC date could be yesterday's and miss the
  // report on `Today`.
  const hd_trandate = todayIn('Asia/Kuala_Lumpur')
  const sell = async (product: number, quantity: number) =>
    (
      await admin.put('/api/BillHeader/TaxInvoice/Create', {
        billHeader: { hd_type2: 'INV', hd_customer: head, hd_trandate },
        billDetail: [lineOf(product, quantity, 10)],
      })
    ).body[0]
  // At 10 apiece these two bills come to 450 and 460, within the customer's `dbtr_limit` of 1000.
  // The next one adds 400 and makes 1310; its number is kept because the approval request expected
  // below is about that bill.
  await sell(red, 45)
  await sell(drill, 46)
  const { hd_refno } = await sell(drill, 40)
  const read = async (path: string) => (await admin.get(`/api/${path}`)).body.data as Row[]

  const names = (await read('BillHeader/TopSelling/Today/ByStore/ViewBy/9999/0')).map(({ dt_desc }) => dt_desc)
  expect(names).toEqual(expect.arrayContaining(['CAB-R : Cable 2 m', 'Drill']))
  const days = { date_from: hd_trandate, date_to: hd_trandate, dbtr_no: head }
  const { rows } = (await admin.post('/api/Debtor/Search/DebtorTransactionListing', days)).body.data
  expect(rows[0]._display_dbtr_name1).toBe('SUN-1 : Sunrise Trading')
  const asked = (await read('BillRequestApproval/GetListing')).map(({ req_desc }) => req_desc)
  expect(asked).toContain(`${hd_refno} : SUN-1 : Sunrise Trading : 400.00`)

  // The new type shares its description with `INV`, and its `bilctrl_doc` and
  // `bilctrl_userdefine1` fit the condition below, so both come back in one list.
  const type = { bilctrl_doc: 'AR-BIL', bilctrl_type: 'I', bilctrl_userdefine1: 'I', bilctrl_prefix: 'TW' }
  await admin.put('/api/BillControl/', { ...type, bilctrl_name: 'TWIN', bilctrl_desc: 'Tax Invoice' })
  const where = encodeURIComponent(JSON.stringify({ bilctrl_doc: 'AR-BIL', bilctrl_userdefine1: 'I' }))
  const types = await read(`BillControl/getBillCtrlDocumentList?where=${where}`)
  expect(types.map(({ bilctrl_desc }) => bilctrl_desc)).toEqual(
    expect.arrayContaining(['INV : Tax Invoice', 'TWIN : Tax Invoice']),
  )
})
