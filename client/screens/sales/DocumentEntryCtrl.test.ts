import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { chooseUnit, changeLine } from '../../../common/rules/documentLine.ts'
import { observeScreen } from '../../core/screen.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { redirect } from '../../core/router.ts'
import { keepSession } from '../../core/session.ts'
import { type Asked, fakeBrowser } from '../../testing/fakeBrowser.ts'
import { kept } from '../../testing/memoryKeyval.ts'
import { answerFrom, productOf, salesAnswers } from '../../testing/salesService.ts'
import DocumentEntryCtrl from './DocumentEntryCtrl.ts'
import { salesOrderServices as cart } from './salesOrderServices.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

const path = '/Inventory/Transaction/SalesOrder'
const stored = { hd_transno: 12, hd_type1: 'AR', hd_type2: 'SO', hd_refno: 'SO12', hd_match_id: 'm12' }
let answers: ReturnType<typeof salesAnswers>
let asked: Asked[]
let screen: DocumentEntryCtrl

beforeEach(async () => {
  kept.clear()
  answers = salesAnswers()
  asked = fakeBrowser((request) => answerFrom(answers, request))
  await keepSession(1, { access_token: 'a', refresh_token: 'b', expires_in: 60 })
})
afterEach(() => {
  screen.close()
  notyHelper.close()
  cart.clearProductList()
  vi.unstubAllGlobals()
})

async function open(params: Record<string, string> = {}) {
  screen = observeScreen(
    new DocumentEntryCtrl({
      path: [path, ...Object.values(params)].join('/'),
      params,
      keys: Object.keys(params),
      member: 'SalesOrder',
    }),
  )
  await screen.open()
}

async function chooseDebtor() {
  screen.header.hd_customer = 3
  await screen.chooseDebtor()
}

const count = (start: string) =>
  asked.filter(({ method, path: asking }) => `${method} ${asking}`.startsWith(start)).length
const sentTo = (end: string) =>
  asked.filter(({ path: asking }) => asking.endsWith(end)).map(({ body }) => JSON.parse(body))
const press = (text: string) => notyHelper.answer(notices.current!.buttons!.find((button) => button.text === text)!)

it('begins with the cart, at the prices of the debtor who is chosen next', async () => {
  cart.handleProduct({ id: 7, qty: 2, unit: 'CTN', price: '80.00', repkQty: 12 })
  cart.handleProduct({ id: 4, qty: 0, unit: 'PCS', price: '4.00', repkQty: 1 })
  cart.handleProduct({ id: 5, qty: 3, unit: 'PCS', price: '5.00', repkQty: 1 })
  await open()
  const figures = () =>
    screen.lines.rows.map(({ prdt_no, qty, prdt_unit, unit_price, price }) => [
      prdt_no,
      qty,
      prdt_unit,
      unit_price,
      price,
    ])
  expect(figures()).toEqual([
    [5, 3, 'PCS', 5, 15],
    [7, 2, 'CTN', 80, 160],
  ])
  // He paid 6.50 for a piece last, so the carton follows.
  answers['GET /api/KestrovaAPIChecking/lastSalesPrice/7'] = { body: { status: 1, last_price: 6.5 } }
  await chooseDebtor()
  expect(figures()).toEqual([
    [5, 3, 'PCS', 5, 15],
    [7, 2, 'CTN', 78, 156],
  ])
  expect(screen.texts).toMatchObject({ address: '18 Gaharu Lane George Town', term: '30D : 30 Days' })
  expect([screen.header.hd_salesman, screen.isDebtorLocked, screen.totals.netTotal]).toEqual([5, true, 171])
})

