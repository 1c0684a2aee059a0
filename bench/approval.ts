/*
 * Fills the database with employees, requests, time sheets and photos, and times budget
 * generation, listings, approvals and a board of cards. The steps build on each other: the budgets
 * need the employees and their leave scheme, the waiting leave needs the budgets, and the time
 * sheets need the uploaded photos. Requests go through one send signed in as hr, while the board
 * opens in a browser with a sign-in of its own. The SQL stands in constants at the end, and tidyUp
 * must not run before the board has been shown.
 */
import sharp from 'sharp'
import { openBrowser, openPage, signIn } from './browser.ts'
import { type Figure, percentile95, runClients, timeRuns, timeSearches } from './measure.ts'
import type { BenchService } from './startService.ts'

const base = '/api/ApprovalRequest'

/** Listings and approvals among 200,000 requests of 1,000 employees, their budgets, and a full board. */
export async function measureApprovals(service: BenchService): Promise<Figure[]> {
  const headers = await service.signIn('hr')
  // Sends a form as it is and any other object as JSON. A form gets no content type here, because
  // fetch has to write it with the boundary that parts the fields.
  const send = async (method: string, path: string, sent?: object): Promise<any> => {
    const body = sent instanceof FormData ? sent : sent && JSON.stringify(sent)
    const type = typeof body === 'string' && { 'Content-Type': 'application/json' }
    const reply = await fetch(service.url + path, { method, headers: { ...headers, ...type }, ...(body && { body }) })
    if (!reply.ok) throw new Error(`${method} ${path}: ${await reply.text()}`)
    return reply.json()
  }
  let scheme = 0
  await service.inDatabase(async (client) => {
    scheme = (await client.query(people)).rows[0].lshd_id
    await client.query('analyze thp_employee')
  })
  const period = { dateFrom: '2070-01-01', dateTo: '2070-12-31', approval: [1, 2, 7], leaveScheme: [scheme] }
  const [generation] = await timeRuns(1, async () => {
    const { data } = await send('PUT', '/api/ApprovalBudget/Leave/Adjustment/Generate', period)
    // Three approval types for 1,000 employees make 3,000 budgets; with another number, other work
    // than the figure names would have been timed.
    if (data.length !== 3000) throw new Error(`${data.length} budgets were generated.`)
  })

  // Each is another: copies of one would be compressed to nothing.
  const photos: string[] = []
  // Four clients upload at once, so the paths lie in the order of the replies. That does no harm,
  // as any two photos may share a time sheet.
  await runClients(4, 200, async () => photos.push((await send('PUT', '/api/FileUpload', await drawPhoto())).filePath))
  let waiting: { aprq_no: number }[] = []
  await service.inDatabase(async (client) => {
    // Writes 200 requests for each of the thousand employees and for the signed-in user's. Those
    // of employee 7 run from B1401 to B1600 and those of employee 8 go on at B1601, so no number
    // comes twice.
    await client.query(requests)
    waiting = (await client.query(waitingLeave)).rows
    await client.query(sheets, [photos])
    await client.query('vacuum analyze approval_request_header, approval_budget, thp_timesheet')
  })
  const searches = [
    {},
    { offset: 5000 },
    { aprq_approval_status: 0 },
    { aprq_start_date: '2015-03-01', aprq_end_date: '2015-03-31' },
    { aprq_docno: '2345' },
    { orderColumn: 'aprq_emp_request', orderDirection: 'ASC' },
  ]
  const ownSearches = [
    {},
    { offset: 20 },
    { aprq_approval_status: 2 },
    { aprq_start_date: '2015-01-01', aprq_end_date: '2015-12-31' },
    { aprq_docno: 'B' },
    { orderColumn: 'aprq_date', orderDirection: 'ASC' },
  ]
  const kinds = ['Leave', 'ChangeDate', 'TimeAttendance']
  const listings = [
    ...kinds.map((kind) => [kind, ownSearches] as const),
    ...kinds.map((kind) => [`Approver/${kind}`, searches] as const),
    ...['Leave', 'ChangeDate'].map((kind) => [`Report/${kind}`, searches] as const),
  ]
  const slowest: number[] = []
  for (const [listing, asked] of listings) {
    // With six searches to a listing, 120 runs ask each of them 20 times. Only the slowest listing
    // is reported, so the fast ones can't hide it.
    const search = (run: number) => send('POST', `${base}/${listing}`, { limit: 10, ...asked[run % asked.length] })
    slowest.push(percentile95(await timeSearches(120, search)))
  }
  // An approval changes its request, so each run takes another of the 200 that waitingLeave
  // returned.
  const approvals = await timeRuns(200, (run) => send('GET', `${base}/Approval/${waiting[run]!.aprq_no}`))
  const board = await timeBoard(service.url)
  await service.inDatabase((client) => client.query(tidyUp))
  return [
    { name: 'Slowest listing among 200,000 requests', value: Math.max(...slowest), unit: 'ms', limit: { most: 75 } },
    { name: 'Last approval of a leave', value: percentile95(approvals), unit: 'ms', limit: { most: 50 } },
    { name: 'Budgets of three types for 1,000 employees', value: generation!, unit: 'ms', limit: { most: 1000 } },
    { name: 'Board of 100 cards with their photos', value: board, unit: 'ms', limit: { most: 1000 } },
  ]
}

