/*
 * Drives the entry screen for sales orders and tax invoices through `withRealService` and reads
 * with SQL what was stored. The usual way is `write`, which opens a document, chooses the debtor
 * and adds products, then `change` for a line and `submitForm` to save. Messages appear in
 * `notices.current`, which `told` waits for and `press` answers. `real.intercept` and
 * `real.keepBack` refuse, lose or delay answers. The screen and the cart are shared by the whole
 * module, so they are cleared after each test.
 */
import { setTimeout } from 'node:timers/promises'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { addDays, showDay } from '../../../common/rules/businessDays.ts'
import { changeLine, chooseUnit, discountLine } from '../../../common/rules/documentLine.ts'
import { openShop, type Shop, sql } from '../../testing/openShop.ts'
import { events } from '../../core/events.ts'
import { failurePolicy } from '../../core/failurePolicy.ts'
import { installPolicy } from '../../core/http.ts'
import { logout } from '../../core/logout.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { redirect, route, visit } from '../../core/router.ts'
import { observeScreen } from '../../core/screen.ts'
import { settleEntries } from '../../core/settleEntries.ts'
import { isSaving } from '../../core/whileSaving.ts'
import { rightTime } from '../../device/rightTime.ts'
import { today } from '../../forms/dates.ts'
import { failed } from '../../forms/validation.ts'
import { withRealService } from '../../testing/withRealService.ts'
import DeliveryToAddressModalCtrl from './DeliveryToAddressModalCtrl.ts'
import DocumentEntryCtrl from './DocumentEntryCtrl.ts'
import DocumentLineCtrl, { type LineField } from './DocumentLineCtrl.ts'
import { salesOrderServices as cart } from './salesOrderServices.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

const real = withRealService()
let shop: Shop
let debtor: number
let screen: DocumentEntryCtrl

beforeEach(async () => {
  shop = openShop(real.test)
  // Several tests switch this off, so it is set anew before each one.
  await shop.set({ allow_connect_kv_api: 1 })
  // The limit of 1000 is what the tests of the credit limit count against. The second address line
  // is left out on purpose: the joined address must show no gap.
  debtor = await shop.addDebtor({ dbtr_address1: '18 Gaharu Lane', dbtr_address3: 'George Town', dbtr_limit: 1000 })
  await real.signIn('sales')
})
afterEach(() => {
  screen.close()
  cart.clearProductList()
})

/** Opens a new document, or the stored one with this header. */
function begin(member: string, stored?: Record<string, unknown>) {
  // The same four values serve as parameters and, in this order, as the end of the path.
  const keys = stored ? ['hd_transno', 'hd_type1', 'hd_type2', 'hd_customer'] : []
  const params = Object.fromEntries(keys.map((key) => [key, String(stored![key])]))
  const path = ['/Inventory/Transaction', member, ...Object.values(params)].join('/')
  // There is no screen yet in the first test, hence the question mark.
  screen?.close()
  screen = observeScreen(new DocumentEntryCtrl({ path, params, keys, member }))
  return screen.open()
}

/**
 * The debtor is awaited before any product, so the lines get his prices at once. A number is a
 * chosen product, a text a scanned label.
 */
async function write(member: string, ...products: (number | string)[]) {
  await begin(member)
  screen.header.hd_customer = debtor
  await screen.onDebtorSelected()
  for (const product of products) await screen.addProductLine(product)
}

/**
 * Puts a changed copy in the place of the line. In a new document the line added last stands at
 * place 0.
 */
const change = (place: number, figures: Parameters<typeof changeLine>[1]) =>
  screen.lines.replace(screen.lines.rows[place]!, changeLine(screen.lines.rows[place]!, figures))
/**
 * Oldest first, so `[0]` is the first document that a test has stored for its debtor.
 */
const storedIn = (table: 'ord_header' | 'bill_header') =>
  shop.rows(sql`select * from ${table === 'ord_header' ? sql`ord_header` : sql`bill_header`}
    where hd_type1 = 'AR' and hd_customer = ${debtor} order by hd_sys_add_date`)
const press = (text: string) => notyHelper.answer(notices.current!.buttons!.find((button) => button.text === text)!)
/**
 * Looks at the present message only, so one that is left from before would satisfy it too. Tests
 * that expect the same words twice close it in between.
 */
const told = (text: string) => vi.waitFor(() => expect(notices.current?.text).toContain(text), 20_000)

/**
 * Looks through all that was asked so far, so an earlier request to the same path counts as well.
 */
const isAsked = (path: RegExp) =>
  vi.waitFor(() => expect(real.asked.map((asked) => asked.path)).toContainEqual(expect.stringMatching(path)), 20_000)

// The barcode of the rice is the tea's number. Scanned as a text it therefore finds rice, while
// the same number as a chosen product finds tea. The rice's own number fits no label and is taken
// as a number at last.
it('takes a scanned label for a barcode or code first, as tills do, and only then for a number of a product', async () => {
  const tea = await shop.addProduct()
  const rice = await shop.addProduct({ prdt_barcode: String(tea) })
  await write('TaxInvoice', String(tea), tea, String(rice))
  expect(screen.lines.rows.map(({ prdt_no }) => prdt_no)).toEqual([rice, tea, rice])
})

it('begins with the cart, at the prices that the debtor paid last in the same units', async () => {
  const [rice, tea] = [await shop.addProduct({ prdt_price: 21.9, carton: 252 }), await shop.addProduct()]
  await write('SalesOrder', rice)
  // Leaves 249.65 behind as the last price for a carton, against 252 in the list.
  const [bag] = screen.lines.rows
  screen.lines.replace(bag!, changeLine(chooseUnit(bag!, bag!.units[1]!), { unit_price: 249.65 }))
  await screen.submitForm('begin')

  cart.handleProduct({ id: rice, qty: 2, unit: 'CTN', price: '252.00', repkQty: 12 })
  // A quantity of 0 makes no line.
  cart.handleProduct({ id: tea, qty: 0, unit: 'PCS', price: '10.00', repkQty: 1 })
  cart.handleProduct({ id: rice, qty: 3, unit: 'PCS', price: '21.90', repkQty: 1 })
  await begin('SalesOrder')
  const figures = () => screen.lines.rows.map(({ qty, prdt_unit, price }) => `${qty} ${prdt_unit} ${price}`)
  expect(figures()).toEqual(['3 PCS 65.7', '2 CTN 504'])
  const [sample] = screen.lines.rows
  screen.lines.replace(sample!, { ...changeLine(sample!, { foc: true }), dt_userdefine1: 'Sample' })
  screen.header.hd_customer = debtor
  await screen.onDebtorSelected()
  // Two cartons at the last price of 249.65 make 499.3. The free pieces stay free and keep their
  // remark, though the lines are priced again for the debtor.
  expect(figures()).toEqual(['3 PCS 0', '2 CTN 499.3'])
  expect(screen.lines.rows[0]).toMatchObject({ foc: true, dt_userdefine1: 'Sample' })
  expect([screen.texts.address, screen.isDebtorLocked]).toEqual(['18 Gaharu Lane George Town', true])
  expect(screen.header._display_hd_salesman).toMatch(/^S03 : /)
  await screen.submitForm('begin')
  expect([(await storedIn('ord_header')).at(-1)!.hd_amount, cart.getProducts()]).toEqual([499.3, []])
})

// The lines and the cart are kept alike as long as the order is open, and saving takes off exactly
// what was sold. Changes survive leaving the screen, and goods picked while a save is under way
// belong to the next customer.
it('takes no more out of the cart than it has sold, and gives it back the quantities that were changed', async () => {
  const [tea, rice, soap] = [await shop.addProduct({ carton: 110 }), await shop.addProduct(), await shop.addProduct()]
  const pick = (id: number, qty: number, unit = 'PCS') =>
    cart.addSingleProduct({ id, qty, unit, price: '10.00', repkQty: 1 })
  const left = () => cart.getProducts().map(({ id, qty, unit }) => [id, qty, unit])
  pick(tea, 1)
  pick(rice, 2)
  await begin('SalesOrder')
  // Tea was picked first and so stands at place 1, below the rice.
  change(1, { qty: 24 })
  const [bag] = screen.lines.rows
  screen.lines.replace(bag!, changeLine(bag!, { qty: 3 }))
  // One more look into the catalogue.
  pick(soap, 5)
  await begin('SalesOrder')
  expect(screen.lines.rows.map(({ prdt_no, qty }) => [prdt_no, qty])).toEqual([
    [soap, 5],
    [rice, 3],
    [tea, 24],
  ])
  const [, , leaves] = screen.lines.rows
  // Another unit is another entry of the cart: the tea leaves its first place and comes back last,
  // as 2 cartons.
  screen.lines.replace(leaves!, changeLine(chooseUnit(leaves!, leaves!.units[1]!), { qty: 2 }))
  expect(left()).toEqual([
    [rice, 3, 'PCS'],
    [soap, 5, 'PCS'],
    [tea, 2, 'CTN'],
  ])
  screen.header.hd_customer = debtor
  await screen.onDebtorSelected()

  // The answer comes late: the next customer's goods lie in the cart already.
  const release = real.keepBack(/SalesOrder.Create/)
  const saving = screen.submitForm('begin')
  await isAsked(/SalesOrder.Create/)
  // With this piece 4 of rice lie in the cart. The order has sold 3, so 1 has to stay.
  pick(rice, 1)
  pick(tea, 1)
  release()
  await saving
  expect(left()).toEqual([
    [rice, 1, 'PCS'],
    [tea, 1, 'PCS'],
  ])

  await begin('SalesOrder')
  screen.header.hd_customer = debtor
  await screen.onDebtorSelected()
  const releaseNext = real.keepBack(/SalesOrder.Create/)
  const savingNext = screen.submitForm('begin')
  // Counts the requests, because `isAsked` would be content with the first order's.
  await expect.poll(() => real.asked.filter(({ path }) => path.includes('SalesOrder/Create'))).toHaveLength(2)
  // The sold goods are gone from the cart already. The 7 that are picked afterwards must stay 7
  // and not become 6.
  cart.clearProductList()
  pick(rice, 7)
  releaseNext()
  await savingNext
  expect(left()).toEqual([[rice, 7, 'PCS']])
})

