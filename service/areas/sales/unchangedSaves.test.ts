/*
 * Checks against a running test service that saving a stored order or invoice again leaves its
 * amounts, accounts and due dates as they were, even after master data and settings have changed.
 * Documents are created through the API, tables are then altered by SQL, and the documents are
 * saved again as a client would send them. Snapshots of the database or single figures are
 * compared before and after. The tests share one service and mostly one shop, so settings and
 * table changes of one test reach the next, which sets again what it relies on.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { sentHeader } from '../../../common/actions/sales/inventSalesOrder.ts'
import { readDocumentSettings, type SettingRow } from '../../../common/rules/documentSettings.ts'
import { readLines, writeLines } from '../../../common/rules/storedLines.ts'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { stored } from '../../testing/bookkeeping.ts'
import { nameOlderTaxes } from '../ledger/nameOlderTaxes.ts'
import { changesBetween } from '../../testing/changesBetween.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { lineOf, openShop, type Shop } from '../../testing/openShop.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'
import { snapshotOf } from '../../testing/snapshotOf.ts'

/**
 * Filled in `beforeAll`. The helpers below name `shop` and `sales` only in default parameters and
 * bodies, which are evaluated at each call and so find them set.
 */
let tested: TestService
let shop: Shop
let sales: Caller
let accounts: Caller
beforeAll(async () => {
  tested = await openTestService()
  // The shop and both sign-ins need the opened service, so they come after it; the two sign-ins
  // don't depend on each other and run together.
  shop = openShop(tested)
  ;[sales, accounts] = await Promise.all([tested.signIn('sales'), tested.signIn('accounts')])
  await shop.set({ repacking: 1, allow_connect_kv_api: 1, INV_CUS_BIL_ORD_BILL_TAX: 0, product_minimum_price: 1 })
})
afterAll(() => tested.close())

/**
 * `path` is where a document is written, `header` and `lines` where it is read back. `key` begins
 * the names of the two body fields: `ord` gives `ordHeader` and `ordDetail`.
 */
const paths = {
  order: { path: 'OrderHeader/SalesOrder', key: 'ord', header: 'OrderHeader', lines: 'OrderDetailInfo' },
  invoice: { path: 'BillHeader/TaxInvoice', key: 'bill', header: 'BillHeader', lines: 'BillDetailInfo' },
} as const
type Kind = keyof typeof paths

/**
 * Returns the first row of the answer, the stored header, whose `hd_transno`, `hd_type2` and
 * `hd_customer` are what `saveAgain` needs to find the document again.
 */
const save = async (kind: Kind, call: 'Create' | 'Update', header: Row, lines: unknown[], by = sales): Promise<Row> => {
  const { path, key } = paths[kind]
  return (await stored(by.put(`/api/${path}/${call}`, { [`${key}Header`]: header, [`${key}Detail`]: lines })))[0]
}

/** Opens a stored document as the screens do, and saves it with these fields changed. */
async function saveAgain(
  kind: Kind,
  { hd_transno, hd_type2, hd_customer }: Row,
  changed: Row = {},
  by = sales,
  { rows }: Pick<Shop, 'rows'> = shop,
): Promise<Row> {
  const key = `${hd_transno as number}/AR/${hd_type2 as string}`
  // The settings are read anew at each call, because the tests switch some between two saves and
  // the lines are read and written by them. A document of another company needs that company's
  // `rows`, or its lines would follow the shop's settings.
  const [header, { data, products }, settings] = await Promise.all([
    stored(by.get(`/api/${paths[kind].header}/${key}/${hd_customer as number}`)),
    stored(by.get(`/api/${paths[kind].lines}/${key}`)),
    rows<SettingRow>(sql`select * from global_setting`).then(readDocumentSettings),
  ])
  // Only the fields that `sentHeader` names go back, with the values just read; whatever else the
  // header holds is left out, save the few added below.
  const sent = Object.keys(sentHeader).map((field) => [field, header[field]])
  // The discount is read as `hd_percent` but sent as `bill_discount_by_percent`, so it has to be
  // renamed or the save would go without the stored one.
  const { hd_type1, hd_match_id, hd_percent: bill_discount_by_percent } = header
  // `changed` is spread last and so wins over what was read: a discount of 50 given there replaces
  // the stored 2.5.
  return save(
    kind,
    'Update',
    { ...Object.fromEntries(sent), hd_transno, hd_type1, hd_match_id, bill_discount_by_percent, ...changed },
    writeLines(readLines(data, products, { settings, dbtr_price_category: 1 }), settings),
    by,
  )
}

