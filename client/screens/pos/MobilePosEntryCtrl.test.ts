/*
 * Drives the till's entry screen and its slides against a running service and its database, and
 * checks notices, modals, bill lines and stored rows. Before each test an admin registers a
 * counter and opens a session, a cashier signs in, and begin() puts a fresh screen into the shared
 * variable till. Helpers type into the slides as a cashier would, and some intercept requests so
 * that a save is stored unheard or does not arrive at all. Since an unanswered bill outlasts its
 * screen, it is forgotten after each test, or the next till would speak of it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { tillCases } from '../../../common/testing/tillCases.ts'
import { logout } from '../../core/logout.ts'
import { modalHelper, modals } from '../../core/modals.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { leaveFor, redirect } from '../../core/router.ts'
import { observeScreen, type ScreenContext } from '../../core/screen.ts'
import { rightTime } from '../../device/rightTime.ts'
import { failed } from '../../forms/validation.ts'
import type { Answer } from '../../testing/fakeBrowser.ts'
import { openShop, type Shop, sql } from '../../testing/openShop.ts'
import { withRealService } from '../../testing/withRealService.ts'
import { browserIdentity } from './findSession.ts'
import { lostBill } from './lostBill.ts'
import mobilePosChangeModalCtrl from './mobilePosChangeModalCtrl.ts'
import MobilePosCashRegCloseModalCtrl from './MobilePosCashRegCloseModalCtrl.ts'
import MobilePosCtrl from './MobilePosCtrl.ts'
import MobilePosEntryCtrl from './MobilePosEntryCtrl.ts'
import MobilePosListingDetailCtrl from './MobilePosListingDetailCtrl.ts'
import MobilePosPaymentModalCtrl from './MobilePosPaymentModalCtrl.ts'
import { buildBillReceipt } from './receipts/buildBillReceipt.ts'
import { readPaidBill } from './receipts/printPaidBill.ts'
import TillListCtrl from './TillListCtrl.ts'

// Vitest lifts this call above the imports, so the in-memory store is in place before the imported
// screens load idb-keyval.
vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

const real = withRealService()
let shop: Shop
let till: MobilePosEntryCtrl
let tea: number

const at = (path: string, params = {}): ScreenContext => ({ path, params, keys: Object.keys(params) })
/**
 * Changes the tax group of debtor 1 directly in the database; null takes it away. A till that is
 * already open has not heard of it, so tests that want it known from the start call begin() again.
 */
const setTax = (tax: number | null) => shop.rows(sql`update debtormst set dbtr_vat_group = ${tax} where dbtr_no = 1`)

beforeEach(async () => {
  shop = openShop(real.test)
  tea = await shop.addProduct()
  // The plain amounts expected below, such as 10 for one tea, need a debtor without a tax group.
  await setTax(null)
  const admin = await real.test.signIn('admin')
  await admin.put('/api/PosCashRegister/RegisterNew', {
    store_no: 1,
    cr_no: 9,
    counter_name: 'Web',
    device_id: 'NOT_MOBILE',
  })
  const [counter] = (await admin.get('/api/PosCashRegister/getDevideUUID/NOT_MOBILE')).body.data
  await admin.put('/api/PosCashRegister/OpenCounter', { tcr_id: counter.cr_id, tcr_open_amt: 100 })
  await real.signIn('cashier')
  // The browser has to carry the device_id registered above before the till opens, or it would not
  // belong to that counter.
  browserIdentity.keep('NOT_MOBILE')
  await begin()
})
afterEach(async () => {
  till.close()
  await lostBill.forget()
  modalHelper.close()
})

/**
 * Also serves as leaving the till and coming back: the former screen is closed and a new one
 * opened, while the browser's identity and an unanswered bill stay. On the very first call there
 * is no till to close.
 */
function begin() {
  till?.close()
  till = observeScreen(new MobilePosEntryCtrl(at('/MobilePOS/MobilePosEntry')))
  return till.open()
}

/**
 * Poses as the context of a slide that the till has opened. It takes the first open modal, so the
 * till must have opened one before, and a modal left over from an earlier step would be taken
 * instead.
 */
const slide = (): ScreenContext => ({ ...at(''), opener: till, modalName: modals.open[0]!.id })

/**
 * editItem() comes first because slide() needs its modal. Fields that are not typed keep what the
 * slide starts with.
 */
async function change(typed: Partial<mobilePosChangeModalCtrl>) {
  await till.editItem()
  Object.assign(new mobilePosChangeModalCtrl(slide()), typed).save()
}

/**
 * Returns the filled slide without submitting it, so that a test can look at its totals first or
 * submit it twice.
 */
