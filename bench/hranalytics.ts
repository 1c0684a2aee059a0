/*
 * Fills a year with plans and clockings for twenty departments of fifty, then times the same
 * reports in two ways: as plain answers over `fetch`, and as searches in a browser. `reports`
 * drives both, and the filling has to come before either. The plain answers are finished before
 * the browser opens, so the two don't compete.
 */
import type { Page } from 'playwright-core'
import { open, openBrowser, openPage, signIn, timeReaction } from './browser.ts'
import { type Figure, percentile95, timeRuns } from './measure.ts'
import type { BenchService } from './startService.ts'

/** A year that no other subject plans or clocks in. */
const month = { dateFrom: '2022-05-01', dateTo: '2022-05-31' }

/**
 * The order matters: employees need the departments, timesheets are derived from the plans, and
 * raw clockings from the timesheets, two for each. Check-ins fall between 00:50 and 01:09 UTC, by
 * the employee's number. At UTC+8 that is 08:50 to 09:09, so against a start at 09:00 some are
 * early and some late. Sundays are planned but have no clockings.
 */
const filling = [
  `insert into thp_department (dept_code, dept_deptname)
    select 'YR' || n, 'Yearlong ' || n from generate_series(10, 29) n`,
  `with hired as (
      insert into thp_employee (emp_code, emp_firstname, emp_lastname, emp_deptid)
      select dept_code || '-' || n, 'Worker', 'Of The Year', dept_id from thp_department, generate_series(10, 59) n
      where dept_code like 'YR%' returning emp_id)
    insert into thp_workschedule (ws_employee, ws_date, ws_day_type1, ws_normal_start1, ws_normal_end1,
      ws_rest_start, ws_rest_end)
    select emp_id, date '2022-01-01' + days, 93, '09:00', '18:00', '13:00', '14:00'
    from generate_series(0, 364) days, hired`,
  `insert into thp_timesheet (time_empid, time_checkdate, time_checkin, time_checkout, time_roundedtime,
      time_approval_status, time_checkin_lat, time_checkin_lon, time_checkin_location,
      time_checkin_loc_addr, time_checkout_loc_addr)
    select ws_employee, ws_date, (ws_date + time '00:50' + ws_employee % 20 * interval '1 minute') at time zone 'UTC',
      (ws_date + time '10:05') at time zone 'UTC', 8, 1, 3 + ws_employee % 5, 101.7, 'Gate', 'Gate', 'Gate'
    from thp_workschedule where ws_date between '2022-01-01' and '2022-12-31' and extract(isodow from ws_date) < 7`,
  `insert into thp_rawtimesheet (clock_empid, clock_date, clock_time, clock_id, clock_type, clock_location,
      clock_latitude, clock_longitude)
    select time_empid, time_checkdate, (at at time zone 'UTC')::time, time_id, 4, 'Gate', 3 + time_empid % 5, 101.7
    from thp_timesheet, unnest(array[time_checkin, time_checkout]) at
    where time_checkdate between '2022-01-01' and '2022-12-31'`,
  'analyze thp_employee, thp_department, thp_workschedule, thp_timesheet, thp_rawtimesheet',
]

/**
 * The key is the last part of the report's page path, and the value is the method and path of its
 * request, which are split at the space.
 */
const reports = {
  DailyPunctualityChart: 'PUT /api/WorkSchedule/DailyPunctuality',
  OTAnalysis: 'POST /api/WorkSchedule/OTAnalysis',
  PlanningAnalysis: 'POST /api/WorkSchedule/PlanningAnalysis',
  ActualAnalysis: 'POST /api/TimeSheet/ActualAnalysis',
  RawTimesheet: 'POST /api/TimeSheet/EmployeeWithTimeSheet',
  Whereabouts: 'PUT /api/EmployeeWhereabouts',
}