async function timeBoard(url: string): Promise<number> {
  const browser = await openBrowser()
  const page = await openPage(browser)
  await signIn(page, url)
  // The clock starts and stops inside the page, so the trips between the bench and the browser
  // don't count.
  const time = await page.evaluate(async () => {
    const start = performance.now()
    location.hash = '/Approval/Transaction/TimeAttendanceApproval'
    return (await window.whenPainted('[data-sheet] img')) - start
  })
  // Holds only for a board of 100 cards, so a shorter one fails here and isn't reported as a fast
  // one.
  await page.getByText('1 / 100').waitFor()
  await browser.close()
  return time
}

/** Blurred noise, whose thumbnail is as large as that of a photo. */
async function drawPhoto(): Promise<FormData> {
  const noise = { type: 'gaussian', mean: 128, sigma: 60 } as const
  const photo = sharp({ create: { width: 640, height: 480, channels: 3, background: '#888', noise } })
  const form = new FormData()
  form.set('routePath', '/Approval/Transaction/Leave')
  form.set('file', new Blob([new Uint8Array(await photo.blur(2).jpeg().toBuffer())]), 'photo.jpg')
  return form
}

const isOurs = `emp_code like 'APR%'`

/** A tenth of them report to the director, so that the two levels differ among them. */
const people = `with scheme as (
    insert into thp_leave_scheme_header (lshd_code, lshd_name) values ('BENCH', 'Bench') returning lshd_id
  ), granted as (
    insert into thp_leave_pattern_adjustment (lshd_id, approval_no, lspt_adjustment, lspt_adj_day_from)
    select lshd_id, unnest(array[1, 2, 7]), 14, 1 from scheme
  ), hired as (
    insert into thp_employee (emp_code, emp_firstname, emp_active, emp_datejoined, emp_leavescheme, emp_parentid)
    select 'APR' || n, md5(n::text), 1, '2010-01-01', lshd_id,
      (select emp_id from thp_employee where emp_code = 'E001' and n % 10 = 0)
    from scheme, generate_series(1, 1000) n
  ) select lshd_id from scheme`

/**
 * The employee behind the login that measureApprovals uses, so that the listings asked with
 * ownSearches have rows to find.
 */
const ownEmployee = `(select user_emp_id from usermst where user_login = 'hr')`

/** Of five requests three are leave. Whoever looks at the listings has asked for as many as everybody else. */
const requests = `insert into approval_request_header (aprq_docno, approval_group, aprq_approval_no, aprq_date,
    aprq_start_date, aprq_end_date, aprq_sum_date_nums, aprq_emp_request, aprq_emp_approver, aprq_approval_status,
    aprq_approved_level)
  select 'B' || emp_id * 200 + n, greatest(1, n % 5 - 1), (array[1, 2, 7, 10000, 10001])[1 + n % 5], day, day, day, 1,
    emp_id, 1, case when n % 23 = 0 then 1 else 2 end, case when n % 23 = 0 then 0 else 2 end
  from generate_series(1, 200) n, thp_employee, lateral (select date '2012-01-01' + n * 20 + emp_id % 20) asked (day)
  where ${isOurs} or emp_id = ${ownEmployee} order by n`

/**
 * Each takes a budget of approval type 1 and starts with one level approved, so that a single
 * further approval is the last. The approvals are timed on the numbers it returns.
 */
const waitingLeave = `insert into approval_request_header (aprq_docno, approval_group, aprq_approval_no, aprq_date,
    aprq_start_date, aprq_end_date, aprq_sum_date_nums, aprq_emp_request, aprq_approval_status, aprq_approved_level,
    budget_no)
  select 'W' || budget_no, 1, 1, current_date, '2070-03-03', '2070-03-04', 2, budget_emp_no, 3, 1, budget_no
  from approval_budget where budget_start_date = '2070-01-01' and budget_approval_no = 1 limit 200 returning aprq_no`

/**
 * PostgreSQL arrays count from 1: the first employee gets photos 1 and 101, the hundredth 100 and
 * 200. Only those with a superior get a sheet, which is every tenth of the thousand and makes the
 * board's 100 cards.
 */
const sheets = `insert into thp_timesheet
    (time_empid, time_checkdate, time_checkin, time_checkout, time_picture_in, time_picture_out)
  select emp_id, '2011-01-03', '2011-01-03T01:00Z', '2011-01-03T10:00Z', ($1::text[])[n], ($1::text[])[n + 100]
  from (select emp_id, row_number() over () as n from thp_employee where ${isOurs} and emp_parentid is not null) people`

/** Other subjects count on the demo's people alone. */
const tidyUp = `update thp_employee set emp_active = 0, emp_sys_delete_flag = 1 where ${isOurs};
  delete from approval_request_header where aprq_emp_request = ${ownEmployee} and aprq_docno like 'B%';
  delete from thp_timesheet where time_checkdate = '2011-01-03'`