async function pay(way: 'Cash' | 'Credit Card', typed: Partial<MobilePosPaymentModalCtrl>) {
  await till.payment(till.paymentTypes.find(({ tpop_name1 }) => tpop_name1 === way)!)
  return Object.assign(new MobilePosPaymentModalCtrl(slide()), typed)
}

/**
 * Presses the button with exactly this text, and fails if no notice is open or it has no such
 * button.
 */
const answer = (text: string) => notyHelper.answer(notices.current!.buttons!.find((button) => button.text === text)!)

async function cancel() {
  till.cancelBill()
  answer('Yes')
}

const countBills = async () => (await shop.rows(sql`select from pos_pymt_detail`)).length

/** What is saved is stored, but no answer comes, or another one in its place. */
async function loseAnswer(save: () => Promise<void>, other?: Answer) {
  // pass() runs first, so a PUT takes effect before its answer is dropped or replaced. Questions
  // under /Stored/ lose their answer too, which keeps the till from learning what became of the
  // bill; other requests are answered as usual.
  real.intercept = async ({ method, path }, pass) =>
    method === 'PUT' || path.includes('/Stored/') ? pass().then(() => other) : pass()
  await save()
  real.intercept = undefined
}

/** Pays a bill whose save never reaches the service. */
async function payUnheard(way: 'Cash' | 'Credit Card', typed: Partial<MobilePosPaymentModalCtrl>) {
  // Unlike in loseAnswer(), pass() is not called for any request, so nothing is stored. The modal
  // and the notice that the failure leaves are closed below, so that a test sees just what comes
  // next.
  real.intercept = () => undefined
  await (await pay(way, typed)).submitForm()
  real.intercept = undefined
  modalHelper.close()
  notyHelper.close()
}

const payUnanswered = (other?: Answer) =>
  loseAnswer(async () => {
    await (await pay('Cash', { ttl_received_amt: '20' })).submitForm()
    modalHelper.close()
  }, other)

/** Pays a bill of the total that a stored one had, and says whether it is another sale. */
async function payOnceMore(isOther: 'Yes' | 'No') {
  // Not awaited yet: the submission waits for the cashier's answer, so awaiting it before the
  // question is answered would hang.
  const paying = (await pay('Cash', { ttl_received_amt: '20' })).submitForm()
  await expect.poll(() => notices.current?.text).toContain('another sale')
  answer(isOther)
  await paying
}

it("dates a bill by the company's day, whatever the clock of its device shows", async () => {
  // At 17:00 UTC the next day has begun in zones seven or more hours ahead, so the bill is
  // expected to carry the day after the one in UTC.
  const now = vi.spyOn(rightTime, 'now').mockReturnValue(Date.parse('2026-03-04T17:00Z'))
  await till.selectProduct(tea)
  await (await pay('Cash', { ttl_received_amt: '20' })).submitForm()
  now.mockRestore()
  expect(
    await shop.rows(sql`select hd_trandate::text from bill_header where hd_type2 = 'POS'
    order by hd_transno desc limit 1`),
  ).toEqual([{ hd_trandate: '2026-03-05' }])
})

it('pays out what a return comes to, whatever is typed as received', async () => {
  await till.selectProduct(tea)
  // One piece back at 6.78 comes to -6.78, which is rounded to -6.80. The typed 6.80 is positive,
  // yet the received amount is stored as -6.80 like the total, so no change is due.
  await change({ qty: '-1', unit_price: '6.78' })
  await (await pay('Cash', { ttl_received_amt: '6.80' })).submitForm()
  expect(notices.current?.large).toBe('Change: 0.00')
  expect(
    await shop.rows(sql`select pymt_bil_amount, pymt_received_amt from pos_pymt_detail order by pymt_id desc limit 1`),
  ).toEqual([{ pymt_bil_amount: -6.8, pymt_received_amt: -6.8 }])
})

