/*
 * Checks through the service's own API what a debtor is credited with for returned goods, and when
 * a clerk is asked before something is credited twice. The first half sells with `invoice`,
 * returns with `bringBack` and compares amounts, ledger and stock; the second half sends claims,
 * corrections and journals with `answers` and expects either success or status 409 with the name
 * of a question. The tests share one service and its database, so each creates its own parties and
 * products. Steps within a test run one after the other, since each result depends on what was
 * entered before.
 */
import { afterAll, afterEach, beforeAll, expect, it } from 'vitest'
import { addDays } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { raw, sql } from '../../database/sql.ts'
import { addParty, stored, today } from '../../testing/bookkeeping.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { lineOf, openShop, type Shop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

/**
 * Set once before the first test and shared by the rest; entries of earlier tests stay in the
 * books.
 */
let test: TestService
let shop: Shop
let admin: Caller
// The order matters: the shop and the login both need the running service.
beforeAll(async () => {
  test = await openTestService()
  shop = openShop(test)
  admin = await test.signIn('admin')
})
// Runs after each test, so a test that changes tables directly must also leave books that pass
// this check.
afterEach(() => expectBooksInOrder(test))
afterAll(() => test.close())

/**
 * Sends no `answers`, so the service asks nothing and stores at once. Fields in `more` override
 * the header's defaults, such as today's date. The reply's first element is the stored header.
 */
const invoice = (hd_customer: number, billDetail: Row[], more: Row = {}) =>
  stored(
    admin.put('/api/BillHeader/TaxInvoice/Create', {
      billHeader: { hd_type2: 'INV', hd_customer, hd_trandate: today(), ...more },
      billDetail,
    }),
  )
/**
 * Returns goods, or takes a return back when the quantity is below 0, and gives the amount
 * credited. It first asks for the terms and then claims the same, so each use also proves that the
 * amount shown beforehand is the one that is booked.
 */
const bringBack = async (cm_debtor: number, cm_product_no: number, quantity: number, cm_type = 'RTN') => {
  const claim = { cm_type, cm_debtor, cm_product_no, cm_qty: String(quantity), cm_reason: 1, cm_remark: 'Back' }
  const query = `${cm_product_no}?cm_debtor=${cm_debtor}&cm_qty=${quantity}`
  const { amount } = await stored(admin.get(`/api/MiddleClaimMemo/ReturnTerms/${query}`))
  // One return can become several claims, one for each sale by which it is credited.
  const credits: Row[] = await stored(admin.put('/api/MiddleClaimMemo/Create/New', claim))
  // Adds in whole cents, because sums of decimal fractions such as 0.1 + 0.2 aren't exact.
  const credited = credits.reduce((sum, { cm_amount }) => sum + Math.round((cm_amount as number) * 100), 0) / 100
  expect(amount, 'shown beforehand').toBe(credited)
  return credited
}

// Each row gives the lines sold as quantity and net amount, the quantities returned in turn, and
// the credits expected with 6 % tax. The crate's credits add up to the invoice: 4.42 + 4.41 +
// 97.17 = 106.00. Two tins sold for 10 make 5.30 each, which also holds for the pieces beyond
// them: 5 × 5.30 = 26.50. Of ten charged and two free ones, nine give 95.40, the next two one
// charged piece, 10.60, and the last nothing.
it.each([
  // 100.01 and 6.00 for 24 tins make 4.4171 each; the invoice is rounded to 106.00.
  ['tins of a crate', [[24, 100.01]], [1, 1, 22], [4.42, 4.41, 97.17]],
  ['more than were sold', [[2, 10]], [5, 1], [26.5, 5.3]],
  [
    'free pieces after those that were charged',
    [
      [10, 100],
      [2, 0],
    ],
    [9, 2, 1],
    [95.4, 10.6, 0],
  ],
  ['what was claimed by mistake', [[3, 10]], [2, -2, 3], [7.07, -7.07, 10.6]],
] as const)('credits %s', async (_, sold, quantities, amounts) => {
  // The tax comes on top of the price: 100 becomes 106.
  const tea = await shop.addProduct({ prdt_vat_group: await shop.addTax('Exclude', 6) })
  const debtor = await shop.addDebtor()
  // 100.01 / 24 has no exact price per piece, so the line's amount is given besides, as
  // promotion_price. A line with amount 0 is marked as free.
  const lines = sold.map(([quantity, amount]) =>
    lineOf(tea, quantity, amount / quantity, { promotion_price: amount, foc: Number(!amount) }),
  )
  await invoice(debtor, lines)
  const credited = []
  // One at a time: what a return is worth depends on what the earlier ones have credited.
  for (const quantity of quantities) credited.push(await bringBack(debtor, tea, quantity, 'DMG'))
  expect(credited).toEqual(amounts)
})

// With 7 % tax a piece of the first invoice costs 10.70, with 10 % one of the second costs 11.00.
// Twenty are more than the second invoice has sold, so they go by the first: 214. Five fit the
// second: 55. After the 20 are taken back, all 30 of the first are credited: 321.
it('credits what came before a tax rate changed with the tax of then, unless the last invoice has sold as many', async () => {
  const tax = await shop.addTax('Exclude', 7)
  const [debtor, tea] = [await shop.addDebtor(), await shop.addProduct({ prdt_vat_group: tax })]
  await invoice(debtor, [lineOf(tea, 30, 10)])
  // Changed in the table after the first invoice, which must keep the 7 % it was made with.
  await shop.rows(sql`update vatmst set vat_rate = 10 where vat_no = ${tax}`)
  await invoice(debtor, [lineOf(tea, 5, 10)])
  const credited = []
  for (const quantity of [20, 5, -20, 30]) credited.push(await bringBack(debtor, tea, quantity))
  expect(credited).toEqual([214, 55, -214, 321])
  // Both invoices make 321 + 55 = 376, and so do the credits: 214 + 55 - 214 + 321.
  expect(await shop.rows(sql`select dbtr_balance from debtormst where dbtr_no = ${debtor}`)).toEqual([
    { dbtr_balance: 0 },
  ])
})

// A gift is worth nothing although the product's own price is 15. The tea gives the first invoice
// an amount, so that the mugs are free on an invoice that charges for something else.
it('gives nothing back for what was free, unless some of it was charged', async () => {
  const [tea, mug, debtor] = [
    await shop.addProduct(),
    await shop.addProduct({ prdt_price: 15 }),
    await shop.addDebtor(),
  ]
  const gift = lineOf(mug, 2, 0, { foc: 1 })
  await invoice(debtor, [lineOf(tea, 10, 10), gift])
  // The second claim is for more than he ever had.
  const credited = [await bringBack(debtor, mug, 1), await bringBack(debtor, mug, 3)]
  // Sold at 12 before the next gift, so the newest invoice with mugs is a free one. The two
  // charged mugs are still credited first, 12 each, and the third return gives 0.
  await invoice(debtor, [lineOf(mug, 2, 12)])
  await invoice(debtor, [gift])
  for (const quantity of [1, 1, 1]) credited.push(await bringBack(debtor, mug, quantity))
  expect(credited).toEqual([0, 0, 12, 12, 0])
  // What is only lent has no price, and may have been with him before there were any invoices.
  const lent = await shop.addProduct({ prdt_price: 0, stock: 2 })
  // Starts with a stock of 2 and without an invoice; the return credits nothing but still raises
  // the stock to 3.
  expect(await bringBack(debtor, lent, 1)).toBe(0)
  expect(
    await shop.rows(sql`select sum(move_qty) as stock from merc_movement where move_product_no = ${lent}`),
  ).toEqual([{ stock: 3 }])
})

