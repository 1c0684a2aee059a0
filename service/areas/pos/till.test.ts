/*
 * Runs the till through its HTTP interface against a test service with a real database, from
 * mapping and counter to bill, closing and books. The tests share one service and its data, so
 * most begin with openTill, which sets up a store, debtor, mapping, counter and session of their
 * own. Its sell and close send sound requests by default, and a test overrides just what it is
 * about. Many end with expectBooksInOrder, so a change that unbalances the books shows up here as
 * well.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { tillCases } from '../../../common/testing/tillCases.ts'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { openShop, type Shop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

/**
 * Filled once before the first test and shared by all; what one test changes in the company's
 * settings or products, the later ones find.
 */
let service: TestService
let shop: Shop
let cashier: Caller
let admin: Caller
let bank: number
/**
 * The product of a line that names none. It has no tax group of its own, so a till whose debtor
 * bears no tax sells it untaxed.
 */
let tea: number

// The order matters: the shop and both callers need the running service, and the account is read
// with the administrator's rights, as a cashier may not see that list.
beforeAll(async () => {
  service = await openTestService()
  shop = openShop(service)
  cashier = await service.signIn('cashier')
  admin = await service.signIn('admin')
  bank = (await admin.get('/api/PosCashReg/BankAccCode')).body.data[0].acct_no
  tea = await shop.addProduct()
})
afterAll(() => service.close())

const at = '/api/PosCashRegister'
const [cash, card, voucher] = [1, 2, 3]
const today = () => todayIn('Asia/Kuala_Lumpur')
const addStore = () => shop.insert('storemst', 'st_no', { st_code: randomUUID().slice(0, 8), st_name1: 'Kiosk' })
/**
 * The number is not reserved, so this works as long as nobody else registers a counter between the
 * reading and its use.
 */
const nextNumber = async () => (await cashier.get(`${at}/getLastId`)).body.data[0].cr_no + 1
/**
 * The closing comes as lists of rows. They are flattened and merged into one object, in which a
 * later row wins where two share a column.
 */
const closingOf = async (session: number): Promise<Row> =>
  Object.assign({}, ...(await cashier.get(`${at}/getClosingData${session}`)).body.data.flat())

/** A store of its own with an open counter. */
async function openTill(tax: number | null = null) {
  // The tax belongs to the till's debtor; null gives a debtor without any.
  const [store_no, debtor_no] = [await addStore(), await shop.addDebtor({ dbtr_vat_group: tax })]
  const mapping = { store_no, debtor_no, account_no: bank }
  // The mapping has to be there before the counter: a store without one is refused at RegisterNew.
  // The administrator stores it, as a cashier may not.
  const [{ mv_no }] = (await admin.put(`${at}/storeMapDebtorCreate`, mapping)).body
  const counter = { store_no, cr_no: await nextNumber(), counter_name: 'Front', device_id: randomUUID() }
  const [{ cr_id: tcr_id }] = (await cashier.put(`${at}/RegisterNew`, counter)).body
  // The amount goes as text here and as a number elsewhere, so both forms are covered.
  const [{ tcr_no }] = (await cashier.put(`${at}/OpenCounter`, { tcr_id, tcr_open_amt: '100.00' })).body
  return {
    mapping: { ...mapping, mv_no },
    counter,
    tcr_id,
    tcr_no,
    // Names no device unless told to; the cashier gets through because she opened the session. The
    // amount is unknown in type so that a test can send a bad one.
    close: (tcr_close_amt: unknown = 100, who = cashier, device_id?: string) =>
      who.put(`${at}/CloseCounter`, { tcr_no, tcr_id, tcr_close_amt, device_id }),
    // By default one tea at 10 is paid with 50 in cash. Each spread comes last in its object, so a
    // test can replace any field, even the session. Without a key no idempotency header is sent.
    sell: ({ lines = [{}], header = {}, payment = {}, who = cashier, key, device_id }: Sale = {}) =>
      who.put(
        '/api/mobilePOS/Create',
        {
          billHeader: { hd_trandate: today(), ...header },
          billDetail: lines.map((line) => ({ dt_prdcode: tea, dt_qty: 1, dt_price: 10, ...line })),
          pymtDetail: {
            pymt_cashreg_id: tcr_no,
            pymt_type: cash,
            pymt_bil_amount: 10,
            pymt_received_amt: 50,
            ...payment,
          },
          device_id,
        },
        key ? { 'idempotency-key': key } : {},
      ),
  }
}

/**
 * What a test changes in a sale; everything left out keeps the default from openTill.
 */
interface Sale {
  lines?: Row[]
  header?: Row
  payment?: Row
  who?: Caller
  key?: string
  device_id?: string
}

test('a bill bears the source of its debtor where the company has set it so', async () => {
  const till = await openTill()
  await shop.rows(sql`update debtormst set dbtr_source = 2 where dbtr_no = ${till.mapping.debtor_no}`)
  const sources: unknown[] = []
  // The same till and debtor sell twice, so the setting alone makes the difference: None leaves
  // the source null, DBCR takes the debtor's 2.
  for (const from of ['None', 'DBCR']) {
    await shop.rows(sql`update global_setting set glob_var_value = ${from} where glob_name = 'source_default_from'`)
    sources.push((await till.sell()).body[0].hd_source)
  }
  expect(sources).toEqual([null, 2])
})

