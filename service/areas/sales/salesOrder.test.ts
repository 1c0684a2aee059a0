/*
 * Sends sales orders through the service's API and checks the answers, the stored rows, the books,
 * the numbering and the stock that is promised. One service with its database and one signed-in
 * seller serve the whole file, so tests add debtors and products of their own where earlier
 * orders, prices or stock would disturb the figures. A typical test creates an order, changes it
 * with the header that came back, and reads what a look-up or an invoice makes of it. Settings and
 * control rows outlive a test, except for the four settings that are reset before each one.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from 'vitest'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { documentCases, type DocumentCase } from '../../../common/testing/documentCases.ts'
import type { Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { lineOf as lineOfProduct, openShop, type Shop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'
import { salesOrder } from './documentKinds.ts'

let service: TestService
let shop: Shop
let sales: Caller
let debtor: number
let product: { prdt_no: number; prdt_price: number }

beforeAll(async () => {
  service = await openTestService()
  shop = openShop(service)
  sales = await service.signIn('sales')
  // The limit has to be high because an order beyond its debtor's limit is saved with hd_active 0
  // and waits for an approval, which would change what the tests see.
  debtor = (await rows(sql`select dbtr_no from debtormst where dbtr_limit > 10000 order by dbtr_no limit 1`))[0]!
    .dbtr_no as number
  // The join yields a row for each store, so the stock is summed over the stores before it is
  // compared. Sorting by number picks the same product on every run with the same data.
  product = (
    await rows(sql`select prdt_no, prdt_price from productmst
      join summary_prdt_movement_by_store on summst_prdt_no = prdt_no
    where prdt_min_price > 0 group by prdt_no having sum(summst_prdt_stock) > 100 order by prdt_no limit 1`)
  )[0] as typeof product
})
afterAll(() => service.close())
// With allow_connect_kv_api at 0 neither stock nor the lowest price is checked, so a test that
// needs these checks has to switch them on itself. Other settings keep the value that was set
// last.
beforeEach(() => set({ allow_connect_kv_api: 0, repacking: 0, bill_discount: 1, INV_CUS_BIL_ORD_BILL_TAX: 0 }))

/**
 * These helpers reach for shop only when they are called, as it is still undefined while the file
 * loads and is filled by beforeAll.
 */
const rows = <T = Row>(query: Sql) => shop.rows<T>(query)
const set = (values: Record<string, number>) => shop.set(values)
/**
 * The default price is read at each call, so lineOf works only inside a test or hook, once product
 * is loaded. Values in more are for further columns, such as dt_repk_text or foc.
 */
const lineOf = (quantity: number, price = product.prdt_price, more: Row = {}) =>
  lineOfProduct(product.prdt_no, quantity, price, more)
/**
 * A successful answer has a body of two parts, the saved header and its lines, which is why tests
 * read body[0] for the header. Fields in header replace the defaults, so a test can name another
 * type, debtor or day.
 */
const create = (lines: Row[], header: Row = {}, headers?: Record<string, string>, who = sales) =>
  who.put(
    '/api/OrderHeader/SalesOrder/Create',
    { ordHeader: { hd_type2: 'SO', hd_customer: debtor, hd_trandate: '2026-03-09', ...header }, ordDetail: lines },
    headers,
  )
/**
 * Takes over from the header that the caller saw only what identifies the order, and its
 * hd_match_id. As the other three stay the same through a change, hd_match_id is what tells a form
 * that is out of date, so a second change needs the header which the first one returned.
 */
const update = ({ hd_transno, hd_type1, hd_type2, hd_match_id }: Row, lines: Row[], header: Row = {}) =>
  sales.put('/api/OrderHeader/SalesOrder/Update', {
    ordHeader: {
      hd_transno,
      hd_type1,
      hd_type2,
      hd_match_id,
      hd_customer: debtor,
      hd_trandate: '2026-03-10',
      ...header,
    },
    ordDetail: lines,
  })

