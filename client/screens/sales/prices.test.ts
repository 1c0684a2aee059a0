/*
 * Takes a table of bills through a real service and expects the entry screen, the PDF receipt, the
 * ledger and the till to agree on the amounts. `beforeAll` sets up one company with its taxes,
 * products, customer and open counter, and leaves their numbers in module variables. A test then
 * writes the settings, enters and saves the bill on screen, reads the stored document back for the
 * receipt and looks up its ledger rows. Bills marked `isForTill` are sold once more through the
 * till's own request. All bills share the company, so lookups take the newest document of a type.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import { changeLine, chooseUnit } from '../../../common/rules/documentLine.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { observeScreen } from '../../core/screen.ts'
import { sql } from '../../testing/openShop.ts'
import { type Caller, withRealService } from '../../testing/withRealService.ts'
import DocumentEntryCtrl from './DocumentEntryCtrl.ts'
import { buildPdfReceipt } from './receipts/buildReceipt.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

/**
 * These names serve both as product codes in the service and as keys of `products`, so a line of a
 * bill finds its product number by name.
 */
type Product = 'rice' | 'tea' | 'oil' | 'soap'

interface Bill {
  name: string
  /** What differs from the settings that a new company begins with. */
  settings?: Partial<typeof initial>
  /** Percent on the whole bill. */
  discount?: number
  /**
   * Without a unit the line stays in the one that the screen gives it.
   */
  lines: readonly [product: Product, quantity: number, unit?: string][]
  /**
   * In the order of `lines`. A price that holds its tax is shown whole here, while the sub total
   * leaves that tax out: in the first bill the amounts add up to 56.94, less the 1.14 within the
   * tea gives 55.80.
   */
  amounts: readonly number[]
  /** Sub total, discount, tax, rounding, total. */
  totals: readonly [number, number, number, number, number]
  /** Taxes that prices hold, and those on top. */
  taxes: readonly [number, number]
  /** It needs nothing that the till doesn't have: selling units, or a tax on the whole bill. */
  isForTill?: boolean
}

/**
 * Written before each bill, with the bill's own settings laid over it. A setting left out here but
 * changed by one bill would still hold for the next.
 */
const initial = { repacking: 0, categoryPrices: 1, billDiscount: 1, billTax: 0, taxableOnly: 1 }
/**
 * Path of each setting below `GlobalSetting/`. The keys must match those of `initial`, because the
 * test looks up a place for every name it writes.
 */
const places = {
  repacking: '100/70/90000000',
  categoryPrices: '5000/324/90000200',
  billDiscount: '5000/397/90000200',
  billTax: '5000/401/90000200',
  taxableOnly: '5000/282/90000200',
}

/**
 * Rice is not taxable. It costs 5.00, or 45.00 a box of 12, but 3.50 by agreement with this customer. Tea holds 6 % of
 * tax. It costs 10.60, or 250.00 a carton of 24, but 10.07 for his category. Oil bears 6 % on top of its 21.35, and soap
 * is exempt.
 */