/**
 * A subselect to be put into other statements, so that tests can name accounts by code while the
 * tables hold numbers. A code that doesn't exist gives null, not an error.
 */
const account = (acct_code: string) => sql`(select acct_no from accountmst where acct_code = ${acct_code})`

/**
 * Finds the request by the document's number at the start of its description and sends the whole
 * row back. The space after the number matters: without it, a number ending in 1 would also match
 * one that goes on to 10.
 */
async function decide(verdict: 'Approve' | 'Deny', { hd_refno }: Row) {
  const { data } = await stored(accounts.get('/api/BillRequestApproval/GetListing'))
  const request = data.find(({ req_desc }: Row) => String(req_desc).startsWith(`${hd_refno as string} `))
  await stored(accounts.put(`/api/BillRequestApproval/update${verdict}Status`, request))
}

test('A sale saved again keeps all, whatever its customer, products, taxes and accounts have become', async () => {
  // One tax is added to the price and one is contained in it, so both ways of reckoning are
  // covered.
  const taxes = [await shop.addTax('Exclude', 6), await shop.addTax('Include', 8)]
  await shop.rows(sql`update vatmst set vat_acno = ${account('410-000')} where vat_no = ${taxes[0]!}`)
  const debtor = await shop.addDebtor({ dbtr_term: 3, dbtr_source: 1, dbtr_limit: 100_000 })
  const tea = await shop.addProduct({ prdt_vat_group: taxes[0], carton: 100 })
  const rice = await shop.addProduct({ prdt_vat_group: taxes[1] })
  const carton = { dt_unit: 'CTN', dt_repk_text: `|${tea}|CTN|12.000|1.000|100|100|~` }
  // Twelve pieces at 100 / 12 come to the 100 of one carton, a unit price that has no exact
  // decimal form. Rice stands there twice, sold and given away, so the product alone doesn't
  // identify a line.
  const lines = [
    lineOf(tea, 12, 100 / 12, { ...carton, dt_desc: 'Tea', dt_percent: 0 }),
    lineOf(rice, 3, 4.99, { dt_unit: 'PCS', dt_desc: 'Rice', dt_userdefine1: 'no bag' }),
    lineOf(rice, 1, 10, { dt_unit: 'PCS', dt_desc: 'Rice', foc: 1 }),
  ]
  const header = { hd_customer: debtor, hd_trandate: '2026-03-01', bill_discount_by_percent: 2.5, hd_yourno: 'PO 1' }
  // `more` is spread after the shared header, so a document can have its own date. All of them
  // keep the same `hd_yourno`.
  const write = (kind: Kind, hd_type2: string, more: Row = {}, sold = lines) =>
    save(kind, 'Create', { ...header, hd_type2, ...more }, sold)

  const partly = await write('order', 'SO', {}, [...lines, lineOf(tea, 1, 9.95)])
  const approved = await write('order', 'VO', { hd_trandate: '2026-03-02' })
  await decide('Approve', approved)
  // Read again because the decision came after `approved` was returned. This must happen before
  // the next `VO` is written, while the customer has just one.
  const [van] = await shop.rows(sql`select * from ord_header where hd_customer = ${debtor} and hd_type2 = 'VO'`)
  const waiting = await write('order', 'VO', { hd_trandate: '2026-03-03' })
  const invoice = await write('invoice', 'INV', { hd_trandate: '2026-03-01' })
  const next = await write('order', 'SO', { hd_trandate: '2026-03-01' })
  // The order counts: the denied changes further down pick the approved order by its index 1 and
  // the invoice as the last entry.
  const documents: [Kind, Row][] = [
    ['order', partly],
    ['order', van!],
    ['order', waiting],
    ['order', next],
    ['invoice', invoice],
  ]

  const { no } = (await shop.rows<{ no: number }>(sql`select ${account('340-000')} as no`))[0]!
  // The account is changed through the API, so that the service's own handling of it runs; the
  // other fields are written straight into the table.
  await stored(accounts.put(`/api/Debtor/${debtor}`, { dbtr_acno: no }))
  await shop.rows(sql`update debtormst set dbtr_term = 1, dbtr_source = 2, dbtr_name1 = 'Gaharu Sdn Bhd', dbtr_currency = 2,
    dbtr_vat_group = 2, dbtr_limit = 1, dbtr_price_category = 2, dbtr_acc_active = 0 where dbtr_no = ${debtor}`)
  // The lowest price is now 70, far above the 4.99 at which rice was sold, and the products are
  // inactive: a save that judged old lines by today's product would refuse or alter them.
  await shop.rows(sql`update productmst set prdt_name1 = 'New ' || prdt_name1, prdt_code = 'N' || prdt_code, prdt_unit = 'BAG',
    prdt_price = 77, prdt_min_price = 70, prdt_vat_group = null, prdt_discountable = 0, prdt_active = 0`)
  // The carton now holds 10 pieces, while the stored line carries its own 12.000 in
  // `dt_repk_text`.
  await shop.rows(sql`update repackmst set repk_qty = 10, repk_price = 1 where repk_unit = 'CTN'`)
  await shop.rows(sql`update vatmst set vat_rate = 9, vat_acno = ${account('330-000')}`)
  await shop.rows(sql`update termmst set term_days = term_days + 5`)
  // All the documents bear the number `PO 1`, so asking for unique ones from here on would stop a
  // save that checked an unchanged number.
  await shop.rows(sql`update bill_control set bilctrl_gl_acc = ${account('330-000')}, bilctrl_source = 2,
    bilctrl_entry_sort_by_field = 'name', bilctrl_unique_your_refno = 1`)
  // Every document needs a decision from now on.
  await shop.rows(sql`update invdoc_status set idocstat_sort = -1 where idocstat_code = 'New'`)
  await shop.set({ INV_CUS_BIL_ORD_BILL_TAX: 1 })
  // Taken after all the changes above, so that only what the saves do can differ.
  let last = await snapshotOf(tested)
  // Each check becomes the base of the next, so a difference is reported once, under the step that
  // caused it. `global_setting` is left out because the test itself changes it between checks.
  const expectNoChange = async (why: string, without: string[] = []) => {
    const now = await snapshotOf(tested)
    expect(changesBetween(last, now, ['global_setting', ...without]), why).toEqual([])
    last = now
  }
  const postings = () => shop.rows(sql`select count(*) as count from ledger_header`)
  const posted = await postings()
  for (const [kind, document] of documents) await saveAgain(kind, document)
  await expectNoChange('with the same settings')
  // The count must stay equal: taking a posting back and making it again would add headers even
  // where the sums came out the same.
  expect(await postings()).toEqual(posted)
  await shop.set({ repacking: 0, bill_discount: 0 })
  for (const [kind, document] of documents) await saveAgain(kind, document)
  await expectNoChange('in base units and without discounts')

  // A change waits, and is denied. What is left of it: what the office and the salesman were told, empty sums, and that
  // the debtor's balance went to his former account and back.
  await shop.set({ bill_discount: 1 })
  for (const [kind, document] of [documents[1]!, documents.at(-1)!]) {
    const changed = await saveAgain(kind, document, { bill_discount_by_percent: 50 })
    expect(changed.hd_idocstat_code).toBe('New')
    await decide('Deny', changed)
  }
  const told = ['bill_request_approval', 'notification_event', 'notification_target']
  await expectNoChange('denied', [...told, 'document_days', 'product_years', 'ledger_header', 'ledger_detail'])
  await expectBooksInOrder(tested)
})