test('a bill bears the only salesman for whom its cashier sells, or else that of its debtor', async () => {
  const till = await openTill()
  const addSalesman = (slmn_flag = 1) =>
    shop.insert('salemanmst', 'slmn_no', { slmn_code: randomUUID().slice(0, 8), slmn_name1: 'Ann', slmn_flag })
  // The last one is inactive and stands for a salesman who must not appear on a bill, whoever he
  // is assigned to.
  const [house, own, other, gone] = [
    await addSalesman(),
    await addSalesman(),
    await addSalesman(),
    await addSalesman(0),
  ]
  // Sets the debtor's salesman, assigns the others to the cashier, sells once and takes the
  // assignments away again, so that each call starts without any.
  const sellFor = async (debtors: number | null, ...users: number[]) => {
    await shop.rows(sql`update debtormst set dbtr_salesman_no = ${debtors} where dbtr_no = ${till.mapping.debtor_no}`)
    // unnest of an empty list gives no row, so a call without users leaves the cashier without a
    // salesman.
    await shop.rows(sql`insert into usersalesmanmap (user_no, slmn_no)
      select user_no, unnest(${users}::int[]) from usermst where user_login = 'cashier'`)
    const [{ hd_salesman }] = (await till.sell()).body
    await shop.rows(sql`delete from usersalesmanmap where slmn_no = any(${users}::int[])`)
    return hd_salesman
  }
  expect(await sellFor(null)).toBeNull()
  expect(await sellFor(gone)).toBeNull()
  expect(await sellFor(house)).toBe(house)
  // The inactive one does not count, so own is the only one left and goes before the debtor's.
  expect(await sellFor(house, own, gone)).toBe(own)
  // With two active ones the cashier has no single salesman, and the debtor's stands again.
  expect(await sellFor(house, own, other)).toBe(house)
})

/**
 * Binary fractions do not add up exactly: 0.1 and 0.2 make 0.30000000000000004, which three places
 * bring back to 0.3.
 */
const sum = (figures: number[]) => Math.round(figures.reduce((all, one) => all + one, 0) * 1000) / 1000

test.each([null, 'Exemption', 'Exclude', 'Include'])(
  'bills worked out by hand agree in receipt, closing, stock and books (%s)',
  async (method) => {
    // The method is that of the debtor's tax at 7 percent; with null the debtor has none.
    const till = await openTill(method ? await shop.addTax(method, 7) : null)
    const cases = tillCases.filter((one) => one.method === method)
    // One product for each kind of tax, under a key such as "Include,7", so lines taxed alike
    // share a product and its stock.
    const products = new Map<string, number>()
    // The tuple serves twice: joined as the key of the map and spread as the arguments of addTax.
    const taxOf = ({ isHeld, rate }: (typeof cases)[number]['lines'][number]) =>
      [isHeld ? 'Include' : 'Exclude', rate] as const
    for (const line of cases.flatMap(({ lines }) => lines)) {
      const name = taxOf(line).join()
      if (!products.has(name))
        products.set(name, await shop.addProduct({ stock: 0, prdt_vat_group: await shop.addTax(...taxOf(line)) }))
    }

    // Bills at even places are paid in cash with 2000, those at odd places by card. Both ways thus
    // go through the same figures and can be told apart in the closing.
    for (const [place, { name, lines, discount, totals }] of cases.entries()) {
      const { body } = await till.sell({
        header: { hd_discount: discount },
        lines: lines.map((line) => ({
          dt_prdcode: products.get(taxOf(line).join()),
          dt_qty: line.quantity,
          dt_price: line.price,
          dt_percent: line.percent,
        })),
        payment: {
          pymt_bil_amount: totals.total,
          ...(place % 2
            ? { pymt_type: card, pymt_info1: 1, pymt_info2: '4111 1111 1111 1234' }
            : { pymt_received_amt: 2000 }),
        },
      })
      // The bill is read back through the listing, so the check covers what was stored and not
      // just the answer to the sale.
      const { data } = (await cashier.get(`/api/mobilePOSListing/detail/${body[0]?.hd_refno}`)).body
      expect(data[0], name).toMatchObject({
        hd_gross: totals.subTotal,
        hd_discount: discount,
        hd_vat_amt: totals.tax,
        hd_round: totals.rounding,
        hd_amount: totals.total,
        ...(place % 2 ? { pymt_info2: 'xxxxxx1234', bil_change: 0 } : { bil_change: sum([2000, -totals.total]) }),
      })
      // The tax by rate is rounded on its own way, and its sum must still equal the tax on the
      // receipt.
      const rates = (await cashier.get(`/api/BillDetail/GstSummaryFooter/${body[0].hd_transno}/AR/POS`)).body.data
      expect(sum(rates.map((rate: Row) => rate.vat_amount)), name).toBe(totals.tax)
    }

    // Totals of the bills paid in one way: parity 0 gives cash and 1 cards. The empty list drops a
    // bill from the result.
    const paid = (parity: number) => cases.flatMap(({ totals }, place) => (place % 2 === parity ? totals.total : []))
    // A closing shows null, not 0, where there is nothing to add: no card sale, or no discount on
    // any bill. The discounts on items were worked out by hand, and methods not named in the table
    // expect 0.
    expect(await closingOf(till.tcr_no)).toMatchObject({
      cash_total_sales: sum(paid(0)),
      ccard_total_sales: paid(1).length ? sum(paid(1)) : null,
      total_trn_count: cases.length,
      total_bill_discount: sum(cases.map(({ discount }) => discount)) || null,
      total_item_discount: { null: 5.83, Include: 22.98 }[String(method)] ?? 0,
    })
    const store = till.mapping.store_no
    const [left] = await shop.rows(sql`select sum(move_qty) as moved,
      (select coalesce(dbtr_balance, 0) from debtormst where dbtr_no = ${till.mapping.debtor_no}) as owed
      from merc_movement where move_store_no = ${store}`)
    // Stock moves by the quantities sold with the opposite sign, and the debtor owes nothing
    // because each bill is paid at once.
    expect(left).toEqual({ moved: -sum(cases.flatMap(({ lines }) => lines.map((line) => line.quantity))), owed: 0 })
    const report = await admin.get(`/api/BillHeader/Sales/Today/ByStore/${store}/AR/AR-BIL/1`)
    // Net sales are the totals less tax and less rounding, so neither passes for revenue.
    expect(report.body.data.aggr).toEqual({
      gross_sales: sum(cases.map(({ totals }) => totals.total)),
      nett_sales: sum(cases.flatMap(({ totals }) => [totals.total, -totals.tax, -totals.rounding])),
    })
    await expectBooksInOrder(service)
  },
)

