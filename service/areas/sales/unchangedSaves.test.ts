import { afterAll, beforeAll, expect, test } from 'vitest'
import { sentHeader } from '../../../common/actions/sales/inventSalesOrder.ts'
import { readDocumentSettings, type SettingRow } from '../../../common/rules/documentSettings.ts'
import { readLines, writeLines } from '../../../common/rules/storedLines.ts'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { stored } from '../../testing/bookkeeping.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { lineOf, openShop, type Shop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'
import { differencesOf, type Snapshot, snapshotOf } from '../../testing/snapshotOf.ts'

let tested: TestService
let shop: Shop
let sales: Caller
let accounts: Caller
beforeAll(async () => {
  tested = await openTestService()
  shop = openShop(tested)
  ;[sales, accounts] = await Promise.all([tested.signIn('sales'), tested.signIn('accounts')])
  await shop.set({ repacking: 1, allow_connect_kv_api: 1, INV_CUS_BIL_ORD_BILL_TAX: 0, product_minimum_price: 1 })
})
afterAll(() => tested.close())

const paths = {
  order: { path: 'OrderHeader/SalesOrder', key: 'ord', header: 'OrderHeader', lines: 'OrderDetailInfo' },
  invoice: { path: 'BillHeader/TaxInvoice', key: 'bill', header: 'BillHeader', lines: 'BillDetailInfo' },
} as const
type Kind = keyof typeof paths

const save = async (kind: Kind, call: 'Create' | 'Update', header: Row, lines: unknown[]): Promise<Row> => {
  const { path, key } = paths[kind]
  return (await stored(sales.put(`/api/${path}/${call}`, { [`${key}Header`]: header, [`${key}Detail`]: lines })))[0]
}

/** Opens a stored document as the screens do, and saves it with these fields changed. */
async function saveAgain(kind: Kind, { hd_transno, hd_type2, hd_customer }: Row, changed: Row = {}): Promise<Row> {
  const key = `${hd_transno as number}/AR/${hd_type2 as string}`
  const [header, { data, products }, settings] = await Promise.all([
    stored(sales.get(`/api/${paths[kind].header}/${key}/${hd_customer as number}`)),
    stored(sales.get(`/api/${paths[kind].lines}/${key}`)),
    shop.rows<SettingRow>(sql`select * from global_setting`).then(readDocumentSettings),
  ])
  const sent = Object.keys(sentHeader).map((field) => [field, header[field]])
  const { hd_type1, hd_match_id, hd_percent: bill_discount_by_percent } = header
  return save(
    kind,
    'Update',
    { ...Object.fromEntries(sent), hd_transno, hd_type1, hd_match_id, bill_discount_by_percent, ...changed },
    writeLines(readLines(data, products, { settings, dbtr_price_category: 1 }), settings),
  )
}

/** Besides times and log, a save may leave its cancelled former posting and give the new one another number. */
const isCancelled = ({ lg_active, apar_active, inv_link_transno, hd_active }: Row) =>
  lg_active === 9 || apar_active === 9 || (hd_active === 9 && inv_link_transno)
const changesBetween = (...snapshots: [Snapshot, Snapshot]) => {
  const [before, after] = snapshots.map(
    (snapshot) => new Map([...snapshot].map(([table, rows]) => [table, rows.filter((row) => !isCancelled(row))])),
  )
  const numbers = /^(hd_match_id|move_no|move_posting|lg_transno|APAR_TRANSNO)$/
  return differencesOf(before!, after!, {
    without: ['audit_header', 'audit_ord_header', 'audit_ord_detail', 'audit_bill_header', 'audit_bill_detail'],
    isLeftOut: (table, column) => numbers.test(column) || (table === 'ledger_header' && column === 'hd_transno'),
  })
}

async function decide(verdict: 'Approve' | 'Deny', { hd_refno }: Row) {
  const { data } = await stored(accounts.get('/api/BillRequestApproval/GetListing'))
  const request = data.find(({ req_desc }: Row) => String(req_desc).startsWith(`${hd_refno as string} `))
  await stored(accounts.put(`/api/BillRequestApproval/update${verdict}Status`, request))
}