it.each([null, 'Exemption', 'Exclude', 'Include'])(
  'shows and prints the bills worked out by hand (%s)',
  async (method) => {
    await setTax(method ? await shop.addTax(method, 7) : null)
    // The till is opened again because the debtor's tax was changed after beforeEach had opened
    // it.
    await begin()
    for (const { name, lines, discount, totals } of tillCases.filter((one) => one.method === method)) {
      for (const { quantity, price, percent, rate, isHeld } of lines) {
        // Each line gets a tax group and a product of its own, so one bill can mix rates, and
        // prices that hold their tax with prices that do not.
        const prdt_vat_group = await shop.addTax(isHeld ? 'Include' : 'Exclude', rate)
        await till.selectProduct(await shop.addProduct({ prdt_price: price, prdt_vat_group }))
        await change({ qty: String(quantity), item_discount: String(percent) })
      }
      const payment = await pay('Credit Card', { bill_discount: String(discount), card: { cc_type: 1 }, cc_no: '123' })
      // Compared before submitting, so that a wrong calculation shows up apart from a failing
      // save.
      expect(payment.totals, name).toEqual(totals)
      await payment.submitForm()
      expect(till.lines, name).toEqual([])

      // The highest number belongs to the bill just paid, as nothing else saves a POS bill in
      // between.
      const [last] = await shop.rows(sql`select max(hd_refno) as hd_refno from bill_header where hd_type2 = 'POS'`)
      const detail = new MobilePosListingDetailCtrl(at('/MobilePOS/MobilePOSList/Detail/x', last))
      await detail.open()
      for (const form of ['feed', 'builtIn', 'pdf'] as const) {
        const paper = buildBillReceipt(detail.receipt!, form).map(
          ({ content }) => `${content?.text ?? ''}${content?.amount ?? ''}`,
        )
        const { subTotal, tax, rounding, total } = totals
        // The total is the subtotal less the discount, plus the tax on top and the rounding, so
        // the tax on top can be solved for. With a subtotal of 100, a discount of 10, no rounding
        // and a total of 95.40, it is 5.40. Rounding to cents removes floating-point remainders.
        const onTop = Math.round((total - rounding - subTotal + discount) * 100) / 100
        // The first print names the one rate of such a till's goods; several can't be told by it.
        const hasOneRate = new Set(lines.flatMap(({ rate }) => rate || [])).size === 1
        // What is left of the tax after the part on top lies within the prices: a tax of 12 with 5
        // on top leaves 7. The difference may keep a tiny remainder, hence the comparison with
        // 0.001 below instead of 0.
        const held = method === 'Include' && hasOneRate ? 0 : tax - onTop
        const listed = [
          // Without it the figures would not add up.
          ...(onTop ? [`GST RM :${onTop.toFixed(2)}`] : []),
          `Rounding RM :${rounding.toFixed(2)}`,
          `Total RM :${total.toFixed(2)}`,
          ...(held > 0.001 ? [`Incl. GST RM :${held.toFixed(2)}`] : []),
        ]
        // Cuts out the figures from the tax on top, if there is one, to the next dashed rule. The
        // pieces are joined without separators, so a missing, extra or misplaced line breaks the
        // equality.
        expect(/(GST RM :[-\d.]+)?Rounding RM.*?(?=--)/.exec(paper.join(''))?.[0], name).toBe(listed.join(''))
        expect(paper.join('')).toContain('Credit Card No:xxxxxx123Total')
      }
    }
  },
)

it('warns of what was typed wrong, and sends nothing', async () => {
  await till.selectProduct(tea)
  const lines: [Partial<mobilePosChangeModalCtrl>, string][] = [
    [{ qty: '1-' }, 'Quantity is not in correct format'],
    [{ qty: '9556001234567' }, 'Quantity is not in correct format'],
    [{ item_discount: '1.2.3' }, 'Item Discount Is Not In Correct Format'],
    [{ item_discount: '101' }, 'A discount lies between 0 and 100 percent.'],
  ]
  for (const [typed, warning] of lines) {
    await change(typed)
    // A refused change leaves the line as it was, one tea at 10.
    expect([notices.current?.text, till.lines[0]!.amt]).toEqual([warning, 10])
    // Each case types a single field, and the failure must be marked at that very field.
    expect(Object.keys(typed)).toEqual([failed.get()?.field])
    modalHelper.close()
  }
  // The order of the checks shows here: a discount of 10 on a bill of 10 is refused for its total
  // of 0 although no received amount was typed either.
  const payments: [...Parameters<typeof pay>, string][] = [
    ['Cash', { bill_discount: '10' }, 'Total bill amount cannot be 0.00'],
    ['Cash', {}, 'Please key in Total Received Amount'],
    ['Cash', { ttl_received_amt: '9.99' }, 'Received Amount Less Than Total Amount'],
    ['Cash', { ttl_received_amt: '9556001234567' }, 'Received Amount Is Not In Correct Format'],
    ['Cash', { ttl_received_amt: '10', bill_discount: '-' }, 'Bill Discount Is Not In Correct Format'],
    ['Cash', { ttl_received_amt: '10', bill_discount: '5%' }, 'Bill Discount Is Not In Correct Format'],
    ['Cash', { ttl_received_amt: '10', bill_discount: '11' }, 'The bill discount can not be more than the sub total.'],
    ['Credit Card', { cc_no: '1234' }, 'Please Select Credit Card Type'],
    ['Credit Card', { card: { cc_type: 1 }, cc_no: '0' }, 'Please Key In Credit Card Number'],
  ]
  for (const [way, typed, warning] of payments) {
    await (await pay(way, typed)).submitForm()
    expect(notices.current?.text).toBe(warning)
    modalHelper.close()
  }
  // The last payment type is neither cash nor card, and it is refused before a slide opens.
  await till.payment(till.paymentTypes.at(-1)!)
  expect([notices.current?.text, modals.open]).toEqual(['The till takes cash and cards only.', []])
  // The PUTs of the setup went through real.test and are not among those recorded here.
  expect(real.asked.filter(({ method }) => method === 'PUT')).toEqual([])
})