describe('figures', () => {
  /** Account of the taxes that prices hold, and of those that come on top. */
  const accounts = { Include: '410-000', Exclude: '420-000', Exemption: '410-000' }

  /** A product with the taxes that a case asks for. */
  async function productFor({ tax, isDiscountable = true, isTaxable = true }: DocumentCase['lines'][number]) {
    const prdt_vat_group = tax ? await shop.addTax(...tax) : null
    // Each kind of tax is booked to a known account, so that the ledger can later be compared with
    // the taxes of the lines. Include and Exemption share 410-000, while Exclude has 420-000 to
    // itself.
    if (tax)
      await rows(sql`update vatmst set vat_acno = (select acct_no from accountmst where acct_code = ${accounts[tax[0]]})
        where vat_no = ${prdt_vat_group}`)
    const flags = { prdt_discountable: Number(isDiscountable), prdt_taxable: Number(isTaxable) }
    return shop.addProduct({ prdt_vat_group, ...flags })
  }

  // Cases without lines are left out because the service refuses an order that has none.
  test.each(documentCases.filter(({ lines, name }) => lines.length && !name.includes('100 percent is none')))(
    '$name',
    async (document) => {
      // A case with a bill tax of 0 still switches that tax on, since only undefined means that it
      // has none. Repacking is on for the lines that are sold by the carton.
      await set({
        repacking: 1,
        INV_CUS_BIL_ORD_BILL_TAX: Number(document.billTax !== undefined),
        INV_AR_BILL_TAX_DEFAULT: document.billTax ?? 0,
        INV_ENTRY_TAXABLE_FLAG: Number(document.isTaxableOnly ?? false),
      })
      const lines = await Promise.all(
        document.lines.map(async (line, index) => {
          // A line without a size is sold by the piece, so its size counts as 1 and its price
          // needs no division.
          const { quantity, size = 1, price, isFree = false } = line
          const amount = document.amounts[index]!
          const prdt = await productFor(line)
          // The text names product, unit, pieces in the unit and number of units. Without a size
          // it is undefined, and JSON then leaves the field out of the request.
          const text = line.size && `|${prdt}|CTN|${size}.000|${quantity}.000|0.0000|0.0000|~`
          // The small addend keeps halves of a cent from being lost in binary fractions: 1.005
          // times 100 gives 100.49999999999999, which would round down to 1.00, but with the
          // addend it rounds up to 1.01.
          const gross = isFree ? 0 : Math.round(price * quantity * 100 + 1e-6) / 100
          // The price is sent for one piece and the discount as a negative sum. Two cartons of 12
          // at 24.00 go out as dt_qty 2 and dt_price 2; with an amount of 45 against a gross of
          // 48, dt_price_net is -3. A free line has a gross of 0, so nothing is taken off it.
          return {
            dt_prdcode: prdt,
            dt_qty: quantity,
            dt_price: price / size,
            promotion_price: amount,
            dt_price_net: Math.round((amount - gross) * 100) / 100,
            foc: isFree,
            dt_repk_text: text,
          }
        }),
      )
      const saved = await create(lines, { bill_discount_by_percent: document.billDiscount })
      // The body is passed as the message, so that a failing case shows the reason for the refusal
      // and not just the status.
      expect(saved.status, JSON.stringify(saved.body)).toBe(200)
      const { hd_transno, hd_customer } = saved.body[0]
      const { body: header } = await sales.get(`/api/OrderHeader/${hd_transno}/AR/SO/${hd_customer}`)
      // The taxes of the lines and the tax on the whole bill stand in two columns, but a case
      // gives one figure for both, so they are added before they are compared.
      expect([
        header.hd_gross,
        header.hd_discount,
        header.hd_vat_amt + header.hd_tax,
        header.hd_round,
        header.hd_amount,
      ]).toEqual(document.totals.map((total) => expect.closeTo(total, 6)))
      const { body: stored } = await sales.get(`/api/OrderDetailInfo/${hd_transno}/AR/SO`)
      expect(stored.data.map((line: Row) => line.dt_amount)).toEqual(document.amounts)
      // The request gave the number of cartons, yet what is stored counts pieces: 2 cartons of 12
      // become 24. The service therefore has to work out the quantity from the repack text.
      expect(stored.data.map((line: Row) => line.dt_qty)).toEqual(
        document.lines.map(({ quantity, size = 1 }) => quantity * size),
      )
      if (document.taxes) expect(stored.data.map((line: Row) => line.dt_gross_vat_amount)).toEqual(document.taxes)

      // An invoice of the same comes to the same, in the books and line by line too, also where no amounts are sent.
      const billHeader = { hd_type2: 'INV', hd_customer, hd_trandate: '2026-03-09' }
      const billed = await sales.put('/api/BillHeader/TaxInvoice/Create', {
        billHeader: { ...billHeader, bill_discount_by_percent: document.billDiscount },
        billDetail: lines.map((line, index) => {
          const { discount = {} } = document.lines[index]!
          // For a discount in percent the invoice gets the percentage and no sum, so the service
          // must reach the same amount by itself. In other cases percent is false, and spreading
          // false adds no fields.
          const percent = 'percent' in discount && { dt_price_net: null, dt_percent: discount.percent }
          return { ...line, promotion_price: null, ...percent }
        }),
      })
      const [invoice, its] = billed.body as [Row, Row[]]
      expect(its.map((line) => line.dt_amount)).toEqual(document.amounts)
      const figures = ['hd_gross', 'hd_discount', 'hd_vat_amt', 'hd_tax', 'hd_round', 'hd_amount'] as const
      expect(figures.map((figure) => invoice[figure])).toEqual(figures.map((figure) => header[figure]))
      const taxOf = (type: string) =>
        its.reduce((sum, line) => sum + (line.dt_pvat_type === type ? Number(line.dt_gross_vat_amount) : 0), 0)
      const amounts = its.reduce((sum, line) => sum + Number(line.dt_amount), 0)
      // Tax that the prices hold is part of the line amounts but not of hd_gross: amounts of 106
      // with 6 of tax inside must leave 100. With a bill tax this comparison is skipped.
      if (document.billTax === undefined) expect(amounts - taxOf('Include')).toBeCloseTo(header.hd_gross, 6)
      // Credit less debit makes the tax that is owed a positive figure. The entries are found
      // through the invoice that they are linked to and summed by account.
      const booked = await rows(sql`select acct_code, sum(lg_credit - lg_debit) as amount from ledger_header
        join ledger_detail on lg_transno = hd_transno join accountmst on acct_no = lg_acno
        where ledger_header.inv_link_transno = ${invoice.hd_transno}
          and ledger_header.inv_link_type2 = 'INV' group by acct_code`)
      const inBooks = Object.fromEntries(booked.map(({ acct_code, amount }) => [acct_code, amount]))
      // An account without entries has no row at all, hence the 0. The tax on the whole bill
      // belongs with the taxes on top, so hd_tax is added to the Exclude side.
      expect([inBooks[accounts.Include] ?? 0, inBooks[accounts.Exclude] ?? 0]).toEqual(
        [taxOf('Include'), taxOf('Exclude') + header.hd_tax].map((tax) => expect.closeTo(tax, 6)),
      )

      // Whoever brings back all that he paid for, also in two goes, has paid nothing, and no tax is left in the books.
      if (document.amounts.some((amount) => amount < 0)) return
      const claims: number[] = []
      // Lines that cost nothing are passed over, as there is nothing to pay back for them. Any
      // quantity but 1 is claimed in two parts, 24 as 1 and then 23, so that cents rounded in the
      // first part must be made up for in the second.
      for (const { dt_prdcode, dt_qty } of its.filter(({ dt_amount }) => dt_amount))
        for (const cm_qty of dt_qty === 1 ? [1] : [1, Number(dt_qty) - 1]) {
          const goods = { cm_debtor: hd_customer, cm_product_no: dt_prdcode, cm_qty: String(cm_qty) }
          const claim = { cm_type: 'DMG', cm_reason: 1, cm_remark: 'Torn', ...goods }
          const { status, body } = await sales.put('/api/MiddleClaimMemo/Create/New', claim)
          expect(status, JSON.stringify(body)).toBe(200)
          claims.push(body[0].cm_no)
        }
      // Accounts whose code begins with 5 are left out. On the others the claims must book the
      // exact opposite of the invoice, so both sums together come to 0.
      const returned = await rows(sql`select acct_code, sum(lg_credit - lg_debit) as amount from middle_claim_memo
        join ledger_detail on lg_transno = cm_posting join accountmst on acct_no = lg_acno
        where cm_no = any(${claims}) and acct_code not like '5%' group by acct_code`)
      for (const { acct_code, amount } of returned)
        expect(Number(inBooks[acct_code as string] ?? 0) + Number(amount), acct_code as string).toBeCloseTo(0, 6)
    },
  )

  test('goods that are sent without a price are given away only where the caller says so', async () => {
    const goods = { dt_prdcode: product.prdt_no, dt_qty: 3 }
    expect(await create([goods])).toMatchObject({ status: 400, body: { fields: ['dt_price'] } })
    // Any one of the three says that the goods are free: a price of 0, an amount of 0, or the mark
    // foc. Sending none of them is an error in the request and not a gift.
    for (const line of [{ dt_price: 0 }, { promotion_price: 0 }, { foc: 1 }])
      expect((await create([{ ...goods, ...line }])).body).toMatchObject([{ hd_amount: 0 }, [{ dt_qty: 3 }]])
    const unit = { repk_product_no: await shop.addProduct(), repk_unit: 'BOX', repk_qty: 12 }
    const admin = await service.signIn('admin')
    const add = (more: Row) => admin.put('/api/Repack/', { ...unit, ...more })
    // An empty price is treated like a missing one. If it were read as 0, a unit whose price was
    // forgotten would be given away; only a plain 0 may do that.
    for (const missing of [{}, { repk_price: '' }])
      expect(await add(missing)).toMatchObject({ status: 400, body: { fields: ['repk_price'] } })
    expect((await add({ repk_price: 0 })).body).toMatchObject({ repk_price: 0 })
  })

  test("a product's own tax stands above that of its group", async () => {
    const group = { grpinv_code: 'TAXED', grpinv_name1: 'Taxed', grpinv_vattypeAR: await shop.addTax('Exclude', 10) }
    const prdt_group = await shop.insert('groupinvmst', 'grpinv_no', group)
    const own = await shop.addProduct({ prdt_group, prdt_vat_group: await shop.addTax('Exclude', 6) })
    const saved = await create([
      lineOfProduct(own, 1, 100),
      lineOfProduct(await shop.addProduct({ prdt_group }), 1, 10),
    ])
    // 6 percent of 100 is 6 and 10 percent of 10 is 1, which makes 7. With the group's rate on
    // both lines it would be 11.
    expect(saved.body).toMatchObject([{ hd_vat_amt: 7 }, [{ dt_pvat_percent: 6 }, { dt_pvat_percent: 10 }]])
  })
})