test("takes a line's rate from its product, else its group, else the debtor where it is taxable", async () => {
  const till = await openTill(await shop.addTax('Include', 8))
  // Both rates are set up as Exclude, while the debtor's tax is Include. The lines below come out
  // as Include, and this difference shows it.
  const [own, ofGroup] = [await shop.addTax('Exclude', 5), await shop.addTax('Exclude', 10)]
  const prdt_group = await shop.insert('groupinvmst', 'grpinv_no', { grpinv_code: 'TILL', grpinv_vattypeAR: ofGroup })
  const products = [
    await shop.addProduct({ prdt_group, prdt_vat_group: own }),
    await shop.addProduct({ prdt_group }),
    tea,
    await shop.addProduct({ prdt_taxable: 0 }),
    await shop.addProduct({ prdt_vat_group: await shop.addTax('Exemption', 6) }),
  ]
  const lines = products.map((dt_prdcode) => ({ dt_prdcode }))
  // Names a store and a customer other than the till's; both must be ignored in favour of the
  // mapping. The total stays at five times 10, since an included tax adds nothing.
  const { body } = await till.sell({ lines, header: { hd_store: 1, hd_customer: 1 }, payment: { pymt_bil_amount: 50 } })
  // In the order of the products: own rate, the group's, the debtor's, none for an untaxable
  // product, and 0 percent for an exempt one although its tax says 6. An included tax is taken out
  // of the price: 10 × 5 / 105 is 0.48, 10 × 10 / 110 is 0.91 and 10 × 8 / 108 is 0.74.
  expect(body[1].map((line: Row) => [line.dt_pvat_type, line.dt_pvat_percent, line.dt_gross_vat_amount])).toEqual([
    ['Include', 5, 0.48],
    ['Include', 10, 0.91],
    ['Include', 8, 0.74],
    [null, 0, 0],
    ['Exemption', 0, 0],
  ])
  expect(body[0]).toMatchObject({
    hd_store: till.mapping.store_no,
    hd_customer: till.mapping.debtor_no,
    hd_acc_no: bank,
  })
})

test("who gives a till's debtor a tax hears how many products without one of their own bear it there", async () => {
  const [till, elsewhere] = [await openTill(), await shop.addDebtor()]
  // Gives the debtor a tax and returns the values of the notices. An answer without any becomes an
  // empty list.
  const told = async (debtor: number, dbtr_vat_group: number) => {
    const { status, body } = await admin.put(`/api/Debtor/${debtor}`, { dbtr_vat_group, dbtr_term: 1 })
    expect(status, JSON.stringify(body)).toBe(200)
    return (body.notice ?? []).map(({ values }: Row) => values)
  }
  const { debtor_no } = till.mapping
  await shop.addProduct()
  // Other tests have added products too, so the first count is taken as it comes and only the step
  // to the next one is checked.
  const [{ count, tax }] = await told(debtor_no, await shop.addTax('Include', 8))
  expect(tax).toBe('Tax')
  await shop.addProduct()
  await shop.addProduct({ prdt_vat_group: await shop.addTax('Exemption', 0) })
  await shop.addProduct({ prdt_taxable: 0 })
  // Three products were added since, but one has a tax of its own and one is not taxable, so the
  // count grows by 1.
  expect(await told(debtor_no, await shop.addTax('Exclude', 8))).toEqual([{ count: count + 1, tax: 'Tax' }])
  // An exempt tax brings no notice, and neither does a tax for a debtor whom no till uses.
  expect(await told(debtor_no, await shop.addTax('Exemption', 6))).toEqual([])
  expect(await told(elsewhere, await shop.addTax('Exclude', 8))).toEqual([])
})