// A step down from 0.35 would reach -0.65 and a step up from -0.5 would reach 0.5; both pass over
// 0, so they stop there first and go on by whole steps.
it.each([
  ['1', -1, ['0', '-1', '-2']],
  ['0.35', -1, ['0', '-1']],
  ['-0.5', 1, ['0', '1']],
] as const)('steps from %s by %d without passing over 0, which takes the line off the bill', async (qty, by, steps) => {
  await till.selectProduct(tea)
  await till.editItem()
  const line = new mobilePosChangeModalCtrl(slide())
  line.qty = qty
  for (const step of steps) {
    line.step(by)
    expect(line.qty).toBe(step)
    // Saving 0 asks before it deletes. While the question is open the line still has its quantity
    // of 1, and "Close" leaves the slide usable for the next step.
    if (step !== '0') continue
    line.save()
    expect([notices.current?.text, till.lines[0]!.qty]).toEqual(['Are you sure you want to delete?', 1])
    answer('Close')
  }
  line.qty = '0'
  line.save()
  answer('Yes')
  expect([till.lines, modals.open]).toEqual([[], []])
})

it('takes an even exchange in cash, with nothing more to type', async () => {
  const before = await countBills()
  await till.selectProduct(tea)
  // One tea back and one sold make a total of 0. That is accepted here, while a total of 0 brought
  // about by a discount is refused, as tested above.
  await change({ qty: '-1' })
  await till.selectProduct(tea)
  await (await pay('Cash', {})).submitForm()
  expect([notices.current?.large, await countBills()]).toEqual(['Change: 0.00', before + 1])
})

it('pays back what was paid, and sells at no other price than today’s', async () => {
  await till.selectProduct(tea)
  const amounts = []
  // The typed price holds for returns: -2 at 8.50 makes -17, and -3 keeps that price for -25.50.
  // Turning to 3 brings back the price of 10, and the 1 typed for goods being sold is ignored, so
  // the amount stays 30.
  for (const typed of [{ qty: '-2', unit_price: '8.50' }, { qty: '-3' }, { qty: '3' }, { unit_price: '1' }]) {
    await change(typed)
    amounts.push(till.lines[0]!.amt)
  }
  expect(amounts).toEqual([-17, -25.5, 30, 30])
  // The quantity alone carries the sign; a negative price would turn the return into a charge.
  await change({ qty: '-1', unit_price: '-8.50' })
  expect(notices.current?.text).toBe('Unit Price Is Not In Correct Format')
})

it('takes back what is no longer sold once the cashier has said so, and sells none of it', async () => {
  const old = await shop.addProduct({ prdt_name1: 'Old Tea', prdt_active: 0 })
  // The first button, which many press unread, gives no money back.
  for (const [button, quantities] of [[], [-1]].entries()) {
    // The loop's index is the button to press: the first leaves the bill empty, the second adds
    // the article as a return of -1. The call is awaited after the answer because it waits for it.
    const adding = till.selectProduct(old)
    await expect.poll(() => notices.current?.text).toContain('Old Tea is no longer sold')
    notyHelper.answer(notices.current!.buttons![button]!)
    await adding
    expect(till.lines.map(({ qty }) => qty)).toEqual(quantities)
  }
  // Raising the quantity afterwards must not turn the return into a sale, so the line stays at -1.
  await change({ qty: '1' })
  expect([notices.current?.text, till.lines.map(({ qty }) => qty)]).toEqual(['This article is no longer sold.', [-1]])
})

it('finds what a scanner types on a Thai keyboard, but takes no Thai word for a code', async () => {
  // Both strings come from the same keys: where the scanner means 885, the Thai layout writes คคถ.
  const [barcode, typed] = ['8850123456789', 'คคถจๅ/-ภถุึคต']
  const scanned = await shop.addProduct({ prdt_barcode: barcode })
  // The third argument is what was just typed, apart from the half name that still stood in the
  // field before it. The next call passes the field's text alone, and both must find the product.
  await till.selectProduct(`half a name${typed}`, undefined, typed)
  await till.selectProduct(typed)
  expect(till.lines.map(({ product }) => product.prdt_no)).toEqual([scanned, scanned])
  // These characters lie on the key of the 8, so they are looked up as 888; no product has that
  // code, and the bill keeps its two lines.
  await till.selectProduct('คคค', undefined, 'คคค')
  expect([notices.current?.text, till.lines.length]).toEqual(['No product has the code 888.', 2])
})