test('an order opens as it was saved, and changes under its own number', async () => {
  const saved = await create([lineOf(2), lineOf(1, 9.5, { dt_desc: 'Gift', dt_userdefine1: 'No bag' })], {
    hd_yourno: 'PO 7',
    hd_remark: 'Ring the chef’s bell',
  })
  // The reference is made from the type and the number padded to six digits, so number 42 gives
  // SO000042.
  const [header, lines] = saved.body
  expect(header).toMatchObject({
    hd_doc: 'AR-ORD',
    hd_type1: 'AR',
    hd_idocstat_code: 'Confirmed',
    hd_refno: `SO${String(header.hd_transno).padStart(6, '0')}`,
  })
  // Nothing has been delivered yet, so dt_backorder equals the full quantity.
  expect(lines).toMatchObject([
    { dt_transeqno: 1, dt_qty: 2, dt_backorder: 2 },
    { dt_transeqno: 2, dt_desc: 'Gift', dt_amount: 9.5 },
  ])
  // The remark was sent with a curly apostrophe and comes back with a straight one, so this is the
  // one text here that isn't stored letter for letter.
  const opened = await sales.get(`/api/OrderHeader/${header.hd_transno}/AR/SO/${debtor}`)
  expect(opened.body).toMatchObject({ ...header, hd_yourno: 'PO 7', hd_remark: "Ring the chef's bell" })
  // An address that a colleague was sent before the order went to another debtor.
  expect(await sales.get(`/api/OrderHeader/${header.hd_transno}/AR/SO/${debtor + 1}`)).toMatchObject({
    status: 404,
    body: { error: 'moved', fields: [header.hd_refno] },
  })
  const detail = await sales.get(`/api/OrderDetailInfo/${header.hd_transno}/AR/SO`)
  expect(detail.body.data).toMatchObject(lines)
  // Both lines have the same product, and it is listed once. The match would fail on a second
  // entry, since toMatchObject also compares the length of an array.
  expect(detail.body.products).toMatchObject([{ prdt_no: product.prdt_no }])

  const changed = await update(header, [lineOf(5, 10)], { hd_yourno: 'PO 8' })
  expect(changed.body).toMatchObject([
    {
      hd_refno: header.hd_refno,
      hd_transno: header.hd_transno,
      hd_sys_add_date: header.hd_sys_add_date,
      hd_yourno: 'PO 8',
    },
    [{ dt_qty: 5, dt_amount: 50 }],
  ])
  expect((await sales.get(`/api/OrderDetailInfo/${header.hd_transno}/AR/SO`)).body.data).toHaveLength(1)
  // Whoever still has the first form open can't undo this.
  expect(await update(header, [lineOf(1)])).toMatchObject({ status: 409, body: { error: 'changed' } })

  // Every saved state leaves a copy of the header and its lines in the audit tables, and the
  // copies of one change share an id_no. The subquery counts the lines that belong to each copy.
  const images = await rows(sql`select id_no, action, hd_yourno, (select count(*) from audit_ord_detail lines
      where lines.id_no = header.id_no and lines.action = header.action) as lines
    from audit_ord_header header where hd_transno = ${header.hd_transno} order by id`)
  // Creating the order leaves only an After. The change adds a Before with the two former lines
  // and an After with the single new one.
  expect(images.map(({ action, hd_yourno, lines: count }) => [action, hd_yourno, count])).toEqual([
    ['After', 'PO 7', 2],
    ['Before', 'PO 7', 2],
    ['After', 'PO 8', 1],
  ])
  expect(images[1]!.id_no).toBe(images[2]!.id_no)
  const log = await rows(
    sql`select business, remark, module, user_id from audit_header where id_no = ${images[1]!.id_no} order by id`,
  )
  // The remark gives the total of the order and not the sum of its lines: the changed order has
  // one line of 50 and is logged with 52.50.
  expect(log).toMatchObject([
    { business: 'AR Modification - Modify', remark: `${header.hd_refno} · 41.25 (Before Insert)`, module: 'so' },
    { remark: `${header.hd_refno} · 52.50 (After Insert)`, user_id: expect.stringMatching(/:sales$/) },
  ])
})

test('what another program orders in a few words says on paper where its debtor is, and what was counted', async () => {
  const home = { dbtr_address1: '18 Gaharu Lane', dbtr_address4: 'Penang', dbtr_off_tel: '04-5550' }
  const hd_customer = await shop.addDebtor(home)
  const goods = { dt_prdcode: await shop.addProduct({ prdt_unit: 'TIN' }), dt_qty: 3, dt_price: 10 }
  // Returns four fields of the saved header and the unit of the line, so that the cases below
  // differ only in what the header was sent with.
  const told = async (header: Row) => {
    const [{ hd_add1, hd_add2, hd_add4, hd_o_tel }, [{ dt_unit }]] = (await create([goods], { hd_customer, ...header }))
      .body
    return [hd_add1, hd_add2, hd_add4, hd_o_tel, dt_unit]
  }
  expect(await told({})).toEqual(['18 Gaharu Lane', null, 'Penang', '04-5550', 'TIN'])
  // Somebody else's name, and an address that was emptied, keep his out.
  expect(await told({ hd_name1: 'Walk-in' })).toEqual([null, null, null, null, 'TIN'])
  // The empty hd_add1 is stored as null, and one address field in the request is enough to keep
  // all the others from being filled in from the debtor.
  expect(await told({ hd_add1: '', hd_add2: 'Back door' })).toEqual([null, 'Back door', null, null, 'TIN'])
})