test('An invoice that sells more keeps its accounts and due date; only a tax that is new to it goes to its account of today', async () => {
  const [own, usual, added] = [
    await shop.addTax('Exclude', 10),
    await shop.addTax('Exclude', 10),
    await shop.addTax('Exclude', 10),
  ]
  const shared = [await shop.addTax('Exclude', 10), await shop.addTax('Exclude', 10)]
  // The tax of rice and that of salt keep the account that `addTax` leaves them with, while the
  // two shared ones go to a single account.
  await shop.rows(sql`update vatmst set vat_acno = ${account('410-000')} where vat_no = ${own}`)
  await shop.rows(sql`update vatmst set vat_acno = ${account('350-000')} where vat_no = any(${shared})`)
  await shop.rows(sql`update bill_control set bilctrl_gl_acc = null`)
  // This and the next statement undo what the test before left behind: settings that were on, and
  // a status order that sent every document to a decision.
  await shop.set({ INV_CUS_BIL_ORD_BILL_TAX: 0, product_minimum_price: 0 })
  await shop.rows(sql`update invdoc_status set idocstat_sort = 9 where idocstat_code = 'New'`)
  const [tea, rice, salt] = [
    await shop.addProduct({ prdt_vat_group: own }),
    await shop.addProduct({ prdt_vat_group: usual }),
    await shop.addProduct({ prdt_vat_group: added }),
  ]
  const both = [
    lineOf(await shop.addProduct({ prdt_vat_group: shared[0] }), 1, 30),
    lineOf(await shop.addProduct({ prdt_vat_group: shared[1] }), 1, 50),
  ]
  const [debtor, guest] = [await shop.addDebtor({ dbtr_term: 3 }), await shop.addDebtor({ dbtr_term: 3 })]
  const header = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: '2026-03-01' }
  // Two taxes of one amount, each with an account of its own.
  const sold = await save('invoice', 'Create', header, [lineOf(tea, 2, 10), lineOf(rice, 1, 20), ...both])
  const sample = await save('invoice', 'Create', { ...header, hd_customer: guest }, [lineOf(tea, 1, 10, { foc: 1 })])
  // Older versions didn't note which taxes a posting's lines hold; an update tells from their amounts.
  const taxes = () =>
    shop.rows(sql`select lg_acno, lg_userdefine8 from ledger_detail join ledger_header on hd_transno = lg_transno
      where hd_vat_dbcr = ${debtor} order by lg_transeqno`)
  const noted = await taxes()
  await shop.rows(sql`update ledger_detail set lg_userdefine8 = null`)
  await tested.service.database.transaction(tested.service.companies.list('DEMO')[0]!.schema, nameOlderTaxes)
  expect(await taxes()).toEqual(noted)
  const due = (party = debtor) =>
    shop.rows(sql`select apar_duedate from debtor_detail where apar_active = 1 and apar_dbcr_no = ${party}`)
  const before = await due()
  // All five taxes now point to one account, so a posting that stays elsewhere shows that the
  // invoice kept its former one.
  await shop.rows(
    sql`update vatmst set vat_acno = ${account('330-000')} where vat_no = any(${[own, usual, added, ...shared]})`,
  )
  await shop.rows(sql`update bill_control set bilctrl_gl_acc = ${account('340-000')}`)
  await shop.rows(sql`update debtormst set dbtr_term = 1 where dbtr_no = ${debtor}`)
  await save('invoice', 'Update', sold, [lineOf(tea, 3, 10), lineOf(rice, 2, 20), ...both, lineOf(salt, 3, 10)])
  const posted = await shop.rows(sql`select acct_code, lg_credit from ledger_detail join accountmst on acct_no = lg_acno
    join ledger_header on hd_transno = lg_transno where hd_vat_dbcr = ${debtor} and lg_active = 1 and lg_credit > 0`)
  // The goods come to 30 + 40 + 80 + 30 = 180. At 10 percent tea bears 3, rice 4, the shared pair
  // 8 and salt 3, and only salt's tax, new to the invoice, reaches 330-000. Entries of one account
  // would overwrite each other here, so the 8 also shows that the pair is posted as one sum.
  expect(Object.fromEntries(posted.map(({ acct_code, lg_credit }) => [acct_code, lg_credit]))).toEqual({
    '500-000': 180,
    '410-000': 3,
    '350-000': 8,
    '420-000': 4,
    '330-000': 3,
  })
  expect(await due()).toEqual(before)
  // What was given away had nothing to be due.
  await save('invoice', 'Update', sample, [lineOf(tea, 1, 10)])
  // The guest's invoice has the same date and his term is still 3, so he must get the due date
  // that the other debtor had at first.
  expect(await due(guest)).toEqual(before)
  await expectBooksInOrder(tested)
})