it('names all scanned codes of a trolley that no product has, until the cashier has seen them', async () => {
  for (const code of ['404001', '404002']) await till.selectProduct(code, undefined, code)
  // A successful scan in between must not replace the notice, or the codes that failed before it
  // would go unnoticed. Once the notice is closed, the list of codes starts anew.
  await till.selectProduct(tea)
  expect(notices.current?.text).toBe('No product has the code 404001, 404002.')
  notyHelper.close()
  await till.selectProduct('404003', undefined, '404003')
  expect(notices.current?.text).toBe('No product has the code 404003.')
})

it('says on a tile what the bill will charge', async () => {
  // A category of its own keeps other products off the tiles that are compared below.
  const [prdt_category, yesterday] = [4711, new Date(Date.now() - 864e5)]
  const offered = await shop.addProduct({ prdt_category, prdt_price: 59.9 })
  const other = await shop.addProduct({ prdt_category })
  await shop.insert('cust_preplanmst', 'pre_no', {
    pre_debtor_no: 1,
    pre_product_no: offered,
    pre_price: 49.9,
    pre_start_date: yesterday,
  })
  await till.tiles.viewPrdtList(prdt_category)
  await till.selectProduct(offered)
  // Without a comparison function, sort() orders numbers as text, which gives the expected order
  // for the prices used here.
  const prices = () => till.tiles.products?.map(({ prdt_price }) => prdt_price).sort()
  expect([prices(), till.lines[0]!.amt]).toEqual([[10, 49.9], 49.9])

  // Nobody has closed the till since, and the sale is over.
  await shop.rows(sql`update cust_preplanmst set pre_end_date = ${yesterday} where pre_product_no = ${offered}`)
  // A change to the article that is not selected shows that the sale renews the other tiles as
  // well.
  await shop.rows(sql`update productmst set prdt_price = 12 where prdt_no = ${other}`)
  await till.selectProduct(offered)
  // The tiles are renewed in the background, after selectProduct() has already returned, so the
  // test has to wait for them.
  await vi.waitFor(() => expect(prices()).toEqual([12, 59.9]))
})

it('stores a bill once, pressed twice or sent again after a lost answer', async () => {
  const before = await countBills()
  await till.selectProduct(tea)
  await payUnanswered()
  // With no answer the till can't know that the bill was stored, so it keeps the line for another
  // try.
  expect(till.lines).toHaveLength(1)

  const again = await pay('Cash', { ttl_received_amt: '20' })
  // What is scanned meanwhile belongs to the next bill.
  await Promise.all([again.submitForm(), again.submitForm(), till.selectProduct(tea)])
  // The repeated save and the double press add up to the one bill stored before, and its change is
  // 20 less 10. The tea scanned meanwhile remains as the single line of the next bill.
  expect([await countBills(), notices.current?.large, till.lines.length]).toEqual([before + 1, 'Change: 10.00', 1])
  await (await pay('Cash', { ttl_received_amt: '20' })).submitForm()
  expect(await countBills()).toBe(before + 2)
})

it('sells nothing twice, and nothing for free, that was stored unanswered and then changed', async () => {
  const before = await countBills()
  await till.selectProduct(tea)
  // A proxy answers for a service that has just ended.
  await payUnanswered([502, 'Bad Gateway'])
  await change({ qty: '2' })
  await till.selectProduct(await shop.addProduct({ prdt_price: 3 }))
  // This try is refused, but nobody hears of it.
  await payUnanswered()
  await (await pay('Cash', { ttl_received_amt: '50' })).submitForm()
  expect(notices.current).toMatchObject({ text: expect.stringContaining('saved already'), large: '10.00 · Cash' })
  // The stored tea is taken off the two that the bill had by then, which leaves one at 10 and the
  // article at 3. These 13 are paid with 15 below, hence the change of 2.00.
  expect([modals.open, till.lines.map(({ amt }) => amt), await countBills()]).toEqual([[], [10, 3], before + 1])
  await (await pay('Cash', { ttl_received_amt: '15' })).submitForm()
  expect([notices.current?.large, await countBills()]).toEqual(['Change: 2.00', before + 2])
})

it("stores the next customer's like bill after an unanswered one was emptied line by line", async () => {
  const before = await countBills()
  await till.selectProduct(tea)
  await payUnanswered()
  await till.editItem()
  // Deleting the last line ends the bill without cancelBill(), so this way out has to be covered
  // too.
  new mobilePosChangeModalCtrl(slide()).delete()
  await till.selectProduct(tea)
  // Closes the notice about the stored bill, which would otherwise still be the current one when
  // the next question is awaited.
  answer('Ok')
  await payOnceMore('Yes')
  expect([await countBills(), till.lines]).toEqual([before + 2, []])
})

