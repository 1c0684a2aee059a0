/*
 * Drives DocumentLineCtrl against a real DocumentEntryCtrl and checks both what the boxes show and
 * what the document holds afterwards. One product, fetched through the service once, supplies the
 * lines, while each test gets a fresh document. `edit` puts a line into that document and opens
 * the screen on it, and `type` fills boxes and reports each change as a user would. Until
 * `editItem` succeeds the document's rows keep the line that was opened, so tests look at `fields`
 * before saving and at `rows` after.
 */
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { type SalesDocumentLine, discountLine } from '../../../common/rules/documentLine.ts'
import { makeLine, type PricedProduct } from '../../../common/rules/makeLine.ts'
import { openShop } from '../../testing/openShop.ts'
import { modalHelper, modals } from '../../core/modals.ts'
import { notices } from '../../core/notices.ts'
import { withRealService } from '../../testing/withRealService.ts'
import DocumentEntryCtrl from './DocumentEntryCtrl.ts'
import DocumentLineCtrl, { type LineField } from './DocumentLineCtrl.ts'
import { salesOrderServices as cart } from './salesOrderServices.ts'

// Vitest hoists this call above the imports, so modules that load `idb-keyval` get the in-memory
// store from the start.
vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

const real = withRealService()
const settings = { hasRepacking: true, hasCategoryPrices: false }
/** 10.00 a piece, 110.00 a carton of 12. */
let product: PricedProduct
let document: DocumentEntryCtrl

beforeAll(async () => {
  const number = await openShop(real.test).addProduct({ carton: 110 })
  product = (await (await real.test.signIn('sales')).get(`/api/Product/WithTaxGroup/${number}`)).body
})
beforeEach(() => {
  // Some tests override `settings`, `lineFields` or `debtor` on this instance, which must not
  // reach the next test.
  document = new DocumentEntryCtrl({ path: '', params: {}, keys: [], member: 'SalesOrder' })
})

/** Opens a line of the document in its page. */
function edit(line: SalesDocumentLine): DocumentLineCtrl {
  // The row and `edited` have to be the same line, and both must be set before the screen exists:
  // its constructor takes `edited` as the line that saving replaces.
  document.lines.open([line])
  document.edited = line
  return new DocumentLineCtrl({ path: '', params: {}, keys: [], opener: document })
}

/**
 * Entries are applied in the order they are written, each worked out before the next is typed. A
 * discount of 2 followed by quantity 3 therefore ends the discount, whereas the other order would
 * keep it.
 */
function type(screen: DocumentLineCtrl, entries: Partial<Record<LineField, string>>) {
  for (const [field, text] of Object.entries(entries)) {
    screen.fields[field] = text
    screen.change(field as LineField)
  }
}

// Each case gives the typed texts, then the saved line, then the boxes before saving. For the
// percentage, 3 × 12.50 = 37.50, less 10% (3.75), leaves 33.75. Choosing the carton replaces a
// typed -8 by the carton's own 110 but keeps the minus, so 2 cartons come to -220.
it.each<[string, Partial<Record<LineField, string>>, object, object]>([
  [
    'a percentage',
    { qty: '3', unit_price: '12.50', dt_percent: '10' },
    { price: 33.75, dt_price_net: -3.75, dt_percent: 10 },
    { discount: 3.75, price: 33.75 },
  ],
  ['an amount', { qty: '2', discount: '2' }, { price: 18, dt_price_net: -2, dt_percent: 10 }, { dt_percent: 10 }],
  [
    'another quantity after a discount',
    { discount: '2', qty: '3' },
    { price: 30, dt_price_net: 0 },
    { discount: '', dt_percent: '' },
  ],
  ['a carton', { qty: '2', unit: '1' }, { prdt_unit: 'CTN', unit_size: 12, price: 220 }, { unit_price: 110 }],
  [
    'empties that come back by the carton',
    { unit_price: '-8', unit: '1', qty: '2' },
    { price: -220 },
    { unit_price: -110 },
  ],
  ['pasted figures', { qty: ' 1,000 ', unit_price: '1,234.5' }, { qty: 1000, price: 1234500 }, { price: 1234500 }],
  [
    'free of charge',
    { qty: '2', dt_percent: '10', foc: '1' },
    { price: 0, foc: true, dt_price_net: 0 },
    { unit_price: 0, price: 0 },
  ],
])('works out %s', async (_name, entries, line, fields) => {
  const screen = edit(makeLine(product, 1, { settings }))
  type(screen, entries)
  expect(screen.fields).toMatchObject(fields)
  await screen.editItem()
  expect(document.lines.rows).toMatchObject([line])
})

