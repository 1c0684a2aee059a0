/*
 * Drives the approval screens without a page, against a service and database that the tests share.
 * A test signs a user in, opens a screen, sets the fields of its record, calls its methods and
 * then looks at the notice, the address and the stored rows. Meanwhile `a.as` acts as other users
 * behind the open screen, and `real.intercept` makes single calls fail, wait or lose their answer.
 * Rows stay stored from one test to the next, so requests of the same employee need days of their
 * own.
 */
import { afterEach, beforeAll, describe, expect, it, vi } from 'vitest'
import { notices, notyHelper } from '../../core/notices.ts'
import { redirect } from '../../core/router.ts'
import { failed } from '../../forms/validation.ts'
import { observeScreen, type ScreenContext } from '../../core/screen.ts'
import { type Approvals, openApprovals } from '../../testing/approvalService.ts'
import { withRealService } from '../../testing/withRealService.ts'
import ApprovalBudgetRequestEntryCtrl from './ApprovalBudgetRequestEntryCtrl.ts'
import ApprovalLeaveRequestEntryCtrl from './ApprovalLeaveRequestEntryCtrl.ts'
import ApprovalRejectCtrl from './ApprovalRejectCtrl.ts'
import ApprovalTimeAttendanceCtrl from './ApprovalTimeAttendanceCtrl.ts'
import ApproverManagementEntryCtrl from './ApproverManagementEntryCtrl.ts'

// Vitest lifts this above the imports, so the screens too get the store in memory and need no
// IndexedDB.
vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()
let a: Approvals
beforeAll(async () => {
  a = await openApprovals(real.test)
})

const path = '/Approval/Transaction/Leave'

/**
 * Without a number the context is that of a new request: no params and no keys.
 */
const contextOf = (aprq_no?: number): ScreenContext =>
  aprq_no
    ? { path: `${path}/${aprq_no}`, params: { aprq_no: String(aprq_no) }, keys: ['aprq_no'] }
    : { path, params: {}, keys: [] }

/**
 * The session is shared: signing in here changes the user for screens that are open already.
 */
async function openLeave(login: string, aprq_no?: number) {
  await real.signIn(login)
  const screen = observeScreen(new ApprovalLeaveRequestEntryCtrl(contextOf(aprq_no)))
  await screen.open()
  return screen
}

/**
 * Answers 400 to calls whose path contains `part` and lets the others through. There is one
 * interceptor at a time, so a second call replaces the first.
 */
const breakCalls = (part: string) => {
  real.intercept = (request, pass) => (request.path.includes(part) ? new Response('{}', { status: 400 }) : pass())
}