test('books each tax of a bill as its receipt has it, whatever its discount', async () => {
  const till = await openTill(await shop.addTax('Exclude', 6))
  const codes = ['410-000', '420-000', '350-000']
  const taxes = [
    await shop.addTax('Include', 7),
    await shop.addTax('Exclude', 8),
    await shop.addTax('Exclude', 10),
  ] as const
  const products = []
  for (const [place, tax] of taxes.entries()) {
    // Each tax gets an account to itself, so the ledger shows them apart; on a shared account a
    // wrong split could still give the right sum.
    await shop.rows(sql`update vatmst set vat_acno = (select acct_no from accountmst where acct_code = ${codes[place]})
      where vat_no = ${tax}`)
    products.push(await shop.addProduct({ prdt_vat_group: tax }))
  }
  const prices = [121.4, 4.7, 33.35]
  const lines = products.map((dt_prdcode, place) => ({ dt_prdcode, dt_price: prices[place] }))
  // The prices make 159.45, less 15.95 is 143.50. The two taxes that are not included, 0.34 and
  // 3.01, bring it to 146.85.
  const { body } = await till.sell({
    lines,
    header: { hd_discount: 15.95 },
    payment: { pymt_bil_amount: 146.85, pymt_received_amt: 200 },
  })
  // A tenth off: 109.26 hold 7.1479, 4.23 bear 0.342 and 30.015 bear 3.006, of which each price's tax is rounded first.
  const [{ hd_transno, hd_vat_amt }, its] = body
  expect([hd_vat_amt, its.map((line: Row) => line.dt_gross_vat_amount)]).toEqual([10.5, [7.15, 0.34, 3.01]])
  const booked = await shop.rows(sql`select acct_code, lg_credit from ledger_header
    join ledger_detail on lg_transno = hd_transno join accountmst on acct_no = lg_acno
    where ledger_header.inv_link_transno = ${hd_transno} and ledger_header.inv_link_type2 = 'POS'`)
  // One credit for each account is expected here: a second one on the same account would replace
  // the first in this object.
  const inBooks = Object.fromEntries(booked.map(({ acct_code, lg_credit }) => [acct_code, lg_credit]))
  expect(codes.map((code) => inBooks[code])).toEqual([7.15, 0.34, 3.01])
  const rates = (await cashier.get(`/api/BillDetail/GstSummaryFooter/${hd_transno}/AR/POS`)).body.data
  expect(rates.map((rate: Row) => rate.vat_amount)).toEqual([7.15, 0.34, 3.01])
  await expectBooksInOrder(service)
})

test('counts what comes back beside a sale at its whole price, and takes the discount off what is sold', async () => {
  const till = await openTill(await shop.addTax('Include', 7))
  const [boots, sandals] = [await shop.addProduct(), await shop.addProduct()]
  // The goods that come back stand first, so the discount cannot land on the right line merely by
  // its place.
  const lines = [
    { dt_prdcode: sandals, dt_qty: -1, dt_price: 2140 },
    { dt_prdcode: boots, dt_price: 2454 },
  ]
  // A difference of 314.00, of which the customer pays 214.00.
  const payment = { pymt_bil_amount: 214, pymt_received_amt: 214 }
  expect((await till.sell({ lines, header: { hd_discount: 100 }, payment })).status).toBe(200)
  const { data } = (await admin.get(`/api/BillHeader/TopSelling/Today/ByStore/ViewBy/${till.mapping.store_no}/1`)).body
  // At 7 percent included, the boots bring (2454 − 100) / 1.07 = 2200 net and the sandals take
  // back 2140 / 1.07 = 2000. A discount spread over both lines would change both figures.
  expect(data.map(({ prdt_no, nett_sales }: Row) => [prdt_no, nett_sales])).toEqual([
    [boots, 2200],
    [sandals, -2000],
  ])
  await expectBooksInOrder(service)
})

test('refuses bad bills, and uses no number for them', async () => {
  const till = await openTill()
  const first = (await till.sell()).body[0].hd_transno
  // Each sale differs from a good one in what it names. Several sit right at a limit: a discount
  // of 10.01 on a bill of 10, 9.99 received for 10, and 100.5 percent off.
  const refused: [number, Sale][] = [
    [400, { lines: [] }],
    [400, { lines: [{ dt_prdcode: 999_999 }] }],
    [400, { lines: [{}, { dt_qty: 0 }] }],
    [400, { lines: [{ dt_price: -10, dt_qty: -1 }] }],
    [400, { lines: [{ dt_percent: 100.5 }] }],
    [400, { lines: [{ dt_percent: -1 }] }],
    [400, { header: { hd_discount: -1 } }],
    [400, { header: { hd_discount: 10.01 } }],
    [400, { lines: [{ dt_qty: -1 }], header: { hd_discount: 1 } }],
    [400, { payment: { pymt_received_amt: 9.99 } }],
    [400, { payment: { pymt_type: card, pymt_info1: '0', pymt_info2: '1234' } }],
    [400, { payment: { pymt_type: card, pymt_info1: 1, pymt_info2: '0' } }],
    [400, { payment: { pymt_type: voucher } }],
    [409, { payment: { pymt_cashreg_id: 999_999 } }],
    [409, { payment: { pymt_bil_amount: 9.95 } }],
    [403, { who: await service.signIn('reader') }],
    [403, { who: await service.signIn('sales') }],
  ]
  for (const [status, sale] of refused) expect((await till.sell(sale)).status, JSON.stringify(sale)).toBe(status)
  // The next number after the first bill shows that none of the refused sales took one, which
  // would leave a gap.
  expect((await till.sell()).body[0].hd_transno).toBe(first + 1)
})