it.each([
  [false, 500],
  [true, 0],
])('takes the price that a stored line still lacks, unless it can be free of charge: %s', async (isFree, price) => {
  // With `isFree` off, a stored line at 0 counts as lacking its price: the box is open and typing
  // 500 clears `foc`. With it on, the box is locked, and a change reported all the same leaves the
  // line free at 0.
  document.lineFields = { ...document.lineFields, isFree }
  const screen = edit({ ...makeLine(product, 1, { settings }), unit_price: 0, price: 0, foc: true })
  expect([screen.isLocked('unit_price'), screen.line.foc]).toEqual([isFree, true])
  type(screen, { unit_price: '500' })
  await screen.editItem()
  expect(document.lines.rows).toMatchObject([{ foc: isFree, price }])
})

it('lets the rest of what was weighed be given up, to the gram that is delivered', async () => {
  const screen = edit({ ...makeLine(product, 1, { settings }, 'PCS'), delivered: 'partly', delivered_qty: 0.333 })
  // A typed quantity must be whole unless it equals what was delivered, so 0.33 is refused and
  // 0.333 passes.
  type(screen, { qty: '0.33' })
  expect(screen.findProblem('qty')).toBe('Quantity is not in correct format')
  type(screen, { qty: '0.333' })
  await screen.editItem()
  expect(document.lines.rows).toMatchObject([{ qty: 0.333, price: 3.33 }])
})

it('counts in pieces what is delivered where one of a carton was missing, so that it can be given up', async () => {
  // Two cartons are 24 pieces, of which 23 came, a figure no whole number of cartons can express.
  // The unit is changed first, as 23 would otherwise count cartons.
  const line = { ...makeLine(product, 2, { settings }, 'CTN'), delivered: 'partly', delivered_qty: 23 } as const
  const screen = edit(line)
  expect(screen.fields.delivered).toBe('23 PCS')
  type(screen, { unit: '0', qty: '23' })
  expect(screen.fields.delivered).toBe('23')
  await screen.editItem()
  expect(document.lines.rows).toMatchObject([{ prdt_unit: 'PCS', qty: 23, price: 230 }])
})

it.each<[Partial<Record<LineField, string>>, string]>([
  [{ qty: '' }, 'Quantity is not in correct format'],
  [{ qty: '1.5' }, 'Quantity is not in correct format'],
  [{ qty: '-3' }, 'Goods that come back have a minus before their price.'],
  [{ unit_price: '1.2.3' }, 'Unit Price is not in correct format'],
  [{ dt_percent: '100.01' }, 'Disc (%) should between 0 ~ 100'],
  [{ discount: '10.01' }, 'Discount amount larger than the price'],
  [{ discount: '-1' }, 'Discount Amount should larger than 0'],
  [{ qty: '0', dt_percent: '5' }, 'Product price should not be empty'],
])('refuses %j', async (entries, text) => {
  // Kept for comparison: a refused save has to leave the row equal to the line that was opened.
  const line = makeLine(product, 1, { settings })
  const screen = edit(line)
  type(screen, entries)
  await screen.editItem()
  expect([notices.current?.text, document.lines.rows[0]]).toEqual([text, line])
})