test('refusals say why and leave nothing behind', async () => {
  // The last number given out is kept here and compared after the refusals, since a refused order
  // must not use up a number.
  const before = await rows(sql`select bilctrl_cur_no from bill_control where bilctrl_name = 'SO'`)
  // Takes the request while it is still running and returns its status with the text that the user
  // would see.
  const refused = async (answer: Promise<{ status: number; body: Row }>) => {
    const { status, body } = await answer
    return [status, body.error_description]
  }
  expect(await refused(create([]))).toEqual([400, 'You need to have at least 1 rows to proceed!'])
  expect(await refused(create([lineOf(1)], { hd_customer: 999_999 }))).toEqual([
    400,
    'You need to have debtor selected to proceed!',
  ])
  expect(await refused(create([lineOf(1)], { hd_type2: 'XX' }))).toEqual([
    400,
    'You need to have document type selected to proceed!',
  ])
  expect(await refused(create([lineOf(1, 5, { dt_prdcode: 999_999 })]))).toEqual([
    400,
    'A product of this document no longer exists.',
  ])
  expect(await refused(create([lineOf(1)], { bill_discount_by_percent: 100 }))).toEqual([
    400,
    expect.stringContaining('Exceed limit for discount'),
  ])
  expect((await create([lineOf(1)], { bill_discount_by_percent: 2.555 })).status).toBe(400)
  // Its form was opened while there were discounts.
  await set({ bill_discount: 0 })
  expect(await refused(create([lineOf(1)], { bill_discount_by_percent: 10 }))).toEqual([
    400,
    'Discounts on the whole bill are switched off.',
  ])
  await set({ bill_discount: 1 })
  expect((await create([lineOf(1)], { hd_yourno: 'X'.repeat(801) })).status).toBe(400)
  // Neither of these two users may create orders, which is answered with 403, unlike the 400 for a
  // document that is wrong in itself.
  expect((await create([lineOf(1)], {}, {}, await service.signIn('reader'))).status).toBe(403)
  expect((await create([lineOf(1)], {}, {}, await service.signIn('staff'))).status).toBe(403)

  // Stock and lowest price count only while the service's checks are on.
  await rows(sql`update productmst set prdt_min_price = 5 where prdt_no = ${product.prdt_no}`)
  // Both settings are needed here: the first switches the service's checks on, the second the one
  // for the lowest price.
  await set({ allow_connect_kv_api: 1, product_minimum_price: 1 })
  expect(await refused(create([lineOf(1, 4.99)]))).toEqual([409, 'Price is lower than the minimum price.'])
  // There is enough for each of the lines, but not for both.
  const scarce = await shop.addProduct({ stock: 50 })
  // 30 and 21 make 51 against a stock of 50, so the service has to add up the lines of a product
  // before it compares.
  expect(await refused(create([lineOfProduct(scarce, 30, 5), lineOfProduct(scarce, 21, 5)]))).toEqual([
    409,
    'Product is out of stock.',
  ])
  // This comparison has to come before the two orders below, as these succeed and take numbers.
  expect(await rows(sql`select bilctrl_cur_no from bill_control where bilctrl_name = 'SO'`)).toEqual(before)
  // Free goods aren't held to the lowest price, so the same 4.99 that was refused goes through
  // with foc.
  expect((await create([lineOf(1, 4.99, { foc: 1 })])).status).toBe(200)
  await set({ allow_connect_kv_api: 0 })
  expect((await create([lineOf(1, 4.99)])).status).toBe(200)
})

test('a document obeys the rules of its columns', async () => {
  const { hd_trandate, hd_yourno } = salesOrder.header.columns
  // Saved before any rule is in force, so that the loop also has an order to change. At this point
  // -2 is accepted as a reference like any other text.
  const { body } = await create([lineOf(1)], { hd_yourno: '-2' })
  const rules = [
    [
      hd_trandate,
      { notBefore: 'hd_sys_add_date' },
      'The end can not lie before the start.',
      { hd_trandate: '2026-03-08' },
    ],
    [hd_yourno, { type: 'integer' }, 'This figure can not be negative.', { hd_yourno: '-3' }],
  ] as const
  // The rules are written into the very column objects that the service works with, so they hold
  // for a create as well as an update until they are taken out again.
  for (const [column, rule, message, header] of rules) {
    const before = { ...column }
    Object.assign(column!, rule)
    try {
      expect((await create([lineOf(1)], header)).body).toMatchObject({ message })
      expect((await update(body[0], [lineOf(1)], header)).body).toMatchObject({ message })
    } finally {
      // Object.assign can't remove a key, so notBefore is first set to undefined and then
      // overwritten if the column had one before. Without the finally, a failed expectation would
      // leave the rule in place for the later tests.
      Object.assign(column!, { notBefore: undefined }, before)
    }
  }
})

test('takes nothing back, charges for products only, and names only what there is', async () => {
  const [sold, retired, deleted] = [
    product.prdt_no,
    await shop.addProduct({ prdt_active: 0 }),
    await shop.addProduct({ prdt_sys_delete_flag: 1 }),
  ]
  // Each case has a text that the refusal must contain, the faulty line, and what the header adds.
  // In two of them dt_qty is a proper 12 and only the number of cartons in the repack text is
  // wrong, so the text has to be checked too.
  const cases: [string, Row, Row][] = [
    ['less than 0', lineOf(-1), {}],
    ['less than 0', lineOf(12, 5, { dt_repk_text: `|${sold}|CTN|12.000|-1.000|0|0|~` }), {}],
    ['without a product', lineOfProduct(0, 0, 0, { promotion_price: -500 }), {}],
    ['without a quantity', lineOf(0, 5, { promotion_price: -500 }), {}],
    ['without a quantity', lineOf(12, 5, { dt_repk_text: `|${sold}|CTN|12.000|0.000|60|60|~` }), {}],
    ['product is not active', lineOfProduct(retired, 1, 5), {}],
    ['product is not active', lineOfProduct(deleted, 1, 5), {}],
    ['debtor is not active', lineOf(1), { hd_customer: await shop.addDebtor({ dbtr_acc_active: 0 }) }],
    ['does not exist', lineOf(1), { hd_salesman: 999 }],
    ['does not exist', lineOf(1), { hd_area: 999 }],
    ['does not exist', lineOf(1), { hd_delto: 999 }],
  ]
  // The faulty line always follows a good one, so one bad line has to stop the whole document. For
  // the cases about the header both lines are good.
  for (const [text, line, header] of cases) {
    const { status, body } = await create([lineOf(1), line], header)
    expect([status, body.error_description]).toEqual([400, expect.stringContaining(text)])
  }
  // The word null as a reference stays text and doesn't turn into an empty value. A date without
  // leading zeros is accepted and stored in its full form.
  const { body } = await create([lineOf(1)], { hd_yourno: 'null', hd_trandate: '2026-3-7' })
  expect(body[0]).toMatchObject({ hd_yourno: 'null', hd_trandate: '2026-03-07' })
})

test('a change keeps its store, and the debtor and products that have been retired since', async () => {
  const [hd_customer, tea, coffee] = [await shop.addDebtor(), await shop.addProduct(), await shop.addProduct()]
  const stores = (await rows<{ st_no: number }>(sql`select st_no from storemst order by 1`)).map(({ st_no }) => st_no)
  const setStore = (store: unknown) =>
    rows(sql`update bill_control set bilctrl_store = ${store} where bilctrl_name = 'SO'`)
  // The document type now names no store and the first store is retired, so a new order has to
  // take the next one, stores[1].
  await setStore(null)
  await rows(sql`update storemst set st_flag = 0 where st_no = ${stores[0]}`)
  const [order] = (await create([lineOfProduct(tea, 1, 5)], { hd_customer })).body
  expect(order.hd_store).toBe(stores[1])

  // From here the type names a third store. The order must stay in stores[1], or a change would
  // quietly move its goods elsewhere.
  await setStore(stores[2])
  await rows(sql`update productmst set prdt_active = 0 where prdt_no in (${tea}, ${coffee})`)
  await rows(sql`update debtormst set dbtr_acc_active = 0 where dbtr_no = ${hd_customer}`)
  // Coffee is as retired as tea, but the order never had it. What has been retired may stay in an
  // order, even with a larger quantity as in the next step, but can't be added.
  expect((await update(order, [lineOfProduct(coffee, 1, 5)], { hd_customer })).status).toBe(400)
  const changed = await update(order, [lineOfProduct(tea, 2, 5)], { hd_customer })
  expect(changed.body[0]).toMatchObject({ hd_store: stores[1], hd_amount: 10 })
  // All tests share these rows, so the type gets a store again and every store is made active.
  await setStore(stores[0])
  await rows(sql`update storemst set st_flag = 1`)
})