it('counts a leave against its budget, keeps the form after a refusal, and stores it once', async () => {
  const budget_no = await a.addBudget(4, { budget_start_date: '2020-01-01', budget_end_date: '2050-12-31' })
  const screen = await openLeave('cashier')
  const form = screen.approvalRequestHeader
  // Sets the start before the end, so that the end given here stands even if the new start has
  // moved the old one.
  const enter = (aprdt_start_date: string, aprdt_end_date: string) =>
    Object.assign(form, { aprdt_start_date, aprdt_end_date })
  Object.assign(form, { aprdt_objective: 3, aprdt_description: 'Urgent' })
  await vi.waitUntil(() => screen.budgets.length, 20_000)
  // A half day keeps its end on its start, here first the 15th and then the 5th. The days stay
  // null until a budget is chosen.
  Object.assign(form, { aprdt_start_date: '2050-03-15', aprdt_time_options: 1 })
  // A finger has hit the wrong day.
  form.aprdt_start_date = '2050-03-05'
  expect(form).toMatchObject({ aprdt_end_date: '2050-03-05', aprdt_date_nums: null })
  form.budget_no = budget_no
  expect(form).toMatchObject({ aprdt_date_nums: 0.5, entitled: 4 })
  // Half a day can't span two dates: a later end clears the choice, and the 5th and 6th count as
  // 2.
  form.aprdt_end_date = '2050-03-06'
  expect(form).toMatchObject({ aprdt_date_nums: 2, aprdt_time_options: null })
  // The end was entered by hand and still lies after the start, so it stays: the 4th, 5th and 6th
  // make 3.
  form.aprdt_start_date = '2050-03-04'
  expect(form).toMatchObject({ aprdt_end_date: '2050-03-06', aprdt_date_nums: 3 })

  // Takes June 2 beforehand, so that the last case below, June 1 to 4, meets another leave.
  await a.as.cashier.put('/api/ApprovalRequest/', a.leave(budget_no, '2050-06-02'))
  const [from, to] = ['aprdt_start_date', 'aprdt_end_date']
  // Each case breaks one rule and names the field to blame. March 1 to 5 makes 5 days against a
  // balance of 4. December 30 to January 2 makes just 4, so only the end of the budget on December
  // 31 stands against it.
  for (const [start, end, text, field] of [
    ['2050-03-01', '2050-03-05', 'Days selected is more than balace', to],
    ['2050-03-01', '5/3', 'Date To: Invalid date', to],
    ['2019-12-31', '2020-01-01', 'Leave type start on 2020-01-01', from],
    ['2050-12-30', '2051-01-02', 'Leave type expired on 2050-12-31', to],
    ['2050-06-01', '2050-06-04', 'There is another leave on these days.', from],
  ]) {
    enter(start!, end!)
    await screen.create()
    expect([notices.current?.text, failed.get()?.field]).toEqual([text, field])
  }
  // What was entered outlives all five refusals. The 4 days are those of the last case, June 1 to
  // 4.
  expect(form).toMatchObject({ aprdt_objective: 3, aprdt_description: 'Urgent', aprdt_date_nums: 4 })

  enter('2050-07-01', '2050-07-04')
  // Two calls at once and a third after the answer stand for an impatient user. The query below
  // must still find a single row.
  await Promise.all([screen.create(), screen.create()])
  await screen.create()
  expect(notices.current?.text).toBe('Record saved.')
  const [stored, ...more] = await a.query(
    `select aprq_no from approval_request_header where aprq_start_date = '2050-07-01'`,
  )
  expect([location.hash, more]).toEqual([`${path}/${stored.aprq_no}`, []])
  // Budgets belong to a leave type, so another type clears the chosen budget with its entitlement
  // and the days counted by it.
  form.aprdt_objective = 2
  expect(form).toMatchObject({ budget_no: null, entitled: null, aprdt_date_nums: null })
  screen.close()
})

it('offers no leave type that is no longer in use, though the employee has days of it left', async () => {
  await a.addBudget(4)
  const offered = async (approval_flag: number) => {
    await a.query(`update approvalmst set approval_flag = ${approval_flag} where approval_no = 3`)
    const screen = await openLeave('cashier')
    screen.close()
    return screen.types.map(({ approval_no }) => approval_no)
  }
  expect(await offered(0)).not.toContain(3)
  // This call must come last: it sets the flag back to 1, and the tests below go on with the same
  // database.
  expect(await offered(1)).toContain(3)
})