// The first entry in each case is the text that is refused; the later ones are valid changes that
// must leave it in its box. In the first, 10% is taken off the old price, then the corrected
// 215.50 ends that discount, hence `215.5 0`.
it.each<[Partial<Record<LineField, string>>, LineField, string, string]>([
  [{ unit_price: '215,50', dt_percent: '10' }, 'unit_price', '215.50', '215.5 0'],
  [{ qty: '2.5', unit_price: '8' }, 'qty', '3', '24 0'],
  [{ dt_percent: '10%', unit: '1', qty: '2' }, 'dt_percent', '10', '198 10'],
  [{ discount: '1,5', foc: '1', qty: '2' }, 'discount', '', '0 0'],
  [{ unit_price: '7,5', foc: '1', qty: '2' }, 'foc', '0', ''],
])('keeps a text that it refused, %j, whatever else changes', async (entries, field, corrected, sold) => {
  const line = makeLine(product, 1, { settings })
  const screen = edit(line)
  type(screen, entries)
  const [typed] = Object.entries(entries)
  expect(screen.fields[typed![0]]).toBe(typed![1])
  // A free line locks its discount, so a bad text there no longer stops a save. Saving here would
  // then replace the row before the correction is typed.
  if (!screen.line.foc) expect([await screen.editItem(), document.lines.rows]).toEqual([false, [line]])
  type(screen, { [field]: corrected })
  // In the last case the line stops being free, so the price box counts again with `7,5` still in
  // it, and the save is refused.
  expect([await screen.editItem(), document.lines.rows.map((row) => `${row.price} ${row.dt_percent}`)]).toEqual(
    sold ? [true, [sold]] : [false, ['10 0']],
  )
})

it.each<[LineField, string[], number]>([
  ['qty', ['3', '30'], 195],
  ['unit_price', ['1', '12'], 312],
])('tells which discount another %s has ended, until it is typed again', (field, texts, price) => {
  // 40 pieces cost 400, or 260 after 35%. The second text finds no discount left on the line, yet
  // the 35 ended by the first is still told. Typing it again gives 300 less 35% = 195, or 480 less
  // 35% = 312.
  const screen = edit(discountLine(makeLine(product, 40, { settings }), { percent: 35 }))
  for (const text of texts) type(screen, { [field]: text })
  const told = screen.endedDiscount
  type(screen, { dt_percent: '35' })
  expect([told, screen.endedDiscount, screen.line.price]).toEqual([35, 0, price])
})

it('tells which agreed price another unit has ended, until one is typed', () => {
  const screen = edit(makeLine(product, 12, { settings }))
  // Empties come back at their own price.
  type(screen, { unit_price: '-10', unit: '1' })
  const untold = screen.endedPrice
  type(screen, { unit_price: '96', unit: '0' })
  // Going back to cartons doesn't bring 96 back, and the first ended price stays the one told
  // until a price is typed.
  type(screen, { unit: '1' })
  const told = screen.endedPrice
  type(screen, { unit_price: '96' })
  expect([untold, told, screen.endedPrice]).toEqual([undefined, { unit: 'CTN', price: 96 }, undefined])
})

it('gives the discount that was more than the price, once that is raised', async () => {
  const screen = edit(makeLine(product, 1, { settings }))
  // 10.01 exceeds the price of one piece and waits in its box. Two pieces cost 20, so it now fits:
  // 50.05%, leaving 9.99.
  type(screen, { discount: '10.01', qty: '2' })
  expect(screen.fields).toMatchObject({ discount: '10.01', dt_percent: 50.05, price: 9.99 })
})

it('costs its price again when it is no longer free', async () => {
  const screen = edit(makeLine(product, 1, { settings }))
  type(screen, { foc: '1', qty: '2' })
  expect(screen.fields).toMatchObject({ unit_price: 0, price: 0 })
  type(screen, { foc: '0' })
  await screen.editItem()
  expect(document.lines.rows).toMatchObject([{ foc: false, unit_price: 10, price: 20 }])
})