// Ten pieces at 10, five at 12 and three free ones leave on three invoices, the five from another
// store. Returns that no single invoice covers are split, and a negative quantity must undo the
// same split, both in money and in stock.
it('credits what several invoices have sold by each of them, and takes a claim back by the same', async () => {
  const [tea, debtor] = [await shop.addProduct({ stock: 0 }), await shop.addDebtor()]
  const night = await shop.insert('storemst', 'st_no', { st_code: 'LATE', st_name1: 'Night Market', st_flag: 1 })
  // Null leaves the invoice to the store that is used when none is set.
  for (const [store, quantity, price] of [
    [null, 10, 10],
    [night, 5, 12],
    [null, 3, 0],
  ] as const) {
    // Sets the store from which the next invoice's goods leave.
    await shop.rows(sql`update bill_control set bilctrl_store = ${store} where bilctrl_name = 'INV'`)
    await invoice(debtor, [lineOf(tea, quantity, price, { foc: Number(!price) })])
  }
  const credited = []
  // The -15 takes back both claims that still stand, 4 for 48 and 11 for 112, hence -160. All 18
  // pieces are worth 5 × 12 + 10 × 10 + 3 × 0 = 160, and 20 add two more at 12.
  for (const quantity of [4, 3, -3, 11, -15, 18, -18, 20]) credited.push(await bringBack(debtor, tea, quantity))
  // 4 of 5 at 12; 3 of 10 at 10; 11 are the last at 12 and all at 10. Two more than all were bought before, at 12.
  expect(credited).toEqual([48, 30, -30, 112, -160, 160, -160, 184])
  // The stock began at 0, so these sums show just sales and returns.
  const stock = await shop.rows(sql`select move_store_no = ${night} as "isNight", sum(move_qty) as quantity
    from merc_movement where move_product_no = ${tea} group by 1 order by 1`)
  // The night store sold 5 and got 5 + 2 back, as the two surplus pieces follow the sale at 12.
  // The other store sold 13 and got 13 back.
  expect(stock).toEqual([
    { isNight: false, quantity: 0 },
    { isNight: true, quantity: 2 },
  ])
})

// The 22 pieces come from 21 invoices: 20 × 10 + 2 × 8 = 216. A return of 21 leaves out one of the
// oldest pieces and gives 208, and the last piece then brings its 8.
it('credits each of the daily deliveries that a recall brings back at once', async () => {
  const [tea, debtor] = [await shop.addProduct(), await shop.addDebtor()]
  await invoice(debtor, [lineOf(tea, 2, 8)])
  // The invoices are made in turn, so that the one at 8 stays the oldest.
  for (let day = 0; day < 20; day++) await invoice(debtor, [lineOf(tea, 1, 10)])
  const credited = []
  for (const quantity of [22, -22, 21, 1]) credited.push(await bringBack(debtor, tea, quantity))
  expect(credited).toEqual([216, -216, 208, 8])
})

// The first return of 3 fits the first invoice: 30. The second has to be put together from the
// other two: 2 × 12.05 + 11 = 35.10. Taking 3 back must then undo this later one, not the 30 of
// the single invoice.
it('takes a claim of several invoices back by the same, though an earlier one was for as many', async () => {
  const [tea, debtor] = [await shop.addProduct(), await shop.addDebtor()]
  for (const [quantity, price] of [
    [3, 10],
    [1, 11],
    [2, 12.05],
  ] as const)
    await invoice(debtor, [lineOf(tea, quantity, price)])
  const credited = []
  for (const quantity of [3, 3, -3, 3]) credited.push(await bringBack(debtor, tea, quantity))
  expect(credited).toEqual([30, 35.1, -35.1, 35.1])
})

// Each case changes what a claim was based on after it was made: the invoice's price, its debtor,
// its quantity, its product, or the product's own price. In the last case there is no invoice, so
// `corrected` is undefined.
it.each([
  ['invoice was corrected in its price', ({ tea }) => [lineOf(tea, 5, 12)]],
  ['invoice became another customer’s', ({ tea }) => [lineOf(tea, 5, 10.01)], true],
  ['invoice was emptied', ({ tea }) => [lineOf(tea, 0, 10.01)]],
  ['invoice got another product', ({ rice }) => [lineOf(rice, 5, 10.01)]],
  ['price went up, of goods that no invoice has sold', undefined],
] as [string, ((goods: { tea: number; rice: number }) => Row[])?, boolean?][])(
  'takes a claim back as it was credited once its %s',
  async (_, corrected, isMoved) => {
    // Two pieces at 10.01 with 7 % are 21.42 and one is 10.71, which are the credits expected
    // below.
    const prdt_vat_group = await shop.addTax('Exclude', 7)
    const tea = await shop.addProduct({ prdt_vat_group, prdt_price: 10.01 })
    const goods = { tea, rice: await shop.addProduct() }
    const [debtor, other] = [await shop.addDebtor(), await shop.addDebtor()]
    // The header is kept for the correction; without an invoice the claims go by the product's
    // price of 10.01.
    const [sold] = corrected ? await invoice(debtor, [lineOf(tea, 5, 10.01)]) : []
    // Two claims of different sizes, so that each has to find its own amount again when it is
    // taken back.
    const credited = [await bringBack(debtor, tea, 2), await bringBack(debtor, tea, 1)]
    const billHeader = { ...sold, hd_customer: isMoved ? other : debtor }
    // Replaces the invoice's lines, and its debtor too when `isMoved` is set, while the claims for
    // it stand.
    if (corrected)
      await stored(admin.put('/api/BillHeader/TaxInvoice/Update', { billHeader, billDetail: corrected(goods) }))
    // By the new price of 13, two pieces would be 27.82 instead of 21.42, so a mix-up would show.
    await shop.rows(sql`update productmst set prdt_price = 13 where prdt_no = ${tea}`)
    // What he buys otherwise doesn't count.
    await invoice(debtor, [lineOf(tea, 9, 20)])
    credited.push(await bringBack(debtor, tea, -2), await bringBack(debtor, tea, -1))
    expect(credited).toEqual([21.42, 10.71, -21.42, -10.71])
    // Adds the claims' postings up for each account and their movements for each store. Only what
    // doesn't come to 0 is selected.
    const left = await shop.rows(sql`
      with claims as (select cm_posting from middle_claim_memo where cm_debtor = ${debtor})
      select lg_acno, sum(lg_debit - lg_credit) from ledger_detail join claims on cm_posting = lg_transno
      group by 1 having sum(lg_debit - lg_credit) <> 0
      union all
      select move_store_no, sum(move_qty) from merc_movement join claims on cm_posting = move_posting
      group by 1 having sum(move_qty) <> 0`)
    // Equal credits alone would not show a tax booked to another account or goods moved in another
    // store; an empty result does.
    expect(left).toEqual([])
  },
)

