/*
 * Tests the aging of debts, the lists of documents and the way from a list to its bill, through
 * the service's own routes. One debtor is booked on chosen days before the tests run, and several
 * tests then read his amounts, so they must leave his books alone; those that book more add a
 * party of their own. The clock is faked because the booking day counts as well as the document's
 * date. It rests on 2025-06-20, and a test that moves it brings it back there.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { addParty, stored, today } from '../../testing/bookkeeping.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { lineOf, openShop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
let accounts: Caller
let debtor: Awaited<ReturnType<typeof addParty>>

/** Half past seven in the morning there, while it is still the day before in UTC. */
const on = (day: string) => vi.setSystemTime(new Date(`${day}T07:30:00+08:00`))

// The order matters: the faked day at each step becomes the booking day. In the end A is open with
// 100.10 and D with 400, and 10 of the first receipt are left over, which makes 490.10 until the
// cheque for D falls due.
beforeAll(async () => {
  test = await openTestService()
  accounts = await test.signIn('accounts')
  debtor = await addParty(accounts, 'Debtor', { dbtr_limit: 2500 })
  const { journal, receipt, open } = debtor
  // Receipts are keyed against the documents open at that moment, so this reads them afresh on
  // each call.
  const named = async (...references: string[]) =>
    (await open()).filter(({ lg_refno1 }) => references.includes(lg_refno1))
  // Only Date is faked. Timers go on running, as requests and the database may wait on them.
  vi.useFakeTimers({ toFake: ['Date'] })
  on('2024-11-02')
  await stored(journal('INV', '100.10', { hd_refno1: 'A', hd_transdate: '2024-10-31' }))
  on('2025-04-01')
  const [b] = await stored(journal('INV', '200', { hd_refno1: 'B', hd_transdate: '2025-03-31' }))
  on('2025-04-05')
  await stored(journal('CDN', '30', { hd_refno1: 'C' }))
  on('2025-05-15')
  // The number of B makes this a change from 200 to 250.05, not a new invoice. The cases below
  // still find B in April by accounting date, its first booking day.
  await stored(journal('INV', '250.05', { hd_transno: b.hd_transno, hd_transdate: '2025-03-31' }))
  await stored(journal('INV', '400', { hd_refno1: 'D' }))
  on('2025-05-21')
  // Ten are left over.
  await stored(receipt('230.05', await named('B', 'C'), { ra_receipt_date: '2025-05-20' }))
  // The cheque comes on 10 June but is dated 5 July, so until then D stays open and the 400 show
  // as pdc_amount.
  on('2025-06-10')
  await stored(receipt('400', await named('D'), { kind: 'CHQ', ra_cheque_date: '2025-07-05' }))
  on('2025-06-20')
})
afterAll(() => {
  vi.useRealTimers()
  return test.close()
})

/**
 * Seven segments follow the debtor: three for the closing day, two for the month, then the due
 * flag and the document date flag. The text "undefined" in a place leaves it unset.
 */
const month = (segments: string) =>
  stored(accounts.get(`/api/LedgerDetail/Get/RefnoByMonth/${debtor.no}/${segments}`)).then(({ data }) => data)

// Bucket 0 is the month of the closing day and the last one also takes what is older. On 20 May by
// accounting date, April holds 250.05 - 30 = 220.05, as the receipt was booked on the 21st. By
// document date it counts already: B and C are settled, and its spare 10 lower May from 400 to
// 390. By due date A moves from October to November, 30 days after 2024-10-31.
it.each([
  ['2025-03-31', 'accounting', [0, 0, 0, 0, 100.1, 0, 0]],
  ['2025-03-31', 'document', [250.05, 0, 0, 0, 0, 100.1, 0]],
  ['2025-03-31', 'accounting due', [0, 0, 0, 0, 100.1, 0, 0]],
  ['2025-03-31', 'document due', [250.05, 0, 0, 0, 100.1, 0, 0]],
  ['2025-05-20', 'accounting', [400, 220.05, 0, 0, 0, 0, 100.1]],
  ['2025-05-20', 'document', [390, 0, 0, 0, 0, 0, 100.1]],
  ['2025-05-20', 'accounting due', [400, 220.05, 0, 0, 0, 0, 100.1]],
  ['2025-05-20', 'document due', [390, 0, 0, 0, 0, 0, 100.1]],
  ['2025-06-20', 'accounting', [0, 390, 0, 0, 0, 0, 100.1]],
  ['2025-06-20', 'document', [0, 390, 0, 0, 0, 0, 100.1]],
  ['2025-06-20', 'accounting due', [400, -10, 0, 0, 0, 0, 100.1]],
  ['2025-06-20', 'document due', [400, -10, 0, 0, 0, 0, 100.1]],
  ['2025-07-05', 'accounting', [0, 0, -10, 0, 0, 0, 100.1]],
])('ages on %s by %s date, and every month detail adds up to its bar', async (to_date, mode, buckets) => {
  const [use_document_date, target_due] = [mode.includes('document'), mode.includes('due')]
  const asked = { debtor: debtor.no, to_date, use_document_date, target_due }
  const [row] = (await stored(accounts.post('/api/LedgerDetail/Search/Debtor', asked))).data
  expect(buckets.map((_, bucket) => row[`month${bucket}`])).toEqual(buckets)
  // The row itself tells which month each bucket stands for, so the detail is asked with its own
  // answer, as a user would follow it. The flag for the document date travels as 0 or 1.
  const details = await Promise.all(
    buckets.map((_, bucket) => month(`${row.to_date}/${row[`req_m${bucket}`]}/${target_due}/${+use_document_date}`)),
  )
  expect(details.map(({ aggr }) => aggr.total)).toEqual(buckets)
})