it('gives back a line with its discount as it came, decimals and all', async () => {
  // 1.5 × 10 less 5 is 10. The decimal quantity passes only because it is the one the line came
  // with.
  const line = discountLine(makeLine(product, 1.5, { settings }), { amount: 5 })
  const screen = edit(line)
  expect(screen.fields).toMatchObject({ qty: 1.5, discount: 5, dt_percent: 33.33, price: 10 })
  await screen.editItem()
  expect(document.lines.rows).toEqual([line])
})

it('takes the price of a promotion for the quantity typed last', async () => {
  const screen = edit(makeLine(product, 1, { settings }))
  // Promotions are asked for only with server checks on and a debtor set.
  document.settings = { ...document.settings, hasServerChecks: true }
  document.debtor = { dbtr_no: 3 } as never
  await real.signIn('sales')
  // The answer for the first quantity comes last.
  let answerFirst = () => {}
  const late = new Promise<void>((resolve) => (answerFirst = resolve))
  real.intercept = async ({ path }, pass) => {
    if (!path.includes('getPromotionPrice')) return pass()
    if (path.includes('/1/3/')) return late.then(() => ({ body: { final_price: 9 } }))
    // The timer lets this answer arrive before the one for quantity 1. That later 9 is dropped
    // because the line by then has 12 pieces, and 7.999 becomes 8, so 12 cost 96.
    setTimeout(answerFirst)
    return { body: { final_price: 7.999 } }
  }
  type(screen, { qty: '1' })
  type(screen, { qty: '12' })
  // Both questions are already under way, so switching this off doesn't stop their answers.
  document.settings = { ...document.settings, hasServerChecks: false }
  await screen.editItem()
  expect(document.lines.rows).toMatchObject([{ qty: 12, unit_price: 8, price: 96, promotion: true }])
})

it('changes nothing once it is closed, least of all the slide in which the line is opened again', async () => {
  const line = makeLine(product, 1, { settings })
  const screen = edit(line)
  type(screen, { qty: '5' })
  // `editItem` waits before it looks at `closed`, which lets the next line close the screen while
  // the save is pending. Without that check it would replace the row and close the slide opened
  // afterwards.
  const saving = screen.editItem()
  screen.close()
  modalHelper.showModal({ id: 'again', templateUrl: '' })
  await saving
  expect([document.lines.rows, modals.open.length]).toEqual([[line], 1])
  // Open modals are shared by the tests of this file, so this one is put away.
  modalHelper.close()
})

it('takes a deleted line out of the cart, but not for the free piece of the same product that was added to it', () => {
  cart.handleProduct({ id: product.prdt_no, qty: 10, unit: 'PCS', price: '10.00', repkQty: 1 })
  // Both lines name the same product, but only this one carries `cart`. Deleting the other leaves
  // the 10 pieces in place.
  const picked = { ...makeLine(product, 10, { settings }), cart: cart.getOrder() }
  const counts = [makeLine(product, 1, { settings }), picked].map((line) => {
    edit(line).deleteItem()
    return cart.getProductCount()
  })
  expect(counts).toEqual([10, 0])
})

it("locks an order's prices by its own type, and every invoice's by the standard one", () => {
  // The index doubles as the flag: `INV` gets 1 and is locked, `OTHER` gets 0 and is not.
  const types = ['INV', 'OTHER'].map((bilctrl_name, free) => ({ bilctrl_name, bilctrl_price_change: 1 - free }))
  const locks = ['SalesOrder', 'TaxInvoice'].map((member) => {
    const entry = Object.assign(new DocumentEntryCtrl({ path: '', params: {}, keys: [], member }), { types })
    entry.header.hd_type2 = 'OTHER'
    return entry.isPriceLocked
  })
  expect(locks).toEqual([false, true])
})