it('says the second name of a product in a line above it, and sends it beneath', async () => {
  answers['GET /api/KestrovaAPIChecking/checkPrdtName2Insert'] = { data: { auto_insert: '1' } }
  answers['GET /api/Product/WithTaxGroup/5'] = { ...productOf(5), prdt_name2: 'กาแฟ' }
  answers['PUT /api/OrderHeader/SalesOrder/Create'] = [200, [stored, []]]
  await open()
  await chooseDebtor()
  await screen.addProduct(5)
  await screen.addProduct(7)
  expect(screen.lines.rows.map(({ prdt_code }) => prdt_code)).toEqual(['P7 : Product 7', 'P5 : กาแฟ', 'P5 : Product 5'])
  await screen.submitForm('begin')
  expect(sentTo('Create')[0].ordDetail.map((line: { dt_desc: string }) => line.dt_desc)).toEqual([
    'Product 5',
    'กาแฟ',
    'Product 7',
  ])
})

it('hides the buttons for each reason apart and asks about a line only when it is sold otherwise', async () => {
  await open()
  await chooseDebtor()
  answers['GET /api/KestrovaAPIChecking/checkOutOfStock/'] = { body: { status: 1, Error: 'Product is out of stock.' } }
  await screen.addProduct(5)
  await vi.waitFor(() => expect(screen.obstacles).toEqual(['P5: Product is out of stock.']))
  answers['GET /api/KestrovaAPIChecking/checkOutOfStock/'] = { body: { status: 0 } }
  answers['GET /api/checkPrdtMinPrice/7'] = {
    body: { over_price_status: 1, Error: 'Price is lower than the minimum price.' },
  }
  await screen.addProduct(7)
  await vi.waitFor(() =>
    expect(screen.obstacles).toEqual(['P5: Product is out of stock.', 'P7: Price is lower than the minimum price.']),
  )

  const prices = count('GET /api/checkPrdtMinPrice/')
  const [seven, five] = screen.lines.rows
  screen.lines.replace(seven!, { ...seven!, dt_userdefine1: 'Fragile' })
  screen.header.bill_discount_by_percent = '5'
  screen.settleDiscount()
  expect([count('GET /api/checkPrdtMinPrice/') - prices, screen.obstacles.length]).toEqual([0, 2])

  // A better price mends its own reason, the product that is sold out stays in the way until it is gone.
  answers['GET /api/checkPrdtMinPrice/7'] = { body: { over_price_status: 0 } }
  screen.lines.replace(screen.lines.rows[0]!, changeLine(screen.lines.rows[0]!, { unit_price: 9 }))
  expect(screen.obstacles).toEqual(['P5: Product is out of stock.'])
  screen.lines.remove(five!)
  expect(screen.obstacles).toEqual([])
  // Cartons count their pieces.
  screen.lines.replace(
    screen.lines.rows[0]!,
    chooseUnit(changeLine(screen.lines.rows[0]!, { qty: 2 }), productOf(7).Repacks[1]!),
  )
  await vi.waitFor(() => expect(asked.at(-1)!.path).toBe('/api/KestrovaAPIChecking/checkOutOfStock/50/24/SO/AR-ORD'))
})

it('stores a new order once: a second tap does nothing, and after a stopped print it is changed', async () => {
  cart.handleProduct({ id: 5, qty: 1, unit: 'PCS', price: '5.00', repkQty: 1 })
  await open()
  await chooseDebtor()
  answers['PUT /api/OrderHeader/SalesOrder/Create'] = [200, [stored, []]]
  answers['PUT /api/OrderHeader/SalesOrder/Update'] = [200, [stored, []]]
  const saving = [screen.submitForm('print'), screen.submitForm('begin')]
  await vi.waitFor(() => expect(notices.current?.text).toBe('SO12 Record saved.'))
  notyHelper.close()
  await Promise.all(saving)
  // This is no phone, so nothing is printed; the order stays on screen.
  expect([notices.current?.text, screen.lines.rows.length, cart.getProducts()]).toEqual(['Device not supported', 1, []])
  await screen.submitForm('begin')
  const [[created, ...others], [updated]] = [sentTo('Create'), sentTo('Update')]
  expect([others, updated.ordHeader]).toEqual([
    [],
    { ...created.ordHeader, hd_transno: 12, hd_type1: 'AR', hd_match_id: 'm12' },
  ])
  expect(updated.ordDetail).toEqual(created.ordDetail)
  expect(Object.keys(created.ordHeader).filter((field) => /amount|gross|tax|display/.test(field))).toEqual([])
  expect(location.hash).toBe(`#${path}`)
})