test('has a bill in the closing figures or refuses it, and stores a repeated one once', async () => {
  const till = await openTill()
  const key = randomUUID()
  // Both go out together, so the second cannot simply find a finished bill; still, both must get
  // the same answer.
  const twice = await Promise.all([till.sell({ key }), till.sell({ key })])
  expect(twice[1].body).toEqual(twice[0].body)

  const before = Array.from({ length: 10 }, () => till.sell())
  // Waits for one sale only, so at least one bill is in while the others race with the closing.
  await before[0]
  const closing = till.close().then(() => closingOf(till.tcr_no))
  const answers = await Promise.all([...before, ...Array.from({ length: 10 }, () => till.sell())])
  // Adds 1 for the bill stored twice under its key, which is not among these answers.
  const stored = answers.filter(({ status }) => status === 200).length + 1
  expect(answers.filter(({ status }) => status !== 200 && status !== 409)).toEqual([])
  // Whatever the race gives, count and cash in the closing must match the sales that were told
  // 200. A bill accepted but not counted would make them differ.
  expect(await closing).toMatchObject({ total_trn_count: stored, cash_total_sales: stored * 10 })
  expect((await till.sell()).status).toBe(409)
  // A repeated key gets its first answer even after the close, where a new sale gets 409. A till
  // that lost the answer thus still learns that its bill is stored.
  expect((await till.sell({ key })).body).toEqual(twice[0].body)
  await expectBooksInOrder(service)
})

test('tells each cashier, and nobody else, what is stored under the key of a bill', async () => {
  const till = await openTill()
  const [sold, other] = [randomUUID(), randomUUID()]
  await till.sell({ key: sold })
  await admin.put('/api/Bank/', { bank_code: other.slice(0, 8), bank_name: 'Bank' }, { 'idempotency-key': other })
  const ask = async (key: string, who = admin) => (await who.get(`/api/mobilePOS/Stored/${key}`)).body.hd_amount
  // Both callers learn the amount of the bill. A key used for a bank and a key never used give
  // null alike, so the answer does not tell them apart.
  expect([await ask(sold), await ask(sold, cashier), await ask(other), await ask(randomUUID())]).toEqual([
    10,
    10,
    null,
    null,
  ])
  expect((await (await service.signIn('sales')).get(`/api/mobilePOS/Stored/${sold}`)).status).toBe(403)
})

test('gives a store one mapping, a device one counter and a counter one session', async () => {
  const { mapping, counter, tcr_id, close } = await openTill()
  // Sends all requests at once and sorts the answers, because it is open which of the rivals wins.
  const statuses = async (path: string, ...bodies: Row[]) =>
    (await Promise.all(bodies.map((body) => admin.put(`${at}/${path}`, body))))
      .map(({ status }) => status)
      .sort((one, other) => one - other)
  const store_no = await addStore()
  // A row of mapping_value that names no debtor or account. It must not count as the store's
  // mapping, neither at registering nor in the list.
  await shop.insert('mapping_value', 'mv_no', { mv_source_key1: store_no, mv_user_no: 1 })
  const other = { store_no, cr_no: await nextNumber(), counter_name: 'Back', device_id: 'back' }
  expect(await statuses('RegisterNew', other)).toEqual([400])
  expect((await admin.get(`/api/mobilePOSStoreMappingList?mv_source_key1=${store_no}`)).body.data).toEqual([])
  expect(await statuses('storeMapDebtorCreate', { ...mapping, store_no }, { ...mapping, store_no })).toEqual([200, 409])
  // Saving a mapping unchanged is no conflict with itself; moving it to the store that has just
  // got one is.
  expect(await statuses('storeMapDebtorUpdate', mapping, { ...mapping, store_no })).toEqual([200, 409])
  expect((await cashier.get(`${at}/getDevideUUID/back`)).status).toBe(404)
  expect(await statuses('RegisterNew', { ...other, cr_no: counter.cr_no })).toEqual([409])
  // One device asks for two counters at once, each with a free number, so only the device can be
  // the reason for the 409.
  expect(await statuses('RegisterNew', other, { ...other, cr_no: other.cr_no + 1 })).toEqual([200, 409])

  expect([(await close(0)).status, (await close(1, await service.signIn('reader'))).status]).toEqual([400, 403])
  // The second close finds the session already closed and must not overwrite its figures.
  expect([(await close()).status, (await close()).status]).toEqual([200, 409])
  expect((await cashier.get(`${at}/checkCounterOpen${tcr_id}`)).status).toBe(404)
  const opening = { tcr_id, tcr_open_amt: 50 }
  // Of the two good openings one wins and the other gets 409. The third gives 400 in any order, as
  // its amount is checked before the counter is looked at.
  expect(await statuses('OpenCounter', opening, opening, { tcr_id, tcr_open_amt: 0 })).toEqual([200, 400, 409])
})

test("leaves the account that takes a store's money to the administrator", async () => {
  const { mapping } = await openTill()
  const changed = await cashier.put(`${at}/storeMapDebtorUpdate`, mapping)
  const read = await Promise.all(
    ['/api/mobilePOSStoreMappingList', '/api/activestore', '/api/PosCashReg/BankAccCode'].map((path) =>
      cashier.get(path),
    ),
  )
  expect([changed, ...read].map(({ status }) => status)).toEqual([403, 403, 403, 403])
})