// The carton is the default unit of the tea, yet the cart's pieces must stay pieces. The cart
// holds rounded prices: 8 clips at 0.125 make 1, where its 0.13 would make 1.04.
it('keeps the units of the cart, and prices it for the debtor without any server checks', async () => {
  await shop.set({ allow_connect_kv_api: 0 })
  const [tea, clip] = [
    await shop.addProduct({ prdt_price: 2.5, carton: 28 }),
    await shop.addProduct({ prdt_price: 0.125 }),
  ]
  await shop.rows(sql`update repackmst set repk_default = 1 where repk_product_no = ${tea} and repk_unit = 'CTN'`)
  await shop.insert('cust_preplanmst', 'pre_no', { pre_debtor_no: debtor, pre_product_no: tea, pre_price: 2.1 })
  cart.handleProduct({ id: tea, qty: 2, unit: 'PCS', price: '2.50', repkQty: 1 })
  cart.handleProduct({ id: clip, qty: 8, unit: 'PCS', price: '0.13', repkQty: 1 })
  cart.handleProduct({ id: clip, qty: 3, unit: 'BOX', price: '1.00', repkQty: 10 })
  await begin('SalesOrder')
  const figures = () => screen.lines.rows.map(({ qty, prdt_unit, price }) => `${qty} ${prdt_unit} ${price}`)
  // The box is sold no longer.
  expect(figures()).toEqual(['3 BOX 3', '8 PCS 1', '2 PCS 5'])

  // A price or a discount that was typed stays.
  change(0, { unit_price: 0.9 })
  screen.lines.replace(screen.lines.rows[0]!, { ...screen.lines.rows[0]!, isPriceTyped: true })
  // The discount is a percentage, so it has to work on the debtor's price once that is known.
  screen.lines.replace(screen.lines.rows[2]!, discountLine(screen.lines.rows[2]!, { percent: 10 }))

  // Without his prices the debtor is not chosen.
  real.intercept = ({ path }, pass) => (path.includes(`WithTaxGroup/${clip}/`) ? [400, {}] : pass())
  screen.header.hd_customer = debtor
  await screen.onDebtorSelected()
  // One price that can't be had is enough to clear the debtor, his record and his address again.
  expect([screen.header.hd_customer, screen.debtor, screen.texts.address]).toEqual([null, undefined, null])
  real.intercept = undefined
  screen.header.hd_customer = debtor
  await screen.onDebtorSelected()
  // The box keeps its typed 0.9, which makes 2.7. The tea takes the agreed 2.1: 4.2 less 10% is
  // 3.78.
  expect(figures()).toEqual(['3 BOX 2.7', '8 PCS 1', '2 PCS 3.78'])
  await screen.submitForm('begin')
  // 2.7, 1 and 3.78 make 7.48, which is rounded to 7.5.
  expect(await storedIn('ord_header')).toMatchObject([{ hd_gross: 7.48, hd_amount: 7.5 }])
})

it.each(['SalesOrder', 'TaxInvoice'])(
  'takes the price agreed with the debtor for a %s, not his last one',
  async (member) => {
    const product = await shop.addProduct({ carton: 110 })
    await write('SalesOrder', product)
    change(0, { unit_price: 9 })
    await screen.submitForm('begin')
    await write(member, product)
    // The 9 of an earlier order is taken up by the next order, while an invoice begins at the list
    // price of 10.
    expect(screen.lines.rows[0]!.unit_price).toBe(member === 'SalesOrder' ? 9 : 10)
    // An agreed price goes before both, also for a line that is added to a document already open.
    await shop.insert('cust_preplanmst', 'pre_no', { pre_debtor_no: debtor, pre_product_no: product, pre_price: 9.5 })
    await screen.addProductLine(product)
    expect(screen.lines.rows[0]!.unit_price).toBe(9.5)
  },
)

it("tells beforehand that a sale will stand in no salesman's figures, but where nobody has any", async () => {
  await real.signIn('admin')
  const tell = async () => {
    await write('TaxInvoice')
    return screen.salesmanName
  }
  expect(await tell()).toBe('No salesman')
  await shop.rows(sql`update debtormst set dbtr_salesman_no = 1 where dbtr_no = ${debtor}`)
  expect(await tell()).toMatch(/ : /)
  // Turns the flag of every salesman over, so running it a second time puts things back as they
  // were.
  const left = sql`update salemanmst set slmn_flag = 1 - slmn_flag`
  await shop.rows(sql`update debtormst set dbtr_salesman_no = null where dbtr_no = ${debtor}`)
  await shop.rows(left)
  // Without any salesman in use there is nothing to warn of.
  expect(await tell()).toBe('')
  await shop.rows(left)
})

describe('on a slow line', () => {
  const choose = (dbtr_no: number) => {
    screen.header.hd_customer = dbtr_no
    return screen.onDebtorSelected()
  }
  let alpha: number

  // Both debtors have a salesman of their own, and only the first one has a delivery address, so
  // anything left over from him would show.
  beforeEach(async () => {
    await real.signIn('admin')
    const place = { dlto_code: 'A', dlto_name1: 'Alpha', dlto_del1: '11 Warehouse Lane' }
    const dbtr_to_address = await shop.insert('deltoadressmst', 'dlto_no', place)
    alpha = await shop.addDebtor({ dbtr_salesman_no: 1, dbtr_to_address })
    await shop.rows(sql`update debtormst set dbtr_salesman_no = 2 where dbtr_no = ${debtor}`)
  })

  it('leaves nothing of a debtor who is corrected before all of him has come', async () => {
    await begin('SalesOrder')
    const release = real.keepBack(/DeliveryAddress|SalesMan/)
    const first = choose(alpha)
    await isAsked(/DeliveryAddress/)
    // Nobody is to look for a salesman whose name is still to come.
    expect(screen.salesmanName).toBe('')
    real.intercept = undefined
    const second = choose(debtor)
    // Should the second choice wait for the first, the half second lets the test go on to the
    // release and not stand still.
    await Promise.race([second, setTimeout(500)])
    release()
    await Promise.all([first, second])
    // Salesman 2 and the empty delivery address belong to the second debtor. The late answers for
    // the first must not reach the header or the texts.
    expect([screen.header, screen.texts]).toMatchObject([
      { hd_add1: '18 Gaharu Lane', hd_delto: null, hd_salesman: 2 },
      { address: '18 Gaharu Lane George Town', delivery: null },
    ])
  })

  it('lists products as they were entered, though the second is answered first', async () => {
    await write('SalesOrder')
    const [tea, rice] = [await shop.addProduct(), await shop.addProduct()]
    // Holds back the first product only, so the second one overtakes it.
    const release = real.keepBack(new RegExp(`WithTaxGroup/${tea}/`))
    const first = screen.addProductLine(tea)
    await screen.addProductLine(rice)
    expect(screen.lines.rows.map(({ prdt_no }) => prdt_no)).toEqual([rice])
    release()
    await first
    // The tea goes beneath the rice, where it would have stood without the delay, since later
    // entries stand higher.
    expect(screen.lines.rows.map(({ prdt_no }) => prdt_no)).toEqual([rice, tea])
  })

  it('keeps the salesman and the product that are keyed before the debtor has come', async () => {
    await begin('SalesOrder')
    const release = real.keepBack(/Debtor.WithTaxGroup/)
    const chosen = choose(debtor)
    // Typed while the debtor is still being fetched. His own salesman is 2 and must not replace
    // the 3.
    screen.header.hd_salesman = 3
    const added = screen.addProductLine(await shop.addProduct())
    release()
    await Promise.all([chosen, added])
    expect([screen.header.hd_salesman, screen.lines.rows.length]).toEqual([3, 1])
  })

  // The debtor may be chosen while the right to the page is still being asked for, or while the
  // cart's product is. In both cases the cart has to end at his price.
  it.each([/Access.Route/, /Product.WithTaxGroup.\d+$/])(
    'prices a cart for the debtor who is chosen before the answer of %s, and keeps what is added then',
    async (path) => {
      const [tea, rice] = [await shop.addProduct(), await shop.addProduct()]
      await shop.insert('cust_preplanmst', 'pre_no', { pre_debtor_no: debtor, pre_product_no: tea, pre_price: 7 })
      cart.handleProduct({ id: tea, qty: 2, unit: 'PCS', price: '10.00', repkQty: 1 })
      const release = real.keepBack(path)
      const opened = begin('SalesOrder')
      await isAsked(path)
      const chosen = choose(debtor)
      await isAsked(/Debtor.WithTaxGroup/)
      release()
      // Now the debtor's price for the tea is held back, and the rice is added in that gap.
      // Pricing the cart must not drop that new line.
      const priced = real.keepBack(new RegExp(`WithTaxGroup/${tea}/`))
      await isAsked(new RegExp(`WithTaxGroup/${tea}/`))
      await screen.addProductLine(rice)
      priced()
      await Promise.all([opened, chosen])
      // Rice at the list price of 10, and the 2 teas from the cart at the agreed 7.
      expect(screen.lines.rows.map(({ qty, unit_price }) => [qty, unit_price])).toEqual([
        [1, 10],
        [2, 7],
      ])
    },
  )
})