// Without an invoice a claim goes by the price of its day: 812 × 12.35 = 10028.20, 1000 × 13.10 =
// 13100 and 812 × 12.80 = 10393.60. Each must come back as the same sum, whatever the price is by
// then.
it('takes back what no invoice has sold at the price of its own day, and all of it to the cent', async () => {
  const [rice, debtor] = [await shop.addProduct({ prdt_price: 12.35 }), await shop.addDebtor()]
  const credited = [await bringBack(debtor, rice, 812)]
  // The second quantity equals that of the first claim on purpose, so that two claims for 812
  // stand at different prices.
  for (const [price, quantity] of [
    [13.1, 1000],
    [12.8, 812],
  ] as const) {
    await shop.rows(sql`update productmst set prdt_price = ${price} where prdt_no = ${rice}`)
    credited.push(await bringBack(debtor, rice, quantity))
  }
  // Of the two claims for 812 the later one goes first. `readCredited` then finds that its group
  // adds up to 0 pieces and passes on to the earlier one.
  for (const quantity of [-1000, -812, -812]) credited.push(await bringBack(debtor, rice, quantity))
  expect(credited).toEqual([10028.2, 13100, 10393.6, -13100, -10393.6, -10028.2])
  // A part of one may be any of them.
  credited.length = 0
  // 7 + 5 pieces come in and 3 × 4 go out, but no claim was for 4. Each step has another price,
  // and still the last one has to clear the rest.
  for (const quantity of [7, 5, -4, -4, -4]) {
    credited.push(await bringBack(debtor, rice, quantity))
    await shop.rows(sql`update productmst set prdt_price = prdt_price + 1.07 where prdt_no = ${rice}`)
  }
  // Counted in cents and rounded, since the sum of fractions may miss 0 by a tiny amount.
  expect(Math.round(credited.reduce((sum, amount) => sum + amount, 0) * 100)).toBe(0)
})

// The same sale is returned in two halves, once while its store is open and once after its st_flag
// was set to 0. The goods then have to go elsewhere.
it('gives goods back to the store that sold them, and to the first one once that is closed', async () => {
  const [debtor, tea] = [await shop.addDebtor(), await shop.addProduct()]
  const seller = await shop.insert('storemst', 'st_no', { st_code: 'SHUT', st_name1: 'Night Market', st_flag: 1 })
  await shop.rows(sql`update bill_control set bilctrl_store = ${seller} where bilctrl_name = 'INV'`)
  await invoice(debtor, [lineOf(tea, 2, 10)])
  // Reset before the returns, so that only the sale itself still points to the seller's store.
  await shop.rows(sql`update bill_control set bilctrl_store = null where bilctrl_name = 'INV'`)
  await bringBack(debtor, tea, 1)
  await shop.rows(sql`update storemst set st_flag = 0 where st_no = ${seller}`)
  await bringBack(debtor, tea, 1)
  // Movements with a posting but no invoice number are those of the claims; in the order of their
  // postings the first return comes first.
  expect(
    await shop.rows(sql`select move_store_no = ${seller} as "isSeller", move_qty from merc_movement
      where move_product_no = ${tea} and move_transno is null and move_posting is not null order by move_posting`),
  ).toEqual([
    { isSeller: true, move_qty: 1 },
    { isSeller: false, move_qty: 1 },
  ])
})

// Keeps its own simple books in `sums` while 120 random sales and returns go through the service,
// then compares them with what the database and the sales report say. A change to the rules for
// choosing an invoice has to be made in the loop here as well.
it('agrees with a second calculator over random sales and returns, while prices, taxes and stores change', async () => {
  // A fixed seed makes each run take the same steps, so a failure can be repeated.
  let seed = 2027
  // A multiplicative generator whose products stay below 2^53 and are thus exact. Each call moves
  // the seed on, so adding, removing or reordering one changes all later choices.
  const pick = <One>(all: readonly One[]): One => all[(seed = (seed * 48_271) % 2_147_483_647) % all.length]!
  // At most three numbers, in a fixed order, as the random choice goes by position.
  const numbers = async (column: string, table: string, where = 'true') =>
    (await shop.rows(sql`select ${raw(column)} as no from ${raw(table)} where ${raw(where)} order by 1 limit 3`)).map(
      ({ no }) => no as number,
    )
  const stores = await numbers('st_no', 'storemst', 'st_flag = 1')
  const taxAccounts = await numbers('acct_no', 'accountmst', `acct_code in ('410-000', '420-000')`)
  // Few debtors and products, so that the same pair often meets again and has several sales to
  // choose from.
  const debtors = await Promise.all([1, 2].map(() => shop.addDebtor()))
  const tax = await shop.addTax('Exclude', 5)
  const goods = await Promise.all([1, 2, 3].map(() => shop.addProduct({ prdt_vat_group: tax, stock: 0 })))

  // What the books should hold, under keys such as `debtor 5` or `stock 1 7`. `found` must use the
  // same keys further down.
  const sums = new Map<string, number>()
  // Rounds after each step, so that errors of binary fractions don't grow over the run.
  const add = (what: string, value: number) => sums.set(what, Math.round(((sums.get(what) ?? 0) + value) * 100) / 100)
  /** What a debtor paid for a piece of a product: all amounts are whole, so that nothing is ever rounded. */
  const sales = new Map<string, { paid: number; rate: number; account: number; store: number; left: number }[]>()
  // These accounts are shared with other tests, so only the difference counts. Debtors and goods
  // are new and start from nothing.
  const before = await booked(taxAccounts)
  for (let step = 0; step < 120; step++) {
    const [debtor, product] = [pick(debtors), pick(goods)]
    // The sales of this pair, the oldest first, which is why `findLast` below finds the newest.
    const own = sales.get(`${debtor} ${product}`) ?? []
    const quantity = pick([1, 2, 3, 7])
    // Without a sale there is nothing to return. In that case `pick` isn't called either, and the
    // seed stays where it is.
    if (own.length && pick([true, false])) {
      const type = pick(['RTN', 'DMG'])
      const credited = await bringBack(debtor, product, quantity, type)
      let amount = 0
      // The newest sale that can take the whole return wins, even when a still newer one has a
      // part of it left.
      const whole = own.findLast(({ left }) => left >= quantity)
      // Failing that, the newest sale with something left; once all are used up, the very last
      // sale.
      const first = whole ?? own.findLast(({ left }) => left > 0) ?? own.at(-1)!
      // With 1 left of an older and 2 of a newer sale, a return of 7 takes 2 from the newer and 1
      // from the older. The other 4 go by `first`, the newer one again, whose `left` falls to -4
      // and which is then passed over.
      for (let rest = quantity; rest > 0; ) {
        const sold = whole ?? own.findLast(({ left }) => left > 0) ?? first
        const pieces = sold.left > 0 ? Math.min(sold.left, rest) : rest
        sold.left -= pieces
        rest -= pieces
        amount += pieces * sold.paid * (1 + sold.rate / 100)
        // The tax goes back at the rate and on the account of the sale, not at those set since.
        add(`account ${sold.account}`, -pieces * sold.paid * (sold.rate / 100))
        // Damaged goods are credited with their tax, but neither return to the stock nor lower the
        // sales figures.
        if (type === 'DMG') continue
        add(`stock ${sold.store} ${product}`, pieces)
        add(`sold ${product}`, -pieces)
        add(`net ${product}`, -pieces * sold.paid)
      }
      // The amount here is a sum of fractions, so it is compared to six places rather than
      // exactly.
      expect(credited, `return ${step}`).toBeCloseTo(amount, 6)
      add(`debtor ${debtor}`, -amount)
      continue
    }
    // Chosen so that amounts come out in full cents: 125 at 5 % bears 6.25 of tax, and 125 less 20
    // % is 100.
    const [price, rate, discount] = [pick([100, 125, 250]), pick([5, 10]), pick([0, 20])]
    const [account, store] = [pick(taxAccounts), pick(stores)]
    // Rate, account and store are set before the invoice is made and recorded with the sale below,
    // as later steps change them again.
    await shop.rows(sql`update vatmst set vat_rate = ${rate}, vat_acno = ${account} where vat_no = ${tax}`)
    await shop.rows(sql`update bill_control set bilctrl_store = ${store} where bilctrl_name = 'INV'`)
    await invoice(debtor, [lineOf(product, quantity, price)], { bill_discount_by_percent: discount })
    const paid = price * (1 - discount / 100)
    // The list is copied, but its entries stay the same objects, so what returns took off `left`
    // is kept.
    sales.set(`${debtor} ${product}`, [...own, { paid, rate, account, store, left: quantity }])
    add(`debtor ${debtor}`, quantity * paid * (1 + rate / 100))
    add(`account ${account}`, quantity * paid * (rate / 100))
    add(`stock ${store} ${product}`, -quantity)
    add(`sold ${product}`, quantity)
    add(`net ${product}`, quantity * paid)
  }

  // The same figures as read from the service, under the same keys as in `sums`.
  const found = new Map<string, number>()
  const after = await booked(taxAccounts)
  // What was on the account before is taken off, rounded again to cents.
  for (const account of taxAccounts)
    found.set(`account ${account}`, Math.round((after[account]! - before[account]!) * 100) / 100)
  for (const { no, owed } of await shop.rows(
    sql`select dbtr_no as no, dbtr_balance as owed from debtormst where dbtr_no = any(${debtors})`,
  ))
    found.set(`debtor ${no as number}`, owed as number)
  for (const { store, product, stock } of await shop.rows(sql`
    select move_store_no as store, move_product_no as product, sum(move_qty) as stock from merc_movement
    where move_product_no = any(${goods}) and move_qty <> 0 group by 1, 2`))
    found.set(`stock ${store as number} ${product as number}`, stock as number)
  // The sales were all made today, so both periods must show the same figures.
  for (const period of ['Today', 'Yearly']) {
    const { data } = await stored(admin.get(`/api/BillHeader/TopSelling/${period}/ByStore/ViewBy/9999/0`))
    // The report also names goods of other tests, which have no key in `sums`.
    for (const { prdt_no, qty_sales, nett_sales } of (data as Row[]).filter((row) =>
      goods.includes(Number(row.prdt_no)),
    )) {
      found.set(`sold ${prdt_no as number}`, qty_sales as number)
      found.set(`net ${prdt_no as number}`, nett_sales as number)
    }
    // Compares whole objects, so a key that just one side has fails as well as a different number.
    expect(Object.fromEntries(found), period).toEqual(Object.fromEntries(sums))
  }
})