// The limit cuts the rows to two, while count, totals and charts still cover all three open
// documents: 100.10 + 400 - 10 = 490.10. D is due 30 days after 15 May, on 14 June, hence six days
// overdue on the 20th.
it('shows what a post-dated cheque will pay, from the day it came until its own', async () => {
  const all = await month(`${'undefined/'.repeat(6)}undefined?limit=2&orderColumn=total&orderDirection=DESC`)
  expect(all).toMatchObject({
    count: 3,
    aggr: { total: 490.1, pdc_amount: 400 },
    charts: [{ total: 100.1 }, { total: 400 }, { total: -10 }],
    rows: [
      { lg_refno1: 'D', pdc_amount: 400, duedate: '2025-06-14', days_left: -6, term_code: '30D' },
      { lg_refno1: 'A', pdc_amount: 0, lg_transdate: '2024-10-31', lg_sysdate: '2024-11-02' },
    ],
  })
  // On 9 June the cheque has not come yet, so May shows 400 - 10 = 390 and nothing to be paid by
  // cheque.
  expect((await month('2025/6/9/2025/5/false/0')).aggr).toEqual({ total: 390, pdc_amount: 0 })
  const list = (await stored(accounts.post('/api/Debtor/Search/DebtorAgingListing'))).data
  expect(list.find(({ dbtr_no }: any) => dbtr_no === debtor.no)).toMatchObject({ total: 490.1, pdc_total: 400 })
  // The balance has the cheque taken off already: 490.10 - 400 = 90.10.
  expect(await debtor.balance()).toBe(90.1)
  await expectBooksInOrder(test)
})

// The cheque of 20 June is for 600 and that of 10 July for 400.01, whichever is keyed first. The
// first is keyed against nothing, the second against the invoice and the first cheque together,
// and the aging must come out the same.
it.each([
  ['today’s', '2025-06-20', '2025-07-10'],
  ['the later one', '2025-07-10', '2025-06-20'],
])('ages an invoice that two cheques pay alike, though %s is keyed first', async (_, first, second) => {
  const { no, journal, receipt, open } = await addParty(accounts, 'Debtor')
  on('2025-05-02')
  await stored(journal('INV', '1000.01'))
  on('2025-06-20')
  const pay = async (ra_cheque_date: string, documents: Awaited<ReturnType<typeof open>>) =>
    stored(receipt(ra_cheque_date === '2025-06-20' ? '600' : '400.01', documents, { kind: 'CHQ', ra_cheque_date }))
  await pay(first, [])
  await pay(second, await open())

  const [row] = (await stored(accounts.post('/api/LedgerDetail/Search/Debtor', { debtor: no, to_date: '2025-06-20' })))
    .data
  // Only the cheque of the day counts, and it stands in June while the invoice stays in May. The
  // open 400.01 are just what the later cheque will pay, so on 10 July nothing remains.
  expect([row.month0, row.month1]).toEqual([-600, 1000.01])
  const { data } = await stored(accounts.get(`/api/LedgerDetail/Get/RefnoByMonth/${no}${'/undefined'.repeat(7)}`))
  expect(data.aggr).toEqual({ total: 400.01, pdc_amount: 400.01 })
  expect(data.rows.map(({ total, pdc_amount }: any) => [total, pdc_amount])).toEqual([
    [1000.01, 1000.01],
    [-600, -600],
  ])
  const later = await stored(accounts.post('/api/LedgerDetail/Search/Debtor', { debtor: no, to_date: '2025-07-10' }))
  expect(later.data[0].total).toBe(0)
})

// Both days are included: moving each inwards by one day loses A and D and leaves only B. Each
// amount is followed by its open balance, so the receipt of 230.05 shows the 10 left over, and D
// stays open at 400 although its cheque is listed.
it.each([
  [1, '2024-10-31', '2025-05-15', ['100.10 / 100.10', '250.05 / 0.00', '400.00 / 400.00']],
  [1, '2024-11-01', '2025-05-14', ['250.05 / 0.00']],
  [2, '2025-01-01', '2025-12-31', ['-230.05 / -10.00', '-400.00 / 0.00']],
  [3, '2024-01-01', '2025-12-31', []],
  [4, '2024-01-01', '2025-12-31', ['-30.00 / 0.00']],
  [5, '2025-04-05', '2025-05-15', ['-30.00 / 0.00', '400.00 / 400.00']],
])('lists documents of kind %i from %s to %s', async (doc_type, date_from, date_to, amounts) => {
  const asked = { dbtr_no: debtor.no, doc_type, date_from, date_to }
  const { data } = await stored(accounts.post('/api/Debtor/Search/DebtorTransactionListing', asked))
  expect([data.count, data.rows.map((row: any) => row.InitialAndBalance)]).toEqual([amounts.length, amounts])
})