describe('over the turn of the year', () => {
  const [usedUp, kept, open] = [5, 6, 7]
  beforeAll(async () => {
    const year = (budget_approval_no: number, budget_number: number, number: number) =>
      a.addBudget(budget_number, {
        budget_approval_no,
        budget_start_date: `${number}-01-01`,
        budget_end_date: `${number}-12-31`,
      })
    // One type has nothing left in 2056 but 3.5 days in 2057, the other has 9 days in both years.
    for (const [type, days, number] of [
      [usedUp, 0, 2056],
      [usedUp, 3.5, 2057],
      [kept, 9, 2056],
      [kept, 9, 2057],
    ] as const)
      await year(type, days, number)
    // This budget gets no dates of its own. The year read from its start comes out as 0, and it
    // covers leave across the turn of the year.
    await a.addBudget(9, { budget_approval_no: open })
  })
  afterEach(() => void vi.useRealTimers())

  const expired = 'Leave type expired on 2056-12-31'
  // A row holds today, the type, the days asked for, the years of the budgets offered and the
  // notice. Last year's budget is still offered on March 1 and gone on March 2. Saved leaves stay
  // stored for the same employee, so rows that end in "Record saved." must keep clear of each
  // other's days.
  it.each([
    ['2056-12-15', usedUp, '2057-01-04', '2057-01-06', [2057], 'Record saved.'],
    ['2056-12-15', kept, '2056-12-30', '2056-12-30', [2056, 2057], 'Record saved.'],
    ['2056-12-15', kept, '2056-12-31', '2057-01-01', [2056, 2057], expired],
    ['2056-12-15', open, '2056-12-31', '2057-01-01', [0], 'Record saved.'],
    ['2057-01-05', kept, '2056-12-27', '2056-12-29', [2056, 2057], 'Record saved.'],
    ['2057-01-05', kept, '2057-01-08', '2057-01-08', [2056, 2057], expired],
    ['2057-01-05', usedUp, '2057-01-08', '2057-01-08', [2057], 'Record saved.'],
    ['2057-03-01', kept, '2056-12-26', '2056-12-26', [2056, 2057], 'Record saved.'],
    ['2057-03-02', kept, '2057-03-05', '2057-03-05', [2057], 'Record saved.'],
  ])('on %s offers leave %i from %s to %s', async (today, type, aprdt_start_date, aprdt_end_date, years, outcome) => {
    // Only Date is faked: the waiting below and the calls to the service need real timers. Noon at
    // +08:00 is 04:00 UTC, so the date is the same in both.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${today}T12:00+08:00`) })
    const screen = await openLeave('cashier')
    expect(screen.types.map(({ approval_no }) => approval_no)).toContain(type)
    const form = screen.approvalRequestHeader
    form.aprdt_objective = type
    await vi.waitUntil(() => screen.budgets.length, 20_000)
    expect(screen.budgets.map((budget) => Number(budget.budget_start_date.slice(0, 4)))).toEqual(years)
    // Takes the first budget offered. On 2057-01-05 that is the one of 2056 for the kept type, so
    // leave on January 8 is refused as expired, though 2057 has days too.
    const { budget_no } = screen.budgets[0]!
    Object.assign(form, { budget_no, aprdt_start_date, aprdt_end_date, aprdt_description: 'Family' })
    await screen.create()
    expect(notices.current?.text).toBe(outcome)
    screen.close()
  })

  // Each step takes something more from the same user, so the reasons have to be tested in this
  // order. Nothing is put back: afterwards "staff" has no employee.
  it('tells who has no days why he can ask for none', async () => {
    const obstacleOf = async (login: string) => (await openLeave(login)).obstacle
    vi.useFakeTimers({ toFake: ['Date'], now: new Date('2056-12-15') })
    expect(await obstacleOf('staff')).toBe('')
    await a.query(`update approval_budget set budget_balance = 0 where budget_emp_no = ${a.id.staff}`)
    expect(await obstacleOf('staff')).toBe('You have no days of leave left.')
    await a.query(`update approval_budget set budget_flag = 0 where budget_emp_no = ${a.id.staff}`)
    expect(await obstacleOf('staff')).toBe('No days of leave have been granted to you yet. Please ask HR.')
    await a.query(`update usermst set user_emp_id = null where user_login = 'staff'`)
    expect(await obstacleOf('staff')).toBe("Your user isn't tied to an employee.")
  })
})