it('asks before it stores a bill again that was rung up anew in spite of the notice', async () => {
  const before = await countBills()
  await till.selectProduct(tea)
  await payUnanswered()
  await cancel()
  await till.selectProduct(tea)
  answer('Ok')
  await payOnceMore('No')
  expect([await countBills(), till.lines.length]).toEqual([before + 1, 1])
  // The payment answered with "No" leaves its modal open, and slide() would take that one instead
  // of the next.
  modalHelper.close()
  await payOnceMore('Yes')
  expect([await countBills(), till.lines]).toEqual([before + 2, []])
})

it.each([
  ['cancelled', cancel],
  ['left for another visit', begin],
])('tells that an unanswered bill is stored once it is %s', async (_, giveUp) => {
  await till.selectProduct(tea)
  // The first try, for one tea, does not arrive; the second, for two, is stored. The notice must
  // therefore speak of 20.
  await payUnheard('Cash', { ttl_received_amt: '20' })
  await change({ qty: '2' })
  await payUnanswered()
  await giveUp()
  await till.selectProduct(tea)
  // What was stored counts, not what was sent first.
  expect(notices.current).toMatchObject({
    text: expect.stringContaining('Do not ring it up again'),
    large: '20.00 · Cash',
  })
  answer('Ok')
})

it.each([
  ['Cash', { ttl_received_amt: '20' }],
  ['Credit Card', { card: { cc_type: 1 }, cc_no: '4111' }],
] as const)('offers to save what was paid (%s) when its page ended before it arrived', async (way, typed) => {
  const before = await countBills()
  const lose = async () => {
    await till.selectProduct(tea)
    await payUnheard(way, typed)
    const { tcr_no, tcr_id } = till.session!
    const admin = await real.test.signIn('admin')
    // Closing and opening the counter gives it a new session, so the bill is offered at a till
    // whose session is no longer the one it was paid in.
    await admin.put('/api/PosCashRegister/CloseCounter', { tcr_no, tcr_id, tcr_close_amt: 1 })
    await admin.put('/api/PosCashRegister/OpenCounter', { tcr_id, tcr_open_amt: 100 })
    // Not awaited, because opening the till waits for the answer to the offer.
    void begin()
    await expect
      .poll(() => notices.current)
      .toMatchObject({
        text: expect.stringContaining('was not saved'),
        large: expect.stringContaining(`10.00 · ${way}`),
      })
  }
  await lose()
  answer('No')
  // After "No" the bill is forgotten, so another visit neither offers nor stores it.
  await begin()
  expect([notices.current, await countBills()]).toEqual([undefined, before])
  await lose()
  answer('Yes')
  await expect.poll(() => notices.current?.text).toBe('Record saved.')
  // The bill is booked to the session that is open now, since the one it was paid in has been
  // closed.
  expect(
    await shop.rows(sql`select pymt_bil_amount, pymt_cashreg_id from pos_pymt_detail order by pymt_id desc limit 1`),
  ).toEqual([{ pymt_bil_amount: 10, pymt_cashreg_id: till.session!.tcr_no }])
  await begin()
  // A saved bill is not offered again: no notice with buttons comes, and the count rises by one.
  expect([notices.current?.buttons, await countBills()]).toEqual([undefined, before + 1])
})

it('offers nothing that was cancelled, and never what the service may have stored and forgotten', async () => {
  const before = await countBills()
  await till.selectProduct(tea)
  await payUnheard('Cash', { ttl_received_amt: '20' })
  // Nobody can say yet what has become of it.
  real.intercept = () => undefined
  // The till can't ask the service about the bill while cancelling. When the service answers again
  // it has no such bill, so the next visit has nothing to tell.
  await cancel()
  await till.selectProduct(tea)
  real.intercept = undefined
  notyHelper.close()
  await begin()
  expect(notices.current).toBeUndefined()

  await till.selectProduct(tea)
  // Taken before the spy is set, or the mock would call itself without end.
  const { now } = Date
  const twoWeeksAgo = vi.spyOn(Date, 'now').mockImplementation(() => now() - 14 * 864e5)
  await payUnheard('Cash', { ttl_received_amt: '20' })
  twoWeeksAgo.mockRestore()
  await begin()
  // After two weeks the service's not knowing the bill proves nothing, so the till neither offers
  // to save it nor says that it is stored.
  expect(notices.current?.text).toContain('not known whether this was saved')
  answer('Ok')
  expect(await countBills()).toBe(before)
})