/** What stands on each of these accounts, credits positive. */
const booked = async (accounts: readonly number[]): Promise<Record<number, number>> =>
  Object.fromEntries(
    (
      await shop.rows(sql`select acct_no, -acct_balance as balance from accountmst where acct_no = any(${accounts})`)
    ).map(({ acct_no, balance }) => [acct_no, balance]),
  )

// Takes one invoice through claims and corrections by two people. Both ways lower what the debtor
// owes, so each has to notice the other. Whether a step asks depends on what still stands from the
// steps before, so their order can't be changed.
it('asks a clerk before goods that came back once are credited twice, by claims and by corrections', async () => {
  const [pen, file, debtor] = [await shop.addProduct(), await shop.addProduct(), await shop.addDebtor()]
  // Three files stand on the invoice throughout as goods that aren't concerned; `back` adds pens
  // at a price below 0.
  const sell = (quantity: number, back = 0) => [
    lineOf(pen, quantity, 10),
    lineOf(file, 3, 10),
    ...(back ? [lineOf(pen, back, -10)] : []),
  ]
  // Replaced after each stored correction, because the next one has to start from the current
  // header.
  let [header] = await invoice(debtor, sell(6))
  const returned = { cm_type: 'RTN', cm_debtor: debtor, cm_product_no: pen, cm_reason: 1, cm_remark: 'Back' }
  const clerk = await test.signIn('accounts')
  // An empty `answers` lets the service ask; leaving it out, as `bringBack` does, skips the
  // questions.
  const claim = (quantity: number, answers?: string, by = clerk) =>
    by.put('/api/MiddleClaimMemo/Create/New', { ...returned, cm_qty: String(quantity), answers })
  const correct = async (quantity: number, answers?: string, back = 0) => {
    // An undefined field drops out of the JSON, so the old total isn't sent along with changed
    // lines.
    const billHeader = { ...header, bill_amt: undefined }
    const answer = await admin.put('/api/BillHeader/TaxInvoice/Update', {
      billHeader,
      billDetail: sell(quantity, back),
      answers,
    })
    // A refused correction leaves the header as it was for the next attempt.
    if (answer.status === 200) [header] = answer.body
    return answer
  }
  const asked = { status: 409, body: { question: 'isFurther', needsYes: true } }
  const goodsIn = ({ body }: { body: any }) => body.values.goods
  // The first claim passes without a question, as nothing has come back yet. Its reference is what
  // later questions must name.
  const nameOfPen = `2 × Tea (${(await stored(claim(2, '')))[0].reference})`

  // From 6 pens to 4 takes off as many as the clerk has just claimed.
  const again = await correct(4, '')
  expect(again).toMatchObject(asked)
  expect(goodsIn(again)).toBe(nameOfPen)
  // More of them, other goods and what a program means are no return.
  expect((await correct(7, '')).status).toBe(200)
  // One fewer than before, but sent without `answers`, so it isn't asked about; the next one
  // brings its yes along.
  expect((await correct(6)).status).toBe(200)
  expect((await correct(5, 'isFurther=yes')).status).toBe(200)

  // Each knows what he has entered himself.
  const repeated = await claim(2, '')
  // The clerk claimed 2 himself, so he is shown the pen that the administrator took off the
  // invoice. The administrator is shown the clerk's claim instead.
  expect(repeated).toMatchObject(asked)
  expect(goodsIn(repeated)).toBe(`1 (${header.hd_refno})`)
  // A claim is for one product, so its question leaves the product's name out.
  expect(goodsIn(await claim(2, '', admin))).toBe(nameOfPen.replace(' × Tea', ''))
  // Whoever has said once that this came back besides isn't asked at each further return.
  await stored(claim(2, 'isFurther=yes'))
  await stored(claim(1, ''))
  // Takes back the claims of 2 and 1; the first claim of 2 still stands until the next but one
  // step.
  await stored(claim(-3, ''))
  // Once both are taken back, the next return is a new one.
  await stored(claim(-2, ''))
  // Puts the invoice back to 6 pens, so that neither a claim nor a correction is left to ask
  // about.
  await stored(correct(6, ''))
  await stored(claim(2, '', admin))
  // A correction that took all of them off leaves no invoice to credit them by.
  await stored(claim(-2, ''))
  await stored(correct(0, ''))
  // All six pens left the invoice by the correction, so claiming six would credit them again.
  expect(goodsIn(await claim(6, ''))).toBe(`6 (${header.hd_refno})`)

  // An invoice can take goods back itself, by a price below 0: more of these credit more, fewer less.
  await stored(correct(6, '', 1))
  // Passes because the claims have all been taken back by now.
  await stored(correct(6, '', 3))
  expect(goodsIn(await claim(2, ''))).toBe(`2 (${header.hd_refno})`)
  await stored(claim(2, 'isFurther=yes'))
  // Taking fewer pens back credits less and isn't asked about; going from 2 to 3 again is, since
  // the confirmed claim of 2 stands.
  await stored(correct(6, '', 2))
  expect(goodsIn(await correct(6, '', 3))).toMatch(/^2 × Tea/)
})