test('An invoice that is corrected once a rate has changed bears the former one on all that it sells', async () => {
  const [onTop, held] = [await shop.addTax('Exclude', 7), await shop.addTax('Include', 7)]
  const [tea, rice, cake, jam] = await Promise.all(
    [onTop, onTop, held, held].map((prdt_vat_group) => shop.addProduct({ prdt_vat_group })),
  )
  const header = { hd_type2: 'INV', hd_customer: await shop.addDebtor(), hd_trandate: '2026-12-30' }
  const sold = await save('invoice', 'Create', header, [lineOf(tea!, 10, 10), lineOf(cake!, 1, 107)])
  await shop.rows(sql`update vatmst set vat_rate = 10 where vat_no = any(${[onTop, held]})`)
  // Rice and jam weren't on the invoice before, but their taxes were: the former rate belongs to
  // the tax, not to the line.
  const corrected = [lineOf(tea!, 9, 10), lineOf(rice!, 1, 10), lineOf(jam!, 1, 107)]
  const { hd_vat_amt, hd_amount } = await save('invoice', 'Update', sold, corrected)
  // At 7 percent, 90 + 10 bears 7 on top and the 107 of jam contains 7: 14 of tax, and 100 + 7 +
  // 107 = 214 in all.
  expect([hd_vat_amt, hd_amount]).toEqual([14, 214])
  // The same lines on a new invoice bear today's 10 percent: 10 on top, and 107 × 10 / 110 = 9.73
  // contained.
  expect((await save('invoice', 'Create', header, corrected)).hd_vat_amt).toBe(19.73)
  await expectBooksInOrder(tested)
})

