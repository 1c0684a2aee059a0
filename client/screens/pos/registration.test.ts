/*
 * Follows browsers through registration, opening a counter and selling, with the real screens
 * against a real service and database. A browser is stood for by its own storage, and switching
 * that storage is how one run plays several devices. The helpers take the steps in the order a
 * cashier would: start tells which screen comes next, then register, openCounter, openTill and
 * sell. Results are read from the tables, so that a bill booked to the wrong store or counter
 * shows.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { modalHelper, modals } from '../../core/modals.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { observeScreen, type ScreenContext } from '../../core/screen.ts'
import { openShop, type Shop, sql } from '../../testing/openShop.ts'
import { withRealService } from '../../testing/withRealService.ts'
import MobilePOSCashRegisterMasterCtrl from './MobilePOSCashRegisterMasterCtrl.ts'
import MobilePosCashRegStartCtrl from './MobilePosCashRegStartCtrl.ts'
import MobilePosCtrl from './MobilePosCtrl.ts'
import MobilePosEntryCtrl from './MobilePosEntryCtrl.ts'
import MobilePosPaymentModalCtrl from './MobilePosPaymentModalCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

const real = withRealService()
let shop: Shop
/**
 * Counts on across the cases, so counters registered without a name of their own never share one.
 */
let name = 0

const at = (path: string): ScreenContext => ({ path, params: {}, keys: [] })

/** What each browser keeps; the last one that was `use`d is before the user. */
const browsers = new Map<string, Map<string, string>>()
/**
 * Coming back to a browser finds what it kept before, while a new name starts with empty storage.
 * Screens that are already open stay as they are but read the new storage from then on.
 */
function use(browser: string) {
  const kept = browsers.get(browser) ?? new Map<string, string>()
  browsers.set(browser, kept)
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => kept.set(key, value),
  })
}

beforeEach(async () => {
  shop = openShop(real.test)
  browsers.clear()
  // Sessions, payments and counters go first, so each case begins with no counter registered.
  await shop.rows(sql`delete from pos_cash_reg_start_close; delete from pos_pymt_detail; delete from pos_cash_regmst`)
  await shop.rows(sql`delete from mapping_value`)
  const admin = await real.test.signIn('admin')
  const [{ acct_no: account_no }] = (await admin.get('/api/PosCashReg/BankAccCode')).body.data
  // Both stores are mapped to a debtor and an account by the admin, before the cashier signs in.
  for (const store_no of [1, 2])
    await admin.put('/api/PosCashRegister/storeMapDebtorCreate', { store_no, debtor_no: 1, account_no })
  await real.signIn('cashier')
})

/** Opens the till, and answers to which screen it led. */
async function start() {
  await new MobilePosCtrl(at('/MobilePOS/MobilePOS')).open()
  return location.hash.split('/').at(-1)
}

/** Does so in a browser that is asked whether it sells as the shared counter. */
async function startAnswering(text: 'Yes' | 'No') {
  // Not awaited yet: opening stands still until the question is answered, so waiting here would
  // never end.
  const starting = start()
  await vi.waitFor(() => expect(notices.current?.large).toContain('Till'), 20_000)
  notyHelper.answer(notices.current!.buttons!.find((button) => button.text === text)!)
  return starting
}

async function openRegistration() {
  // The screen is observed, so the tests act on the same object that a rendered screen would.
  const screen = observeScreen(new MobilePOSCashRegisterMasterCtrl(at('/MobilePOS/MobilePOSCashRegisterMaster')))
  await screen.open()
  return screen
}

async function register(store_no: number, counter = `Till ${++name}`) {
  const screen = await openRegistration()
  Object.assign(screen.record, { store_no, cr_desc: counter })
  await screen.save()
}

async function openCounter() {
  const screen = new MobilePosCashRegStartCtrl(at('/MobilePOS/MobilePosCashRegStart'))
  await screen.open()
  screen.amount = '100'
  await screen.save()
}

async function openTill() {
  const till = observeScreen(new MobilePosEntryCtrl(at('/MobilePOS/MobilePosEntry')))
  await till.open()
  return till
}

/**
 * Sells one product with the first payment type, from choosing it to closing the till.
 */
async function sell(till: MobilePosEntryCtrl, product: number) {
  await till.selectProduct(product)
  await till.payment(till.paymentTypes[0]!)
  // The slide needs the name of the modal that payment has just opened, so it can be made only
  // after that call.
  const slide = new MobilePosPaymentModalCtrl({ ...at(''), opener: till, modalName: modals.open[0]!.id })
  slide.ttl_received_amt = '10'
  await slide.submitForm()
  modalHelper.close()
  till.close()
}

/**
 * Counts bills by store through their payments; a bill without a payment row does not appear.
 */
const soldIn = () =>
  shop.rows(sql`select hd_store, count(*) as bills from bill_header
  join pos_pymt_detail on pymt_transno = hd_transno and pymt_type2 = hd_type2 group by 1 order by 1`)