it('asks a clerk before old parts that a driver’s invoice has taken back are credited by a claim, and the other way round', async () => {
  const [battery, old] = [await shop.addProduct(), await shop.addProduct()]
  const driver = await test.signIn('sales')
  const claim = (cm_debtor: number, quantity: number, by = admin) => {
    const back = { cm_type: 'RTN', cm_debtor, cm_product_no: old, cm_reason: 1, cm_remark: 'Slip' }
    // Both helpers send empty `answers`, so that each entry can be questioned.
    return by.put('/api/MiddleClaimMemo/Create/New', { ...back, cm_qty: String(quantity), answers: '' })
  }
  const sell = (hd_customer: number, back: number, by = driver) =>
    by.put('/api/BillHeader/TaxInvoice/Create', {
      billHeader: { hd_type2: 'INV', hd_customer, hd_trandate: today() },
      billDetail: [lineOf(battery, 4, 165), ...(back ? [lineOf(old, back, -15.5)] : [])],
      answers: '',
    })
  const [first, second] = [await shop.addDebtor(), await shop.addDebtor()]
  // Here the old parts are on the invoice already, so its number has to appear in the question for
  // the claim.
  const [{ hd_refno }] = await stored(sell(first, 3))
  await stored(claim(second, 3))
  const again = await claim(first, 3)
  expect(again).toMatchObject({ status: 409, body: { question: 'isFurther' } })
  expect(again.body.values.goods).toBe(`3 (${hd_refno})`)
  // Another number came besides, such as to the yard.
  await stored(claim(first, 2))

  // An invoice without old parts passes despite the claim. It is then used to show that adding
  // them by a correction asks just as a new invoice does.
  const [billHeader] = await stored(sell(second, 0))
  const asked = { status: 409, body: { question: 'isFurther' } }
  expect(await sell(second, 3)).toMatchObject(asked)
  const billDetail = [lineOf(battery, 4, 165), lineOf(old, 3, -15.5)]
  expect(await driver.put('/api/BillHeader/TaxInvoice/Update', { billHeader, billDetail, answers: '' })).toMatchObject(
    asked,
  )
})

// Later purchases leave enough pieces for a second credit, so the quantity sold can't reveal a
// double entry. What tells is the same quantity entered by someone else.
it('asks a clerk before what rots at a daily buyer is credited twice, though he has bought again since', async () => {
  const [mango, debtor] = [await shop.addProduct(), await shop.addDebtor()]
  const salesman = await test.signIn('accounts')
  const buy = () => invoice(debtor, [lineOf(mango, 50, 10)])
  const claim = (by: Caller, quantity: number, answers = '') => {
    const rotten = { cm_type: 'DMG', cm_debtor: debtor, cm_product_no: mango, cm_reason: 1, cm_remark: 'Rotten' }
    return by.put('/api/MiddleClaimMemo/Create/New', { ...rotten, cm_qty: String(quantity), answers })
  }
  await buy()
  // The claim that the colleague's entry of 7 must be matched with further down.
  const [{ reference }] = await stored(claim(salesman, 7))
  // He knows what he has entered himself, such as by mistake.
  for (const quantity of [3, 3, 4, -4]) await stored(claim(salesman, quantity))
  await buy()
  // Same goods, same number, other login: asked, although 50 more were bought in between.
  const again = await claim(admin, 7)
  expect(again).toMatchObject({ status: 409, body: { question: 'isFurther' } })
  expect(again.body.values.goods).toBe(`7 (${reference})`)
  // Other quantities, and what comes back time and again, are no second entry.
  for (const quantity of [2, 3, 4]) await stored(claim(admin, quantity))
  // The yes settles it, so the salesman's next 7 after another purchase passes without a question.
  await stored(claim(admin, 7, 'isFurther=yes'))
  await buy()
  await stored(claim(salesman, 7))
  // Once he has brought some back on another day, too, both know him.
  await shop.rows(sql`update middle_claim_memo set cm_date = cm_date - 1 where cm_debtor = ${debtor}`)
  // With claims on two different days, neither of them is asked any more.
  for (const by of [salesman, admin]) await stored(claim(by, 5))
})