it('says the second name of a product in a line above it, stores it beneath, and removes both together', async () => {
  // Lets orders carry second names.
  await shop.rows(sql`update bill_control set bilctrl_inv_ignorename2 = 0 where bilctrl_name = 'SO'`)
  const [coffee, tea] = [
    await shop.addProduct({ prdt_name1: 'Coffee', prdt_name2: 'กาแฟ' }),
    await shop.addProduct({ prdt_name2: 'ชา' }),
  ]
  const names = () => screen.lines.rows.map(({ prdt_name }) => prdt_name)
  await write('SalesOrder', coffee, tea, coffee)
  expect(names()).toEqual(['กาแฟ', 'Coffee', 'ชา', 'Tea', 'กาแฟ', 'Coffee'])
  // This is the product's line of the upper pair; its second name above it goes as well.
  screen.lines.remove(screen.lines.rows[1]!)
  await screen.submitForm('begin')
  await begin('SalesOrder', (await storedIn('ord_header'))[0])
  // A stored order comes in the order of entry, the reverse of the screen on which it was written,
  // so each second name now stands below its product.
  expect(names()).toEqual(['Coffee', 'กาแฟ', 'Tea', 'ชา'])
  screen.lines.remove(screen.lines.rows[0]!)
  // This is a second name alone. Removing it leaves its product in place.
  screen.lines.remove(screen.lines.rows[1]!)
  expect(names()).toEqual(['Tea'])
})

it('gives a new line no remark of one that was deleted', async () => {
  const tea = await shop.addProduct()
  await write('SalesOrder', tea)
  screen.lines.replace(screen.lines.rows[0]!, { ...screen.lines.rows[0]!, dt_userdefine1: 'Gift' })
  await screen.submitForm('begin')
  const remarks = () => shop.rows(sql`select dt_userdefine1 as remark from ord_detail where dt_prdcode = ${tea}`)
  expect(await remarks()).toEqual([{ remark: 'Gift' }])
  await begin('SalesOrder', (await storedIn('ord_header'))[0])
  screen.lines.remove(screen.lines.rows[0]!)
  // The new line is for the same product as the deleted one, which makes it easy to mistake it for
  // that and carry the remark over.
  await screen.addProductLine(tea)
  await screen.submitForm('begin')
  expect(await remarks()).toEqual([{ remark: null }])
})

// The dearer product was added last and stands at place 0, the one that is sold out at place 1.
// The answers come in any order, so the reasons are sorted before they are compared.
it('hides the buttons for each reason apart and asks about a line only when it is sold otherwise', async () => {
  const soldOut = await shop.addProduct({ prdt_code: 'OUT', stock: 0 })
  const cheap = await shop.addProduct({ prdt_code: 'LOW', prdt_min_price: 11, carton: 150, stock: 23 })
  const reasons = (...texts: string[]) => vi.waitFor(() => expect(screen.obstacles.toSorted()).toEqual(texts), 20_000)
  await write('SalesOrder', soldOut, cheap)
  await reasons('LOW: Price is lower than the minimum price.', 'OUT: Product is out of stock.')

  const asked = real.asked.length
  screen.lines.replace(screen.lines.rows[0]!, { ...screen.lines.rows[0]!, dt_userdefine1: 'Fragile' })
  // A remark changes neither price nor quantity, so nothing new is asked and both reasons stay.
  expect([real.asked.length, screen.obstacles.length]).toEqual([asked, 2])
  // A better price mends its own reason, the product that is sold out stays in the way until it is gone.
  change(0, { unit_price: 11 })
  await reasons('OUT: Product is out of stock.')
  screen.lines.remove(screen.lines.rows[1]!)
  await reasons()
  // Cartons count their pieces.
  const [line] = screen.lines.rows
  // Two cartons of 12 are 24 pieces, one more than the 23 in stock, though 2 pieces would have
  // been there.
  screen.lines.replace(line!, chooseUnit(changeLine(line!, { qty: 2 }), line!.units[1]!))
  await reasons('LOW: Product is out of stock.')

  // Some are faster with a remark than the answer about the stock.
  await write('SalesOrder')
  const release = real.keepBack(/getStockBalance/)
  await screen.addProductLine(soldOut)
  // The line is replaced while its stock is still being looked up. The answer has to be applied to
  // the new line.
  screen.lines.replace(screen.lines.rows[0]!, { ...screen.lines.rows[0]!, dt_userdefine1: 'Fragile' })
  release()
  await reasons('OUT: Product is out of stock.')
  // What the customer gives in part payment isn't there yet.
  change(0, { unit_price: -430 })
  // At a price below zero goods come in, so the empty stock is no obstacle.
  await reasons()
  await screen.submitForm('begin')
  expect(await storedIn('ord_header')).toMatchObject([{ hd_amount: -430 }])
})

// Without a store there is no stock to run short of, so 7 services can be ordered with a stock of
// 0. Seven at 10 less the deposit of 3 make 67.
it('orders any service where no store keeps stock, takes a deposit off, and asks as little once there is a store', async () => {
  const service = await shop.addProduct({ prdt_code: 'CLEAN', prdt_min_price: 5, stock: 0 })
  const deposit = await shop.addProduct({ prdt_code: 'DEPOSIT', stock: 0 })
  await shop.set({ product_minimum_price: 1 })
  const stores = await shop.rows(sql`select bilctrl_store as no from bill_control where bilctrl_name = 'SO'`)
  const openStores = (isOpen: boolean) =>
    shop.rows(sql`with stores as (update storemst set st_flag = ${Number(isOpen)})
      update bill_control set bilctrl_store = ${isOpen ? stores[0]!.no : null} where bilctrl_name = 'SO'`)
  try {
    await openStores(false)
    await write('SalesOrder', service, deposit)
    change(0, { unit_price: -3 })
    change(1, { qty: 7 })
    await isAsked(/MinPrice/)
    await screen.submitForm('begin')
    expect(await storedIn('ord_header')).toMatchObject([{ hd_store: null, hd_amount: 67 }])
    await openStores(true)
    await begin('SalesOrder', (await storedIn('ord_header'))[0])
    // The stored order lists the service first, as it was entered. Eight of it less the deposit
    // make 77, and the order stays without a store though there is one now.
    change(0, { qty: 8 })
    await screen.submitForm('begin')
    expect(await storedIn('ord_header')).toMatchObject([{ hd_store: null, hd_amount: 77 }])
  } finally {
    // The stores are shared with the tests after this one, so they are opened again even if an
    // expectation fails.
    await openStores(true)
  }
})

it.each([
  ['SalesOrder', 'ord_header', ['Price is lower than the minimum price.', 'Product is out of stock.']],
  ['TaxInvoice', 'bill_header', ['Price is lower than the minimum price.']],
] as const)(
  'asks of a stored %s only for what its save would refuse: a lowered price, and more of what is oversold',
  async (member, table, refused) => {
    const code = `KEPT-${member}`
    const tea = await shop.addProduct({ prdt_code: code })
    await write(member, tea, tea)
    change(0, { qty: 4, unit_price: 4 })
    await screen.submitForm('begin')
    // From here on both stored prices are below the minimum and the stock is below zero. What is
    // stored already must still be accepted.
    await shop.rows(sql`update productmst set prdt_min_price = 20 where prdt_no = ${tea}`)
    await shop.rows(sql`update present_stock set move_qty = -7 where move_product_no = ${tea}`)

    const reopen = async () => {
      await begin(member, (await storedIn(table))[0])
      return screen.lines.rows.findIndex(({ unit_price }) => unit_price === 4)
    }
    const cheap = await reopen()
    const checks = () => real.asked.filter(({ path }) => /OutOfStock|MinPrice/.test(path)).length
    const before = checks()
    // Fewer pieces at the same 4, and a price that rises from 10 to 10.01. The 4 and 1 pieces
    // become 2.5 and 2, fewer in all, so neither price nor stock needs a check. 10 and 20.02 make
    // 30.02.
    change(cheap, { qty: 2.5 })
    change(1 - cheap, { qty: 2, unit_price: 10.01 })
    await screen.submitForm('begin')
    expect([checks() - before, await storedIn(table)]).toMatchObject([0, [{ hd_gross: 30.02 }]])

    const texts = refused.map((text) => `${code}: ${text}`)
    const tells = () => vi.waitFor(() => expect(screen.obstacles.toSorted()).toEqual(texts), 20_000)
    await reopen()
    await screen.addProductLine(tea)
    change(0, { unit_price: 10.01 })
    await tells()
    // Three are more than the stored 2.5, and 3.99 is less than the stored 4, so both rules apply
    // again. The invoice tells of the price only.
    change(await reopen(), { qty: 3, unit_price: 3.99 })
    await tells()
    await screen.submitForm('begin')
    await told(refused[0])
  },
)