it('gives the browsers of one shop its counter, and asks the first of another shop', async () => {
  const tea = await shop.addProduct()
  // Without its mapping the second store is out of play at first, and the row is kept to be put
  // back later.
  const [mapping] = await shop.rows(sql`delete from mapping_value where mv_source_key1 = 2 returning *`)
  use('first')
  expect(await start()).toBe('MobilePOSCashRegisterMaster')
  await register(1)
  expect(await start()).toBe('MobilePosCashRegStart')
  await openCounter()
  // This browser has registered nothing, yet it comes straight to the till: the one counter there
  // is, with its open session, serves it too.
  use('beside')
  expect(await start()).toBe('MobilePosEntry')

  await shop.rows(sql`insert into mapping_value
    select * from json_populate_record(null::mapping_value, ${JSON.stringify(mapping)})`)
  // With the second store mapped again a new browser is asked, and "No" leads it to register a
  // counter of its own.
  use('second')
  expect(await startAnswering('No')).toBe('MobilePOSCashRegisterMaster')
  await register(2)
  expect(await start()).toBe('MobilePosCashRegStart')
  await openCounter()

  // Going back through all three shows that the second shop's counter has not taken over the
  // browsers of the first.
  for (const [browser, store] of [
    ['first', 1],
    ['second', 2],
    ['beside', 1],
  ] as const) {
    use(browser)
    expect(await start()).toBe('MobilePosEntry')
    const till = await openTill()
    expect(till.session?.tcr_pos_store_no).toBe(store)
    await sell(till, tea)
  }
  expect(await soldIn()).toEqual([
    { hd_store: 1, bills: 2 },
    { hd_store: 2, bills: 1 },
  ])
  const left = await shop.rows(sql`select move_store_no as store, sum(move_qty) as stock from merc_movement
    where move_product_no = ${tea} group by 1 order by 1`)
  // The two sales of store 1 leave 48 of 50. Store 2 had none and goes to -1, so its sale was not
  // taken from the other store's stock.
  expect(left).toEqual([
    { store: 1, stock: 48 },
    { store: 2, stock: -1 },
  ])
})

it("sells nothing as another outlet's counter when a browser has lost its number or been moved", async () => {
  const tea = await shop.addProduct()
  use('first')
  await register(1)
  await openCounter()
  use('second')
  await register(2)
  await openCounter()
  const till = await openTill()

  // The till stays open as the second counter while its browser loses all that it kept.
  browsers.delete('second')
  use('second')
  await sell(till, tea)
  // The sale is refused with a notice and no bill is stored, not even for the shared counter.
  expect([notices.current?.text, await soldIn()]).toEqual([expect.stringContaining('no longer sells as this'), []])
  expect(await startAnswering('No')).toBe('MobilePOSCashRegisterMaster')

  // It finds its counter again, with the session that is open.
  const screen = await openRegistration()
  const own = screen.offered.find(({ cr_store }) => cr_store === 2)!
  await screen.choose(own)
  expect(notices.current?.large).toContain(own.cr_desc)
  notyHelper.answer(notices.current!.buttons![0]!)
  // The answer's work goes on after the click, so the address is polled until it has changed.
  await expect.poll(() => location.hash).toMatch(/MobilePOS$/)
  expect(await start()).toBe('MobilePosEntry')
  await sell(await openTill(), tea)
  expect(await soldIn()).toEqual([{ hd_store: 2, bills: 1 }])

  // Whoever says so sells as the shared one, and is not asked again.
  use('third')
  expect(await startAnswering('Yes')).toBe('MobilePosEntry')
  // The "Yes" was kept in this browser: the second start needs no answer.
  expect(await start()).toBe('MobilePosEntry')
  const shared = await openTill()
  expect(shared.session?.tcr_pos_store_no).toBe(1)
  shared.close()
})

it('saves a bill that never arrived, though its browser has become another counter meanwhile', async () => {
  const tea = await shop.addProduct()
  use('first')
  await register(1)
  await openCounter()
  const till = await openTill()
  // Answers a PUT with nothing and never passes it on, so the bill does not reach the service.
  real.intercept = ({ method }, pass) => (method === 'PUT' ? undefined : pass())
  await sell(till, tea)
  real.intercept = undefined
  notyHelper.close()

  // The same browser now becomes a new counter with a new session, while the unsaved bill still
  // comes from the old one.
  await register(1)
  await openCounter()
  // Opening the till asks about the unsaved bill, so it is awaited only after the answer.
  const opening = openTill()
  await vi.waitFor(() => expect(notices.current?.text).toContain('was not saved'), 20_000)
  notyHelper.answer(notices.current!.buttons!.find(({ text }) => text === 'Yes')!)
  const own = await opening
  // The payment is booked once, under the session that is open now and not the one in which it was
  // taken.
  expect(await shop.rows(sql`select pymt_cashreg_id from pos_pymt_detail`)).toEqual([
    { pymt_cashreg_id: own.session!.tcr_no },
  ])
  own.close()
})

it('registers a browser once when the first answer was lost', async () => {
  use('first')
  await register(1, 'Front')
  use('second')
  const screen = await openRegistration()
  Object.assign(screen.record, { store_no: 2, cr_desc: 'Back' })
  // Here the PUT does reach the service and only its answer is lost, so the counter exists though
  // the screen cannot know it.
  real.intercept = async ({ method }, pass) => (method === 'PUT' ? pass().then(() => undefined) : pass())
  await screen.save()
  real.intercept = undefined
  // Saving again must find that counter: the table below holds one "Back", not two.
  await screen.save()
  expect(await start()).toBe('MobilePosCashRegStart')
  expect(await shop.rows(sql`select cr_store, cr_desc from pos_cash_regmst order by cr_no`)).toEqual([
    { cr_store: 1, cr_desc: 'Front' },
    { cr_store: 2, cr_desc: 'Back' },
  ])
})