// biome-ignore format: a table
const bills: readonly Bill[] = [
  {
    name: 'taxes in the price and on top',
    lines: [['rice', 3], ['tea', 2], ['oil', 1], ['soap', 1]],
    amounts: [10.5, 20.14, 21.35, 4.95],
    totals: [55.8, 0, 2.42, -0.02, 58.2],
    taxes: [1.14, 1.28],
    isForTill: true,
  },
  {
    name: 'the same less a tenth',
    discount: 10,
    lines: [['rice', 3], ['tea', 2], ['oil', 1], ['soap', 1]],
    amounts: [10.5, 20.14, 21.35, 4.95],
    totals: [55.91, 5.69, 2.18, 0, 52.4],
    taxes: [1.03, 1.15],
    isForTill: true,
  },
  {
    name: 'without discounts on a whole bill',
    settings: { billDiscount: 0 },
    lines: [['rice', 200], ['oil', 2]],
    amounts: [700, 42.7],
    totals: [742.7, 0, 2.56, -0.01, 745.25],
    taxes: [0, 2.56],
    isForTill: true,
  },
  {
    name: 'selling units at the prices of the customer and his category',
    settings: { repacking: 1 },
    lines: [['rice', 1, 'BOX'], ['tea', 1, 'CTN'], ['rice', 2, 'PCS']],
    amounts: [42, 241.68, 7],
    totals: [277, 0, 13.68, 0.02, 290.7],
    taxes: [13.68, 0],
  },
  {
    name: 'selling units at their own prices, but for what is agreed',
    settings: { repacking: 1, categoryPrices: 0 },
    lines: [['rice', 1, 'BOX'], ['tea', 1, 'CTN'], ['tea', 1, 'PCS']],
    amounts: [42, 250, 10.07],
    totals: [287.35, 0, 14.72, -0.02, 302.05],
    taxes: [14.72, 0],
  },
  {
    // Nine tenths of 31.42 bear 2.26; the tea's own tax of 0.51 gives way to that.
    name: 'a tax of 8 % on the whole bill, less a tenth',
    settings: { billTax: 1 },
    discount: 10,
    lines: [['rice', 3], ['oil', 1], ['tea', 1]],
    amounts: [10.5, 21.35, 10.07],
    totals: [41.41, 4.19, 2.26, 0.02, 39.5],
    taxes: [0, 2.26],
  },
  {
    name: 'the same tax on goods that bear none',
    settings: { billTax: 1 },
    discount: 10,
    lines: [['rice', 200]],
    amounts: [700],
    totals: [700, 70, 0, 0, 630],
    taxes: [0, 0],
  },
  {
    name: 'the same tax on whatever is sold',
    settings: { billTax: 1, taxableOnly: 0 },
    discount: 10,
    lines: [['rice', 200]],
    amounts: [700],
    totals: [700, 70, 50.4, 0, 680.4],
    taxes: [0, 50.4],
  },
]

/**
 * The variables below are filled once by `beforeAll` and only read by the tests, so a bill can't
 * be run without that setup.
 */
const real = withRealService()
let owner: Caller
let customer: number
let session: number
const products = {} as Record<Product, number>

/**
 * Saves a record and gives back the answer, from which callers take the new number. Status and
 * body are compared together, so a refusal shows the service's answer beside the status, under the
 * name of the entity. A null body fails too.
 */
async function put(entity: string, record: object) {
  const { status, body } = await owner.put(`/api/${entity}/`, record)
  expect([status, body], entity).toEqual([200, expect.anything()])
  return body
}