/** The reports of plans and clocks, with 1,000 employees and a year of both. */
export async function measureAnalyses(service: BenchService): Promise<Figure[]> {
  let deptId = 0
  await service.inDatabase(async (client) => {
    for (const statement of filling) await client.query(statement)
    // The database gives out this number, so it is looked up by the code; the requests filter by
    // number, the screens by the name typed.
    deptId = (await client.query(`select dept_id from thp_department where dept_code = 'YR10'`)).rows[0].dept_id
  })
  const headers = { ...(await service.signIn('hr')), 'Content-Type': 'application/json' }
  const timeAnswer = async (call: string, runs: number, more = {}) => {
    const [method, path] = call.split(' ')
    // The dates go under both pairs of names, so that one body serves all the reports.
    const body = JSON.stringify({ ...month, dateSearchFrom: month.dateFrom, dateSearchTo: month.dateTo, ...more })
    // One run more than asked for: the first is dropped below, so that a cold start doesn't count.
    const times = await timeRuns(runs + 1, async () => {
      const reply = await fetch(service.url + path, { method, headers, body })
      // Reading the whole body puts its transfer into the time. Under 10,000 bytes counts as an
      // empty report, since a fast answer without rows would pass for a good figure.
      if ((await reply.arrayBuffer()).byteLength < 10_000) throw new Error(`${path} found nothing.`)
    })
    return percentile95(times.slice(1))
  }
  const figures: Figure[] = []
  for (const [name, call] of Object.entries(reports)) {
    const value = await timeAnswer(call, 20, { deptId })
    figures.push({ name: `${name} of 50 for a month, answered`, value, unit: 'ms', limit: { most: 150 } })
  }
  // Without `deptId` the request isn't narrowed to one department. Three runs count here, not
  // twenty.
  const value = await timeAnswer(reports.DailyPunctualityChart, 3)
  figures.push({ name: 'Punctuality of 1,000 for a month, answered', value, unit: 'ms', limit: { most: 1500 } })
  return [...figures, ...(await measureScreens(service))]
}

async function measureScreens({ url }: BenchService): Promise<Figure[]> {
  const browser = await openBrowser()
  try {
    const page = await openPage(browser)
    await signIn(page, url)
    const figures: Figure[] = []
    for (const name of Object.keys(reports)) {
      const value = await timeSearch(page, name, 'YR10')
      figures.push({ name: `${name} of 50 for a month, on screen`, value, unit: 'ms', limit: { most: 1000 } })
    }
    // Has to be the last search, because `timeFrames` scrolls the table that it leaves on the
    // page.
    const value = await timeSearch(page, 'DailyPunctualityChart')
    return [
      ...figures,
      { name: 'Punctuality of 1,000, first rows', value, unit: 'ms', limit: { most: 2500 } },
      {
        name: 'A frame while it scrolls',
        value: percentile95(await timeFrames(page)),
        unit: 'ms',
        limit: { most: 50 },
      },
    ]
  } finally {
    await browser.close()
  }
}

/**
 * Goes by way of the parent page and waits until the former report's date field is gone; otherwise
 * the dates could be typed into the old form.
 */
async function timeSearch(page: Page, report: string, department?: string): Promise<number> {
  await open(page, '/Reports/HumanResource')
  await page.getByLabel('Date From').first().waitFor({ state: 'detached' })
  await open(page, `/Reports/HumanResource/${report}`)
  // The day comes first: these are 1 and 31 May, the same month that the plain requests ask for.
  await page.locator('form:not([inert])').getByLabel('Date From').first().fill('01/05/2022')
  await page.getByLabel('Date To').first().fill('31/05/2022')
  await page.keyboard.press('Tab')
  if (department) {
    await page.getByRole('combobox', { name: 'Department', exact: true }).fill(department)
    await page.getByRole('option', { name: department }).click()
  }
  await page.getByRole('heading', { level: 1 }).click()
  const search = page.getByRole('button', { name: 'SEARCH', exact: true })
  // Just the click on SEARCH is handed over for timing, so opening the page and filling in the
  // form don't count. The selector names a numbered row of the table, which an empty table body
  // lacks.
  return timeReaction(page, () => search.click(), 'tbody tr[aria-rowindex]')
}

/** Milliseconds of each frame while the table scrolls by five lines a frame. */
const timeFrames = (page: Page) =>
  page.locator('#dailyPunctualityListing').evaluate(async (table) => {
    const times: number[] = []
    // Runs inside the page. `last` is set again after each push, so a time covers one scroll step
    // and the wait for the next animation frame. 200 steps of 140 pixels ask for 28,000 pixels in
    // all.
    for (let last = performance.now(); times.length < 200; last = performance.now()) {
      table.parentElement!.scrollTop += 140
      await new Promise(requestAnimationFrame)
      times.push(performance.now() - last)
    }
    return times
  })
