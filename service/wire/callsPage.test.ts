import { execFile } from 'node:child_process'
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { sql } from '../database/sql.ts'
import { numberOf, stored, today } from '../testing/bookkeeping.ts'
import { expectBooksInOrder } from '../testing/expectBooksInOrder.ts'
import { firstPassword, foundCompany } from '../testing/foundCompany.ts'
import { type Caller, openTestService, type TestService } from '../testing/openTestService.ts'

let tested: TestService
let owner: Caller
beforeAll(async () => {
  tested = await openTestService()
  owner = await foundCompany(tested, 'Fresh')
  await tested.server.listen({ port: 0, host: '127.0.0.1' })
})
afterAll(() => tested.close())

const readPage = (name: string) => readFile(join(import.meta.dirname, '../..', name), 'utf8')

/** The first of the month, so that none of the page's clocks lies ahead. */
const first = `${today().slice(0, 8)}01`
const last = new Date(Date.UTC(Number(first.slice(0, 4)), Number(first.slice(5, 7)), 0)).toJSON().slice(0, 10)

test('The commands of the page on calls run as they stand in a company that was only just registered', async () => {
  const page = (await readPage('docs/calls.md')).replaceAll('2026-12-31', last).replaceAll('2026-12-01', first)
  const [signIn, ...blocks] = [...page.matchAll(/^```sh\n(.*?)^```$/gms)].map(([, commands]) => commands!)
  const company = tested.service.companies.list('Fresh')[0]!
  const { port } = tested.server.server.address() as { port: number }
  const own = { ERP: `http://127.0.0.1:${port}`, COMPANY: company.id, SECRET: `admin:${firstPassword}` }
  const begin = Object.entries(own).reduce(
    (text, [name, value]) => text.replace(new RegExp(`^${name}=.*$`, 'm'), `${name}=${value}`),
    signIn!,
  )
  const answers: any[] = []
  const run = async (commands: string) => {
    const { stdout } = await promisify(execFile)('sh', ['-c', begin + commands])
    const lines = stdout.split('\n').filter(Boolean)
    expect(lines.length, stdout).toBe(commands.match(/^(call|ask) /gm)!.length)
    answers.push(...lines.map((line) => JSON.parse(line)))
  }

  // What planners, approvers and salesmen do on their screens before the month is read.
  const read = blocks.findIndex((commands) => commands.startsWith('ask'))
  for (const commands of blocks.slice(0, read)) await run(commands)
  const times = { ws_normal_start1: '08:00', ws_normal_end1: '17:00', ws_rest_start: '12:00', ws_rest_end: '13:00' }
  for (const ws_date of [first, last])
    await stored(owner.put('/api/WorkSchedule/', { ws_employee: 1, ws_date, ...times }))
  await tested.service.database.transaction(company.schema, (db) =>
    db.run(sql`update thp_timesheet set time_approval_status = 1`),
  )
  const budget = { budget_approval_no: 3, budget_number: 5, budget_start_date: first, budget_end_date: last }
  await stored(owner.put('/api/ApprovalBudget/', { budget_emp_no: 1, ...budget }))
  const leave = { aprdt_objective: 3, aprdt_start_date: last, aprdt_end_date: last, aprdt_description: 'Urgent' }
  const data = { aprq_emp_request: 1, ...leave }
  await stored(owner.put('/api/ApprovalRequest/Approver/Create', { data, weeks: [last, last] }))
  const prdt_vat_group = await numberOf(owner, 'TaxGroup', 'vat_no', { vat_code: 'ST10' })
  const taxed = { prdt_code: 'CUP', prdt_name1: 'Cup', prdt_unit: 'PCS', prdt_price: 5.05, prdt_vat_group }
  const { prdt_no } = await stored(owner.put('/api/Product/', taxed))
  const billHeader = { hd_type2: 'INV', hd_customer: 1, hd_trandate: first }
  const billDetail = [{ dt_prdcode: prdt_no, dt_qty: 3, dt_price: 5.05 }]
  await stored(owner.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail }))
  // The till sells too: whoever sums the year needs its bills.
  const till = '/api/PosCashRegister'
  await stored(owner.put(`${till}/storeMapDebtorCreate`, { store_no: 1, debtor_no: 1, account_no: 8 }))
  const counter = { store_no: 1, cr_no: 1, counter_name: 'Stall', device_id: 'stall' }
  const [{ cr_id: tcr_id }] = await stored(owner.put(`${till}/RegisterNew`, counter))
  const [{ tcr_no }] = await stored(owner.put(`${till}/OpenCounter`, { tcr_id, tcr_open_amt: '50' }))
  const bun = { prdt_code: 'BUN', prdt_name1: 'Bun', prdt_unit: 'PCS', prdt_price: 2 }
  const { prdt_no: sold } = await stored(owner.put('/api/Product/', bun))
  const sale = {
    billHeader: { hd_trandate: today() },
    billDetail: [{ dt_prdcode: sold, dt_qty: 2, dt_price: 2 }],
    pymtDetail: { pymt_cashreg_id: tcr_no, pymt_type: 1, pymt_bil_amount: 4, pymt_received_amt: 5 },
  }
  await stored(owner.put('/api/mobilePOS/Create', sale))
  const promotion = { pre_product_no: 1, pre_price: 11.95, pre_qty: 3, pre_start_date: first, pre_end_date: first }
  await stored(owner.put('/api/CustPreplanmst/', promotion))
  for (const commands of blocks.slice(read)) await run(commands)
  await run(/^```\n(call .*?)^```$/ms.exec(await readPage('README.md'))![1]!)

  expect(answers).toMatchObject([
    { st_no: 1 },
    { dbtr_no: 1 },
    { prdt_no: 1 },
    [{ hd_refno: 'SO000001', hd_amount: 34.85 }, [{ dt_amount: 34.83 }]],
    { emp_id: 1 },
    { clocktimes: [{ data: { empExist: 1 } }, { data: { empExist: 1 } }] },
    { data: [{ time_empid: 1, time_roundedtime: 8.5 }] },
    { data: [{ aprq_emp_request: 1, aprq_approval_no: 3, aprq_sum_date_nums: 1 }] },
    { data: [{ ws_employee: 1, ws_date: last }] },
    // Which days these are depends on the date of the page's export.
    { data: expect.any(Array) },
    { move_qty: 120 },
    { crdt_no: 1 },
    [{ hd_refno: 'PI000001', hd_amount: 352.8 }],
    { data: { rows: [{ st_code: 'MAIN', prdt_bal: 168, availability: 165 }] } },
    { prdt_price: 12.9, Repacks: [] },
    { body: { final_price: 11.95 } },
    { data: [{ action: 'After', dt_prdcode: 1, dt_qty: 3, dt_amount: 34.83 }] },
    { st_no: 2 },
    { bilctrl_store: 2 },
    [{ move_qty: -24 }, { move_qty: 24 }],
    [{ hd_type2: 'INV', hd_refno1: 'OLD-4711' }],
    { data: [{ lg_acno: 15, lg_credit: 1.52 }] },
    { data: expect.arrayContaining([expect.objectContaining({ lg_acno: 15, lg_credit: 1.52 })]) },
    { data: expect.arrayContaining([expect.objectContaining({ move_qty: 120 })]) },
    { data: [{ hd_refno: 'IV000001', hd_amount: 16.65 }] },
    { data: [{ hd_refno: 'PS000001', hd_amount: 4 }] },
    {
      data: [
        { action: 'After', dt_qty: 3, dt_amount: 15.15 },
        { action: 'After', dt_qty: 2, dt_amount: 4 },
      ],
    },
    { data: expect.arrayContaining([expect.objectContaining({ module: 'Product', id_no: '1', business: 'Insert' })]) },
    { data: [{ hd_refno: 'IV000001', hd_amount: 16.65 }] },
    { bilctrl_cur_no: 6210 },
    { sref_cur: 840 },
  ])
  await expectBooksInOrder(tested, 'Fresh')
})