it('opens a request though marking it read fails, and shows what another has decided meanwhile', async () => {
  const { aprq_no } = (await a.as.cashier.put('/api/ApprovalRequest/', a.leave(await a.addBudget(1), '2052-01-05')))
    .body
  breakCalls('MarkRead')
  const screen = await openLeave('accounts', aprq_no)
  expect(screen).toMatchObject({ isReady: true, isCreator: false, isApprove: false })
  // On a phone what stands last lies beneath the buttons.
  const firstOf = ({ tabDefs }: typeof screen) => tabDefs[0]!.colDefs[0]!.id
  // The approver sees the applicant first, the applicant his document number.
  expect([firstOf(screen), firstOf(await openLeave('cashier', aprq_no))]).toEqual(['aprq_emp_request', 'aprq_docno'])
  // Opening the request as cashier has changed the session, so the approver signs in again before
  // his older screen goes on.
  await real.signIn('accounts')
  real.intercept = undefined
  // Decides by a direct call, of which the open screen learns nothing until it tries to approve.
  await a.as.accounts.put('/api/ApprovalRequest/Reject', { aprq_no, reject_message: 'No' })
  await screen.approve()
  expect(screen).toMatchObject({ isApprove: true, rejectMessages: [{ message: 'No' }] })
  expect(notices.current?.text).toBe('This request has been decided already.')
  screen.close()
  // Somebody who has no part in the request gets no form and is sent back to the route without a
  // number.
  expect([(await openLeave('sales', aprq_no)).isReady, location.hash]).toEqual([false, path])
})

it('keeps an approver on the page of a decision that gets no answer, then shows him what became of it', async () => {
  const { aprq_no } = (await a.as.cashier.put('/api/ApprovalRequest/', a.leave(await a.addBudget(1), '2053-01-06')))
    .body
  const screen = await openLeave('accounts', aprq_no)
  let wait: AbortController | undefined
  // Puts the end of the wait into the test's hands: the signal fires when `wait` is aborted, not
  // after real time. `wait` holds the controller of the latest call.
  const waiting = vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => (wait = new AbortController()).signal)
  // The decision reaches the service and is stored, but its answer is replaced by a promise that
  // never settles.
  real.intercept = (request, pass) =>
    request.path.includes('/Approval/') ? pass().then(() => new Promise(() => {})) : pass()
  const approving = screen.approve()
  // PostgreSQL allows a select without columns. Its rows are empty, and their number is all that
  // counts here.
  const countLevels = () =>
    a.query(`select from approval_request_header where aprq_no = ${aprq_no} and aprq_approval_status > 0`)
  // Waits until the decision is in the database, so that what follows tests a lost answer and not
  // a lost request.
  await vi.waitFor(async () => expect(await countLevels()).toHaveLength(1), 20_000)
  // Leaving must be refused while the answer is outstanding: the address stays as it was.
  redirect('/Approval')
  expect([notices.current?.text, location.hash]).toEqual([expect.stringContaining('still being saved'), ''])
  wait!.abort()
  await approving
  expect(notices.current?.text).toContain('not known whether this was saved')
  // The screen shows the request as decided, though the call that decided it never returned.
  expect(screen.isApprove).toBe(true)
  // Later tests need the real timeout again.
  waiting.mockRestore()
  screen.close()
})

it('shows a leave that has grown since its approver read it, before he approves or rejects it', async () => {
  const budget = await a.addBudget(9)
  // Opens the request as approver first and lengthens it afterwards, so the screen holds an
  // outdated state. The end moves to the 20th: January 18 becomes 3 days, February 19 becomes 2.
  const open = async (start: string) => {
    const sent = a.leave(budget, start)
    const { aprq_no } = (await a.as.cashier.put('/api/ApprovalRequest/', sent)).body
    const screen = await openLeave('accounts', aprq_no)
    // With its number added, the same body changes the stored request instead of making another.
    Object.assign(sent.appRgHeader, { aprq_no })
    sent.appRqDetail[0]!.aprdt_end_date = start.replace(/\d+$/, '20')
    expect((await a.as.cashier.put('/api/ApprovalRequest/update', sent)).status).toBe(200)
    return screen
  }
  const text = 'This request has changed meanwhile. Please look at it again.'
  const stateOf = ({ approvalRequestHeader: shown }: ApprovalLeaveRequestEntryCtrl) => [
    notices.current?.text,
    shown.aprdt_date_nums,
    shown.aprq_approval_status,
  ]
  const approved = await open('2055-01-18')
  // The first try stores nothing: it shows the 3 days and leaves the status at 0. Only the second,
  // made with the new state in view, approves.
  await approved.approve()
  expect(stateOf(approved)).toEqual([text, 3, 0])
  await approved.approve()
  expect(stateOf(approved)).toEqual(['Document approved', 3, 3])
  // The next level approves before he takes his own approval back.
  await a.as.hr.get(`/api/ApprovalRequest/Approval/${approved.seen.aprq_no}`)
  // cancel() asks before it acts, and the test has no promise to await for what follows the
  // answer. Hence the polling.
  approved.cancel()
  notyHelper.answer(notices.current!.buttons![0]!)
  await expect.poll(() => stateOf(approved)).toEqual([text, 3, 2])

  const rejected = await open('2055-02-19')
  rejected.reject()
  // The slide works on the screen that opened it, so the outcome is read from `rejected`.
  const slide = observeScreen(new ApprovalRejectCtrl({ path, params: {}, keys: [], opener: rejected }))
  slide.record.reject_message = 'Too long'
  await slide.reject()
  expect(stateOf(rejected)).toEqual([text, 2, 0])
  // The reason typed before the refusal is still there, so the second try needs no new one.
  await slide.reject()
  expect(stateOf(rejected)).toEqual(['Doucument rejected', 2, 1])
})