test('each unit has a last price of its own', async () => {
  await set({ repacking: 1 })
  const [hd_customer, rice] = [await shop.addDebtor(), await shop.addProduct({ prdt_price: 21.9, carton: 249.65 })]
  const last = async () =>
    (await sales.get(`/api/KestrovaAPIChecking/lastSalesPrice/${rice}/${hd_customer}/2026-03-09`)).body.body
  // One carton is sent as 12 pieces at a twelfth of its price each. The look-up has to turn that
  // back into 249.65 for CTN, and as no single piece was sold yet it gives no last_price.
  await create([lineOfProduct(rice, 12, 249.65 / 12, { dt_repk_text: `|${rice}|CTN|12.000|1.000|0|0|~` })], {
    hd_customer,
  })
  expect(await last()).toEqual({ status: 0, last_prices: { CTN: 249.65 } })
  // Of several prices in one document the last one counts.
  const bags = [20, 23, 21.5].map((price) => lineOfProduct(rice, 3, price))
  // The day is earlier than that of the carton order, and still both prices are found, because
  // each unit is looked up by itself.
  await create(bags, { hd_customer, hd_trandate: '2026-03-01' })
  expect(await last()).toEqual({ status: 1, last_price: 21.5, last_prices: { CTN: 249.65, PCS: 21.5 } })

  // What was agreed for a time is no price that was paid once it has ended; another one in that time is.
  await shop.insert('cust_preplanmst', 'pre_no', {
    pre_debtor_no: hd_customer,
    pre_product_no: rice,
    pre_price: 19.95,
    pre_start_date: '2026-03-02',
    pre_end_date: '2026-03-05',
  })
  // 5 March is the last day of the agreed price and still belongs to it, so the 21.50 of 1 March
  // remains. The same 19.95 a day later counts as a price that was paid.
  await create([lineOfProduct(rice, 1, 19.95)], { hd_customer, hd_trandate: '2026-03-05' })
  expect(await last()).toMatchObject({ last_price: 21.5 })
  await create([lineOfProduct(rice, 1, 20.4)], { hd_customer, hd_trandate: '2026-03-05' })
  expect(await last()).toMatchObject({ last_price: 20.4 })
  await create([lineOfProduct(rice, 1, 19.95)], { hd_customer, hd_trandate: '2026-03-06' })
  expect(await last()).toMatchObject({ last_price: 19.95 })

  // Whoever tidies up the names of units changes nobody's prices.
  const admin = await service.signIn('admin')
  // This order is stored with the unit PCS, before the product's unit is renamed to PC. The answer
  // must then list 21 under PC and not keep an entry for the old name.
  await create([lineOfProduct(rice, 2, 21, { dt_repk_text: `|${rice}|PCS|1.000|2.000|42|42|~` })], {
    hd_customer,
    hd_trandate: '2026-03-07',
  })
  await admin.put(`/api/Product/${rice}`, { prdt_unit: 'PC' })
  expect(await last()).toEqual({ status: 1, last_price: 21, last_prices: { CTN: 249.65, PC: 21 } })
})

test('a price for a time is no last price, whoever sent the order and whatever became of its record and its day', async () => {
  const admin = await service.signIn('admin')
  const [hd_customer, rice] = [await shop.addDebtor(), await shop.addProduct({ prdt_price: 21.9 })]
  const order = async (hd_trandate: string, price: number, quantity = 1) =>
    (await create([lineOfProduct(rice, quantity, price)], { hd_customer, hd_trandate })).body[0]
  const last = async (day: string) =>
    (await sales.get(`/api/KestrovaAPIChecking/lastSalesPrice/${rice}/${hd_customer}/${day}`)).body.body.last_price
  const month = (pre_start_date: string, pre_end_date: string) => ({ pre_start_date, pre_end_date })
  // The only order at an ordinary price for now. The look-up must fall back to its 21.35 for as
  // long as the later ones were sold at agreed prices.
  await order('2026-01-15', 21.35)

  // The office writes the next month's price into the same record, and takes it away in the end.
  const agreed = { pre_debtor_no: hd_customer, pre_product_no: rice, pre_price: 18.45 }
  const { pre_no } = (await admin.put('/api/CustPreplanmst', { ...agreed, ...month('2026-02-01', '2026-02-28') })).body
  await order('2026-02-08', 18.45)
  const change = (values: Row) => admin.put(`/api/CustPreplanmst/${pre_no}`, values)
  // The record now holds March and 19.05 and no longer what was agreed for February. The February
  // order at 18.45 must still be recognised, so the former price can't simply be overwritten.
  expect((await change({ pre_price: 19.05, ...month('2026-03-01', '2026-03-31') })).status).toBe(200)
  await order('2026-03-08', 19.05)
  expect(await last('2026-04-01')).toBe(21.35)
  await admin.delete(`/api/CustPreplanmst/${pre_no}`)
  expect(await last('2026-04-01')).toBe(21.35)
  const kept = () => rows(sql`select pre_price from cust_preplanmst where pre_debtor_no = ${hd_customer} order by 1`)
  // Read straight from the table: the change left a row with the February price, and deleting the
  // record through the API removed neither of the two.
  expect(await kept()).toEqual([{ pre_price: 18.45 }, { pre_price: 19.05 }])

  // A web shop sells in a promotion for three and more, and says nothing of it.
  const promotion = { pre_product_no: rice, pre_price: 17.95, pre_qty: 3 }
  // The promotion names no debtor, so it holds for any of them, but only from three pieces. Three
  // at 17.95 are a promotion, while two at the same price are an ordinary sale and give the last
  // price.
  await admin.put('/api/CustPreplanmst', { ...promotion, ...month('2026-04-01', '2026-04-30') })
  await order('2026-04-05', 17.95, 3)
  expect(await last('2026-05-01')).toBe(21.35)
  await order('2026-04-05', 17.95, 2)
  expect(await last('2026-05-01')).toBe(17.95)

  // Put off until the promotion is over, an order stays one of its days.
  const today = todayIn('Asia/Kuala_Lumpur')
  await admin.put('/api/CustPreplanmst', { pre_product_no: rice, pre_price: 16.5, ...month(today, today) })
  // The order is dated long after the promotion, but was entered while it ran. That keeps 16.50
  // from counting, and the 17.95 from before remains.
  await order('2037-01-05', 16.5)
  expect(await last('2037-01-06')).toBe(17.95)
})

test('what was ordered in a promotion is no last price by its invoices, which come later or bring a part', async () => {
  const admin = await service.signIn('admin')
  const [hd_customer, flyer] = [await shop.addDebtor(), await shop.addProduct({ prdt_price: 0.0345, stock: 99_000 })]
  const promotion = { pre_product_no: flyer, pre_price: 0.0315, pre_qty: 10_000 }
  await admin.put('/api/CustPreplanmst', { ...promotion, pre_start_date: '2026-02-01', pre_end_date: '2026-02-28' })
  const invoice = async (hd_trandate: string, quantity: number, price: number) => {
    const billHeader = { hd_type2: 'INV', hd_customer, hd_trandate }
    const billDetail = [lineOfProduct(flyer, quantity, price)]
    expect((await sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail })).status).toBe(200)
  }
  const last = async () =>
    (await sales.get(`/api/KestrovaAPIChecking/lastSalesPrice/${flyer}/${hd_customer}/2026-04-01`)).body.body.last_price
  // The order meets the promotion with 15,000 pieces. Its first invoice of 5,000 lies below the
  // 10,000 that the promotion asks for, and the second comes after its last day, so either one can
  // be recognised only through the order.
  await create([lineOfProduct(flyer, 15_000, 0.0315)], { hd_customer, hd_trandate: '2026-02-27' })
  await invoice('2026-02-27', 5000, 0.0315)
  await invoice('2026-03-06', 10_000, 0.0315)
  expect(await last()).toBeUndefined()
  // Nobody had ordered these at that price.
  await invoice('2026-03-13', 5000, 0.0315)
  // The two invoices before have used up the 15,000 that were ordered. These 5,000 belong to no
  // order and the promotion is over, so their price counts.
  expect(await last()).toBe(0.0315)
})