test("lets another device close a lost phone's session, and the phone sell there no more", async () => {
  const lost = await openTill()
  const { device_id: phone } = lost.counter
  const spare = await openTill()
  // held_by says which device the caller believes to hold the counter; a request based on an
  // outdated view is refused.
  const take = (device_id: string, more: Row = {}, who = cashier) =>
    who.put(`${at}/TakeOver`, { cr_id: lost.tcr_id, device_id, held_by: phone, ...more })
  expect((await lost.sell({ device_id: phone })).status).toBe(200)

  // A device leaves no open drawer behind, and nobody takes what all browsers share.
  const { device_id: other } = spare.counter
  const refused = [
    take(other),
    take('NOT_MOBILE'),
    take('late', { held_by: 'somebody else' }),
    take('late', { cr_id: 999_999 }),
    take('late', {}, await service.signIn('reader')),
    take('late', {}, await service.signIn('sales')),
  ]
  // In order: a device whose own counter is still open, the name that browsers share, a wrong
  // holder, an unknown counter and two users without the right.
  expect((await Promise.all(refused)).map(({ status }) => status)).toEqual([409, 400, 409, 404, 403, 403])
  // From here on the second device has no open session, so it may take the counter that it was
  // refused above.
  await spare.close()
  // Both name the lost phone as the holder. Once the first has taken the counter that is no longer
  // true, so the second gets 409.
  const both = await Promise.all([take(other), take('late')])
  expect(both.map(({ status }) => status).sort((one, two) => one - two)).toEqual([200, 409])
  const winner = both[0]!.status === 200 ? other : 'late'

  expect(await lost.sell({ device_id: phone })).toMatchObject({ status: 409, body: { error: 'counter_moved' } })
  expect((await cashier.get(`${at}/getDevideUUID/${phone}`)).status).toBe(404)
  const [counter] = (await cashier.get(`${at}/getDevideUUID/${winner}`)).body.data
  const [session] = (await cashier.get(`${at}/checkCounterOpen${counter.cr_id}`)).body.data
  // The winner finds the old store and the old session: taking over changes the device and starts
  // no new session.
  expect([counter.cr_store, session.tcr_no]).toEqual([lost.mapping.store_no, lost.tcr_no])
  expect((await lost.sell({ device_id: winner })).status).toBe(200)
  expect((await lost.close(120)).status).toBe(200)
  // The 20 are the sale of the phone and that of its successor, so both count in the one session.
  expect(await closingOf(lost.tcr_no)).toMatchObject({ cash_total_sales: 20, tcr_close_amt: 120 })

  // What a device has given up is free; it takes it back without asking anybody.
  const offered: Row[] = (await cashier.get(`${at}/getOffered`)).body.data
  const free = offered.find(({ cr_id }) => cr_id === spare.tcr_id)!
  // If the second device won, it gave up its spare counter, which now has no holder; if it lost,
  // it still holds it. The opening time is null either way, as that session is closed.
  expect([free.cr_userdefine1, free.tcr_opentime]).toEqual([winner === other ? null : other, null])
  const back = { cr_id: spare.tcr_id, device_id: other, held_by: free.cr_userdefine1 ?? undefined }
  expect((await cashier.put(`${at}/TakeOver`, back)).status).toBe(200)
  await expectBooksInOrder(service)
})

test('a bill names who saved it, and nobody sells or closes for a colleague but at her device', async () => {
  const till = await openTill()
  const { device_id } = till.counter
  // The administrator neither opened the session nor names its device. The last call comes from
  // the cashier who opened it and fails too: where a device is named, that alone decides.
  const refused = await Promise.all([
    till.sell({ who: admin }),
    till.close(100, admin),
    till.close(100, admin, 'another'),
    till.close(100, cashier, 'another'),
  ])
  expect(refused.map(({ body }) => body.error)).toEqual(Array(4).fill('counter_moved'))
  // Both ways that are allowed: the one who opened it without a device, and a colleague at the
  // counter's own device.
  const saved = [await till.sell(), await till.sell({ who: admin, device_id })].map(({ body }) => body[0])
  const operators = ['Siti Hajar Ismail', 'Aminah Rahman']
  expect(saved.map(({ user_login_name }) => user_login_name)).toEqual(operators)
  // The till shows beforehand whose bill the next one will be.
  const [session] = (await admin.get(`${at}/checkCounterOpen${till.tcr_id}`)).body.data
  expect([session.User.user_login_name, session.cashier]).toEqual(operators)

  const { data: listed } = (await admin.get('/api/GetDefaultMobilePosListing')).body
  // The list and the detail of a bill are read separately, and both must name who saved it, not
  // who opened the session.
  const told = saved.map(async ({ hd_refno }) => [
    listed.find((bill: Row) => bill.hd_refno === hd_refno).user_login_name,
    (await admin.get(`/api/mobilePOSListing/detail/${hd_refno}`)).body.data[0].user_login_name,
  ])
  expect(await Promise.all(told)).toEqual(operators.map((name) => [name, name]))
  expect((await till.close(120, admin, device_id)).status).toBe(200)
  // The session stays hers, and tells who has counted her drawer.
  expect(await closingOf(till.tcr_no)).toMatchObject({ user_login_name: operators[0], closed_by: operators[1] })
  const closings = (await cashier.get(`${at}/getReportListingData?Counter=${till.counter.cr_no}`)).body.data
  expect(closings[0].cashier).toBe('Siti Hajar Ismail / Aminah Rahman')
})

test('moves a device to a new counter only once its own is closed and named', async () => {
  const till = await openTill()
  const register = async (given_up?: number) =>
    (await cashier.put(`${at}/RegisterNew`, { ...till.counter, cr_no: await nextNumber(), given_up })).status
  // While the session is open, naming the old counter does not help either.
  expect([await register(), await register(till.tcr_id)]).toEqual([409, 409])
  await till.close()
  // Once it is closed the old counter must still be named. The same request fails the second time,
  // because the device has moved on and no longer holds the counter it gives up.
  expect([await register(), await register(till.tcr_id), await register(till.tcr_id)]).toEqual([409, 200, 409])
})