it.each(['SalesOrder', 'TaxInvoice'])(
  'stores a %s once, and begins the next though its print fails',
  async (member) => {
    await write(member, await shop.addProduct())
    const { entry } = route
    // Pressed twice without waiting. Both have to end in the same single save.
    const saving = [screen.submitForm('print'), screen.submitForm('begin')]
    await told(' Record saved.')
    // The counter of entries rises by one: a new, empty document was begun, once, and not for each
    // press.
    expect([route.entry, route.path]).toEqual([entry + 1, `/Inventory/Transaction/${member}`])
    await Promise.all(saving)
    // This is no phone, and the last word says that the document is saved all the same.
    expect(notices.current?.text).toMatch(/\d Record saved\. Device not supported\./)
    // Falls on the empty document that follows, and so sends nothing.
    await screen.submitForm('begin')
    expect(real.asked.filter(({ method }) => method === 'PUT')).toHaveLength(1)
  },
)

// An invoice and an order for the same tea are stored, and then the product's name and the
// debtor's term change. Sharing the old invoice saves it again, and that may neither take over the
// new data nor count the later order as delivered.
it('shows an invoice again after its PDF, and leaves alone what was ordered since, however often it is pressed', async () => {
  const tea = await shop.addProduct()
  const setTerm = (code: string) =>
    shop.rows(sql`update debtormst set dbtr_term = (select term_no from termmst
    where term_code = ${code}) where dbtr_no = ${debtor}`)
  await setTerm('14D')
  for (const member of ['TaxInvoice', 'SalesOrder']) {
    await write(member, tea)
    await screen.submitForm('begin')
  }
  await shop.rows(sql`update productmst set prdt_name1 = 'Green Tea' where prdt_no = ${tea}`)
  await setTerm('60D')
  const names = () => shop.rows(sql`select dt_desc from bill_detail where dt_customer = ${debtor}`)
  for (const _ of ['once', 'twice']) {
    await begin('TaxInvoice', (await storedIn('bill_header'))[0])
    expect(screen.texts.term).toMatch(/^14D/)
    // The former message is closed, so that the wait below can only be met by the new one.
    notyHelper.close()
    const saving = screen.submitForm('share')
    await told(' Record saved.')
    notyHelper.close()
    await saving
    expect(route.path).toBe(screen.context.path)
    expect([await storedIn('ord_header'), await names()]).toMatchObject([[{ hd_order_done: 0 }], [{ dt_desc: 'Tea' }]])
  }
})

// While there is no line, 100% of nothing exceeds nothing and no message comes. With the first
// line the discount is checked again, set to 0 and the user told.
it('takes back a bill discount that the first line shows to be too much', async () => {
  await write('TaxInvoice')
  screen.header.bill_discount_by_percent = '100'
  screen._calBillAmount()
  expect(notices.current).toBeUndefined()
  await screen.addProductLine(await shop.addProduct())
  expect([screen.header.bill_discount_by_percent, notices.current?.text]).toEqual([0, expect.stringMatching(/^Exceed/)])
})

it('keeps a bill discount that is no figure as it was typed, and saves nothing with it', async () => {
  await write('TaxInvoice', await shop.addProduct())
  // A percent sign and a comma are easily typed. Neither may be read as some other figure, or
  // vanish when a line is changed.
  for (const typed of ['10%', '1,5']) {
    screen.header.bill_discount_by_percent = typed
    screen._calBillAmount()
    change(0, { qty: 2 })
    await screen.submitForm('begin')
    expect([screen.header.bill_discount_by_percent, failed.get()?.field]).toEqual([typed, 'bill_discount_by_percent'])
  }
  expect(await storedIn('bill_header')).toEqual([])
  screen.header.bill_discount_by_percent = '1.5'
  await screen.submitForm('begin')
  // 1.5% of 20 is 0.3.
  expect(await storedIn('bill_header')).toMatchObject([{ hd_discount: 0.3, hd_amount: 19.7 }])
})

// The tax of 6% is added to a price of 10, which makes 10.6. After the rate has gone up to 8% the
// stored document must still show 0.6 of tax, also once it is saved with a new reference.
it.each(['SalesOrder', 'TaxInvoice'])(
  'opens a %s with the amounts that it has, whatever rates hold today',
  async (member) => {
    await shop.set({ allow_connect_kv_api: 0 })
    const tax = await shop.addTax('Exclude', 6)
    const product = await shop.addProduct({ prdt_vat_group: tax })
    await write(member, product)
    await screen.submitForm('begin')
    const table = member === 'SalesOrder' ? 'ord_header' : 'bill_header'
    const [stored] = await storedIn(table)
    await shop.rows(sql`update vatmst set vat_rate = 8 where vat_no = ${tax}`)
    // An older version has worked it out by other rules.
    const isOlder = member === 'SalesOrder'
    // A total that today's rules would not give, so it shows whether opening works the amounts out
    // again.
    if (isOlder) await shop.rows(sql`update ord_header set hd_amount = 10.65 where hd_customer = ${debtor}`)

    await begin(member, stored)
    const total = isOlder ? 10.65 : 10.6
    expect(screen.totals).toMatchObject({ vatTotal: 0.6, netTotal: total })
    screen.header.hd_yourno = 'PO 9'
    await screen.submitForm('begin')
    expect(await storedIn(table)).toMatchObject([{ hd_amount: total, hd_yourno: 'PO 9' }])

    const [again] = await storedIn(table)
    await begin(member, again)
    await screen.addProductLine(product)
    // A further line makes the total count anew, but at the document's own 6%: two times 10.6 is
    // 21.2. The odd 10.65 is gone then.
    expect(screen.totals).toMatchObject({ vatTotal: 1.2, netTotal: 21.2 })
    await screen.submitForm('begin')
    expect(await storedIn(table)).toMatchObject([{ hd_amount: 21.2, hd_trandate: stored!.hd_trandate }])
  },
)

// Orders are matched by their number where one is given, otherwise by the products that are still
// to be delivered.
it('says with each invoice which order it delivers, and what it sells beyond, or that it has left what was ordered', async () => {
  const [tea, rice] = [await shop.addProduct(), await shop.addProduct()]
  const save = async (member: string, product: number, hd_yourno: string | null, isTwice = false) => {
    await write(member, product)
    if (isTwice) await screen.addProductLine(product)
    screen.header.hd_yourno = hd_yourno
    await screen.submitForm('begin')
    return notices.current?.text
  }
  await save('SalesOrder', tea, 'PO 9')
  await save('SalesOrder', rice, 'PO 10')
  const [{ hd_refno }] = (await storedIn('ord_header')) as [{ hd_refno: string }]
  // PO 9 is the order of tea, so an invoice of rice under that number delivers nothing of it.
  expect(await save('TaxInvoice', rice, 'PO 9')).toMatch(/Record saved\. Delivers no order\.$/)
  expect(await save('TaxInvoice', tea, null)).toContain(`Record saved. Delivers ${hd_refno} (PO 9).`)
  // The tea's order is delivered by now, and the message names no order any more.
  expect(await save('TaxInvoice', tea, null)).toMatch(/Record saved\.$/)
  // One rice was ordered and two are sold, so one is beyond the order.
  expect(await save('TaxInvoice', rice, null, true)).toMatch(/ \(PO 10\)\. More than ordered: 1 × .+\.$/)
})

it('stores an invoice or a change once when the answer was lost and it is saved again', async () => {
  await write('TaxInvoice', await shop.addProduct())
  // The service gets the request and stores it, only its answer is lost. The screen can't tell
  // this from a save that never arrived.
  real.intercept = async ({ method }, pass) => (method === 'PUT' ? pass().then(() => undefined) : pass())
  await screen.submitForm('begin')
  real.intercept = undefined
  // Nothing was changed since, so saving again has to find the stored invoice and report it like
  // the first time.
  await screen.submitForm('begin')
  const [stored, ...others] = await storedIn('bill_header')
  const isTold = () =>
    expect([others, notices.current?.text]).toEqual([[], `${stored!.hd_refno as string} Record saved.`])
  isTold()
  // A change too.
  await begin('TaxInvoice', stored)
  change(0, { qty: 3 })
  real.intercept = async ({ method }, pass) => (method === 'PUT' ? pass().then(() => undefined) : pass())
  await screen.submitForm('begin')
  real.intercept = undefined
  await screen.submitForm('begin')
  isTold()
  // The change was stored once: three at 10.
  expect(await storedIn('bill_header')).toMatchObject([{ hd_amount: 30 }])
})