test('A sale saved again keeps all, whatever its customer, products, taxes and accounts have become', async () => {
  const account = (acct_code: string) => sql`(select acct_no from accountmst where acct_code = ${acct_code})`
  const taxes = [await shop.addTax('Exclude', 6), await shop.addTax('Include', 8)]
  await shop.rows(sql`update vatmst set vat_acno = ${account('410-000')} where vat_no = ${taxes[0]!}`)
  const debtor = await shop.addDebtor({ dbtr_term: 3, dbtr_source: 1, dbtr_limit: 100_000 })
  const tea = await shop.addProduct({ prdt_vat_group: taxes[0], carton: 100 })
  const rice = await shop.addProduct({ prdt_vat_group: taxes[1] })
  const carton = { dt_unit: 'CTN', dt_repk_text: `|${tea}|CTN|12.000|1.000|99.99|99.99|~` }
  const lines = [
    lineOf(tea, 12, 99.99 / 12, { ...carton, dt_desc: 'Tea', dt_percent: 0 }),
    lineOf(rice, 3, 4.99, { dt_unit: 'PCS', dt_desc: 'Rice', dt_userdefine1: 'no bag' }),
    lineOf(rice, 1, 10, { dt_unit: 'PCS', dt_desc: 'Rice', foc: 1 }),
  ]
  const header = { hd_customer: debtor, hd_trandate: '2026-03-01', bill_discount_by_percent: 2.5, hd_yourno: 'PO 1' }
  const write = (kind: Kind, hd_type2: string, more: Row = {}, sold = lines) =>
    save(kind, 'Create', { ...header, hd_type2, ...more }, sold)

  const partly = await write('order', 'SO', {}, [...lines, lineOf(tea, 1, 9.95)])
  const approved = await write('order', 'VO', { hd_trandate: '2026-03-02' })
  await decide('Approve', approved)
  const [van] = await shop.rows(sql`select * from ord_header where hd_customer = ${debtor} and hd_type2 = 'VO'`)
  const waiting = await write('order', 'VO', { hd_trandate: '2026-03-03' })
  const invoice = await write('invoice', 'INV', { hd_trandate: '2026-03-01' })
  const next = await write('order', 'SO', { hd_trandate: '2026-03-01' })
  const documents: [Kind, Row][] = [
    ['order', partly],
    ['order', van!],
    ['order', waiting],
    ['order', next],
    ['invoice', invoice],
  ]

  await shop.rows(sql`update debtormst set dbtr_term = 1, dbtr_source = 2, dbtr_name1 = 'Gaharu Sdn Bhd', dbtr_currency = 2,
    dbtr_vat_group = 2, dbtr_limit = 1, dbtr_price_category = 2, dbtr_acc_active = 0 where dbtr_no = ${debtor}`)
  await shop.rows(sql`update productmst set prdt_name1 = 'New ' || prdt_name1, prdt_code = 'N' || prdt_code, prdt_unit = 'BAG',
    prdt_price = 77, prdt_min_price = 70, prdt_vat_group = null, prdt_discountable = 0, prdt_active = 0`)
  await shop.rows(sql`update repackmst set repk_qty = 10, repk_price = 1 where repk_unit = 'CTN'`)
  await shop.rows(sql`update vatmst set vat_rate = 9, vat_acno = ${account('330-000')}`)
  await shop.rows(sql`update termmst set term_days = term_days + 5`)
  await shop.rows(sql`update bill_control set bilctrl_gl_acc = ${account('330-000')}, bilctrl_source = 2,
    bilctrl_entry_sort_by_field = 'name', bilctrl_unique_your_refno = 1`)
  await shop.set({ INV_CUS_BIL_ORD_BILL_TAX: 1 })
  const settings: Record<string, number>[] = [{}, { repacking: 0, bill_discount: 0 }]
  for (const setting of settings) {
    await shop.set(setting)
    const before = await snapshotOf(tested)
    for (const [kind, document] of documents) await saveAgain(kind, document)
    expect(changesBetween(before, await snapshotOf(tested)), JSON.stringify(setting)).toEqual([])
  }
  await expectBooksInOrder(tested)
})