// Amounts without goods have no quantity to compare, so amount, remark, login and time decide. The
// second half sets claims against journals and against invoices with a price below 0, which credit
// a debtor as well.
it('asks a clerk before a debtor is credited with the same amount twice, but not at each week’s rebate', async () => {
  const clerk = await test.signIn('accounts')
  // Opens a fresh debtor unless one is given, so that the claims of one part don't influence the
  // next.
  const openAccount = async (debtor?: number) => {
    const cm_debtor = debtor ?? (await shop.addDebtor())
    const credit = async (cm_amount: string, cm_remark: string, by = clerk, answers = '') => {
      const sent = { cm_type: 'RBT', cm_debtor, cm_amount, cm_reason: 1, cm_remark, answers }
      return (await by.put('/api/MiddleClaimMemo/Create/New', sent)).status
    }
    // Moves both the claim's date and its time of entry back, as if the week had really passed.
    const waitWeek = () =>
      shop.rows(sql`update middle_claim_memo set cm_date = cm_date - 7, cm_sys_add_date = cm_sys_add_date - interval '7 days'
        where cm_debtor = ${cm_debtor}`)
    return { credit, waitWeek }
  }
  // The same clerk is asked when amount and remark agree apart from upper and lower case. Another
  // amount, or the same one with another remark, passes.
  const listed = await openAccount()
  expect(await listed.credit('9.85', 'Surplus')).toBe(200)
  expect(await listed.credit('9.85', 'surplus')).toBe(409)
  expect(await listed.credit('9.80', 'Surplus')).toBe(200)
  expect(await listed.credit('9.85', 'Wrong price')).toBe(200)

  const { credit, waitWeek } = await openAccount()
  expect(await credit('12.5', 'Price of IV-7')).toBe(200)
  // From another login the same amount is asked about even under a different remark.
  expect(await credit('12.5', 'Letter', admin)).toBe(409)
  await waitWeek()
  // A week later the same amount counts as the next rebate, and then even twice on one day.
  expect(await credit('12.5', 'Week 2')).toBe(200)
  expect(await credit('12.5', 'Week 2')).toBe(200)
  await waitWeek()
  expect(await credit('12.5', 'Week 3')).toBe(200)

  // A colleague may have taken the journals' screen for it.
  const hotel = await addParty(clerk, 'Debtor')
  await stored(hotel.journal('CDN', '67.55'))
  const commission = await openAccount(hotel.no)
  // The journal credits 67.55 already, so the claim for as much is asked about, while 67.50 is
  // not.
  expect(await commission.credit('67.55', 'Commission', admin)).toBe(409)
  expect(await commission.credit('67.5', 'Commission', admin)).toBe(200)
  // The journal and the debtor's item it has posted are moved together, so that their dates still
  // agree.
  await shop.rows(sql`update middle_ledger_header set hd_transdate = hd_transdate - 2 where hd_vat_dbcr = ${hotel.no}`)
  await shop.rows(sql`update debtor_detail set apar_transdate = apar_transdate - 2 where apar_dbcr_no = ${hotel.no}`)
  expect(await hotel.keyedBy(admin).journal('CDN', '67.55', { answers: '' })).toMatchObject({
    status: 409,
    body: { question: 'isOtherCredit' },
  })

  // A farmer pays with rice: one writes it into an invoice, the other one credits it from the scale's slip.
  const [rice, farmer] = [await shop.addProduct(), await addParty(clerk, 'Debtor')]
  // 1235 × -8.41 is -10386.35, so the invoice itself credits the farmer.
  const [{ hd_refno }] = await invoice(farmer.no, [lineOf(rice, 1235, -8.41)])
  const weighed = (amount: string) => farmer.journal('CDN', amount, { answers: '' })
  // The journal is matched with the invoice by its amount alone; five cents less already pass.
  expect(await weighed('10386.35')).toMatchObject({ status: 409, body: { values: { reference: hd_refno } } })
  expect((await weighed('10386.30')).status).toBe(200)
  // Without a remark nothing tells that it is for something else.
  expect(await weighed('10386.30')).toMatchObject({ status: 409, body: { question: 'isOtherCredit' } })
  const write = (price: number) =>
    clerk.put('/api/BillHeader/TaxInvoice/Create', {
      billHeader: { hd_type2: 'INV', hd_customer: farmer.no, hd_trandate: today() },
      billDetail: [lineOf(rice, 1, price)],
      answers: '',
    })
  // The other way round: an invoice that would credit what the journal of 10386.30 has credited.
  // Ten cents less make it a different matter.
  expect(await write(-10386.3)).toMatchObject({ status: 409, body: { question: 'isFurther' } })
  expect((await write(-10386.2)).status).toBe(200)
})

// The discount of 14 is the difference between 4 × 178.50 = 714 and 4 × 175 = 700. `open` sets up
// a debtor with two invoices, and each order of credit and correction gets its own.
it('asks before a discount is both credited and taken off its invoice, whichever comes first', async () => {
  const [lamp, clerk] = [await shop.addProduct(), await test.signIn('accounts')]
  const open = async () => {
    const debtor = await shop.addDebtor()
    // Two invoices, so that a correction of the wrong size can be shown to pass on one while the
    // other is untouched.
    const [sold, other] = [
      await invoice(debtor, [lineOf(lamp, 4, 178.5)]),
      await invoice(debtor, [lineOf(lamp, 1, 96.35)]),
    ]
    const credit = (cm_amount: string, answers = '') => {
      const sent = { cm_type: 'RBT', cm_debtor: debtor, cm_amount, cm_reason: 1, cm_remark: 'Round sum', answers }
      return clerk.put('/api/MiddleClaimMemo/Create/New', sent)
    }
    // Rewrites the invoice's single line with another price, leaving the old total out.
    const charge = async ([billHeader]: Row[], quantity: number, price: number) => {
      const billDetail = [lineOf(lamp, quantity, price)]
      const sent = { billHeader: { ...billHeader, bill_amt: undefined }, billDetail, answers: '' }
      return admin.put('/api/BillHeader/TaxInvoice/Update', sent)
    }
    return { sold, other, credit, charge }
  }
  const credited = await open()
  const [{ reference }] = await stored(credited.credit('14'))
  // Takes just 1.00 off, which isn't the 14.00 credited, so nothing is asked.
  await stored(credited.charge(credited.other, 1, 95.35))
  expect(await credited.charge(credited.sold, 4, 175)).toMatchObject({
    status: 409,
    body: { question: 'isFurther', values: { goods: `14.00 (${reference})` } },
  })
  // Once the credit is taken back, the discount stands on the invoice alone.
  await stored(credited.credit('-14'))
  await stored(credited.charge(credited.sold, 4, 175))

  const lowered = await open()
  // Here the invoice is lowered first and the question comes with the credit, naming the invoice.
  // A credit of 13.95 passes.
  await stored(lowered.charge(lowered.sold, 4, 175))
  expect(await lowered.credit('14')).toMatchObject({
    status: 409,
    body: { question: 'isOtherCredit', values: { reference: lowered.sold[0].hd_refno, amount: '14.00' } },
  })
  await stored(lowered.credit('13.95'))
})

// One login enters everything, so the rule that a person knows his own entries would hide the
// repetition. It must not hold for what he entered on an earlier day.
it('asks whoever comes upon a slip on another day that was entered under his own login', async () => {
  const [rocket, debtor] = [await shop.addProduct(), await shop.addDebtor()]
  const claim = (quantity: number, cm_debtor = debtor) => {
    const unsold = { cm_type: 'RTN', cm_debtor, cm_product_no: rocket, cm_reason: 1, cm_remark: 'Not sold' }
    return admin.put('/api/MiddleClaimMemo/Create/New', { ...unsold, cm_qty: String(quantity), answers: '' })
  }
  // Two invoices of the same size, so that a second return of 30 still finds enough pieces sold.
  for (const quantity of [40, 40]) await invoice(debtor, [lineOf(rocket, quantity, 10)])
  const [{ reference }] = await stored(claim(30))
  await stored(claim(2))
  // Moves the time of entry alone; cm_date stays as it was. PostgreSQL runs the update in `bills`
  // even though the main statement doesn't read it.
  await shop.rows(sql`
    with bills as (
      update bill_header set hd_sys_add_date = hd_sys_add_date - interval '1 day' where hd_customer = ${debtor})
    update middle_claim_memo set cm_sys_add_date = cm_sys_add_date - interval '1 day' where cm_debtor = ${debtor}`)
  // There it goes by the other invoice, since this one has only 8 left.
  const again = await claim(30)
  expect(again).toMatchObject({ status: 409, body: { question: 'isFurther' } })
  expect(again.body.values.goods).toBe(`30 (${reference})`)
  // Another quantity isn't the same slip.
  await stored(claim(3))
  await invoice(debtor, [lineOf(rocket, 40, 10)])
  // After a further purchase, 30 may well come back once more, so this passes.
  await stored(claim(30))

  // The first time it may have been taken off the invoice.
  const other = await shop.addDebtor()
  const [billHeader] = await invoice(other, [lineOf(rocket, 40, 10)])
  // From 40 to 28 takes 12 off the invoice, the number that the claim below repeats.
  await stored(admin.put('/api/BillHeader/TaxInvoice/Update', { billHeader, billDetail: [lineOf(rocket, 28, 10)] }))
  await shop.rows(sql`update bill_header set hd_sys_add_date = hd_sys_add_date - interval '1 day',
    hd_sys_last_mod_date = hd_sys_last_mod_date - interval '1 day' where hd_customer = ${other}`)
  // Matched with the correction rather than with a claim, so the question names the invoice. Five
  // pieces pass.
  expect((await claim(12, other)).body.values?.goods).toBe(`12 (${billHeader.hd_refno as string})`)
  await stored(claim(5, other))
})