// Each bill carries a different clue, or none, and the label must come from the one it has. The
// 800 characters of rooms are cut to 60 and an ellipsis; the bill without a clue gets null. Open
// documents and the listing must agree.
it('tells whose deposits and invoices they are where several people or sites share one debtor', async () => {
  const guests = await addParty(accounts, 'Debtor')
  const shop = openShop(test)
  const product = await shop.addProduct()
  const sales = await test.signIn('sales')
  await stored(guests.receipt('50', [], { ra_description: 'Deposit Mrs Tan' }))
  const rooms = 'Room 101, '.repeat(80)
  const house = { dlto_debtor_no: guests.no, dlto_code: 'Q4', dlto_name1: 'Guests', dlto_del1: 'Quay 4' }
  const hd_delto = await shop.insert('deltoadressmst', 'dlto_no', house)
  for (const named of [{ hd_name1: 'Mrs Tan' }, { hd_yourno: 'Elm Road' }, { hd_yourno: rooms }, { hd_delto }, {}]) {
    const billHeader = { hd_type2: 'INV', hd_customer: guests.no, hd_trandate: today(), ...named }
    await stored(sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail: [lineOf(product, 7, 10)] }))
  }
  const asked = { dbtr_no: guests.no, doc_type: 5, date_from: today(), date_to: today() }
  const { data } = await stored(accounts.post('/api/Debtor/Search/DebtorTransactionListing', asked))
  for (const rows of [await guests.open(), data.rows])
    expect(rows.map((row: any) => row.apar_desc1)).toEqual([
      'Deposit Mrs Tan',
      'Mrs Tan',
      'Elm Road',
      `${rooms.slice(0, 60)}…`,
      'Quay 4',
      null,
    ])
  // The search looks in these labels too, whatever the case, and a part of one is enough. Matching
  // against a list of one also proves that nothing else was found.
  for (const [APAR_REFNO1, found] of [
    ['elm road', 'Elm Road'],
    ['deposit', 'Deposit Mrs Tan'],
  ]) {
    const { data } = await stored(
      accounts.post('/api/Debtor/Search/DebtorTransactionListing', { ...asked, APAR_REFNO1 }),
    )
    expect(data.rows).toMatchObject([{ apar_desc1: found }])
  }
})

it.each(['Debtor', 'Creditor'])('leads from a %s’s list to a bill and its products', async (party) => {
  const days = { date_from: '2000-01-01', date_to: '2100-01-01' }
  const path = `/api/${party}/Search/${party}`
  const listed = await stored(accounts.post(`${path}TransactionListing`, { ...days, doc_type: 1, limit: 50 }))
  // The first row that links to a bill is taken; its three link fields form the key for both the
  // lines and the header.
  const bill = listed.data.rows.find((row: any) => row.inv_link_transno)
  const key = `${bill.inv_link_transno}/${bill.inv_link_type1}/${bill.inv_link_type2}`
  const lines = (await stored(accounts.get(`/api/InventoryDetail/${key}`))).data
  const header = await stored(accounts.get(`/api/BillHeader/${key}`))
  // The amount is text with thousands separators, so "1,234.50 / 0.00" has to become 1234.5 before
  // it can be compared.
  expect(Number(bill.InitialAndBalance.split(' / ')[0].replaceAll(',', ''))).toBe(header.hd_amount)

  const [owner] = (await stored(accounts.get(`/api/${party}/Search/Code/${bill.dbtr_code ?? bill.crdt_code}`))).data
  const products = await stored(accounts.post(`${path}ProductPurchased`, { ...owner, hd_refno: bill.lg_refno1 }))
  expect(products.data.map((row: any) => row.quantity)).toEqual(lines.rows.map((row: any) => row.dt_qty))
})

// The statuses follow the order of the calls: the debtor's list is allowed, while knocking off,
// the creditor's list and a purchase bill are refused. The last two are allowed in kind but
// malformed, with an unknown column to sort by and 30 February as the day.
it('shows a salesman the debtors, but neither the creditors nor what a receipt could knock off', async () => {
  const sales = await test.signIn('sales')
  const all = `${debtor.no}${'/undefined'.repeat(7)}`
  const answers = await Promise.all([
    sales.get(`/api/LedgerDetail/Get/RefnoByMonth/${all}`),
    sales.get(`/api/LedgerDetail/Get/RefnoByMonth/${all}?knockOff=1`),
    sales.get(`/api/LedgerDetail/Get/RefnoByMonthCreditor/${all}`),
    sales.get('/api/InventoryDetail/1/AP/PINV'),
    sales.get(`/api/LedgerDetail/Get/RefnoByMonth/${all}?orderColumn=1;drop`),
    sales.get(`/api/LedgerDetail/Get/RefnoByMonth/${debtor.no}/2025/2/30/2025/2/false/0`),
  ])
  expect(answers.map(({ status }) => status)).toEqual([200, 403, 403, 403, 400, 400])
})
