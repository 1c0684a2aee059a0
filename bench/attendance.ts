/*
 * Stores clocks for a thousand employees through the time sheet API, as a queue of batches and
 * from many stations at once, and then watches one station page in a browser. Each clock comes
 * from a running number that recordOf turns into an employee and a time, and each stage goes on
 * where the one before ended. Rounds 0 to 8 fill the tables, round 9 is the timed queue, round 10
 * warms up the stations and rounds 11 to 13 are timed. The browser part keys in K1, one of the
 * employees made at the start.
 */
import type { Page } from 'playwright-core'
import { clockRoutes } from '../common/actions/attendance/clocks/clockRoutes.ts'
import { open, openBrowser, openPage, signIn } from './browser.ts'
import { type Figure, percentile95, runClients, timeRuns } from './measure.ts'
import type { BenchService } from './startService.ts'

const employees = 1000

/** Stations at the start of a shift, the resend of a long queue, and a station that is left running. */
export async function measureClocks(service: BenchService): Promise<Figure[]> {
  await service.inDatabase(async (client) => {
    await client.query(`with hired as (
        insert into thp_employee (emp_code, emp_firstname) select 'K' || n, 'Clocker'
          from generate_series(1, ${employees}) n
        returning emp_id)
      insert into thp_workschedule (ws_employee, ws_date, ws_day_type1, ws_normal_start1, ws_normal_end1, ws_rest_start,
        ws_rest_end)
      select emp_id, date '2024-06-01' + days, 93, '09:00', '18:00', '13:00', '14:00'
        from hired, generate_series(0, 19) days`)
    await client.query('analyze thp_employee, thp_workschedule')
  })
  const headers = { ...(await service.signIn('hr')), 'Content-Type': 'application/json' }
  /** Everybody clocks in, then everybody out, day after day. */
  const recordOf = (number: number) => {
    // Number 1001 falls in round 1, where K2 clocks out at 10:00:41 UTC on 5 June; Date.UTC counts
    // months from 0. Round 13, the last, falls on 11 June, within the 20 days of schedules.
    const round = Math.floor(number / employees)
    const at = Date.UTC(2024, 5, 5 + Math.floor(round / 2), round % 2 ? 10 : 1, 0, number % 60)
    const position = { latitude: 3.15785, longitude: 101.71165 }
    return { data: { emp_code: `K${1 + (number % employees)}`, datetime: new Date(at).toISOString(), ...position } }
  }
  const send = async (type: string, first: number, count: number) => {
    const clocktimes = Array.from({ length: count }, (_, place) => recordOf(first + place))
    // The first number makes the key, and no two calls begin with the same one, so none can count
    // as a repeat of another.
    const reply = await fetch(`${service.url}/api/TimeSheet/Create`, {
      method: 'PUT',
      headers: { ...headers, 'Idempotency-Key': `clock-${first}` },
      body: JSON.stringify({ type, clocktimes }),
    })
    const answer = await reply.text()
    // A reply can be ok and still carry an empExist of 0 for one of its clocks, so the text is
    // searched too.
    if (!reply.ok || answer.includes('"empExist":0')) throw new Error(`A clock was not stored: ${answer}`)
  }
  // Sends one round of 1,000 clocks in five parts of 200.
  const resend = (first: number) => timeRuns(5, (part) => send('qelkeyin', first + 200 * part, 200))
  for (let round = 0; round < 9; round++) await resend(round * employees)
  await service.inDatabase((client) => client.query('analyze thp_timesheet, thp_rawtimesheet'))
  const queue = (await resend(9 * employees)).reduce((sum, time) => sum + time)
  await runClients(16, employees, (index) => send('stationKeyIn', 10 * employees + index, 1))
  const { seconds, times } = await runClients(16, 3000, (index) => send('stationKeyIn', 11 * employees + index, 1))
  return [
    { name: 'Clocks from 16 stations', value: times.length / seconds, unit: 'a second', limit: { least: 300 } },
    { name: 'One of these clocks', value: percentile95(times), unit: 'ms', limit: { most: 50 } },
    { name: 'A queue of 1,000 clocks', value: queue / 1000, unit: 's', limit: { most: 3 } },
    ...(await measureStation(service)),
  ]
}

async function measureStation({ url }: BenchService): Promise<Figure[]> {
  const browser = await openBrowser()
  try {
    const page = await openPage(browser)
    await signIn(page, url)
    const [opening] = await timeRuns(1, async () => {
      await open(page, clockRoutes.station)
      await page.getByRole('textbox', { name: 'Employee Code' }).fill('K1')
      await page.keyboard.press('Enter')
      await page.getByText('Successfully record time').waitFor()
    })
    return [
      { name: 'Opening the station until a key-in is stored', value: opening! / 1000, unit: 's', limit: { most: 2 } },
      { name: 'Its growth over 1,000 renewals', value: await measureGrowth(page), unit: 'MB', limit: { most: 2 } },
    ]
  } finally {
    await browser.close()
  }
}

/** Starts the station again with its renewal in the hands of the bench. */
async function measureGrowth(page: Page): Promise<number> {
  // An interval of 20 seconds is held here instead of being started, so that the bench can run its
  // work at will. Other intervals start as usual.
  const renewal = await page.evaluateHandle(() => {
    const [held, repeat] = [{ work: undefined as unknown }, window.setInterval]
    const catching = (work: () => void, time: number) =>
      time === 20_000 ? void (held.work = work) : repeat(work, time)
    Object.assign(window, { setInterval: catching })
    return held
  })
  // The replacement must be in place before the station sets its interval again. The button must
  // not load the document anew, which would drop the replacement.
  await page.getByRole('button', { name: 'RELOAD' }).click()
  await page.waitForFunction((held) => Boolean(held.work), renewal)
  const session = await page.context().newCDPSession(page)
  const heapAfter = async (renewals: number) => {
    await renewal.evaluate(async ({ work }, times) => {
      for (let time = 0; time < times; time++) await (work as () => Promise<void>)()
    }, renewals)
    // Without this, garbage not yet collected would pass for growth.
    await session.send('HeapProfiler.collectGarbage')
    return (await session.send('Runtime.getHeapUsage')).usedSize / 2 ** 20
  }
  // The first 100 renewals fill what is kept only once, so that the difference shows what the next
  // 1,000 leave behind.
  const before = await heapAfter(100)
  return (await heapAfter(1000)) - before
}