it('approves leave of a day on which its employee came to work only after a yes', async () => {
  const [{ emp_code }] = await a.query(`select emp_code from thp_employee where emp_id = ${a.id.cashier}`)
  const data = { emp_code, datetime: '2022-03-08T01:00:00Z', clockfrom: 4 }
  // Clocks the cashier in on the very day for which he then asks leave.
  await a.as.hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes: [{ data }] })
  const sent = a.leave(await a.addBudget(1), '2022-03-08')
  const { aprq_no } = (await a.as.cashier.put('/api/ApprovalRequest/', sent)).body
  // The first level approves by a direct call, which leaves the decision to hr.
  await a.as.accounts.get(`/api/ApprovalRequest/Approval/${aprq_no}`)
  const screen = await openLeave('hr', aprq_no)
  // Both answers are given on the same screen: a "No" must leave the request open, so that it can
  // be approved afterwards.
  for (const [answer, isApprove] of [
    ['No', false],
    ['Yes', true],
  ] as const) {
    // Not awaited yet, because the question that it raises has to be answered first.
    const approving = screen.approve()
    await vi.waitUntil(() => notices.current?.text.includes('came to work on 08/03/2022'), 20_000)
    notyHelper.answer(notices.current!.buttons!.find(({ text }) => text === answer)!)
    await approving
    expect(screen.isApprove).toBe(isApprove)
  }
})

it('asks for a request beside its right, and marks it read only for one who may see the screen', async () => {
  const sent = a.leave(await a.addBudget(1), '2054-01-05')
  const { aprq_no } = (await a.as.cashier.put('/api/ApprovalRequest/', sent)).body
  let isRead = false
  real.intercept = async ({ path }, pass) => {
    // Holds back the answer about the user's right until the request itself has been read. A
    // screen that asked for one after the other would run into the 20 seconds, and isRead would
    // stay false.
    if (path.includes('Access/Route')) return vi.waitUntil(() => isRead, 20_000).then(() => ({ data: [] }))
    const answer = await pass()
    isRead ||= path.endsWith(`ApprovalRequest/${aprq_no}`)
    return answer
  }
  const screen = await openLeave('accounts', aprq_no)
  const marked = real.asked.filter(({ path }) => path.includes('MarkRead'))
  // The right came back empty, so the request that was read is neither shown nor marked as read.
  expect([isRead, screen.approvalRequestHeader, marked]).toEqual([true, {}, []])
})