it('tells a refusal in the words of the service and keeps what was entered', async () => {
  await open()
  await screen.submitForm('begin')
  expect(notices.current?.text).toBe('You need to have debtor selected to proceed!')
  await chooseDebtor()
  await screen.submitForm('begin')
  expect(notices.current?.text).toBe('You need to have at least 1 rows to proceed!')
  await screen.addProduct(5)
  answers['PUT /api/OrderHeader/SalesOrder/Create'] = [
    409,
    { error_description: 'Duplicate Your Refno. Record not saved.' },
  ]
  await screen.submitForm('begin')
  expect([notices.current?.text, screen.stored, screen.lines.rows.length]).toEqual([
    'Duplicate Your Refno. Record not saved.',
    undefined,
    1,
  ])
})

it('stores an order over the limit only after the user has read so', async () => {
  await open()
  await chooseDebtor()
  await screen.addProduct(5)
  answers['GET /api/checkCreditLimit/1/3/'] = { body: { status: 1, Error: 'Over the limit.' } }
  answers['PUT /api/OrderHeader/SalesOrder/Create'] = [200, [stored, []]]
  const saving = screen.submitForm('begin')
  await vi.waitFor(() => expect(notices.current?.text).toBe('Over the limit.'))
  expect(count('PUT')).toBe(0)
  press('Ok')
  await saving
  expect(count('PUT')).toBe(1)
})

it('asks before it is left for another screen, but not when the session ends', async () => {
  await open()
  redirect('/Accounting/Master/BankListing')
  expect([notices.current?.text, location.hash]).toEqual(['Are you want to cancel?', ''])
  press('No')
  redirect('/Login')
  expect(location.hash).toBe('/Login')
  redirect('/Accounting/Master/BankListing')
  press('Yes')
  expect(location.hash).toBe('/Inventory/Transaction')
})

it('opens a stored order as it is, and tells why it can not be changed', async () => {
  const line = {
    dt_qty: 24,
    dt_backorder: 12,
    dt_price: 5,
    dt_price_net: -12,
    dt_percent: 10,
    dt_amount: 108,
    dt_desc: 'Product 5',
    dt_unit: 'CTN',
  }
  const stored = {
    ...line,
    dt_transeqno: 1,
    dt_prdcode: 5,
    dt_repk_format: '',
    dt_repk_text: '|5|CTN|12.000|2.000|120.0000|120.0000|~',
    dt_match_id: 'x',
  }
  const header = {
    hd_refno: 'SO9',
    hd_trandate: '2026-12-16',
    hd_type2: 'SO',
    hd_percent: 5,
    hd_salesman: 8,
    hd_order_done: 1,
    hd_name1: 'Gaharu Café',
    hd_add2: 'Penang',
  }
  answers['GET /api/OrderHeader/9/AR/SO/3'] = header
  answers['GET /api/OrderDetailInfo/9/AR/SO'] = { data: [stored], products: [productOf(5)] }
  answers['GET /api/CheckPartialImport/AR/SO/9'] = { data: [{ sqty: 24, sback: 12 }] }
  await open({ hd_transno: '9', hd_type1: 'AR', hd_type2: 'SO', hd_customer: '3' })
  expect(screen.lines.rows).toMatchObject([
    { qty: 2, prdt_unit: 'CTN', unit_price: 60, price: 108, dt_price_net: -12, delivered: 'partly', transeqno: 1 },
  ])
  expect(screen.header).toMatchObject({
    hd_trandate: '2026-12-16',
    hd_salesman: 8,
    hd_name1: 'Gaharu Café',
    bill_discount_by_percent: 5,
  })
  expect([screen.texts.address, screen.totals.netTotal, screen.obstacles.length]).toEqual(['Penang', 102.6, 2])
})
