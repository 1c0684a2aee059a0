/*
 * Checks through the service's calls who may read the books, which names they show, and that the
 * queries printed in docs/calls.md give the figures they promise. All tests share one service and
 * its signed-in callers, so what one test writes is there for the next. That is why they add
 * parties and products of their own, or compare sums before and after. The payments come from pay,
 * the documented queries from askAsWritten.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../../core/call.ts'
import { addParty, numberOf, stored, today } from '../../testing/bookkeeping.ts'
import { lineOf, openShop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
let admin: Caller
let accounts: Caller
let sales: Caller
beforeAll(async () => {
  tested = await openTestService()
  admin = await tested.signIn('admin')
  accounts = await tested.signIn('accounts')
  sales = await tested.signIn('sales')
})
afterAll(() => tested.close())

/** Pays from the bank for fuel, or to another account. */
const pay = async ({ creditor = 0, account = '930-100', tax = 'TX8' } = {}) => {
  // The date is fixed, yet the tax test below asks for the present month and still expects this
  // payment's tax.
  const lgHeader = {
    hd_type2: 'BANK',
    hd_transdate: '2025-06-01',
    hd_amount: '100.01',
    hd_tax_group: await numberOf(accounts, 'TaxGroup', 'vat_no', { vat_code: tax }),
    hd_vat_dbcr: creditor,
  }
  const [bankcashAcc, expensesAcc] = await Promise.all(
    ['310-000', account].map((acct_code) => numberOf(accounts, 'Account', 'acct_no', { acct_code })),
  )
  const sent = { lgHeader, cashbookDetail: { bankcashAcc, expensesAcc }, notesValues: {} }
  // Answers the payment's reference, by which a test finds it again in the list.
  return (await stored(accounts.put('/api/LedgerHeader/CashBook/Create', sent)))[0].hd_refno1 as string
}

test('Whoever opens the list of accounts reads the books, and nobody writes them', async () => {
  // Asks all five tables and answers their statuses in order; "post" reads and "put" writes.
  const statuses = async (caller: Caller, method: 'post' | 'put') =>
    Promise.all(
      ['LedgerHeader', 'LedgerDetail', 'DebtorDetail', 'CreditorDetail', 'MiddleClaimMemo'].map(
        async (entity) => (await caller[method](`/api/${entity}/`, { limit: 1 })).status,
      ),
    )
  // Even the admin is refused a write, as the books change only through their documents.
  for (const reader of [admin, accounts, await tested.signIn('reader')])
    expect([await statuses(reader, 'post'), await statuses(reader, 'put')]).toEqual([
      Array(5).fill(200),
      Array(5).fill(403),
    ])
  expect(await statuses(sales, 'post')).toEqual(Array(5).fill(403))
})

test('A posting names the debtor or the creditor, never the other of the same number', async () => {
  const debtor = await addParty(accounts, 'Debtor')
  const shop = openShop(tested)
  // The creditor gets the debtor's number on purpose: a name looked up in the wrong table would
  // show at once.
  await shop.insert('creditormst', 'crdt_no', { crdt_no: debtor.no, crdt_code: 'FUEL', crdt_name1: 'Fuel Ltd' })
  const [invoice] = await stored(debtor.journal('INV', '10'))
  const named = { [invoice.hd_refno1]: `Party ${debtor.code}`, [await pay({ creditor: debtor.no })]: 'Fuel Ltd' }
  for (const [hd_refno1, name] of Object.entries(named)) {
    const [row] = (await stored(accounts.post('/api/LedgerHeader/', { hd_refno1 }))).data.rows
    const asked = { hd_refno1, attributes: ['hd_vat_dbcr'], orderColumn: 'hd_vat_dbcr' }
    const exported = (await stored(accounts.post('/api/LedgerHeader/Export', asked))).data
    // The list adds the name in a _display_ field beside the number, while the export puts it in
    // the column itself.
    expect([row._display_hd_vat_dbcr, exported]).toEqual([name, [{ hd_vat_dbcr: name }]])
  }
})