test('A company of the last version goes on selling in the session that it left open', async () => {
  const old = await openOldCompany(service)
  const owner = await old.signIn('admin')
  // Joins the tables without a condition, as any product will do; the counter brings the device
  // under which the session was left open.
  const [kept] = await old.rows<Row>(sql`select prdt_no, cr_userdefine1 from productmst, pos_cash_regmst limit 1`)
  const { prdt_no: dt_prdcode, cr_userdefine1: device_id } = kept!
  const [counter] = (await owner.get(`${at}/getDevideUUID/${String(device_id)}`)).body.data
  const [{ tcr_no, tcr_id }] = (await owner.get(`${at}/checkCounterOpen${counter.cr_id}`)).body.data
  // Sells without opening anything first: the old session has to be usable as it stands.
  const { status, body } = await owner.put('/api/mobilePOS/Create', {
    billHeader: { hd_trandate: '2026-12-28' },
    billDetail: [{ dt_prdcode, dt_qty: 1, dt_price: 10 }],
    pymtDetail: { pymt_cashreg_id: tcr_no, pymt_type: cash, pymt_bil_amount: 10, pymt_received_amt: 10 },
    device_id,
  })
  expect([status, body[0]?.hd_store]).toEqual([200, counter.cr_store])
  expect((await owner.put(`${at}/CloseCounter`, { tcr_no, tcr_id, tcr_close_amt: 10 })).status).toBe(200)
  await expectBooksInOrder(service, 'Rimau Trading')
})

test("lists bills and closings by the company's day, the newest first", async () => {
  const till = await openTill()
  const { store_no, cr_no } = till.counter
  const references: string[] = []
  // The last date has a day of one digit and must be found under 2024-03-03 below. The sales run
  // one after another, so their order is known.
  for (const hd_trandate of [today(), today(), '2024-03-3'])
    references.push((await till.sell({ header: { hd_trandate } })).body[0].hd_refno)
  const bills = async (query: string) =>
    (await cashier.get(`/api/mobilePOSListing?${query}`)).body.data.map((bill: Row) => bill.hd_refno)
  // Without a date the list holds today's bills only, so the one of 2024 is missing.
  expect(await bills(`hd_counter=${cr_no}`)).toEqual([references[1], references[0]])
  expect(await bills(`hd_trandate=2024-03-03&hd_store=${store_no}`)).toEqual([references[2]])
  // The reference is asked for in small letters and must still be found.
  expect(await bills(`hd_trandate=${today()}&hd_refno=${references[0]!.toLowerCase()}`)).toEqual([references[0]])

  await till.close()
  // 16:30 UTC on the 2nd is 00:30 on the 3rd in Kuala Lumpur, eight hours ahead. A list by UTC
  // days would show the closing on the wrong day.
  await shop.rows(
    sql`update pos_cash_reg_start_close set tcr_closetime = '2024-03-02T16:30Z' where tcr_no = ${till.tcr_no}`,
  )
  const closings = async (day: string) =>
    (await cashier.get(`${at}/getReportListingData?DateFrom=${day}&DateTo=${day}&Counter=${cr_no}`)).body.data
  expect(await closings('2024-03-02')).toEqual([])
  expect(await closings('2024-03-03')).toMatchObject([{ receipt_time: '2024-03-03 00:30:00', cashreg: String(cr_no) }])
})

test('finds first what is still sold, and never takes a scanned code for a number', async () => {
  const prdt_category = await shop.insert('categorymst', 'cate_no', { cate_code: 'TILL' })
  const add = (prdt_code: string, more: Row) => shop.addProduct({ prdt_code, prdt_category, ...more })
  // Its barcode is the number of another product, so one text fits two products.
  const lookalike = await add('T-A', { prdt_barcode: String(tea), prdt_sorting: 2 })
  const sold = await add('T-B', { prdt_sorting: 1 })
  // No longer sold, and its barcode is the code of a product that is.
  const old = await add('T-C', { prdt_active: 0, prdt_barcode: 'T-B' })
  const find = async (text: unknown, query = '') =>
    (await cashier.get(`/api/POSProduct/WithTaxGroup/${String(text)}/1${query}`)).body
  const found = [
    await find(tea),
    await find(tea, '?scanned=1'),
    await find('t-a'),
    await find('T-B'),
    await find('T-C'),
  ]
  // The same digits mean the number when typed and the barcode when scanned. Codes match in small
  // letters too. T-B gives the product still sold and not the old one with that barcode, while T-C
  // finds the old one, as nothing else fits.
  expect(found.map(({ prdt_no, prdt_active }) => [prdt_no, prdt_active])).toEqual([
    [tea, 1],
    [lookalike, 1],
    [lookalike, 1],
    [sold, 1],
    [old, 0],
  ])
  const { data } = (await cashier.get(`/api/Product/ProductCategoryList/${prdt_category}`)).body
  // The inactive product is left out, and the sorting goes before the code: T-B has 1 and T-A has
  // 2.
  expect(data.map((tile: Row) => tile.prdt_code)).toEqual(['T-B', 'T-A'])
})

test('a tile says what the bill charges, whatever prices the debtor of the store has', async () => {
  const prdt_category = await shop.insert('categorymst', 'cate_no', { cate_code: 'TILE' })
  const product = await shop.addProduct({ prdt_category, prdt_price_A: 9 })
  const dealer = await shop.addDebtor({ dbtr_price_category: 2 })
  // Reads the price from the tile and from the lookup that the till uses for a sale; both have to
  // move together.
  const pricesAt = async () => {
    const tiles = await cashier.get(`/api/Product/ProductCategoryList/${prdt_category}?dbtr_no=${dealer}`)
    const charged = await cashier.get(`/api/POSProduct/WithTaxGroup/${product}/${dealer}`)
    return [tiles.body.data[0].prdt_price, charged.body.prdt_price]
  }
  expect(await pricesAt()).toEqual([10, 10])
  await shop.insert('cust_preplanmst', 'pre_no', { pre_debtor_no: dealer, pre_product_no: product, pre_price: 8 })
  // A price agreed with this debtor replaces the general 10 in both places.
  expect(await pricesAt()).toEqual([8, 8])
})