// The order matters: tax groups come before the products that name them, and products and the
// customer before the prices that refer to both.
beforeAll(async () => {
  owner = await real.found('Fresh')
  // Tax groups refer to an account by number, and the tests know only its code.
  const accountOf = async (acct_code: string) =>
    (await owner.post('/api/Account/', { acct_code })).body.data.rows[0].acct_no
  const addTax = async (vat_code: string, vat_type: string, vat_rate: number, account: string) => {
    const tax = { vat_code, vat_name1: vat_code, vat_type, vat_rate, vat_acno: await accountOf(account) }
    return (await put('TaxGroup', tax)).vat_no
  }
  // The two taxes are posted to different accounts, which lets `inBooks` tell the tax held in
  // prices from the tax on top.
  const [held, onTop] = [await addTax('IN', 'Include', 6, '410-000'), await addTax('ON', 'Exclude', 6, '420-000')]
  const add = async (code: Product, prdt_price: number, more: object) => {
    const product = { prdt_code: code, prdt_name1: code, prdt_unit: 'PCS', prdt_price, ...more }
    products[code] = (await put('Product', product)).prdt_no
  }
  await add('rice', 5, { prdt_taxable: 0 })
  await add('tea', 10.6, { prdt_vat_group: held })
  await add('oil', 21.35, { prdt_vat_group: onTop })
  // The group has a rate of 6 but the type of an exemption, so the bills with soap expect no tax
  // from it: 2.42 in the first is 1.14 for tea and 1.28 for oil.
  await add('soap', 4.95, { prdt_vat_group: await addTax('NO', 'Exemption', 6, '420-000') })
  // Rice and tea get a unit of one piece besides the larger one, so that a bill can choose either
  // by name. Oil and soap have none and are sold without a named unit.
  for (const [product, repk_unit, repk_qty, repk_price] of [
    ['rice', 'PCS', 1, 5],
    ['rice', 'BOX', 12, 45],
    ['tea', 'PCS', 1, 10.6],
    ['tea', 'CTN', 24, 250],
  ] as const)
    await put('Repack', { repk_product_no: products[product], repk_unit, repk_qty, repk_price })

  // Category 2 is the one that the tea's price of 10.07 is stored for below.
  const debtor = {
    dbtr_code: 'C1',
    dbtr_name1: 'Gaharu Lane',
    dbtr_price_category: 2,
    dbtr_term: 1,
    dbtr_vat_group: onTop,
  }
  customer = (await put('Debtor', debtor)).dbtr_no
  await put('CustPreplanmst', { pre_debtor_no: customer, pre_product_no: products.rice, pre_price: 3.5 })
  await put('ProductPriceCategorymst', { ppc_category_no: 2, ppc_product_no: products.tea, ppc_price: 10.07 })

  // The customer's own counter, so that his prices hold there.
  const store_no = (await put('Store', { st_code: 'MAIN', st_name1: 'Main Store' })).st_no
  // The counter's sales need an account for the money; the first that the service offers will do.
  const [{ acct_no }] = (await owner.get('/api/PosCashReg/BankAccCode')).body.data
  await put('PosCashRegister/storeMapDebtorCreate', { store_no, debtor_no: customer, account_no: acct_no })
  // A register has to exist before it can be opened. The number of the opened one is what the
  // till's payment refers to later.
  const counter = { store_no, cr_no: 1, counter_name: 'Front', device_id: 'front' }
  const [{ cr_id: tcr_id }] = await put('PosCashRegister/RegisterNew', counter)
  const [{ tcr_no }] = await put('PosCashRegister/OpenCounter', { tcr_id, tcr_open_amt: 100 })
  session = tcr_no
})