test('of an order that is delivered in part only the rest can be given up, which completes it', async () => {
  const [hd_customer, tea, rice] = [await shop.addDebtor(), await shop.addProduct(), await shop.addProduct()]
  // Gives the new header if the change was saved and otherwise the error code, so that a result
  // can be compared with a word or used as the header for the next change.
  const change = async (seen: Row, lines: Row[], header: Row = {}) => {
    const { status, body } = await update(seen, lines, { hd_customer, ...header })
    return status === 200 ? body[0] : body.error
  }
  const text = { dt_desc: 'Two boxes', dt_prdcode: 0 }
  const lines = [lineOfProduct(tea, 4, 10), lineOfProduct(0, 2, 0, text), lineOfProduct(rice, 1, 10)]
  const [order] = (await create(lines, { hd_customer })).body
  const billHeader = { hd_type2: 'INV', hd_customer, hd_trandate: '2026-03-09' }
  // The invoice doesn't name the order. Its 3 pieces are still counted against what this debtor
  // has open, which the next check shows.
  const billDetail = [lineOfProduct(tea, 3, 10)]
  expect((await sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail })).status).toBe(200)
  // 4 of tea and 1 of rice make 5 ordered; the text line with its quantity of 2 has no product and
  // isn't counted. After 3 of tea have been delivered, 1 of each is left, which makes 2.
  expect((await sales.get(`/api/CheckPartialImport/AR/SO/${order.hd_transno}`)).body.data).toEqual([
    { sqty: 5, sback: 2 },
  ])
  // Less than the 3 that were delivered, more than the 4 that were ordered, more rice than before,
  // and another debtor. All four can be sent at once with the same header, because none of them
  // may change the order.
  const refused = [
    change(order, [lineOfProduct(tea, 2, 10)]),
    change(order, [lineOfProduct(tea, 5, 10)]),
    change(order, [lineOfProduct(tea, 3, 10), lineOfProduct(rice, 2, 10)]),
    change(order, [lineOfProduct(tea, 3, 10)], { hd_customer: debtor }),
  ]
  expect(await Promise.all(refused)).toEqual(refused.map(() => 'taken_over'))
  // Tea goes down to the 3 that were delivered and rice to none, so nothing remains open and the
  // order counts as done. After that not even the same lines are accepted again.
  const done = await change(order, [lineOfProduct(tea, 3, 10), lineOfProduct(rice, 0, 0)])
  expect(done).toMatchObject({ hd_order_done: 1, hd_undelivered: 0 })
  expect(await change(done, [lineOfProduct(tea, 3, 10)])).toBe('completed')
  await expectBooksInOrder(service)
})

describe('orders only of what is in stock', () => {
  const orderOf = (tea: number, quantity: number, more: Row = {}) => create([lineOfProduct(tea, quantity, 0.1)], more)
  /** What an order of this type, or this stored one, can get. */
  const canGet = async (product_no: number, key: Row = { hd_type2: 'SO' }) =>
    (await sales.post('/api/KestrovaAPIChecking/getStockBalance', { product_no, ...key })).body.body.stock_balance[
      product_no
    ]
  const keyOf = ({ hd_transno, hd_type1, hd_type2 }: Row) => ({ hd_transno, hd_type1, hd_type2 })
  const statusOf = ({ status }: { status: number }) => status
  // Runs after the beforeEach of the whole file, which has just switched the checks off, and so
  // switches them on for this group.
  beforeEach(() => set({ allow_connect_kv_api: 1 }))

  test('nothing is promised twice, also to those who order at the same moment', async () => {
    const tea = await shop.addProduct({ stock: 50 })
    // Any two of the three together need more than 50, so exactly one can win, whichever comes
    // first. If stock were read without regard to the others, two orders could both find enough.
    const answers = await Promise.all([orderOf(tea, 40), orderOf(tea, 40), orderOf(tea, 50)])
    expect(answers.map(statusOf).toSorted((one, other) => one - other)).toEqual([200, 409, 409])
    const [order, [line]] = answers.find(({ status }) => status === 200)!.body
    const left = 50 - line.dt_qty
    // A new order can get only what is left, 10 or 0 depending on the winner. The stored order
    // sees the whole 50, since its own pieces don't stand in its way.
    expect([await canGet(tea), await canGet(tea, keyOf(order))]).toEqual([left, 50])
    expect((await orderOf(tea, left + 0.5)).body.error_description).toBe('Product is out of stock.')
  })

  test('what waits for an approval is kept for it, what is delivered counts once, and what is coming not at all', async () => {
    const tea = await shop.addProduct({ stock: 50 })
    const poor = await shop.addDebtor({ dbtr_limit: 1 })
    // 20 pieces at 0.10 come to 2, which is above the debtor's limit of 1, so the order is saved
    // but waits.
    const [waiting] = (await orderOf(tea, 20, { hd_customer: poor })).body
    const hd_customer = await shop.addDebtor()
    const [order] = (await orderOf(tea, 25, { hd_customer })).body
    const coming = { dt_transno: 998, dt_transeqno: 1, dt_type1: 'AP', dt_type2: 'PO', dt_prdcode: tea, dt_active: 1 }
    // These 100 pieces are on order from a supplier for the same store. They must neither add to
    // what can be promised nor be taken for something already promised: 50 less 20 less 25 leaves
    // 5.
    await shop.insert('ord_detail', 'dt_transno', { ...coming, dt_store: order.hd_store, dt_backorder: 100 })
    expect([waiting.hd_active, await canGet(tea)]).toEqual([0, 5])
    const billHeader = { hd_type2: 'INV', hd_customer, hd_trandate: '2026-03-09' }
    const billDetail = [lineOfProduct(tea, 10, 0.1)]
    expect((await sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail })).status).toBe(200)
    // The stock is down to 40, of which 20 are kept for the waiting order and 15 for the rest of
    // this one, so 5 stay free as before. The order itself may grow to 30: those 5, its open 15
    // and the 10 it has received.
    expect([await canGet(tea), await canGet(tea, keyOf(order))]).toEqual([5, 30])
    expect([await orderOf(tea, 5.5), await orderOf(tea, 5)].map(statusOf)).toEqual([409, 200])
  })

  test('its document type names the store that must have it', async () => {
    const tea = await shop.addProduct({ stock: 0 })
    const st_no = await shop.insert('storemst', 'st_no', { st_code: 'VAN', st_name1: 'Van' })
    await shop.insert('bill_control', 'bilctrl_store', {
      bilctrl_doc: 'AR-ORD',
      bilctrl_type: 'V',
      bilctrl_name: 'VAN',
      bilctrl_store: st_no,
    })
    const move = { move_date: '2020-01-01', move_store_no: st_no, move_product_no: tea, move_qty: 7.5 }
    expect((await (await service.signIn('admin')).put('/api/MercMovement/', move)).status).toBe(200)
    // The 7.5 pieces lie in the store of the VAN type alone, so an order of type SO finds none,
    // although the product is in stock.
    expect([await canGet(tea), await canGet(tea, { hd_type2: 'VAN' })]).toEqual([0, 7.5])
    expect([await orderOf(tea, 1), await orderOf(tea, 7.5, { hd_type2: 'VAN' })].map(statusOf)).toEqual([409, 200])
  })

  test('a change asks only for what it adds', async () => {
    const tea = await shop.addProduct({ stock: 40 })
    let [order] = (await orderOf(tea, 40)).body
    // Stock falls below what the order already holds, as after a count that found fewer pieces
    // than expected.
    await rows(sql`update present_stock set move_qty = 30 where move_product_no = ${tea}`)
    // Keeping 40 or going down to 25 adds nothing, so both pass although only 30 are there. From
    // 25 up to 31 would need 6 more where 5 are free, while 30 fits exactly.
    for (const [quantity, status] of [
      [40, 200],
      [25, 200],
      [31, 409],
      [30, 200],
    ] as const) {
      const answer = await update(order, [lineOfProduct(tea, quantity, 0.1)])
      expect(answer.status).toBe(status)
      // A refusal has no body[0], so the header of the last saved state is kept. Each further
      // change has to carry the newest one, or it would be refused as out of date.
      order = answer.body[0] ?? order
    }
  })
})