// Three lamps were sold. After two returns of 1, a claim of 2 damaged ones would make 4, so the
// clerk is asked. Once the 2 returned are taken back, 2 and then 1 damaged ones make exactly 3 and
// pass.
it('asks a clerk who enters as damaged what he has entered as returned, where no more was sold', async () => {
  const [lamp, debtor] = [await shop.addProduct(), await shop.addDebtor()]
  await invoice(debtor, [lineOf(lamp, 3, 89.05)])
  const claim = async (cm_type: string, cm_qty: string) => {
    const back = {
      cm_type,
      cm_debtor: debtor,
      cm_product_no: lamp,
      cm_reason: 1,
      cm_remark: 'Back',
      cm_qty,
      answers: '',
    }
    // Just the status is needed, as the sequence as a whole is compared below.
    return (await admin.put('/api/MiddleClaimMemo/Create/New', back)).status
  }
  const statuses = []
  for (const [type, quantity] of [
    ['RTN', '1'],
    ['RTN', '1'],
    ['DMG', '2'],
    ['RTN', '-2'],
    ['DMG', '2'],
    ['DMG', '1'],
  ] as const)
    statuses.push(await claim(type, quantity))
  expect(statuses).toEqual([200, 200, 409, 200, 200, 200])
})

// An order isn't a charge. Returns against goods that were only ordered have to be questioned,
// unless the order is for today.
it('asks a clerk before goods are credited that were only on order, such as what a shop had on trial', async () => {
  const [scarf, debtor] = [await shop.addProduct(), await shop.addDebtor()]
  // `days` moves the order's date from today; -1 is yesterday.
  const order = (days: number, quantity: number) =>
    stored(
      admin.put('/api/OrderHeader/SalesOrder/Create', {
        ordHeader: { hd_type2: 'SO', hd_customer: debtor, hd_trandate: addDays(today(), days) },
        ordDetail: [lineOf(scarf, quantity, 60.05)],
      }),
    )
  const claim = async (cm_qty: string) => {
    const back = { cm_type: 'RTN', cm_debtor: debtor, cm_product_no: scarf, cm_reason: 1, cm_remark: 'Unsold', cm_qty }
    const { status, body } = await admin.put('/api/MiddleClaimMemo/Create/New', { ...back, answers: '' })
    // Gives 200 for success and otherwise the question's name, so that both fit into one
    // comparison.
    return status === 200 ? status : body.question
  }
  await order(0, 5)
  // The second claim takes the first one back, so nothing is left over for the steps below.
  expect([await claim('1'), await claim('-1')], 'ordered for today').toEqual([200, 200])
  await order(-1, 8)
  expect(await claim('2')).toBe('isCharged')
  await invoice(debtor, [lineOf(scarf, 3, 60.05)])
  // With 3 sold, a claim for 4 exceeds the invoice and one for 3 doesn't. The awaits in the array
  // run in order, and the refused claim of 4 stores nothing.
  expect([await claim('4'), await claim('3')], 'more than was sold; as many').toEqual(['isCharged', 200])
})

// Each parcel is one phone at the same price, so neither quantity nor amount can tell two apart.
// The number in the remark has to.
it('asks a clerk before a marketplace’s parcel is credited again from its list, though parcels come each day', async () => {
  const [phones, lamp, debtor] = [await shop.addProduct(), await shop.addProduct(), await shop.addDebtor()]
  const colleague = await test.signIn('accounts')
  // Enough of both goods is sold that no claim here fails for want of a sale.
  for (const goods of [phones, lamp]) await invoice(debtor, [lineOf(goods, 40, 28.55)])
  const claim = async (cm_remark: string, by = admin, cm_product_no = phones, cm_qty = '1') => {
    const back = { cm_type: 'RTN', cm_debtor: debtor, cm_product_no, cm_reason: 1, cm_remark, cm_qty, answers: '' }
    return by.put('/api/MiddleClaimMemo/Create/New', back)
  }
  const [{ reference }] = await stored(claim('PK-88123, no box'))
  // Two days back, so that the repetition isn't found merely because it falls on the same day.
  await shop.rows(sql`update middle_claim_memo set cm_date = cm_date - 2, cm_sys_add_date = cm_sys_add_date - interval '2 days'
    where cm_debtor = ${debtor}`)
  // None of these is the parcel 88123: a neighbouring number, a longer one that ends in the same
  // digits, and a month that is the same for several parcels.
  for (const other of ['PK-88124', 'PK-188123', 'Feb 2027', 'Feb 2027']) await stored(claim(other))
  // The number alone, without its prefix and the words after it, must still lead to the first
  // claim.
  const again = await claim('88123', colleague)
  expect(again).toMatchObject({
    status: 409,
    body: { question: 'isOtherCredit', values: { reference, amount: '28.55' } },
  })
  // Another thing out of the same parcel; and this one, once its claim is taken back.
  await stored(claim('PK-88123', colleague, lamp))
  // Taking the phone's claim back frees the parcel's number for a new one.
  await stored(claim('PK-88123', admin, phones, '-1'))
  await stored(claim('PK-88123', colleague))
})

// Two debtors go through the two orders: `credited` gets the money first and then a free camera,
// `replaced` the free camera first and then the money.
it('asks before a broken piece is both credited and replaced free of charge, whichever comes first', async () => {
  const camera = await shop.addProduct({ prdt_name1: 'Camera' })
  const back = { cm_type: 'DMG', cm_product_no: camera, cm_reason: 1, cm_remark: 'Broken', cm_qty: '1' }
  const claim = (cm_debtor: number, answers = '') =>
    admin.put('/api/MiddleClaimMemo/Create/New', { ...back, cm_debtor, answers })
  const give = (hd_customer: number, billDetail: Row[], answers = '') => {
    const billHeader = { hd_type2: 'INV', hd_customer, hd_trandate: today() }
    return admin.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail, answers })
  }
  // The free line is used both along with a sale and on an invoice of its own; only the latter
  // looks like a replacement.
  const [sold, free] = [lineOf(camera, 4, 350), lineOf(camera, 1, 0, { foc: 1 })]
  const [replaced, credited] = [await shop.addDebtor(), await shop.addDebtor()]
  // One was on trial, and every fifth is free: neither says anything of a broken one.
  await stored(give(credited, [free]))
  // Both debtors now have four charged cameras and one free one on the same invoice.
  for (const debtor of [replaced, credited]) await stored(give(debtor, [sold, free]))

  const [{ reference }] = await stored(claim(credited))
  // The claim stands, so a free camera by itself would compensate the same piece twice.
  expect(await give(credited, [free])).toMatchObject({
    status: 409,
    body: { question: 'isPaidBack', values: { goods: `1 × Camera (${reference})` } },
  })
  // He buys a new one instead, and the next free one is another matter.
  await stored(give(credited, [lineOf(camera, 1, 350)]))
  // Passes because of the purchase just before, although the claim still stands.
  await stored(give(credited, [free]))

  const [{ hd_refno }] = await stored(give(replaced, [free]))
  // The free camera went out first here, so the question names its invoice.
  expect(await claim(replaced)).toMatchObject({
    status: 409,
    body: { question: 'isReplaced', values: { goods: `1 (${hd_refno})` } },
  })
  await stored(claim(replaced, 'isReplaced=yes'))

  // Of some samples nobody brings back just one.
  const sampled = await shop.addDebtor()
  // Three free pieces on one invoice don't match a single broken one, so the claim passes unasked.
  for (const line of [sold, lineOf(camera, 3, 0, { foc: 1 })]) await stored(give(sampled, [line]))
  await stored(claim(sampled))
})