it.each(['SalesOrder', 'TaxInvoice'])('shows the stored %s when it was changed after a lost answer', async (member) => {
  await shop.set({ allow_connect_kv_api: 0 })
  const table = member === 'SalesOrder' ? 'ord_header' : 'bill_header'
  const product = await shop.addProduct()
  const loseAnswer = async () => {
    real.intercept = async ({ method }, pass) => (method === 'PUT' ? pass().then(() => undefined) : pass())
    await screen.submitForm('begin')
    real.intercept = undefined
  }
  // The order's product comes by way of the cart, so that it also shows whether the cart is
  // emptied afterwards.
  if (member === 'SalesOrder') cart.handleProduct({ id: product, qty: 1, unit: 'PCS', price: '10.00', repkQty: 1 })
  await write(member, ...(member === 'SalesOrder' ? [] : [product]))
  await loseAnswer()
  change(0, { qty: 3 })
  // The entry differs from what was stored by the lost save. Storing it would make a second
  // document, so the screen leads to the stored one with its single piece.
  await screen.submitForm('begin')
  const [stored] = await storedIn(table)
  const path = `/Inventory/Transaction/${member}/${[stored!.hd_transno, 'AR', stored!.hd_type2, debtor].join('/')}`
  expect([notices.current?.text, route.path]).toEqual([expect.stringMatching(/^This was saved already/), path])
  // Whoever saves once more, or goes on with the next order, makes no other of it.
  await screen.submitForm('begin')
  expect([await storedIn(table), cart.getProducts()]).toMatchObject([[{ hd_amount: 10 }], []])

  // A change too.
  await begin(member, stored)
  change(0, { qty: 5 })
  await loseAnswer()
  change(0, { qty: 6 })
  const { entry } = route
  await screen.submitForm('begin')
  // The path stays the same and the counter rises: the stored document is opened anew in place of
  // the changed one.
  expect([route.entry, route.path]).toEqual([entry + 1, path])
  // The 5 pieces of the lost answer count, not the 6 that were typed after it.
  expect(await storedIn(table)).toMatchObject([{ hd_amount: 50 }])
})

it('keeps an order whose answer was lost apart from the next one, and a refused one in the cart', async () => {
  const product = await shop.addProduct()
  const pick = (qty: number) => cart.handleProduct({ id: product, qty, unit: 'PCS', price: '10.00', repkQty: 1 })
  const amounts = async () => (await storedIn('ord_header')).map(({ hd_amount }) => hd_amount)
  pick(2)
  await write('SalesOrder')
  // Longer than the service takes, so the order is refused. Its 2 pieces have to stay in the cart.
  screen.header.hd_remark = 'x'.repeat(5000)
  await screen.submitForm('begin')
  expect([await amounts(), cart.getProductCount()]).toEqual([[], 2])
  // The line goes on with its cart.
  change(0, { qty: 3 })
  expect(cart.getProductCount()).toBe(3)
  screen.header.hd_remark = 'Deliver in March'

  real.intercept = async ({ method }, pass) => (method === 'PUT' ? pass().then(() => undefined) : pass())
  await screen.submitForm('begin')
  real.intercept = undefined
  // The order is stored though nobody was told. The cart is empty at once, or the goods would go
  // into the next order again.
  expect([await amounts(), cart.getProducts()]).toEqual([[30], []])
  // The next customer is served before anybody has looked what became of it.
  pick(1)
  await write('SalesOrder')
  await screen.submitForm('begin')
  // The next order is stored as one of its own, beside the 30 of the first.
  expect([await amounts(), cart.getProducts()]).toEqual([[30, 10], []])
  // Only now is the fate of the first order looked up and told.
  const settling = settleEntries()
  await told('This was saved. Please do not enter it again.')
  press('Ok')
  await settling
})

it('keeps an order that was saved without a connection, though its page has ended, until it can be saved', async () => {
  const product = await shop.addProduct()
  await write('SalesOrder', product)
  // No request gets through at all, so unlike a lost answer nothing is stored.
  real.intercept = () => undefined
  await screen.submitForm('begin')
  real.intercept = undefined
  await begin('SalesOrder')
  // Its product has gone off sale meanwhile, until somebody puts that right.
  for (const active of [0, 1]) {
    await shop.rows(sql`update productmst set prdt_active = ${active} where prdt_no = ${product}`)
    const settling = settleEntries()
    await told('This was not saved. Save it now?')
    press('Yes')
    await settling
    expect(await storedIn('ord_header')).toMatchObject(active ? [{ hd_amount: 10 }] : [])
  }
})

it('tells whoever takes the lines out of his order how it is cancelled, and cancels it so', async () => {
  await write('SalesOrder', await shop.addProduct())
  await screen.submitForm('begin')
  const [stored] = await storedIn('ord_header')
  await begin('SalesOrder', stored)
  // An order without lines is not saved as a cancelled one; the message tells the way to do it.
  screen.lines.remove(screen.lines.rows[0]!)
  await screen.submitForm('begin')
  await told('set its quantities to 0')
  await begin('SalesOrder', stored)
  change(0, { qty: 0 })
  await screen.submitForm('begin')
  await told(' Record saved.')
  // With a quantity of 0 the line stays, and the order is stored with an amount of 0.
  expect(await storedIn('ord_header')).toMatchObject([{ hd_amount: 0 }])
})

// Goes through the refusals in the order in which a user meets them: no debtor, no line, and a
// product that is not active. The field at fault is marked for the first two. The third comes from
// the service, and the same entry can be saved as soon as the product is active again.
it('tells a refusal in the words of the service and keeps what was entered', async () => {
  await begin('TaxInvoice')
  await screen.submitForm('begin')
  await told('You need to have debtor selected to proceed!')
  expect(failed.get()?.field).toBe('hd_customer')
  await write('TaxInvoice')
  await screen.submitForm('begin')
  await told('You need to have at least 1 rows to proceed!')
  expect(failed.get()?.field).toBe('product')
  const product = await shop.addProduct()
  await screen.addProductLine(product)
  const setActive = (flag: number) =>
    shop.rows(sql`update productmst set prdt_active = ${flag} where prdt_no = ${product}`)
  await setActive(0)
  await screen.submitForm('begin')
  await told('This product is not active.')
  await setActive(1)
  await screen.submitForm('begin')
  expect(await storedIn('bill_header')).toMatchObject([{ hd_amount: 10 }])
  // Whoever presses on at the next one still reads that this one is saved.
  await begin('TaxInvoice')
  // The next document is still empty, but its refusal may not cover the message that the last one
  // was saved. Only after that is closed does the refusal show.
  await screen.submitForm('begin')
  expect(notices.current?.text).toContain(' Record saved.')
  notyHelper.close()
  await screen.submitForm('begin')
  await told('You need to have debtor selected to proceed!')
})

it('takes today in place of an empty date, and refuses what is none', async () => {
  await write('SalesOrder')
  // A date that was begun and not finished. It is refused and not completed by guessing.
  screen.header.hd_trandate = '05/1'
  await screen.addProductLine(await shop.addProduct())
  await screen.submitForm('begin')
  await told('Invalid date')
  // A cleared date, unlike a wrong one, stands for today.
  screen.header.hd_trandate = null as never
  await screen.submitForm('begin')
  expect(await storedIn('ord_header')).toMatchObject([{ hd_trandate: expect.stringContaining(today()) }])
})

it('makes a scanned line like a chosen one, and stores an invoice over the limit after the user has read so', async () => {
  const tax = await shop.addTax('Exclude', 6)
  const product = await shop.addProduct({ prdt_barcode: '9550000000017', prdt_vat_group: tax, stock: 0 })
  await shop.insert('cust_preplanmst', 'pre_no', { pre_debtor_no: debtor, pre_product_no: product, pre_price: 500 })
  await write('TaxInvoice', product, '9550000000017')
  // The line that was scanned is the later one and differs from the chosen one only in the number
  // of its entry.
  expect(screen.lines.rows[0]).toEqual({ ...screen.lines.rows[1], entered: 2 })
  const saving = screen.submitForm('begin')
  await told('over the credit limit')
  // Nothing may be stored while the question stands open.
  expect(await storedIn('bill_header')).toEqual([])
  press('Ok')
  await saving
  // Two at the agreed 500 with 6% make 1060, over the limit of 1000. The invoice is stored with
  // the status New.
  expect(await storedIn('bill_header')).toMatchObject([{ hd_amount: 1060, hd_idocstat_code: 'New' }])
})

it('gives an invoice, whose form shows no date, the right one also where the clock of the device is wrong', async () => {
  await write('TaxInvoice', await shop.addProduct())
  const day = addDays(today(), 3)
  // Tells the client a time three days ahead of the device's clock, so the invoice must be dated
  // by what was learnt.
  rightTime.learn(new Date(Date.now() + 3 * 86_400_000).toUTCString())
  await screen.submitForm('begin')
  // What was learnt outlives this test and is set right again for the next ones.
  rightTime.learn(new Date().toUTCString())
  expect(await storedIn('bill_header')).toMatchObject([{ hd_trandate: day }])
})