test('a reference that must be unique is taken once, also by several at the same moment', async () => {
  await rows(sql`update bill_control set bilctrl_unique_your_refno = 1 where bilctrl_name = 'SO'`)
  const answers = await Promise.all(Array.from({ length: 6 }, () => create([lineOf(1)], { hd_yourno: 'ONE' })))
  expect(answers.map(({ status }) => status).sort((a, b) => a - b)).toEqual([200, 409, 409, 409, 409, 409])
  // Orders without a reference aren't duplicates of each other, even where the type asks for
  // unique ones.
  expect((await Promise.all([create([lineOf(1)]), create([lineOf(1)])])).map(({ status }) => status)).toEqual([
    200, 200,
  ])
  const {
    body: [first],
  } = await create([lineOf(1)], { hd_yourno: 'TWO' })
  expect((await update(first, [lineOf(1)], { hd_yourno: 'ONE' })).body.error_description).toBe(
    'Duplicate Your Refno. Record not saved.',
  )
  // The order keeps its own reference here, so it must not be compared with itself.
  expect((await update(first, [lineOf(2)], { hd_yourno: 'TWO' })).status).toBe(200)
  await rows(sql`update bill_control set bilctrl_unique_your_refno = 0 where bilctrl_name = 'SO'`)
})

test('an order that a colleague has entered already raises a question', async () => {
  const [hd_customer, cake, candle] = [await shop.addDebtor(), await shop.addProduct(), await shop.addProduct()]
  const [own] = await rows(sql`select dbtr_name1 from debtormst where dbtr_no = ${hd_customer}`)
  const goods = [lineOfProduct(cake, 1, 98.9), lineOfProduct(candle, 2, 3.5)]
  // Only what a case names differs from the colleague's order. The day far in the future is used
  // by this test alone, so orders of other tests can't raise the question.
  const send = (hd_yourno: string, lines = goods, header: Row = {}, answers = '', by = sales) =>
    by.put('/api/OrderHeader/SalesOrder/Create', {
      ordHeader: {
        hd_type2: 'SO',
        hd_customer,
        hd_trandate: '2099-03-20',
        hd_name1: own!.dbtr_name1,
        hd_yourno,
        ...header,
      },
      ordDetail: lines,
      answers,
    })
  const colleague = await service.signIn('admin')
  const { body } = await send('Mei Chen, 019 876 5432', goods, {}, '', colleague)
  // The second of one product in two lines, and a name that stands beside "Address".
  const [twoLines, named] = [[goods[0]!, lineOfProduct(candle, 1, 3.5), lineOfProduct(candle, 1, 3)], 'Mei Chen']
  for (const answer of [
    await send('mei chen'),
    await send('019', twoLines),
    await send('', goods, { hd_name1: named }),
  ])
    expect(answer).toMatchObject({
      status: 409,
      body: {
        question: 'isOtherOrder',
        values: { order: `${body[0].hd_refno} (Mei Chen, 019 876 5432)`, day: '20/03/2099' },
      },
    })
  // Where the reference tells no name, as the tension of a racket's strings, the question has that beside "Address".
  const { body: racket } = await send('26 lbs', goods, { hd_name1: 'Lim' }, '', colleague)
  expect((await send('AX88, 26 lbs', goods, { hd_name1: 'Lim Kah Hoe' })).body.values).toMatchObject({
    order: `${racket[0].hd_refno} (26 lbs, Lim)`,
  })
  const { body: box } = await send('黄美玲女士', goods, {}, '', colleague)
  expect((await send('黄美玲')).body.values).toMatchObject({ order: `${box[0].hd_refno} (黄美玲女士)` })

  // None of these may be asked about: another name, fewer goods, another day or debtor, a question
  // that was already answered, or no name to go by. They have to be sent one after the other,
  // because the last entries count on the orders saved by the first.
  const others: Parameters<typeof send>[] = [
    ['Mei Ling'],
    ['黄志强'],
    ['Mei Chen', [lineOfProduct(cake, 1, 98.9)]],
    ['Mei Chen', goods, { hd_trandate: '2099-03-21' }],
    ['Mei Chen', goods, { hd_customer: await shop.addDebtor() }],
    ['Mei Chen', goods, {}, 'isOtherOrder=yes'],
    [''],
    ['', goods, { hd_name1: undefined }, '', colleague],
    // One for the morning, one for the afternoon: by now two are usual.
    ['Mei Ling'],
    ['Mei Ling', goods, {}, '', colleague],
  ]
  for (const other of others) expect((await send(...other)).status, JSON.stringify(other)).toBe(200)
})

test('many clients at once get every number once, whatever is refused or sent again meanwhile', async () => {
  const [{ bilctrl_cur_no: last }] = (await rows(
    sql`select bilctrl_cur_no from bill_control where bilctrl_name = 'SO'`,
  )) as [{ bilctrl_cur_no: number }]
  // 150 requests carry only 120 different keys, as those from index 120 on repeat the keys 0 to
  // 29. A repeated key must not make a second order.
  const good = Array.from({ length: 150 }, (_, index) =>
    create([lineOf(1), lineOf(2)], {}, { 'Idempotency-Key': `many ${index % 120}` }),
  )
  const bad = Array.from({ length: 30 }, () => create([lineOf(1)], { bill_discount_by_percent: 100 }))
  const answers = await Promise.all([...good, ...bad])
  const numbers = new Set(
    answers.filter(({ status }) => status === 200).map(({ body }) => body[0].hd_transno as number),
  )
  // The 120 numbers have to follow on from the last one without a gap, so neither the 30 refused
  // orders nor the 30 repeated ones may take a number.
  expect([...numbers].sort((a, b) => a - b)).toEqual(Array.from({ length: 120 }, (_, index) => last + 1 + index))
  // A repeated request gets the answer of the first with its key, whichever of the two reached the
  // service earlier.
  expect(answers.slice(120, 150).map(({ body }) => body)).toEqual(answers.slice(0, 30).map(({ body }) => body))
  const [stored] = await rows(
    sql`select count(*) as orders, count(distinct hd_refno) as numbers from ord_header
      where hd_type2 = 'SO' and hd_transno > ${last} and hd_transno < 900000000`,
  )
  expect(stored).toEqual({ orders: 120, numbers: 120 })
})