// Lines with a price below 0 bring goods in instead of taking them out. The test first follows the
// stock through such lines, then bends movements by hand to see what corrections make of them.
it('takes empties back into the stock, and their deposit at its price, whether or not bottles left on the same bill', async () => {
  const [water, bottle, customer] = [await shop.addProduct(), await shop.addProduct(), await addParty(admin, 'Debtor')]
  const inStock = async () =>
    (
      await shop.rows(sql`select sum(move_qty) as stock from present_stock where move_product_no in (${water}, ${bottle})
        group by move_product_no order by move_product_no`)
    ).map(({ stock }) => stock)
  const [billHeader] = await invoice(customer.no, [lineOf(water, 5, 12), lineOf(bottle, 5, 20), lineOf(bottle, 4, -20)])
  // Both started at 50: 50 - 5 = 45 for the water, and 50 - 5 + 4 = 49 for the bottles.
  expect(await inStock()).toEqual([45, 49])
  expect(await bringBack(customer.no, bottle, 1)).toBe(20)
  await invoice(customer.no, [lineOf(bottle, 2, -20)])
  // One bottle came back by a claim and two by an invoice that holds nothing else: 49 + 1 + 2 =
  // 52.
  expect(await inStock()).toEqual([45, 52])
  // An older version has taken the empties out of the stock. The paid invoice can still be printed and corrected.
  const paid = (await customer.open()).filter(({ total }) => total === 80)
  // The invoice comes to 60 + 100 - 80 = 80, by which it was picked out of the open items. It is
  // paid in full before it is corrected.
  await stored(customer.receipt('80', paid))
  // Finds a movement by its present quantity, product and invoice, and changes nothing when there
  // is no such movement.
  const setMove = ({ hd_transno }: Row, from: number, to: number) =>
    shop.rows(sql`update merc_movement set move_qty = ${to} where move_qty = ${from} and move_product_no = ${bottle}
      and move_transno = ${hd_transno}`)
  const correct = (header: Row, billDetail: Row[]) =>
    stored(admin.put('/api/BillHeader/TaxInvoice/Update', { billHeader: header, billDetail }))
  await setMove(billHeader, 4, -4)
  const same = [lineOf(water, 5, 12), lineOf(bottle, 5, 20), lineOf(bottle, 4, -20)]
  // The lines stay the same and only hd_yourno changes, so this has to succeed although the
  // movement was turned round.
  await correct({ ...billHeader, hd_yourno: 'PO 7' }, same)
  await setMove(billHeader, -4, 4)
  // Once the empties are counted, a correction moves only what it changes, however often.
  let [unpaid] = await invoice(customer.no, [lineOf(water, 3, 12), lineOf(bottle, 2, -20)])
  await setMove(unpaid, 2, -2)
  // Taken after the movement was turned round, so that the comparison below shows the corrections'
  // effect alone.
  const counted = (await inStock()) as [number, number]
  for (const [bottles, waters] of [
    [2, 1],
    [2, 2],
    [3, 2],
  ] as const)
    [unpaid] = await correct(unpaid, [lineOf(water, waters, 12), lineOf(bottle, bottles, -20)])
  // Water goes from 3 sold to 2 and bottles from 2 brought back to 3, so each stock rises by 1,
  // whatever the steps between.
  expect(await inStock()).toEqual([counted[0] + 1, counted[1] + 1])
  await shop.rows(sql`delete from merc_movement where move_qty = -4 and move_transno = ${unpaid.hd_transno}`)
})

// 900 sold less 400 taken back are 500; counting the 400 as a sale would show 1300.
it('counts what an invoice takes back in exchange as returned, not as sold once more', async () => {
  const [part, customer] = [await shop.addProduct(), await shop.addDebtor()]
  await invoice(customer, [lineOf(part, 900, 20)])
  await invoice(customer, [lineOf(part, 400, -20)])
  for (const period of ['Today', 'Yearly']) {
    // Today's invoices fall into both periods, so the figure has to agree in each report.
    const { data } = await stored(admin.get(`/api/BillHeader/TopSelling/${period}/ByStore/ViewBy/9999/0`))
    expect(data.find(({ prdt_no }: Row) => prdt_no === part)?.qty_sales, period).toBe(500)
  }
})

// 40 pieces at 9 make 360, more than the debtor's limit of 100, so the invoice waits with
// hd_active 0. A claim made now would go by the product's own price of 12 rather than by the 9
// charged.
it('asks a clerk before goods are credited otherwise than their invoice charges, which still waits for approval', async () => {
  const [rocket, debtor] = [await shop.addProduct({ prdt_price: 12 }), await shop.addDebtor({ dbtr_limit: 100 })]
  const clerk = await test.signIn('accounts')
  const claim = (quantity: number, answers?: string, cm_product_no = rocket) => {
    const back = { cm_type: 'RTN', cm_debtor: debtor, cm_product_no, cm_reason: 1, cm_remark: 'Not sold' }
    return clerk.put('/api/MiddleClaimMemo/Create/New', { ...back, cm_qty: String(quantity), answers })
  }
  // Two days ago, because an invoice of today doesn't lead to the question, as the mask below
  // shows.
  const hd_trandate = addDays(today(), -2)
  const [waiting] = await invoice(debtor, [lineOf(rocket, 40, 9)], { hd_trandate })
  expect(waiting.hd_active).toBe(0)
  // Five pieces are 60.00 by the product's price and 45.00 by the waiting invoice; the question
  // shows both.
  expect(await claim(5, '')).toMatchObject({
    status: 409,
    body: { question: 'isUndecided', values: { invoices: waiting.hd_refno, amount: '60.00', charged: '45.00' } },
  })
  // Neither what costs as much anyway, nor what has left only today.
  const [popper, mask] = [await shop.addProduct({ prdt_price: 9 }), await shop.addProduct({ prdt_price: 12 })]
  // The popper costs 9 either way, so waiting changes nothing. The mask differs in price like the
  // rocket, but its invoice is of today.
  await invoice(debtor, [lineOf(popper, 40, 9)], { hd_trandate })
  await invoice(debtor, [lineOf(mask, 40, 9)])
  for (const product of [popper, mask]) await stored(claim(5, '', product))

  const { data: requests } = await stored(clerk.get('/api/BillRequestApproval/GetListing'))
  // The space after the number keeps a longer number that begins alike from matching.
  const request = requests.find(({ req_desc }: Row) => String(req_desc).startsWith(`${waiting.hd_refno as string} `))
  await stored(clerk.put('/api/BillRequestApproval/updateApproveStatus', request))
  // Once approved, the invoice counts as a sale, so the same claim passes and credits 5 × 9 = 45.
  expect(await stored(claim(5, ''))).toMatchObject([{ cm_amount: 45 }])
})