it('holds back a bill that was rung up anew while nobody could tell what became of the cancelled one', async () => {
  const before = await countBills()
  await till.selectProduct(tea)
  await payUnanswered()
  // The cancelled bill is stored, but the questions about it go unanswered here, so no warning can
  // come while the same tea is rung up again.
  await loseAnswer(async () => {
    await cancel()
    await till.selectProduct(tea)
  })
  await (await pay('Cash', { ttl_received_amt: '20' })).submitForm()
  // The payment is the first step at which the service can answer. It stores nothing more and
  // shows the earlier bill instead.
  expect([await countBills(), notices.current?.large]).toEqual([before + 1, '10.00 · Cash'])
  answer('Ok')
})

it('tells a colleague who sells next that an unanswered bill is stored', async () => {
  await till.selectProduct(tea)
  await payUnanswered()
  // The unanswered bill is kept by the browser and not tied to who is signed in, so it has to
  // outlast the logout.
  await logout()
  await real.signIn('admin')
  await begin()
  expect(notices.current).toMatchObject({
    text: expect.stringContaining('Do not ring it up again'),
    large: '10.00 · Cash',
  })
  answer('Ok')
})

it('leaves nothing to the next customer that was scanned for a cancelled bill and has not come yet', async () => {
  await till.selectProduct(tea)
  // Holds back the answer for the tea until release(), so that it comes when the bill it was
  // scanned for is gone and the next one has begun.
  const release = real.keepBack(new RegExp(`POSProduct.WithTaxGroup/${tea}`))
  const late = till.selectProduct(tea)
  await cancel()
  const next = till.selectProduct(await shop.addProduct({ prdt_price: 3 }))
  release()
  await Promise.all([late, next])
  expect(till.lines.map(({ amt }) => amt)).toEqual([3])
})

it('knows an unanswered bill again when the day has changed', async () => {
  await till.selectProduct(tea)
  // The two zones lie 25 hours apart, at UTC-11 and UTC+14, so their calendar days differ at
  // whatever time the test runs. The second try must still be taken for the same bill.
  till.session = { ...till.session!, timeZone: 'Pacific/Pago_Pago' }
  await payUnanswered()
  till.session = { ...till.session, timeZone: 'Pacific/Kiritimati' }
  await (await pay('Cash', { ttl_received_amt: '20' })).submitForm()
  expect(notices.current?.large).toBe('Change: 10.00')
})

it("tells a failed print only after the next bill's warning, and veils nothing", async () => {
  await till.selectProduct(tea)
  // The argument asks for a receipt, which can't be printed here.
  await (await pay('Cash', { ttl_received_amt: '20' })).submitForm(true)
  await till.selectProduct('404404')
  // The count is not used; waiting for the database gives the print time to fail while the warning
  // is still open.
  await countBills()
  expect(notices.current?.text).toContain('No product has the code')
  notyHelper.close()
  await expect
    .poll(() => notices.current)
    .toMatchObject({
      text: expect.stringMatching(/\d Record saved\. Device not supported\./),
      type: 'warning',
      modal: false,
    })
})

it('comes to its tally when a closing is sent again after a lost answer', async () => {
  till.counterClose()
  const closing = Object.assign(new MobilePosCashRegCloseModalCtrl(slide()), { total_amount: '0.01' })
  await loseAnswer(() => closing.save())
  // The second try must come from the same slide, which has kept its session and request id; a new
  // one would look for an open session and find none.
  await closing.save()
  await expect.poll(() => notices.current?.large).toContain('Not Tally')
})

it('says why no tally follows a closing whose figures have not come', async () => {
  real.intercept = ({ path }, pass) =>
    path.includes('getClosingData') ? Response.json({ error_description: 'No figures.' }, { status: 404 }) : pass()
  till.counterClose()
  await Object.assign(new MobilePosCashRegCloseModalCtrl(slide()), { total_amount: '0.01' }).save()
  // The failure waits until the notice of the saved closing is gone, so that one has to be closed
  // first.
  notyHelper.close()
  await expect.poll(() => notices.current?.text).toBe('No figures.')
})

it('keeps the bill and shows its new total when a tax has changed meanwhile', async () => {
  await till.selectProduct(tea)
  await setTax(await shop.addTax('Exclude', 6))
  // The till still reckons with 10. The first submission is refused and brings the 6 percent,
  // making 10.60; the second goes through, and 20 leaves 9.40.
  const payment = await pay('Cash', { ttl_received_amt: '20' })
  await payment.submitForm()
  expect([notices.current?.text, payment.totals.total]).toEqual([expect.stringContaining('taxes have changed'), 10.6])
  await payment.submitForm()
  expect(notices.current?.large).toBe('Change: 9.40')
})