it('shows a budget request by its header alone, and neither makes nor approves one', async () => {
  const sent = a.leave(await a.addBudget(1), '2053-01-05')
  const { aprq_no, aprq_docno } = (await a.as.cashier.put('/api/ApprovalRequest/', sent)).body
  const open = async (login: string, number?: number) => {
    await real.signIn(login)
    const screen = observeScreen(new ApprovalBudgetRequestEntryCtrl(contextOf(number)))
    await screen.open()
    return screen
  }
  const stored = await open('accounts', aprq_no)
  expect(stored).toMatchObject({ isReady: true, approvalRequestHeader: { aprq_docno, aprq_sum_date_nums: 1 } })
  const shown = stored.tabDefs.flatMap(({ colDefs }) => colDefs.map(({ id }) => id))
  // Guards against misspelt ids: a field of the form must exist in the header, and a column of the
  // table, below, in the stored detail row.
  expect(shown.filter((id) => !(id in stored.approvalRequestHeader))).toEqual([])
  const [row] = await a.query(`select * from approval_request_detail where aprdt_aprq_no = ${aprq_no}`)
  expect(stored.listing.tCols.filter(({ colField }) => !(colField in row))).toEqual([])
  await stored.approve()
  await (await open('cashier')).create()
  expect(notices.current?.text).toBe('You need to have at least 1 rows to proceed!')
  // The calls made by `a.as` aren't in this list. It covers the screens' own opening, approving
  // and creating, none of which may use these paths.
  expect(real.asked.filter(({ path }) => /ApprovalRequest\/|MarkRead/.test(path))).toEqual([])
  expect([(await open('sales', aprq_no)).isReady, location.hash]).toEqual([false, path])
})

it('tells a failed board from an empty one, keeps a card whose decision failed, asks about one without hours, and turns its page', async () => {
  // The series includes both ends and gives 101 days, 2020-01-01 to 2020-04-10. That is one more
  // than the 100 cards that the board holds at a time.
  await a.query(`insert into thp_timesheet (time_empid, time_checkdate)
    select ${a.id.cashier}, date '2020-01-01' + day from generate_series(0, 100) day`)
  await real.signIn('accounts')
  breakCalls('GetTimeAttendance')
  const context = { path: '/Approval/Transaction/TimeAttendanceApproval', params: {}, keys: [] }
  const board = observeScreen(new ApprovalTimeAttendanceCtrl(context))
  await board.open()
  expect(board.state).toBe('failed')
  // Replaces the failure above: loading works again, and now the decision fails. The card must
  // stay, so the count remains 100.
  breakCalls('ApprovalTimeAttendance')
  await board.retry()
  await board.approve()
  expect([notices.current?.text, board.cards.length]).toEqual([expect.stringMatching(/^Approve unsuccessful! ./), 100])

  real.intercept = undefined
  // Changes the sheet behind the open board. The next approve() only brings the new time onto the
  // card and approves nothing yet.
  await a.query(`update thp_timesheet set time_checkin = '2020-01-01T01:00Z' where time_id = ${board.card!.time_id}`)
  await board.approve()
  expect([board.cards.length, board.card!.times.time_checkin]).toEqual([100, expect.stringMatching(/:\d\d$/)])
  // He forgot his other clock: nobody approves a day without hours by a quick thumb.
  await board.approve()
  expect([notices.current?.text, board.cards.length]).toEqual([expect.stringMatching(/^A time is missing/), 100])
  notyHelper.answer(notices.current!.buttons![0]!)
  await vi.waitUntil(() => board.card!.day === '2020-01-02')
  // The 99 cards from January 2 on are skipped. The one after them is day 101, April 10, which the
  // first page didn't hold.
  for (let left = 99; left; left--) await board.skip()
  expect(board.card!.day).toBe('2020-04-10')
  board.close()
})

it('of two who name approvers the later must open them again', async () => {
  await real.signIn('hr')
  const open = async () => {
    const path = '/Approval/Master/ApproverManagement/1'
    const keys = ['approval_grp_no']
    const screen = observeScreen(new ApproverManagementEntryCtrl({ path, params: { approval_grp_no: '1' }, keys }))
    await screen.open()
    const { tName, tRows } = screen.tableConfig!
    // No table is rendered here, so the test registers the rows itself before it saves.
    screen.register(tName, { rows: tRows })
    return screen
  }
  // Both screens open before either saves, so the second holds a state that the first save makes
  // outdated. Opening anew is enough to save again.
  const [first, second] = [await open(), await open()]
  for (const screen of [first, second]) await screen.save()
  expect(notices.current?.text).toBe('Somebody else has changed this record meanwhile. Please open it again.')
  await (await open()).save()
  expect(notices.current?.text).toBe('Record saved.')
})