test("shows a product's picture at an address of its own, which stays until the product changes", async () => {
  const picture = Buffer.from(
    'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
    'base64',
  )
  const prdt_category = await shop.insert('categorymst', 'cate_no', { cate_code: 'SNAP' })
  const shown = await shop.addProduct({ prdt_category, prdt_picture: picture, prdt_sorting: 1 })
  // A second product without a picture, so the list shows null for it beside the path of the
  // first.
  await shop.addProduct({ prdt_category, prdt_sorting: 2 })
  const pathsOf = async (): Promise<string[]> =>
    (await cashier.get(`/api/Product/ProductCategoryList/${prdt_category}`)).body.data.map((tile: Row) => tile.picture)
  const [path, none] = await pathsOf()
  expect(none).toBeNull()
  // Fetched without signing in, since the path alone has to be enough for the picture.
  const reply = await service.server.inject(`/${path}`)
  expect([reply.headers['content-type'], reply.rawPayload]).toEqual(['image/png', picture])
  // The same path with another product's number must lead nowhere.
  const another = path!.replace(`/${shown}-`, `/${shown + 1}-`)
  expect((await service.server.inject(`/${another}`)).statusCode).toBe(404)
  // While nothing changes the path stays the same, so a picture already fetched need not be
  // fetched again.
  expect((await pathsOf())[0]).toBe(path)
  // The salesman's catalogue reads hundreds of products for one search.
  const { data } = (await admin.get(`/api/Product/ProductGroupList/null/${prdt_category}/null/null/null`)).body
  const listed = data.find((product: Row) => product.prdt_no === shown)
  expect(listed.picture).toContain(`/${shown}-`)
  expect(listed).not.toHaveProperty('prdt_picture')
  await admin.put(`/api/Product/${shown}`, { prdt_name1: 'Green Tea' })
  // Changing just the name gives a new path, since it depends on when the product was changed and
  // not on the picture itself.
  expect((await pathsOf())[0]).not.toBe(path)
})

test('finds American goods whether their barcode is read with or without its 0', async () => {
  // One barcode is stored with twelve digits and the other with thirteen and a leading 0, so both
  // forms are looked up from both sides.
  const typed = await shop.addProduct({ prdt_barcode: '036000291452' })
  const read = await shop.addProduct({ prdt_barcode: '0012345678905' })
  const find = async (code: string) =>
    (await cashier.get(`/api/POSProduct/WithTaxGroup/${code}/1?scanned=1`)).body.prdt_no
  expect([await find('0036000291452'), await find('036000291452')]).toEqual([typed, typed])
  expect([await find('0012345678905'), await find('012345678905')]).toEqual([read, read])
  // Only a 0 in front may be dropped. Without it this leaves 360002914521, which no product bears,
  // and a further digit at the end makes it a different code.
  expect(await find('0360002914521')).toBeUndefined()
})

test.each([
  ['/api/CreditCardMaster?ccard_no=debit', { ccard_code: 'DEBIT' }],
  ['/api/MappingValue/DebtorStore?st_code=klg', { st_code: 'KLG' }],
  ['/api/MappingValue/posoutletmapping?st_code=klg', { st_code: 'KLG' }],
  ['/api/PosCashRegister/getCounter?cr_code=warehouse', { cr_no: 1 }],
  ['/api/InventoryGroup/GetInvGroupAll', { grpinv_code: 'BEVE' }],
])('lets a cashier, and no salesman, choose from %s', async (path, first) => {
  // The entry named must be among the answers, and others may stand beside it. Several paths ask
  // in small letters for a code kept in capitals.
  expect((await cashier.get(path)).body).toMatchObject({
    data: expect.arrayContaining([expect.objectContaining(first)]),
  })
  expect((await (await service.signIn('sales')).get(path)).status).toBe(403)
})

test("has every past bill of the demo paid in a closed session, and the browser's counter closed", async () => {
  const retail = await service.signIn('cashier', 'Kestrova Retail')
  // The demo's browsers share this device name, so their counter is found by it.
  const [counter] = (await retail.get(`${at}/getDevideUUID/NOT_MOBILE`)).body.data
  expect((await retail.get(`${at}/checkCounterOpen${counter.cr_id}`)).status).toBe(404)
  const { schema } = service.service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Retail')!
  // The left joins keep a bill that has no payment or no session. Its comparison gives null, which
  // `is not true` counts as a stray, as it does a bill saved outside the hours of its session.
  const found = await service.service.database.transaction(schema, (db) =>
    db.row(sql`select count(distinct pymt_type) as ways, sum(hd_vat_amt) > 0 as "isTaxed",
        count(*) filter (where (hd_sys_add_date between tcr_opentime and tcr_closetime) is not true) as strays
      from bill_header left join pos_pymt_detail on pymt_transno = hd_transno
      left join pos_cash_reg_start_close on tcr_no = pymt_cashreg_id where hd_type2 = 'POS'`),
  )
  expect(found).toEqual({ ways: 2, isTaxed: true, strays: 0 })
})