test('Documents that the last version stored stay as they are, too', async () => {
  // A second company within the same service, with its own sign-in and `rows`; both are handed to
  // `saveAgain` in place of the shop's.
  const old = await openOldCompany(tested)
  const bala = await old.signIn('bala')
  await old.rows(sql`update vatmst set vat_rate = 9, vat_acno = ${account('410-000')}`)
  await old.rows(sql`update productmst set prdt_name1 = 'New ' || prdt_name1, prdt_unit = 'BAG', prdt_vat_group = null`)
  await old.rows(sql`update debtormst set dbtr_term = 1, dbtr_source = 1`)
  const before = await snapshotOf(tested, old.company.name)
  const orders = await old.rows(sql`select * from ord_header where hd_active = 1 and hd_order_done = 0`)
  // A receipt holds the others.
  const invoices = await old.rows(sql`select bill_header.* from bill_header join debtor_detail
    on (inv_link_transno, inv_link_type2) = (hd_transno, hd_type2) where apar_active = 1 and apar_balance = apar_amount`)
  // Makes sure that there is something to save: with empty lists the loops would do nothing and
  // the comparison would pass.
  expect([orders.length, invoices.length]).toEqual([4, 2])
  for (const order of orders) await saveAgain('order', order, {}, bala, old)
  for (const invoice of invoices) await saveAgain('invoice', invoice, {}, bala, old)
  // No table is left out here, since this test changes no settings and all its updates come before
  // the first snapshot.
  expect(changesBetween(before, await snapshotOf(tested, old.company.name))).toEqual([])
  await expectBooksInOrder(tested, old.company.name)
})