it('finds each address of a debtor who has more of them than the list shows, and tells which was chosen', async () => {
  for (const place of ['Alor Setar', 'Ipoh', 'Melaka'])
    await shop.insert('deltoadressmst', 'dlto_no', {
      dlto_debtor_no: debtor,
      dlto_code: place,
      dlto_name1: 'Gaharu',
      dlto_del2: `Jalan ${place}`,
      dlto_active: 1,
    })
  await shop.set({ delivery_address_list_limit: 2 })
  await write('TaxInvoice')
  const page = observeScreen(new DeliveryToAddressModalCtrl({ path: '', params: {}, keys: [], opener: screen }))
  await page.open()
  const shown = () => page.found.map(({ dlto_code }) => dlto_code)
  expect(shown()).toEqual(['Alor Setar', 'Ipoh'])
  page.typed = 'jalan mel'
  // The list was cut after two, yet the third is found, by a part of its second address line and
  // in small letters.
  expect(shown()).toEqual(['Melaka'])
  page.choose(page.found[0]!)
  expect([screen.header.hd_add2, screen.texts.delivery]).toEqual(['Jalan Melaka', 'Jalan Melaka'])
  // A boat has no street.
  const boat = { dlto_debtor_no: debtor, dlto_code: 'BOAT', dlto_name1: 'Seri Laut 12', dlto_active: 1 }
  await shop.insert('deltoadressmst', 'dlto_no', boat)
  await page.open()
  page.typed = 'laut'
  page.choose(page.found[0]!)
  // Without any address line the text falls back on the name, so the page still tells what was
  // chosen.
  expect([screen.header.hd_name1, screen.texts.delivery]).toEqual(['Seri Laut 12', 'Seri Laut 12'])
  await shop.set({ delivery_address_list_limit: 50 })
})

// The usual address stays noted with the debtor even when it is out of use. A document must then
// go to his own address and hold no delivery address.
it('sends nothing to the usual address of a debtor once that is no longer in use', async () => {
  const values = { dlto_debtor_no: debtor, dlto_code: 'OLD', dlto_name1: 'Gaharu', dlto_del1: '4 Jalan Lama' }
  const address = await shop.insert('deltoadressmst', 'dlto_no', values)
  await shop.rows(sql`update debtormst set dbtr_to_address = ${address} where dbtr_no = ${debtor}`)
  const goesTo = async () => {
    await write('TaxInvoice')
    return [screen.header.hd_delto, screen.header.hd_add1]
  }
  expect(await goesTo()).toEqual([address, '4 Jalan Lama'])
  await shop.rows(sql`update deltoadressmst set dlto_active = 0 where dlto_no = ${address}`)
  expect(await goesTo()).toEqual([null, '18 Gaharu Lane'])
})

it('stores nothing for whoever signs out in place of reading so, and holds up nobody after him', async () => {
  // Five cents over the limit are enough to raise the question.
  await write('TaxInvoice', await shop.addProduct({ prdt_price: 1000.05 }))
  const saving = screen.submitForm('begin')
  await told('over the credit limit')
  // Stands for signing out while the question is open. The save has to end as refused, and the
  // mark that something is being saved has to go.
  events.emit('signedOut')
  await saving
  expect([isSaving(), notices.current, await storedIn('bill_header')]).toEqual([false, undefined, []])
})

// Two cartons at 500 fill the limit of 1000 exactly. The invoice delivers that very order, so the
// amount may not be counted twice, which would make 2000 and raise the question.
it('stores an invoice of what is on order without a question, though the order fills the limit', async () => {
  const product = await shop.addProduct({ carton: 500 })
  for (const member of ['SalesOrder', 'TaxInvoice']) {
    await write(member, product)
    const [line] = screen.lines.rows
    screen.lines.replace(line!, chooseUnit(changeLine(line!, { qty: 2 }), line!.units[1]!))
    await screen.submitForm('begin')
  }
  expect(await storedIn('bill_header')).toMatchObject([{ hd_amount: 1000, hd_idocstat_code: 'Confirmed' }])
})

it('asks before it is left for another screen', async () => {
  await begin('SalesOrder')
  redirect('/Accounting/Master/BankListing')
  // The address has not changed yet while the question is open.
  expect([notices.current?.text, location.hash]).toEqual(['Are you want to cancel?', ''])
  press('No')
  redirect('/Accounting/Master/BankListing')
  press('Yes')
  // "Yes" leads up to the menu of the transactions and not to the page that was asked for.
  expect(location.hash).toBe('/Inventory/Transaction')
})

it('sells at the price of a promotion, from its least quantity on and for each piece of a unit', async () => {
  const tea = await shop.addProduct({ stock: 500, carton: 110 })
  const promote = (pre_price: number, more: object = {}) =>
    shop.insert('cust_preplanmst', 'pre_no', { pre_product_no: tea, pre_price, ...more })
  // Three prices for the same tea: 9.49 from the first piece, 7.99 from the 24th, and a 5 that is
  // long over and must never show.
  await promote(9.49)
  await promote(7.99, { pre_qty: 24 })
  await promote(5, { pre_start_date: '2020-01-01', pre_end_date: '2020-01-31' })
  const line = () => {
    const { prdt_unit, qty, unit_price, price } = screen.lines.rows[0]!
    return [qty, prdt_unit, unit_price, price]
  }
  /** As its user does it: in the line's own slide. */
  const type = async (fields: Partial<Record<LineField, string>>) => {
    screen.edited = screen.lines.rows[0]
    const slide = observeScreen(new DocumentLineCtrl({ path: '', params: {}, keys: [], opener: screen }))
    for (const [field, text] of Object.entries(fields)) {
      slide.fields[field] = text
      slide.change(field as LineField)
    }
    expect(await slide.editItem()).toBe(true)
    ended = slide.endedPrice
    return line()
  }
  let ended: DocumentLineCtrl['endedPrice']
  await write('SalesOrder', tea)
  expect(line()).toEqual([1, 'PCS', 9.49, 9.49])
  // 24 at 7.99 make 191.76, and less 10% that is 172.58.
  expect([await type({ qty: '24', dt_percent: '10' }), ended]).toEqual([[24, 'PCS', 7.99, 172.58], undefined])
  // Whoever takes off what was refused at the door reads that the rest has become dearer.
  expect(await type({ qty: '23' })).toEqual([23, 'PCS', 9.49, 218.27])
  // One piece fewer falls below the 24, so the lost price is told.
  expect(ended).toEqual({ unit: 'PCS', price: 7.99 })
  // One carton is 12 pieces, too few for 7.99. Twelve at 9.49 would cost 113.88, so the carton's
  // own 110 stays.
  expect([await type({ unit: '1', qty: '1' }), ended]).toEqual([[1, 'CTN', 110, 110], undefined])
  // Two cartons reach the 24 pieces: 12 at 7.99 make 95.88 for each.
  expect(await type({ qty: '2' })).toEqual([2, 'CTN', 95.88, 191.76])
  await screen.submitForm('begin')
  const [order] = await storedIn('ord_header')
  expect(order).toMatchObject({ hd_gross: 191.76 })
  await begin('SalesOrder', order)
  expect(await type({ qty: '1' })).toEqual([1, 'CTN', 110, 110])

  // What was paid in a promotion is nobody's last price, and a lower one that is agreed stays.
  await shop.rows(sql`update cust_preplanmst set pre_end_date = '2020-12-31' where pre_product_no = ${tea}`)
  // The promotions are over. Neither the 7.99 nor the 95.88 of the order before may come back as
  // the debtor's last price.
  await write('SalesOrder', tea)
  expect([line(), await type({ unit: '1' })]).toEqual([
    [1, 'PCS', 10, 10],
    [1, 'CTN', 110, 110],
  ])
  // Whoever has ordered in it keeps what he was promised.
  await begin('SalesOrder', order)
  // The stored order keeps its price for any quantity and unit: 95.88 for one carton as well, and
  // a twelfth of it, 7.99, for each of 30 pieces.
  expect([line(), await type({ qty: '1' }), await type({ unit: '0', qty: '30' })]).toEqual([
    [2, 'CTN', 95.88, 191.76],
    [1, 'CTN', 95.88, 95.88],
    [30, 'PCS', 7.99, 239.7],
  ])
  await promote(8)
  // His own promotion is lower than the one for everybody.
  await promote(7, { pre_debtor_no: debtor })
  await write('TaxInvoice', tea)
  expect(line()).toEqual([1, 'PCS', 7, 7])
  // An order that is entered late has the prices of its day.
  await promote(4.5, { pre_debtor_no: debtor, pre_end_date: '2020-12-31' })
  await write('SalesOrder')
  // Set before the product is added, so the line is priced for that day, on which 4.5 was in
  // force.
  screen.header.hd_trandate = '2020-12-31'
  await screen.addProductLine(tea)
  expect(line()).toEqual([1, 'PCS', 4.5, 4.5])
  await shop.rows(sql`delete from cust_preplanmst where pre_debtor_no = ${debtor}`)
  await shop.set({ allow_connect_kv_api: 0 })
  await write('TaxInvoice', tea)
  // With the setting off, the 8 that still holds for everybody is not applied, and the list price
  // stands.
  expect(line()).toEqual([1, 'PCS', 10, 10])
})