// The steps build on one another: the bill is saved before paper and books are read, and the
// till's sale comes last, so the newest invoice is still the one from the screen.
it.each(bills)('$name: the same on screen, on paper, in the books and at the till', async (bill) => {
  await real.signInOwner()
  // Spreading the bill's settings last lets them win, and each place is written just once.
  for (const [name, value] of Object.entries({ ...initial, ...bill.settings }))
    await put(`GlobalSetting/${places[name as keyof typeof places]}`, { glob_var_value: String(value) })
  const member = 'TaxInvoice'
  const path = `/Inventory/Transaction/${member}`
  const screen = observeScreen(new DocumentEntryCtrl({ path, params: {}, keys: [], member }))
  await screen.open()
  // Setting the field alone triggers nothing here, so the handler is called by hand, and awaited
  // before any product is added.
  screen.header.hd_customer = customer
  await screen.onDebtorSelected()
  for (const [product, qty, unit] of bill.lines) {
    await screen.addProductLine(products[product])
    // A new line is put at the top, so the first row is the one just added.
    const [line] = screen.lines.rows
    // Finds nothing when the bill names no unit; the line then keeps its own. The unit is chosen
    // before the quantity is set, so that the quantity counts in that unit: 1 BOX of rice costs 12
    // × 3.50 = 42.00.
    const wanted = line!.units.find(({ repk_unit }) => repk_unit === unit)
    screen.lines.replace(line!, changeLine(wanted ? chooseUnit(line!, wanted) : line!, { qty }))
  }
  if (bill.discount) screen.header.bill_discount_by_percent = String(bill.discount)
  const [subTotal, discount, tax, rounding, total] = bill.totals
  const { totals } = screen
  // The rows stand newest first, and are turned round to match the order of the bill.
  expect(screen.lines.rows.map(({ price }) => price).reverse()).toEqual(bill.amounts)
  expect([totals.subTotal, totals.total_bill_discount_amt, totals.roundTotal, totals.netTotal]).toEqual([
    subTotal,
    discount,
    rounding,
    total,
  ])
  // The screen keeps two tax sums where the table has one figure, so they are added up. The exact
  // split between accounts is checked in the books.
  expect(totals.vatTotal + totals.total_SST_amt).toBe(tax)
  await screen.submitForm('begin')

  const { schema } = real.test.service.companies.list('Fresh')[0]!
  const read = (query: ReturnType<typeof sql>) => real.test.service.database.transaction(schema, (db) => db.rows(query))
  // Bills run one after another, so the highest number belongs to the invoice just saved.
  const [{ hd_transno }] = (await read(sql`select max(hd_transno) as hd_transno from bill_header
    where hd_type2 = 'INV'`)) as [{ hd_transno: number }]
  const header = (await owner.get(`/api/BillHeader/${hd_transno}/AR/INV/${customer}`)).body
  const lines = (await owner.get(`/api/BillDetailInfo/${hd_transno}/AR/INV`)).body.data
  // Nulls leave the company's lines out of the receipt, apart from an empty one for its name.
  const company = { comp_name: null, comp_regno: null, comp_address: null, comp_address2: null, comp_tel: null }
  const source = { style: screen.kind.receipt, header, lines, company, salesman: '', currency: 'RM', width: 30 }
  const paper = buildPdfReceipt(source)
  const money = (amount: number) => amount.toFixed(2)
  // A bill without tax has no row for the taxes of its lines.
  const taxed = tax ? [money(tax)] : []
  // Only item lines and totals carry an `amount`, so this reads the money column from top to
  // bottom. The tax on a whole bill stands before the rounding and is printed even at 0.00, while
  // the taxes of lines come after it.
  expect(paper.flatMap(({ content }) => content?.amount ?? [])).toEqual([
    ...bill.amounts.map((amount) => `RM ${money(amount)}`),
    ...[subTotal, discount].map(money),
    ...(bill.settings?.billTax ? [money(tax), money(rounding)] : [money(rounding), ...taxed]),
    money(total),
  ])

  // Gives credit less debit of the newest entry of a type, in the fixed order sales, tax held in
  // prices, tax on top, rounding. An account without a row counts as 0, so a bill without tax
  // needs no special case.
  const inBooks = async (type: string) => {
    const rows = await read(sql`select acct_code, (lg_credit - lg_debit)::text as amount from ledger_header
      join ledger_detail on lg_transno = hd_transno join accountmst on acct_no = lg_acno
      where hd_transno = (select max(hd_transno) from ledger_header where inv_link_type2 = ${type})`)
    const amounts = Object.fromEntries(rows.map(({ acct_code, amount }) => [acct_code, Number(amount)]))
    return ['500-000', '410-000', '420-000', '530-000'].map((code) => amounts[code as string] ?? 0)
  }
  // What is left for the sales account: in the second bill 52.40 − 2.18 − 0 = 50.22, which is also
  // 55.91 − 5.69. Subtracting floats leaves tiny errors, hence `closeTo`.
  const net = expect.closeTo(total - tax - rounding, 6)
  const booked = [net, ...bill.taxes, rounding]
  expect(await inBooks('INV')).toEqual(booked)
  screen.close()
  if (!bill.isForTill) return

  // Prices are asked from the service for this customer instead of taken from the table, so the
  // till's own price lookup is tested too. `Promise.all` keeps the order of the lines.
  const sold = await Promise.all(
    bill.lines.map(async ([product, dt_qty]) => {
      const found = await owner.get(`/api/POSProduct/WithTaxGroup/${products[product]}/${customer}`)
      return { dt_prdcode: products[product], dt_qty, dt_price: found.body.prdt_price }
    }),
  )
  // The till is sent the discount as an amount, 5.69 and not 10 percent. The 1000 received covers
  // the largest of these bills, 745.25.
  const [till, its] = await put('mobilePOS/Create', {
    billHeader: { hd_trandate: todayIn('Asia/Kuala_Lumpur'), hd_discount: discount },
    billDetail: sold,
    pymtDetail: { pymt_cashreg_id: session, pymt_type: 1, pymt_bil_amount: total, pymt_received_amt: 1000 },
  })
  expect(its.map(({ dt_amount }: { dt_amount: number }) => dt_amount)).toEqual(bill.amounts)
  expect(till).toMatchObject({ hd_vat_amt: tax, hd_round: rounding, hd_amount: total })
  // The same expectation as for the invoice: both ways of selling must post alike.
  expect(await inBooks('POS')).toEqual(booked)
})