/** What the page on calls asks of a table first, for the present month. */
async function askAsWritten(caller: Caller, entity: string): Promise<Row[]> {
  const page = await readFile(join(import.meta.dirname, '../../../docs/calls.md'), 'utf8')
  // Takes the text between the quotes, over several lines if need be, up to the first quote that
  // ends a line. If the page has no such example, the destructuring throws and the test fails.
  const [, where] = new RegExp(`^ask ${entity} '(.*?)'$`, 'ms').exec(page)!
  const month = JSON.stringify([`${today().slice(0, 8)}01`, today()])
  // Only the first range of dates in the example is exchanged for the present month.
  const query = encodeURIComponent(where!.replace(/\["\d{4}-.*?\]/, month))
  return (await stored(caller.get(`/api/SelectOptions/${entity}?where=${query}`))).data
}

test('The page on calls tells what a product has sold, as "Top Selling" does', async () => {
  const shop = openShop(tested)
  const product = await shop.addProduct()
  const billHeader = { hd_type2: 'INV', hd_salesman: 1, hd_trandate: today(), bill_discount_by_percent: 2.5 }
  const write = async (quantity: number, debtor: Row = {}) =>
    (
      await stored(
        sales.put('/api/BillHeader/TaxInvoice/Create', {
          billHeader: { ...billHeader, hd_customer: await shop.addDebtor(debtor) },
          billDetail: [lineOf(product, quantity, 85.9)],
        }),
      )
    )[0]
  // 5 x 85.90 is far above a limit of 1, so this invoice waits with hd_active 0 and must not count
  // as sold.
  const waiting = await write(5, { dbtr_limit: 1 })
  const invoice = { ...(await write(4)), bill_discount_by_percent: 2.5 }
  await stored(
    sales.put('/api/BillHeader/TaxInvoice/Update', { billHeader: invoice, billDetail: [lineOf(product, 3, 85.9)] }),
  )
  // A change is logged as the lines before and the lines after, so the former are subtracted: 4 -
  // 4 + 3 = 3.
  const sold = { quantity: 0, amount: 0 }
  for (const { action, dt_prdcode, ...line } of await askAsWritten(admin, 'AuditBillDetail')) {
    if (dt_prdcode !== product) continue
    const sign = action === 'Before' ? -1 : 1
    sold.quantity += sign * Number(line.dt_qty)
    sold.amount += sign * (Number(line.dt_amount) - Number(line.dt_bill_discount))
  }
  // 3 x 85.90 is 257.70, less 2.5 percent or 6.44 leaves 251.26. Adding up floats may miss that
  // slightly, hence closeTo.
  expect([waiting.hd_active, sold]).toEqual([0, { quantity: 3, amount: expect.closeTo(251.26) }])
  const { data } = await stored(admin.get('/api/BillHeader/TopSelling/Today/ByStore/ViewBy/9999/1'))
  expect(data).toContainEqual(expect.objectContaining({ prdt_no: product, qty_sales: 3, nett_sales: 251.26 }))
})

test('The page on calls tells how to get a month’s tax', async () => {
  // Answers an array of promises, one for each account, so callers await it and then all of its
  // entries. Debit less credit makes tax on sales negative and tax on payments positive.
  const readTaxes = async () => {
    const data = await askAsWritten(accounts, 'LedgerDetail')
    const sums: Record<string, number> = {}
    for (const { lg_acno, lg_debit, lg_credit } of data)
      sums[String(lg_acno)] = (sums[String(lg_acno)] ?? 0) + Number(lg_debit) - Number(lg_credit)
    return ['350-000', '420-000'].map(async (acct_code) => {
      const no = await numberOf(accounts, 'Account', 'acct_no', { acct_code })
      return Math.round((sums[no] ?? 0) * 100) / 100
    })
  }
  // Other tests post in the same month, so only the difference from here on is checked.
  const before = await Promise.all(await readTaxes())
  const shop = openShop(tested)
  const tea = await shop.addProduct({ prdt_vat_group: await shop.addTax('Exclude', 5) })
  const billHeader = { hd_type2: 'INV', hd_customer: await shop.addDebtor(), hd_salesman: 1, hd_trandate: today() }
  const [invoice] = await stored(
    sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail: [lineOf(tea, 3, 10)] }),
  )
  // The tax of 1.50 on 3 x 10 gives way to 1.01 on 2 x 10.10.
  const changed = { billHeader: invoice, billDetail: [lineOf(tea, 2, 10.1)] }
  await stored(sales.put('/api/BillHeader/TaxInvoice/Update', changed))
  await pay()
  // Last month's tax, paid to the tax office.
  await pay({ account: '420-000', tax: 'EP' })
  const added = (await Promise.all(await readTaxes())).map(
    (tax, place) => Math.round((tax - before[place]!) * 100) / 100,
  )
  // 7.41 is the tax within the first payment of 100.01. The second payment debits 420-000 itself,
  // and the documented query must leave it out, or the -1.01 would become 99.00.
  expect(added).toEqual([7.41, -1.01])
})