it('has the prices of its day, also where that is typed last, but for those that somebody has typed', async () => {
  const [tea, rice, soap] = [await shop.addProduct(), await shop.addProduct(), await shop.addProduct({ prdt_price: 4 })]
  const promote = (pre_product_no: number, pre_price: number, more: object) =>
    shop.insert('cust_preplanmst', 'pre_no', { pre_product_no, pre_price, ...more })
  // The fifth of January of the next year is later than today on any day that the test runs.
  const next = `${Number(today().slice(0, 4)) + 1}-01-05`
  await promote(tea, 8.85, { pre_end_date: today() })
  await promote(rice, 7.95, { pre_start_date: next })
  await write('SalesOrder', tea, rice, soap)
  const prices = () => screen.lines.rows.map(({ unit_price }) => unit_price)
  // The soap, added last, gets a price by hand and is marked so, which is what protects it from
  // the pricing below.
  screen.lines.replace(screen.lines.rows[0]!, {
    ...changeLine(screen.lines.rows[0]!, { unit_price: 3.5 }),
    isPriceTyped: true,
  })
  expect(prices()).toEqual([3.5, 10, 8.85])
  screen.header.hd_trandate = next
  await screen.submitForm('begin')
  // The new day ends the tea's promotion and begins the rice's. The first press only shows the
  // changed prices, so that nobody stores a total he has not seen; the second one stores it.
  expect([notices.current?.text, prices(), await storedIn('ord_header')]).toEqual([
    'This day has other prices. Please check the new total.',
    [3.5, 7.95, 10],
    [],
  ])
  await screen.submitForm('begin')
  const [order] = await storedIn('ord_header')
  // 3.5, 7.95 and 10.
  expect(order).toMatchObject({ hd_gross: 21.45, hd_trandate: expect.stringContaining(next) })

  // Whoever takes it for the next order, and changes its quantities only, has none for today.
  await begin('SalesOrder', order)
  await screen.submitForm('begin')
  expect(notices.current?.text).toContain(`Record saved. Its date stays ${showDay(next)}.`)

  // What is stored was promised, whenever it is to come.
  await begin('SalesOrder', order)
  // Moving a stored order leaves its prices alone: the total is still 21.45, though today's
  // promotions are others.
  screen.header.hd_trandate = today()
  await screen.submitForm('begin')
  // It is no further order: the day that it was for has none any more.
  expect(notices.current?.text).toContain(`Record saved. Moved from ${showDay(next)} to ${showDay(today())}.`)
  expect(await storedIn('ord_header')).toMatchObject([
    { hd_gross: 21.45, hd_trandate: expect.stringContaining(today()) },
  ])
})

it('asks before an order is stored for a day that only a slip in the year explains', async () => {
  await write('SalesOrder', await shop.addProduct())
  // Some eleven months back, or some eleven years ahead, are asked about. "No" stores nothing.
  for (const days of [-335, 4000]) {
    screen.header.hd_trandate = addDays(today(), days)
    const saving = screen.submitForm('begin')
    await told(`The date is ${showDay(addDays(today(), days))}. Is the year right?`)
    press('No')
    await saving
  }
  expect(await storedIn('ord_header')).toEqual([])
  // A paper that turned up late, and a wedding in two years.
  for (const days of [-40, 700]) {
    // Forty days back and not quite two years ahead pass without a question, though a day in the
    // past is mentioned in the message.
    await write('SalesOrder', await shop.addProduct())
    const day = addDays(today(), days)
    screen.header.hd_trandate = day
    await screen.submitForm('begin')
    // The wedding may have been meant for next year's day.
    const passed = days < 0 ? ` Its date has passed: ${showDay(day)}.` : ''
    expect(notices.current?.text).toMatch(new RegExp(`Record saved\\.${passed}$`))
  }
  const orders = await storedIn('ord_header')
  expect(orders).toHaveLength(2)
  // What is stored was meant.
  await shop.rows(sql`update ord_header set hd_trandate = '2020-02-12' where hd_customer = ${debtor}`)
  await begin('SalesOrder', orders[0])
  await screen.submitForm('begin')
  expect(notices.current?.text).toContain('Record saved. Its date stays 12/02/2020.')
})

it('stores no other total than its user has seen, though taxes change while it stands open', async () => {
  const [held, onTop] = [await shop.addTax('Include', 6), await shop.addTax('Exclude', 7)]
  const [tea, rice] = [await shop.addProduct({ prdt_vat_group: held }), await shop.addProduct({ prdt_price: 8.99 })]
  const taxRice = (tax: number) => shop.rows(sql`update productmst set prdt_vat_group = ${tax} where prdt_no = ${rice}`)
  const totals = () => [screen.totals.vatTotal, screen.totals.total_SST_amt, screen.totals.netTotal]
  const refused = 'The taxes have changed. Please check the new total.'
  await write('TaxInvoice', tea, rice)
  // Of the 10 for the tea 0.57 is tax that the price holds. With 8.99 for the rice that makes
  // 18.99, rounded to 19.
  expect(totals()).toEqual([0.57, 0, 19])
  await taxRice(onTop)
  await screen.submitForm('begin')
  // The rice now bears 7% on top, 0.63. The tax grows to 1.2 and the total to 19.62, rounded to
  // 19.6. The first press shows this and stores nothing.
  expect([notices.current?.text, totals(), await storedIn('bill_header')]).toEqual([refused, [1.2, 0, 19.6], []])
  await screen.submitForm('begin')
  const [stored] = await storedIn('bill_header')
  expect(stored).toMatchObject({ hd_amount: 19.6, hd_vat_amt: 1.2 })

  // What is stored keeps its taxes; a tax that is new to it bears today's rate.
  const other = await shop.addTax('Exclude', 7)
  await begin('TaxInvoice', stored)
  await screen.addProductLine(await shop.addProduct({ prdt_vat_group: other }))
  // Both rates rise, but the rice's is kept by the stored invoice at 7%. Only the tax that is new
  // to it is taken at 10%: 1 more on a price of 10, so 2.2 in all and 30.6 after rounding.
  await shop.rows(sql`update vatmst set vat_rate = 10 where vat_no = any(${[onTop, other]}::int[])`)
  await screen.submitForm('begin')
  expect([notices.current?.text, totals()]).toEqual([refused, [2.2, 0, 30.6]])
  await screen.submitForm('begin')
  expect(await storedIn('bill_header')).toMatchObject([{ hd_amount: 30.6 }])

  await write('SalesOrder', tea)
  await shop.set({ INV_CUS_BIL_ORD_BILL_TAX: 1, INV_AR_BILL_TAX_DEFAULT: 8, INV_ENTRY_TAXABLE_FLAG: 0 })
  await screen.submitForm('begin')
  // A tax on the whole bill has come in place of the one on the lines, which counts as a change of
  // taxes too.
  expect([notices.current?.text, totals()]).toEqual([refused, [0, 0.8, 10.25]])
  await screen.submitForm('begin')
  expect(await storedIn('ord_header')).toMatchObject([{ hd_amount: 10.25, hd_tax: 0.8 }])
  // These settings are shared with the tests that follow.
  await shop.set({ INV_CUS_BIL_ORD_BILL_TAX: 0, INV_ENTRY_TAXABLE_FLAG: 1 })
})

it('sells more of what it has at the same price, though prices hold their tax since', async () => {
  const tax = await shop.addTax('Exclude', 10)
  const roll = await shop.addProduct({ prdt_price: 2.35, prdt_min_price: 2.3, prdt_vat_group: tax })
  await write('SalesOrder', roll)
  await screen.submitForm('begin')
  const [order] = await storedIn('ord_header')
  await shop.rows(sql`update vatmst set vat_type = 'Include' where vat_no = ${tax}`)
  await shop.rows(sql`update productmst set prdt_price = 2.59, prdt_min_price = 2.53 where prdt_no = ${roll}`)
  await begin('SalesOrder', order)
  await screen.addProductLine(roll)
  await screen.submitForm('begin')
  // Twice 2.35 with 10%, and 0.03 of rounding.
  expect(await storedIn('ord_header')).toMatchObject([{ hd_gross: 4.7, hd_vat_amt: 0.47, hd_amount: 5.15 }])
})