test('each type of order numbers its own, whoever has its form open meanwhile', async () => {
  const admin = await service.signIn('admin')
  const path = '/api/BillControl/AR-ORD/S/PLAIN'
  // Both types have the same bilctrl_doc and bilctrl_type and differ only in name, so each must
  // count by its name. Without a prefix and with four digits the first number is 0001.
  for (const name of ['PLAIN', 'BARE']) {
    const type = {
      bilctrl_doc: 'AR-ORD',
      bilctrl_type: 'S',
      bilctrl_name: name,
      bilctrl_desc: 'Without prefix',
      bilctrl_cur_no: 0,
      bilctrl_digit: 4,
    }
    expect((await admin.put('/api/BillControl/', type)).status).toBe(200)
  }
  const numberOf = async (type: string) => (await create([lineOf(1)], { hd_type2: type })).body[0]?.hd_refno
  // This form is read while the counter stands at 0 and is saved after two orders. Were its 0
  // written back, the next order would get 0001 a second time.
  const form = (await admin.get(path)).body
  expect([await numberOf('PLAIN'), await numberOf('PLAIN'), await numberOf('BARE')]).toEqual(['0001', '0002', '0001'])
  expect((await admin.put(path, { ...form, bilctrl_desc: 'Still without' })).body).toMatchObject({
    bilctrl_desc: 'Still without',
    bilctrl_cur_no: 2,
  })
  expect(await numberOf('PLAIN')).toBe('0003')
})

test('look-ups answer what an order takes in', async () => {
  // Only a price that differs from the list price can show which of the two was returned, and a
  // barcode is needed for the third way of looking the product up.
  const [agreed] = await rows<{
    debtor: number
    no: number
    code: string
    barcode: string
    price: number
    list: number
  }>(sql`
    select pre_debtor_no as debtor, prdt_no as no, prdt_code as code, prdt_barcode as barcode, pre_price as price,
      prdt_price as list from cust_preplanmst join productmst on prdt_no = pre_product_no
    where prdt_barcode is not null and pre_price <> prdt_price order by pre_no limit 1`)
  const { debtor: customer, no, code, barcode, price, list } = agreed!
  // Number, code and barcode must all lead to the same product with the debtor's agreed price. The
  // index is handed back unchanged as current_index.
  const found = await Promise.all(
    [no, code, barcode].map((text) => sales.get(`/api/Product/WithTaxGroup/${text}/${customer}?index=3`)),
  )
  for (const { body } of found)
    expect(body).toMatchObject({ prdt_no: no, prdt_price: price, isCustomerPreplanPrice: 1, current_index: 3 })
  expect((await sales.get(`/api/Product/WithTaxGroup/${no}`)).body).toMatchObject({
    prdt_price: list,
    isCustomerPreplanPrice: 0,
  })
  expect((await sales.get('/api/Product/WithTaxGroup/no-such-code/1')).status).toBe(404)
  const options = await sales.get(
    `/api/InventorySelectProductOptions/Product?limit=20&prdt_no=${code}&where=${encodeURIComponent(`{"dbtr_number":${customer}}`)}`,
  )
  expect(options.body.data).toMatchObject([{ prdt_no: no, prdt_code: code }])

  const lastPrice = async (day: string) =>
    (await sales.get(`/api/KestrovaAPIChecking/lastSalesPrice/${no}/${customer}/${day}`)).body.body
  // 4 at 7 make 28, less 2 gives the amount of 26. The last price is the 7 from before the
  // discount, not the 6.50 that each piece came to.
  const line = { dt_prdcode: no, dt_qty: 4, dt_price: 7, promotion_price: 26, dt_price_net: -2 }
  const {
    body: [order],
  } = await create([line], { hd_customer: customer, hd_trandate: '2027-02-01', hd_name1: 'Mr Lim' })
  // Only sales up to the day that is asked about count, so for a day in 1999 there is none.
  expect([await lastPrice('1999-01-31'), await lastPrice('2027-02-01')]).toMatchObject([
    { status: 0 },
    { status: 1, last_price: 7 },
  ])

  const backorders = await service
    .signIn('admin')
    .then((admin) => admin.post('/api/SO/Backorder/List', { hd_trandate: '2027-02-01', hd_customer: customer }))
  // The name on this order differs from the debtor's own, so the list shows it in brackets behind
  // that name.
  expect(backorders.body.data).toMatchObject([
    {
      hd_refno: order.hd_refno,
      dbtr_name1: expect.stringMatching(/^\w.* \(Mr Lim\)$/),
      dt_qty: 4,
      dt_backorder: 4,
      hd_amount: order.hd_amount,
    },
  ])
})

test('a salesman who has left is offered for no new document, but for reports and for what names him', async () => {
  const left = await shop.insert('salemanmst', 'slmn_no', { slmn_code: 'ZLEFT', slmn_name1: 'Aziz', slmn_flag: 0 })
  // "sales" sells for certain salesmen.
  const admin = await service.signIn('admin')
  // Gives just the numbers of the salesmen found. The typed text is part of the path and can be
  // left empty, as when only a number is known.
  const offered = async (query: string, typed = '/ZLEFT') =>
    (await admin.get(`/api/SalesMan/Search/Code${typed}?${query}`)).body.data.map(({ slmn_no }: Row) => slmn_no)
  const anyone = (more = {}) => `where=${encodeURIComponent(JSON.stringify({ slmn_flag: [0, 1], ...more }))}`
  // Nobody is offered by default, because the look-up keeps to slmn_flag 1. He is found when the
  // caller asks for both flags, or for this one record by pk.
  expect([await offered(''), await offered(anyone()), await offered(`pk=${left}`)]).toEqual([[], [left], [left]])
  // A report that is opened again asks for the name of the one who was chosen.
  expect(await offered(anyone({ slmn_no: left }), '')).toEqual([left])
  // His customers are found, and their next documents begin without him.
  const { dbtr_no } = (
    await admin.put('/api/Debtor', {
      dbtr_code: 'ZLEFT',
      dbtr_name1: 'Left alone',
      dbtr_term: 1,
      dbtr_salesman_no: left,
    })
  ).body
  const { rows } = (await admin.post('/api/Debtor', { dbtr_salesman_no: left })).body.data
  expect(rows.map((row: Row) => row.dbtr_no)).toEqual([dbtr_no])
  const salesmanOf = async () => (await admin.get(`/api/Debtor/WithTaxGroup/${dbtr_no}`)).body.dbtr_salesman_no
  // The debtor's record still holds his number, as the search above found it by that. Only the
  // look-up for a new document leaves him out, so he is back as soon as his flag is 1 again.
  expect(await salesmanOf()).toBeNull()
  await admin.put(`/api/SalesMan/${left}`, { slmn_flag: 1 })
  expect(await salesmanOf()).toBe(left)
  await admin.put(`/api/SalesMan/${left}`, { slmn_flag: 0 })
})