it('names the rate that a bill has borne, though the till stands open since before it has changed', async () => {
  const tax = await shop.addTax('Include', 7)
  await setTax(tax)
  await begin()
  await till.selectProduct(tea)
  await shop.rows(sql`update vatmst set vat_rate = 10 where vat_no = ${tax}`)
  await pay('Cash', {})
  // Saved without the slide, so that the stored bill can be examined. The callback must not be
  // reached, and fails the test if it is.
  const saved = await till.saveBill(0, { pymt_bil_amount: 10, pymt_received_amt: 10 }, () => expect.unreachable())
  const receipt = buildBillReceipt(await readPaidBill(saved!, till.session!, ''), 'feed')
  // A tenth held in a price of 10 is 10 × 10 / 110, or 0.91; the 7 percent that the till had read
  // would give 0.65.
  expect([saved![0].hd_vat_amt, receipt.map(({ content }) => content?.text).join('')]).toEqual([
    0.91,
    expect.stringContaining('Total Incl.GST@10%'),
  ])
})

it('stores the bill although another browser has closed the counter and opened it again', async () => {
  await till.selectProduct(tea)
  const { tcr_no, tcr_id } = till.session!
  const admin = await real.test.signIn('admin')
  await admin.put('/api/PosCashRegister/CloseCounter', { tcr_no, tcr_id, tcr_close_amt: 1 })
  await admin.put('/api/PosCashRegister/OpenCounter', { tcr_id, tcr_open_amt: 100 })
  await (await pay('Cash', { ttl_received_amt: '20' })).submitForm()
  // The open till still had the old session, so it must have moved to the newer one while saving.
  expect([notices.current?.large, till.session!.tcr_no > tcr_no]).toEqual(['Change: 10.00', true])

  // The session that it shows was lost, as when an older backup was restored.
  const opened = till.session!
  // A number far above the last one belongs to no session. The till has to come back to the one
  // that is open.
  till.session = { ...opened, tcr_no: opened.tcr_no + 1_000_000 }
  await till.selectProduct(tea)
  await (await pay('Cash', { ttl_received_amt: '15' })).submitForm()
  expect([notices.current?.large, till.session.tcr_no]).toEqual(['Change: 5.00', opened.tcr_no])
})

it.each([true, false])(
  'loses no day that is typed before the first rows come (searched for: %s)',
  async (isSearched) => {
    const list = new TillListCtrl({ ...at('/MobilePOS/MobilePOSList'), member: 'MobilePosListing' })
    const typed = { hd_trandate: '2026-01-01' }
    // The grid gets a copy of the typed fields, so a default date written over them would show in
    // the comparison.
    const grid = { searchFields: { ...typed }, awaitPermission() {}, setPermission() {}, commitListing: vi.fn() }
    list.register(list.tableConfig.tName, grid)
    // Not awaited, so that the search can run while the list is still opening. Having been
    // searched, the list must not commit its first listing as well.
    const opening = list.open()
    if (isSearched) await list.search(typed)
    await opening
    expect([grid.searchFields, grid.commitListing.mock.calls.length]).toEqual([typed, isSearched ? 0 : 1])
  },
)

it('warns once of a tax that its debtor keeps from being charged', async () => {
  const taxed = await shop.addProduct({ prdt_vat_group: await shop.addTax('Exclude', 6) })
  const warnings = []
  for (const product of [tea, taxed, taxed]) {
    await till.selectProduct(product)
    // The result is undefined where no notice came up and false where another did, so the expected
    // values also rule out other notices.
    warnings.push(notices.current?.text.includes('no tax group'))
    notyHelper.close()
  }
  expect(warnings).toEqual([undefined, true, undefined])
})

it('asks before leaving, also by "Log Out", but not when the session ends', async () => {
  redirect('/Inventory')
  expect([location.hash, notices.current?.text]).toEqual(['', 'Are you want to cancel?'])
  const logOut = vi.fn()
  // The callback stands for the actual logging out and must wait for the answer to the question.
  // The direct logout() below goes through without one.
  leaveFor('/Login', logOut)
  expect(logOut).not.toHaveBeenCalled()
  await logout()
  expect(location.hash).toBe('/Login')
})

it('takes no other failure for a missing counter', async () => {
  till.close()
  // If a failed lookup were read as a missing counter, the user would be led to registration. The
  // error has to come out instead, and the route must stay.
  real.intercept = ({ path }, pass) => (path.includes('getDevideUUID') ? [503, { error_description: 'Busy' }] : pass())
  await expect(new MobilePosCtrl(at('/MobilePOS/MobilePOS')).open()).rejects.toThrow('Busy')
  expect(location.hash).toBe('')
})