it('can not be left while it is being saved, and is stored once by "Retry..." when no answer comes', async () => {
  let wait: AbortController | undefined
  // Puts the time limit of requests into the test's hands: it is over when `wait` is aborted, and
  // not after a real delay.
  const waiting = vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => (wait = new AbortController()).signal)
  installPolicy(failurePolicy, async () => false)
  await write('TaxInvoice', await shop.addProduct())
  // Nothing before the save has asked for a time limit.
  expect(wait).toBeUndefined()
  const { hash } = location
  // The save is carried out, but its answer never comes.
  real.intercept = ({ method }, pass) => (method === 'PUT' ? pass().then(() => new Promise(() => {})) : pass())
  const saving = screen.submitForm('begin')
  await vi.waitFor(async () => expect(await storedIn('bill_header')).toHaveLength(1), 20_000)
  redirect('/Inventory')
  // While the outcome is unknown the page can't be left, and the user isn't even asked.
  expect([notices.current?.text, location.hash]).toEqual([expect.stringContaining('still being saved'), hash])
  real.intercept = undefined
  wait!.abort()
  await told('Do you want to retry?')
  // Leaving is tried once more while the question stands, which must not take its place.
  redirect('/Inventory')
  press('Retry...')
  await saving
  // The repeated save finds the invoice that was stored by the first one, so there is still a
  // single one.
  expect([notices.current?.text, await storedIn('bill_header')]).toMatchObject([
    expect.stringMatching(/ Record saved.$/),
    [{ hd_amount: 10 }],
  ])
  redirect('/Inventory')
  expect(notices.current?.text).toBe('Are you want to cancel?')
  waiting.mockRestore()
  // The policy holds for the whole module, so it is replaced by one that hands failures straight
  // on.
  installPolicy(
    (failure) => Promise.reject(failure),
    () => Promise.resolve(false),
  )
})

it('lets a message lead to its page, and counts it as read only then', async () => {
  await begin('SalesOrder')
  const opened = vi.fn()
  visit('/Approval/Transaction/Leave/7', opened)
  press('No')
  expect([location.hash, opened.mock.calls.length]).toEqual(['', 0])
  // Refused once, the same message can be followed again.
  visit('/Approval/Transaction/Leave/7', opened)
  press('Yes')
  expect(location.hash).toBe('/Approval/Transaction/Leave/7')
  expect(opened).not.toHaveBeenCalled()
  // The change of address alone doesn't count as read; this event says that the page has been
  // reached.
  events.emit('routeChanged', '/Approval/Transaction/Leave/7')
  expect(opened).toHaveBeenCalledOnce()
})

// The question that guards an open document would hold up signing out, so it is left out here.
it('ends without a question when the session does', async () => {
  await begin('SalesOrder')
  await logout()
  expect([location.hash, notices.current]).toEqual(['/Login', undefined])
})

it('opens a stored order as it is, and lets the rest of one that is partly delivered be given up', async () => {
  const [product, day] = [await shop.addProduct({ carton: 60 }), addDays(today(), -8)]
  await write('SalesOrder', product)
  const [line] = screen.lines.rows
  screen.lines.replace(line!, chooseUnit(changeLine(line!, { qty: 2 }), line!.units[1]!))
  // Two cartons at 60 less 5% make 114. The day is a week back and the address line is one typed
  // by hand, both of which must come back unchanged.
  Object.assign(screen.header, { hd_trandate: day, hd_add1: 'Back door', bill_discount_by_percent: 5 })
  await screen.submitForm('begin')
  const [stored] = await storedIn('ord_header')
  await write('TaxInvoice', product)
  // Twelve pieces are one of the two cartons, so the order is partly delivered.
  change(0, { qty: 12, unit_price: 5 })
  screen.header.bill_discount_by_percent = 5
  await screen.submitForm('begin')
  // What has left the store meanwhile is no shortage of this order.
  await shop.rows(sql`update present_stock set move_qty = 0 where move_product_no = ${product}`)
  await begin('SalesOrder', stored)
  expect(screen.lines.rows).toMatchObject([
    { qty: 2, prdt_unit: 'CTN', unit_price: 60, delivered: 'partly', delivered_qty: 12 },
  ])
  // No obstacle, though the stock is 0 by now: the order asks for no more than it did when it was
  // stored.
  expect([screen.header.hd_trandate, screen.texts.address, screen.totals.netTotal, screen.obstacles]).toEqual([
    day,
    'Back door George Town',
    114,
    [],
  ])
  // A third carton is new demand and runs into the empty stock.
  change(0, { qty: 3 })
  await told('out of stock')
  // Nothing at all would be less than the 12 pieces that have left already.
  change(0, { qty: 0 })
  await screen.submitForm('begin')
  await told('none below what is delivered')
  // One carton is exactly what was delivered, so the rest is given up and the order is complete.
  change(0, { qty: 1 })
  await screen.submitForm('begin')
  const [done] = await storedIn('ord_header')
  await begin('SalesOrder', done)
  expect(screen.obstacles).toEqual(['This order is completed and can no longer be changed.'])
})

it('tells how many of the lines that only their remarks tell apart are delivered, since nobody knows which', async () => {
  const [gate, motor] = [await shop.addProduct(), await shop.addProduct()]
  await write('SalesOrder', gate, gate, motor, motor)
  // The lines stand newest first, so both motors get "Plain" and the two gates get a lock on
  // different sides.
  for (const [place, remark] of ['Plain', 'Plain', 'Lock right', 'Lock left'].entries())
    screen.lines.replace(screen.lines.rows[place]!, { ...screen.lines.rows[place]!, dt_userdefine1: remark })
  await screen.submitForm('begin')
  const [stored] = await storedIn('ord_header')
  const alike = async () => {
    await begin('SalesOrder', stored)
    return screen.lines.rows.map((line) => line.alike)
  }
  expect(await alike()).toEqual([undefined, undefined, undefined, undefined])
  await write('TaxInvoice', gate, motor)
  await screen.submitForm('begin')
  const half = { ordered_qty: 2, delivered_qty: 1 }
  // One gate of two is delivered, and the remarks make it matter which, so both lines tell it. The
  // motors are the same in every respect, and nothing needs to be said.
  expect(await alike()).toEqual([half, half, undefined, undefined])
})

it('says which name and address are on the paper of a stored invoice once its debtor has others', async () => {
  const now = (name: string, address: string) =>
    shop.rows(sql`update debtormst set dbtr_name1 = ${name}, dbtr_address1 = ${address} where dbtr_no = ${debtor}`)
  await now('Krishnaveny', '8 Jalan Kota')
  await write('TaxInvoice', await shop.addProduct())
  await screen.submitForm('begin')
  const reopen = async () => begin('TaxInvoice', (await storedIn('bill_header'))[0])
  await reopen()
  // The paper and the debtor's record agree, so there is nothing to say.
  expect(screen.otherOnPaper).toBeUndefined()
  await now('Krishnaveni', '8 Jalan Kota')
  await reopen()
  expect(screen.otherOnPaper).toContain('"Krishnaveny"')
  // Taking over the present spelling by hand settles the matter before it is saved.
  screen.header.hd_name1 = 'Krishnaveni'
  expect(screen.otherOnPaper).toBeUndefined()
  await screen.submitForm('begin')
  expect(await storedIn('bill_header')).toMatchObject([{ hd_name1: 'Krishnaveni' }])
  await now('Krishnaveni', '12 Jalan Tupai')
  await reopen()
  // The name agrees again, and now the address is the one that differs.
  expect(screen.otherOnPaper).toContain('"8 Jalan Kota ')
  // Where the goods go is an address of its own.
  screen.header.hd_delto = 1
  expect(screen.otherOnPaper).toBeUndefined()
  // So is the name of a second shop, until that is called otherwise.
  const values = { dlto_debtor_no: debtor, dlto_code: '2', dlto_name1: 'Krishnaveni Two', dlto_active: 1 }
  const place = await shop.insert('deltoadressmst', 'dlto_no', values)
  const page = observeScreen(new DeliveryToAddressModalCtrl({ path: '', params: {}, keys: [], opener: screen }))
  await page.open()
  page.choose(page.found.find(({ dlto_no }) => dlto_no === place)!)
  // The name comes from the chosen delivery address and is compared with that one, not with the
  // debtor's.
  expect(screen.otherOnPaper).toBeUndefined()
  await screen.submitForm('begin')
  await reopen()
  expect([screen.header.hd_name1, screen.otherOnPaper]).toEqual(['Krishnaveni Two', undefined])
  await shop.rows(sql`update deltoadressmst set dlto_name1 = 'Krishnaveni Mall' where dlto_no = ${place}`)
  await reopen()
  // Once that address is renamed, the paper bears a name that is no longer in use.
  expect(screen.otherOnPaper).toContain('"Krishnaveni Two"')
})

it('never saves a stored invoice whose lines have not come', async () => {
  const product = await shop.addProduct()
  await write('TaxInvoice', product, product)
  await screen.submitForm('begin')
  const before = await storedIn('bill_header')
  // The header of the invoice arrives, only its lines fail.
  real.intercept = ({ path }, pass) =>
    path.includes('BillDetailInfo') ? [400, { error_description: 'Lost.' }] : pass()
  await begin('TaxInvoice', before[0])
  // The screen gives up the stored invoice altogether and goes to the address of a new one.
  expect([notices.current?.text, screen.stored, location.hash]).toEqual([
    'Lost.',
    undefined,
    '#/Inventory/Transaction/TaxInvoice',
  ])
  await screen.addProductLine(product)
  // Had the screen still held the invoice, this save would have put one line in the place of two.
  await screen.submitForm('begin')
  expect(await storedIn('bill_header')).toEqual(before)
})
