/*
 * Measures a till from both sides: requests sent straight to the service, and a slowed browser
 * that scans and pays. Sixteen counters are opened first, and their session numbers serve the
 * sales as well as the closing. The sales run before the tables are filled with bills; scans,
 * screen and closing are timed after that. The numbers of all bills sold, warm-up included, are
 * checked for gaps and repeats.
 */
import { open, openBrowser, openPage, signIn, slowDown, timeReaction } from './browser.ts'
import { connect } from './connect.ts'
import { fillWithBills } from './fillWithBills.ts'
import { type Figure, percentile95, runClients, timeSearches } from './measure.ts'
import type { BenchService } from './startService.ts'

const at = '/api/PosCashRegister'
/**
 * Jumps about among the products instead of reading neighbours. 7919 shares no factor with
 * 300,000, so no barcode returns within 300,000 places: place 1 gives 7000000007920, place 38
 * gives 7000000000923.
 */
const barcodeOf = (place: number) => String(7_000_000_000_001 + ((place * 7919) % 300_000))
const atMost = (name: string, times: number[], most: number): Figure => ({
  name,
  value: percentile95(times),
  unit: 'ms',
  limit: { most },
})

/** Scanning among 300,000 products, sixteen counters at once, and a closing among a million bills. */
export async function measureTill(service: BenchService): Promise<Figure[]> {
  const run = (statement: string) => service.inDatabase((client) => client.query(statement))
  const { send, end } = await connect(service)
  const sessions: number[] = []
  for (let place = 0; place < 16; place++) {
    const counter = { store_no: 1, cr_no: 100 + place, counter_name: 'Lane', device_id: place || 'NOT_MOBILE' }
    const [{ cr_id }] = await send<[{ cr_id: number }]>('PUT', `${at}/RegisterNew`, counter)
    const [opened] = await send<[{ tcr_no: number }]>('PUT', `${at}/OpenCounter`, { tcr_id: cr_id, tcr_open_amt: 100 })
    sessions.push(opened.tcr_no)
  }

  const numbers: number[] = []
  const sell = async (index: number) => {
    // Three lines of 2 pieces at 5 make the 30 that is paid. Index 41 sells products 2, 3 and 4 in
    // the session at place 9.
    const bill = {
      billHeader: { hd_trandate: new Date().toISOString().slice(0, 10) },
      billDetail: [1, 2, 3].map((line) => ({ dt_prdcode: line + (index % 40), dt_qty: 2, dt_price: 5 })),
      pymtDetail: { pymt_cashreg_id: sessions[index % 16], pymt_type: 1, pymt_bil_amount: 30, pymt_received_amt: 50 },
    }
    const key = { 'Idempotency-Key': crypto.randomUUID() }
    numbers.push((await send<[{ hd_transno: number }]>('PUT', '/api/mobilePOS/Create', bill, key))[0].hd_transno)
  }
  await runClients(16, 1000, sell)
  const { seconds } = await runClients(16, 4000, sell)
  // Sorted numbers have to rise by one from the first. After 7, 8, 10 the last is a fault, and so
  // is each number behind such a gap, so the count tells that something is wrong rather than how
  // many are missing.
  const faults = numbers.sort((one, other) => one - other).filter((number, place) => number !== numbers[0]! + place)

  await service.inDatabase(fillWithBills)
  // `timeSearches` looks for a list that isn't empty, so the single product is wrapped in one, and
  // a missing product becomes an empty list that fails the run.
  const scans = await timeSearches(300, async (place) => {
    const found = await send<{ prdt_no?: number }>(
      'GET',
      `/api/POSProduct/WithTaxGroup/${barcodeOf(place)}/1?scanned=1`,
    )
    return found.prdt_no ? [found] : []
  })
  const { lines, checkouts } = await timeScreen(service.url)

  // Of the half million that came from a till, one in a hundred belongs to the second session.
  await run(`insert into pos_pymt_detail (pymt_transeq_no, pymt_transno, pymt_type1, pymt_type2, pymt_type,
    pymt_bil_amount,
      pymt_cashreg_id)
    select 0, n, 'AR', 'POS', 1 + n / 200 % 2, 63.6, ${sessions[1]} + n % 200
      from generate_series(5000002, 6000000, 2) n`)
  await run('vacuum analyze pos_pymt_detail')
  // The series has 500,000 even numbers, and n % 200 spreads them over 100 sessions. This session
  // gets the multiples of 200, which are 5,000 payments, with types 1 and 2 in turn.
  const closings = await timeSearches(100, () => send('GET', `${at}/getClosingData${sessions[1]}`))
  end()
  return [
    atMost('A barcode among 300,000 products, at the service', scans, 10),
    atMost('From that barcode to its line, four times slowed', lines, 100),
    atMost('From "CheckOut" to the next empty bill, four times slowed', checkouts, 300),
    { name: 'Bills of 16 counters', value: 4000 / seconds, unit: 'a second', limit: { least: 400 } },
    { name: 'Their numbers missing or given twice', value: faults.length, unit: '', limit: { most: 0 } },
    atMost('Closing figures of 5,000 bills among a million', closings, 100),
  ]
}

async function timeScreen(url: string) {
  const browser = await openBrowser()
  try {
    const page = await openPage(browser)
    await signIn(page, url)
    await open(page, '/MobilePOS/MobilePosEntry')
    // It may be the first browser of a store that has no counter yet.
    await page.getByRole('button', { name: 'Yes' }).click()
    await page.getByRole('button', { name: 'Product Selection' }).click()
    await page.getByText(/^RM\d/).first().waitFor()
    await slowDown(page, 4)
    const { keyboard } = page
    // With 21 bills the percentile takes place 19 of 0 to 20, the second slowest; with 20 bills it
    // would take the slowest.
    const [lines, checkouts]: [number[], number[]] = [[], []]
    // So many that the slowest doesn't count: the first also compiles the scripts that pay.
    for (let bill = 0; bill < 21; bill++) {
      for (let line = 1; line <= 5; line++) {
        await keyboard.type(barcodeOf(bill * 5 + line))
        // Typing the barcode isn't timed, only the way from Enter to the new row. The row's number
        // fits because each checkout leaves an empty bill.
        lines.push(await timeReaction(page, () => keyboard.press('Enter'), `tbody tr:nth-child(${line})`))
      }
      await keyboard.press('F8')
      await page.locator('[name="ttl_received_amt"]').fill('500')
      // Both conditions have to hold, the dialog gone and the empty bill there, before the next
      // barcode is typed.
      checkouts.push(
        await timeReaction(page, () => keyboard.press('Enter'), 'body:not(:has([role="dialog"])) [data-empty-bill]'),
      )
    }
    return { lines, checkouts }
  } finally {
    await browser.close()
  }
}
