/*
 * Drives the approval of leave, changed dates and missed clocks end to end: the tests send calls
 * as different logins and compare answers, stored records, budgets, plans and notifications. One
 * service with its database is opened before the first test and shared by all, so records pile up,
 * and a test that alters common settings has to restore them for those after it. At the start a
 * leave of the cashier passes accounts first and hr second, and the helpers move a request along
 * that path. The tests of chains stand last and rewrite that path.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { addDays, todayIn } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { addTeam } from '../../testing/addTeam.ts'
import { letStaffHold } from '../../testing/letStaffHold.ts'
import { type Approvals, type Login, openApprovals } from '../../testing/openApprovals.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
let a: Approvals
beforeAll(async () => {
  test = await openTestService()
  a = await openApprovals(test)
})
afterAll(() => test.close())

const base = '/api/ApprovalRequest'
/**
 * Each call moves on by a week, first to 2041-01-08, then to 2041-01-15. Leaves on such days do
 * not overlap, which would be refused as another leave, even when a test lengthens one by a day or
 * two.
 */
let lastDay = '2041-01-01'
const freeDay = () => (lastDay = addDays(lastDay, 7))

/**
 * Stores a request and answers its number. Status and error text are compared together, so that a
 * failure shows why the service refused.
 */
async function ask(body: unknown, login: Login = 'cashier'): Promise<number> {
  const { status, body: header } = await a.as[login].put(`${base}/`, body)
  expect([status, header.error_description]).toEqual([200, undefined])
  return header.aprq_no
}
/**
 * The order of these keys matters: the table of rights below joins the answers in the order
 * approve, reject, cancel, delete.
 */
const acts = {
  approve: (login: Login, no: number) => a.as[login].get(`${base}/Approval/${no}`),
  reject: (login: Login, no: number) => a.as[login].put(`${base}/Reject`, { aprq_no: no, reject_message: 'No' }),
  // The balance of 99 is sent to show that it has no effect: the tests of budgets expect exactly
  // the days that were taken to return.
  cancel: (login: Login, no: number) =>
    a.as[login].put(`${base}/CancelLeaveApprove`, { aprq_no: no, budget_balance: 99 }),
  delete: (login: Login, no: number) => a.as[login].delete(`/api/ApprovalRequestHeader/${no}`),
}
/**
 * Answers the body whatever the status, so for a login without access this is the error and not a
 * request.
 */
const read = async (login: Login, no: number) => (await a.as[login].get(`${base}/${no}`)).body
/**
 * Reads the stored status. In these tests 0 is pending, 3 is in progress and 2 is approved.
 */
const statusOf = async (no: number) => (await a.as.hr.get(`/api/ApprovalRequestHeader/${no}`)).body.aprq_approval_status
/**
 * Answers the days used and the days left, in this order: a budget of 4.5 after a leave of three
 * days gives [3, 1.5].
 */
const daysOf = async (budget: number) => {
  const { body } = await a.as.hr.get(`/api/ApprovalBudget/${budget}`)
  return [body.budget_used, body.budget_balance]
}
/**
 * Takes a request through both levels of the initial chain. Only the answer to the last approval
 * is returned; a refusal of the first would show there as a conflict.
 */
async function approveAll(no: number) {
  await acts.approve('accounts', no)
  return acts.approve('hr', no)
}

describe('who may do what', () => {
  // How a new request is brought into each state before somebody acts on it. A rejection by
  // accounts happens at the first level, so hr has not had a turn.
  const reach = {
    pending: async () => {},
    inProgress: (no: number) => acts.approve('accounts', no),
    approved: approveAll,
    rejected: (no: number) => acts.reject('accounts', no),
  }
  // Answers to approve, reject, cancel and delete. `sales` is an outsider, and so is `admin`, who only lists them;
  // `reader` writes nowhere.
  it.each([
    ['pending', { cashier: '403 403 403 200', accounts: '200 200 409 403', hr: '409 409 409 403' }],
    ['inProgress', { cashier: '403 403 403 200', accounts: '409 409 200 403', hr: '200 200 409 403' }],
    ['approved', { cashier: '403 403 403 409', accounts: '409 409 200 403', hr: '409 409 200 403' }],
    ['rejected', { cashier: '403 403 403 409', accounts: '409 409 200 403', hr: '409 409 200 403' }],
  ] as const)('with a leave that is %s', async (state, actors) => {
    // Large enough for all the leaves that one state needs, so that no approval fails for want of
    // days.
    const budget = await a.addBudget(50)
    const expected = { ...actors, sales: '404 404 404 404', admin: '404 404 404 404', reader: '403 403 403 403' }
    const answers: Record<string, string> = {}
    // Lives outside the loop over logins, so a request that nobody has altered yet is handed on to
    // the next login too.
    let no = 0
    for (const login of Object.keys(expected) as Login[]) {
      const statuses = []
      for (const act of Object.values(acts)) {
        // A new request is made only after an act succeeded. For accounts on a pending leave,
        // approve and reject each use one up, while the refused cancel and delete share the third.
        if (!no) await reach[state]((no = await ask(a.leave(budget, freeDay()))))
        const before = await read('hr', no)
        const { status } = await act(login, no)
        statuses.push(status)
        // A refusal has to leave the request as it was, not merely answer with an error status. It
        // is read as hr, who has access in every state.
        if (status === 200) no = 0
        else expect(await read('hr', no)).toEqual(before)
      }
      answers[login] = statuses.join(' ')
    }
    expect(answers).toEqual(expected)
  })

  it('keeps a request and its file from outsiders, by the standard actions too', async () => {
    const routePath = '/Approval/Transaction/Leave'
    const { body } = await a.as.cashier.upload('/api/FileUpload', { routePath }, 'note.pdf', Buffer.from('%PDF-1.4'))
    const attach = (leave: ReturnType<Approvals['leave']>) => ({
      ...leave,
      appRgHeader: { ...leave.appRgHeader, aprq_approval_document: body.filePath },
    })
    const no = await ask(attach(a.leave(await a.addBudget(5), freeDay())))
    // Rejected so that there is a record of the reason, which the fourth check below can then find
    // or miss.
    await acts.reject('accounts', no)
    // Tries five ways to the same request: its page, the header, the details, the export of
    // reasons and the attached file. Each gives true if the login gets through.
    const seenBy = async (login: Login) => [
      (await a.as[login].get(`${base}/${no}`)).status === 200,
      (await a.as[login].get(`/api/ApprovalRequestHeader/${no}`)).status === 200,
      (await a.as[login].post('/api/ApprovalRequestDetail/', { aprdt_aprq_no: no })).body.data.count === 1,
      (await a.as[login].post('/api/ApprovalReject/Export', { reject_aprq_no: no })).body.data.length === 1,
      (await a.as[login].put('/api/FileDownload', { path: body.filePath })).status === 200,
    ]
    for (const login of ['cashier', 'accounts'] as const) expect(await seenBy(login)).not.toContain(false)
    // The report of leave lists it, without its reason and paper.
    expect(await seenBy('reader')).toEqual([false, true, false, false, false])
    const listed = [
      await a.as.reader.get(`/api/ApprovalRequestHeader/${no}`),
      await a.as.reader.post('/api/ApprovalRequestHeader/', { aprq_no: no }),
      await a.as.reader.post('/api/ApprovalRequestHeader/Export', { aprq_no: no }),
      await a.as.reader.get(`/api/SelectOptions/ApprovalRequestHeader?where={"aprq_no":${no}}`),
    ].map(({ body }) => JSON.stringify(body))
    // The first lookahead demands the start date, the second forbids the reason and the name of
    // the file. A body turned into JSON is a single line, so the dots reach all of it.
    for (const answer of listed) expect(answer).toMatch(/^(?=.*aprq_start_date)(?!.*(Urgent|note\.?pdf|-note))/)
    // This right covers changes of date and missed clocks, so its holder must still see nothing of
    // a leave.
    await letStaffHold(test, '/Reports/Approval/ChangeDate')
    for (const login of ['sales', 'staff'] as const) expect(await seenBy(login)).not.toContain(true)
    // The budget belongs to sales, so the refusal that follows is about the file, which the
    // cashier uploaded.
    const own = await a.addBudget(5, { budget_emp_no: a.id.sales })
    expect((await a.as.sales.put(`${base}/`, attach(a.leave(own, freeDay())))).status).toBe(404)
  })
})

describe('a leave', () => {
  it('takes its days and work days once, however often it is approved, and returns them with a cancel', async () => {
    // Enters one day of the cashier's plan as hr. The test plans a work day on the 3rd and a day
    // off on the 4th, and leaves the 5th unplanned until the leave is approved.
    const plan = (ws_date: string, more: Row) =>
      a.as.hr.put('/api/WorkSchedule/', { ws_employee: a.id.cashier, ws_date, ...more })
    const work = { ws_day_type1: 93, ws_normal_start1: '09:00', ws_normal_end1: '18:00' }
    const plans = async () =>
      (
        await a.query(`select concat_ws(' ', ws_day_type1, ws_normal_start1) as day from thp_workschedule
        where ws_date between '2040-03-03' and '2040-03-05' order by ws_date`)
      ).map(({ day }) => day)
    await plan('2040-03-03', work)
    await plan('2040-03-04', { ws_day_type1: 254 })
    const budget = await a.addBudget(4.5)
    // Claims one day and a half-day option for a leave of three days. The service counts for
    // itself: the stored detail has 3 days and no option.
    const sent = a.leave(budget, '2040-03-03', '2040-03-05', { aprdt_date_nums: 1, aprdt_time_options: 1 })
    // An approved status, another requester and an old date are sent along, and all three must be
    // replaced by what the service knows.
    Object.assign(sent.appRgHeader, { aprq_approval_status: 2, aprq_emp_request: a.id.sales, aprq_date: '2001-01-01' })
    const no = await ask(sent)
    expect(await read('cashier', no)).toMatchObject({
      header: { aprq_approval_status: 0, aprq_emp_request: a.id.cashier, aprq_date: todayIn('Asia/Kuala_Lumpur') },
      detail: [{ aprdt_date_nums: 3, aprdt_time_options: null }],
    })
    // Half an approval takes nothing, so nothing returns with it.
    for (const act of [acts.approve, acts.cancel, acts.approve]) {
      // Accounts approves, takes back and approves again. The days move with the last level alone,
      // so the budget stays at 0 used and 4.5 left throughout.
      expect((await act('accounts', no)).status).toBe(200)
      expect(await daysOf(budget)).toEqual([0, 4.5])
    }
    // Ten last approvals arrive at once. Exactly one may succeed, and the three days are taken
    // once, which leaves 1.5 of 4.5.
    const answers = await Promise.all(Array.from({ length: 10 }, () => acts.approve('hr', no)))
    expect(answers.filter(({ status }) => status === 200)).toHaveLength(1)
    expect(await daysOf(budget)).toEqual([3, 1.5])
    // A shift entered after the approval falls under the leave as well: the 5th turns from 93 to
    // 258 like the 3rd, while the day off stays 254.
    await plan('2040-03-05', work)
    expect(await plans()).toEqual(['258 09:00:00', '254', '258 09:00:00'])

    // Both approvers take back at once. Whichever comes first, the request ends with no level
    // approved, and the days return once.
    await Promise.all([acts.cancel('hr', no), acts.cancel('accounts', no)])
    expect([await statusOf(no), await daysOf(budget)]).toEqual([0, [0, 4.5]])
    // The shifts that the leave had covered are work days again, with their times kept.
    expect(await plans()).toEqual(['93 09:00:00', '254', '93 09:00:00'])
    await acts.reject('accounts', no)
    await acts.cancel('accounts', no)
    // The reason of a rejection stays readable after the rejection itself has been taken back.
    expect(await read('accounts', no)).toMatchObject({ isLevelApproved: false, reject: [{ reject_message: 'No' }] })
    const log = await a.query(`select * from approval_budget_log where budget_no = ${budget} order by budget_log_no`)
    // The log holds the opening 4.5, one taking and one return. Refused and half-way approvals
    // leave no line.
    expect(log.map((line) => line.budget_log_change)).toEqual([4.5, -3, 3])
  })

  it('is refused for bad input, and stored once when it is sent twice at a time', async () => {
    const budget = await a.addBudget(2, { budget_start_date: '2042-01-01', budget_end_date: '2042-12-31' })
    // Asks for one half of the same day; 1 and 2 are different halves, so both fit into it
    // together.
    const half = (aprdt_time_options: number) => a.leave(budget, '2042-05-05', '2042-05-05', { aprdt_time_options })
    // The same half is sent twice at once: one is stored and the other refused. The statuses are
    // sorted, since either may win.
    const twice = await Promise.all([1, 1].map((one) => a.as.cashier.put(`${base}/`, half(one))))
    expect(twice.map(({ status }) => status).sort((one, other) => one - other)).toEqual([200, 400])
    // The other half of the day is still free and is accepted. It goes one level further, so the
    // clashes below meet a leave in progress as well as a pending one.
    await acts.approve('accounts', await ask(half(2)))
    const header = (appRgHeader: Row) => ({ appRgHeader: { aprq_objective: 'Why', ...appRgHeader }, appRqDetail: [] })
    // Counted in the zone of the company, since the machine that runs the test may already have
    // another date.
    const tomorrow = addDays(todayIn('Asia/Kuala_Lumpur'), 1)
    // Each body breaks one rule, and a part of the message tells which, so that a refusal for
    // another reason does not pass. Three days exceed the budget of two, for example, and a leave
    // into January 2043 leaves its period.
    for (const [body, text] of [
      [a.leave(budget, '2042-06-01', '2042-06-01', { aprdt_description: ' ' }), 'blank'],
      [a.leave(budget, '2042-06-02', '2042-06-01'), 'before'],
      [a.leave(await a.addBudget(9, { budget_emp_no: a.id.sales }), '2042-06-01'), 'can not be used'],
      [a.leave(budget, '2042-06-01', '2042-06-01', { aprdt_objective: 1 }), 'can not be used'],
      [a.leave(budget, '2042-06-01', '2042-06-03'), 'too few'],
      [a.leave(budget, '2042-12-31', '2043-01-01'), 'does not cover'],
      [a.leave(budget, '2042-05-04', '2042-05-05'), 'another leave'],
      [half(2), 'another leave'],
      [header({ approval_group: 2, aprq_start_date: '2042-06-01' }), 'blank'],
      [header({ approval_group: 3, aprq_approval_check_date: tomorrow, aprq_approval_check_time: '12:00' }), 'future'],
      [a.leave(await a.addBudget(1), '0004-05-04'), 'too far back'],
      [header({ approval_group: 2, aprq_start_date: '0004-06-01', aprq_end_date: '0004-06-01' }), 'too far back'],
      [header({ approval_group: 4 }), 'can not be stored'],
    ] as const)
      expect(await a.as.cashier.put(`${base}/`, body)).toMatchObject({
        status: 400,
        body: { error_description: expect.stringContaining(text) },
      })
  })

  it('holds no days while it waits, so the second of two can find too few at its last approval', async () => {
    const budget = await a.addBudget(1)
    // Both are accepted although the budget has one day: a waiting request reserves nothing.
    const [first, second] = [await ask(a.leave(budget, freeDay())), await ask(a.leave(budget, freeDay()))]
    // The two run side by side. One last approval takes the day; the other finds none left and is
    // refused with 409.
    const answers = await Promise.all([approveAll(first), approveAll(second)])
    expect(answers.map(({ status }) => status)).toEqual(expect.arrayContaining([200, 409]))
    // The loser keeps its first approval and stays in progress, so it can still be decided later.
    expect([await statusOf(first), await statusOf(second)]).toEqual(expect.arrayContaining([2, 3]))
    expect(await daysOf(budget)).toEqual([1, 0])
  })

  // Approvers send the time of last change that they have read. If the requester has changed the
  // request since, the decision is refused.
  it('is decided only as its approver has read it, as are the other kinds of request', async () => {
    const [budget, day] = [await a.addBudget(5), freeDay()]
    const header = (fields: Row) => ({ appRgHeader: { aprq_objective: 'Why', ...fields } as Row, appRqDetail: [] })
    const clock = { approval_group: 3, aprq_approval_check_date: '2024-05-05' }
    const { accounts, cashier } = a.as
    const seenAt = (date: string) => `?aprq_sys_last_mod_date=${encodeURIComponent(date)}`
    // One entry for each kind of request: how to write it in a shorter and a longer form, how to
    // approve it, and the path for taking back. Missed clocks have no such path here.
    for (const [write, approve, cancel] of [
      [
        (days: number) => a.leave(budget, day, addDays(day, days)),
        (no: number, seen: string) => accounts.get(`${base}/Approval/${no}${seenAt(seen)}`),
        'CancelLeaveApprove',
      ],
      [
        (days: number) => header({ approval_group: 2, aprq_start_date: day, aprq_end_date: addDays(day, days) }),
        (no: number, seen: string) => accounts.get(`${base}/Approve/ChangeDate/${no}${seenAt(seen)}`),
        'CancelBudgetApprove',
      ],
      [
        (hours: number) => header({ ...clock, aprq_approval_check_time: `0${7 + hours}:30:00` }),
        (aprq_no: number, aprq_sys_last_mod_date: string) =>
          accounts.put(`${base}/Approve/TimeAttendance`, { appRgHeader: { aprq_no, aprq_sys_last_mod_date } }),
      ],
    ] as const) {
      const no = await ask(write(0))
      const readStamp = async () => (await read('accounts', no)).header.aprq_sys_last_mod_date
      // Read before the requester's change, so that it is out of date in the decisions that
      // follow.
      const seen = await readStamp()
      const { appRgHeader, ...rows } = write(2)
      const sent = { appRgHeader: { ...appRgHeader, aprq_no: no }, ...rows }
      expect((await cashier.put(`${base}/update`, sent)).status).toBe(200)
      const rejection = { aprq_no: no, reject_message: 'No', aprq_sys_last_mod_date: seen }
      // Approval and rejection are both refused with the error "changed", and the status read next
      // shows that neither had an effect.
      for (const refused of [await approve(no, seen), await accounts.put(`${base}/Reject`, rejection)])
        expect(refused).toMatchObject({ status: 409, body: { error: 'changed' } })
      // The elements are evaluated from left to right: still pending, then approved with a fresh
      // stamp, then in progress.
      expect([await statusOf(no), (await approve(no, await readStamp())).status, await statusOf(no)]).toEqual([
        0, 200, 3,
      ])
      const taking = { aprq_no: no, aprq_sys_last_mod_date: seen }
      // Taking an approval back follows the same rule, and the stamp from before the change is
      // refused here too.
      if (cancel) expect((await accounts.put(`${base}/${cancel}`, taking)).body.error).toBe('changed')
    }
  })

  it('can be changed by its requester until a level has approved', async () => {
    const budget = await a.addBudget(5)
    const day = freeDay()
    const aprq_no = await ask(a.leave(budget, day))
    // Sends the number of the stored request, so that update changes it from one day to two.
    const longer = {
      ...a.leave(budget, day, addDays(day, 1)),
      appRgHeader: { approval_group: 1, budget_no: budget, aprq_no },
    }
    const update = async (login: Login) => (await a.as[login].put(`${base}/update`, longer)).status
    // An approver may read the request but not rewrite it; the requester may while nobody has
    // approved.
    expect([await update('accounts'), await update('cashier')]).toEqual([403, 200])
    expect((await read('cashier', aprq_no)).detail).toMatchObject([{ aprdt_date_nums: 2 }])
    // A rejection needs a reason, and blanks do not count as one. The request stays pending, so
    // accounts can approve it next.
    expect((await a.as.accounts.put(`${base}/Reject`, { aprq_no, reject_message: ' ' })).status).toBe(400)
    await acts.approve('accounts', aprq_no)
    // With one level approved the text is fixed, even for the requester: otherwise accounts would
    // have agreed to something else.
    expect(await update('cashier')).toBe(409)
  })

  it('is neither asked for nor planned once its type is no longer in use; what waits goes on', async () => {
    // The second budget is of another leave type, so that both a new request and a move between
    // types can be tried.
    const [budget, other] = [await a.addBudget(9), await a.addBudget(9, { budget_approval_no: 5 })]
    const days = [freeDay(), freeDay()] as const
    const aprq_no = await ask(a.leave(budget, days[0]))
    const typeOf = (aprdt_objective: number) => a.leave(other, days[1], days[1], { aprdt_objective })
    const plan = () =>
      a.as.hr.put(`${base}/Approver/Create`, {
        data: { aprq_emp_request: a.id.cashier, ...typeOf(3).appRqDetail[0] },
        weeks: [days[1], addDays(days[1], 6)],
      })
    // Set in the table directly, after the first request was stored, so that this one is waiting
    // when its type goes out of use.
    await a.query('update approvalmst set approval_flag = 0 where approval_no in (3, 5)')
    const text = 'This leave type is no longer in use.'
    for (const sent of [a.leave(budget, days[1]), typeOf(5)])
      expect(await a.as.cashier.put(`${base}/`, sent)).toMatchObject({ status: 400, body: { error_description: text } })
    // The planner's action reports the refusal in its body, with a status of false, not as an HTTP
    // error.
    expect((await plan()).body).toEqual({ status: false, message: text })
    const longer = a.leave(budget, days[0], addDays(days[0], 1))
    Object.assign(longer.appRgHeader, { aprq_no })
    const change = async (sent: object) => (await a.as.cashier.put(`${base}/update`, sent)).status
    const moved = { appRgHeader: { ...longer.appRgHeader, budget_no: other }, appRqDetail: typeOf(5).appRqDetail }
    // A waiting request may not move to another type that is out of use. It may be lengthened
    // within its own type, and its approval still goes through.
    expect([await change(moved), await change(longer), (await approveAll(aprq_no)).status]).toEqual([400, 200, 200])
    // The types are put back for the tests that follow. The planner's call then succeeds, which
    // shows that the flag alone had stopped it.
    await a.query('update approvalmst set approval_flag = 1 where approval_no in (3, 5)')
    expect((await plan()).body.status).toBe(true)
  })

  it('that was overlooked until its employee had come to work is approved only by who has read so', async () => {
    // The cashier clocks on the first, third and fourth of these days. The second has no clocks
    // and must not be named in the question.
    const [day, next, half, granted] = ['2023-03-07', '2023-03-08', '2023-03-09', '2023-03-10']
    const [{ emp_code }] = await a.query(`select emp_code from thp_employee where emp_id = ${a.id.cashier}`)
    // The times are in UTC: 00:55 and 09:02 are 08:55 and 17:02 in the zone of the company, a
    // day's work.
    const clocktimes = [day, half, granted].flatMap((date) =>
      ['00:55', '09:02'].map((time) => ({ data: { emp_code, datetime: `${date}T${time}:00Z`, clockfrom: 4 } })),
    )
    expect((await a.as.hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })).status).toBe(200)
    const budget = await a.addBudget(9)
    // Sending answers, even empty ones, tells the service that the caller can be asked; a question
    // comes back instead of a decision.
    const decide = (no: number, answers: string) => a.as.hr.get(`${base}/Approval/${no}?answers=${answers}`)

    const worked = await ask(a.leave(budget, day, next))
    await acts.approve('accounts', worked)
    const asked = { question: 'isWorked', needsYes: true, values: { days: '07/03/2023' } }
    expect((await decide(worked, '')).body).toMatchObject(asked)
    // A "no" is a refusal: the request stays in progress and the budget untouched.
    expect((await decide(worked, 'isWorked=no')).status).toBe(409)
    expect([await statusOf(worked), await daysOf(budget)]).toEqual([3, [0, 9]])
    expect((await decide(worked, 'isWorked=yes')).status).toBe(200)
    // After the "yes" both days are taken, also the one on which the employee worked.
    expect([await statusOf(worked), await daysOf(budget)]).toEqual([2, [2, 7]])

    // Half a day leaves the other one to work.
    const halved = await ask(a.leave(budget, half, half, { aprdt_time_options: 1 }))
    await acts.approve('accounts', halved)
    // Clocks on a day of half leave raise no question. The half day brings the budget from 2 used
    // to 2.5.
    expect([(await decide(halved, '')).status, await daysOf(budget)]).toEqual([200, [2.5, 6.5]])

    // A planner who enters somebody's leave is asked too; a program means what it sends.
    const data = { aprq_emp_request: a.id.cashier, ...a.leave(budget, granted).appRqDetail[0] }
    // The answers come in through the argument, so the same grant can be sent with and without
    // them: with empty ones it asks, without the field it goes through.
    const grant = (more: Row) => a.as.hr.put(`${base}/Approver/Create`, { data, weeks: [granted, granted], ...more })
    expect((await grant({ answers: '' })).body).toMatchObject({ ...asked, values: { days: '10/03/2023' } })
    expect((await grant({})).body.status).toBe(true)
  })

  it.each([
    { night: 'missed', dates: ['2025-08-03', '2025-08-04'], named: { night: '03/08/2025', start: '04/08/2025' } },
    { night: 'worked', dates: ['2025-08-10', '2025-08-11'], clocks: ['10T22:55', '11T07:02'] },
    { night: 'for which leave waits', dates: ['2025-08-17', '2025-08-18'], earlier: '2025-08-17' },
  ])('from the day on which a night ends asks only about one that was missed: $night', async (one) => {
    const { dates, clocks = [], earlier, named } = one
    // The shift begins at 23:00 and ends at 07:00 of the next day, so the leave on the second date
    // starts on the day on which the first night ends.
    const night = { ws_day_type1: 93, ws_normal_start1: '23:00', ws_normal_end1: '07:00', ws_employee: a.id.cashier }
    for (const ws_date of dates) await a.as.hr.put('/api/WorkSchedule/', { ...night, ws_date })
    const { emp_code, emp_firstname, emp_lastname } = (await a.as.hr.get(`/api/Employee/${a.id.cashier}`)).body
    // The fragments give the day of the month and the time: "10T22:55" becomes 2025-08-10T22:55,
    // five minutes before the shift starts.
    const clocktimes = clocks.map((time) => ({ data: { emp_code, datetime: `2025-08-${time}:00+08:00` } }))
    await a.as.hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes })
    const budget = await a.addBudget(9)
    // A leave that merely waits for approval already explains the first night, so nothing is asked
    // about it.
    if (earlier) await ask(a.leave(budget, earlier))
    const send = (answers: string) => a.as.cashier.put(`${base}/`, { ...a.leave(budget, dates[1]!), answers })
    const values = named && { name: `${emp_firstname} ${emp_lastname}`, ...named }
    // An accepted request has no values in its body, so undefined here means that no question was
    // asked.
    expect((await send('')).body.values).toEqual(values)
    // The steps below need a question to answer, which only the missed night raises.
    if (!values) return
    const data = { aprq_emp_request: a.id.cashier, ...a.leave(budget, dates[1]!).appRqDetail[0] }
    // The planner gets the same question for the same days, and as nothing is stored by it, the
    // cashier can still ask for them afterwards.
    const granted = await a.as.hr.put(`${base}/Approver/Create`, { data, weeks: dates, answers: '' })
    expect(granted.body.values).toEqual(values)
    expect((await send('isLaterNight=yes')).status).toBe(200)
  })

  it('is entered by a planner over days off and holidays once he has read that they count', async () => {
    const budget = await a.addBudget(9, { budget_start_date: '2046-03-01', budget_end_date: '2046-03-31' })
    // Two work days enclose two free ones, planned as 98 and 254, so a leave from the 1st to the
    // 3rd counts three days of which two are free.
    const types = { '2046-03-01': 93, '2046-03-02': 98, '2046-03-03': 254, '2046-03-04': 93 }
    const times = { ws_normal_start1: '09:00', ws_normal_end1: '18:00' }
    for (const [ws_date, ws_day_type1] of Object.entries(types)) {
      const plan = { ws_employee: a.id.cashier, ws_date, ws_day_type1, ...(ws_day_type1 === 93 && times) }
      expect((await a.as.hr.put('/api/WorkSchedule/', plan)).status).toBe(200)
    }
    const enter = async (start: string, end: string, answers: string) => {
      const data = { aprq_emp_request: a.id.cashier, ...a.leave(budget, start, end).appRqDetail[0] }
      return (await a.as.hr.put(`${base}/Approver/Create`, { data, weeks: [start, end], answers })).body
    }
    const asked = { question: 'takesFreeDays', needsYes: true, values: { days: 3, free: 2 } }
    expect(await enter('2046-03-01', '2046-03-03', '')).toMatchObject(asked)
    // The question has taken nothing. A leave on the 4th alone touches no free day and is entered
    // at once.
    expect([await daysOf(budget), (await enter('2046-03-04', '2046-03-04', '')).status]).toEqual([[0, 9], true])
    expect((await enter('2046-03-01', '2046-03-03', 'takesFreeDays=yes')).status).toBe(true)
    // One day for the 4th and three for the confirmed leave make four used, free days included.
    expect(await daysOf(budget)).toEqual([4, 5])
  })

  it('is entered by a planner over free days that nobody has planned yet once he has read that they count', async () => {
    const { schem_id } = (await a.as.hr.put('/api/HolidayScheme/', { schem_code: 'FAR', schem_name: 'Far ahead' })).body
    // A Thursday, before a weekend.
    const feast = { hol_code: 'FAR', hol_name: 'Feast', hol_scheme_id: schem_id, hol_datehols: '2046-05-10' }
    expect((await a.as.hr.put('/api/Holiday/', feast)).status).toBe(200)
    // The first employee has a week and a scheme of holidays, the second neither. Nobody has
    // planned shifts for them, so free days can come only from those settings.
    const { ids } = await addTeam(a.as.hr, [{ week: 'OFFICE', emp_holiday_scheme: schem_id }, {}])
    const enter = async (id: number, end: string) => {
      await a.addBudget(9, { budget_emp_no: id })
      // Budget 0 stands in the request because the planner's action finds the budget itself, among
      // those of the employee.
      const data = { aprq_emp_request: id, ...a.leave(0, '2046-05-09', end).appRqDetail[0] }
      return (await a.as.hr.put(`${base}/Approver/Create`, { data, weeks: ['2046-05-07', end], answers: '' })).body
    }
    // From Wednesday the 9th to Monday the 14th are six days, three of them free: the holiday on
    // Thursday and the weekend.
    expect(await enter(ids[0]!, '2046-05-14')).toMatchObject({
      question: 'takesFreeDays',
      values: { days: 6, free: 3 },
    })
    expect((await enter(ids[0]!, '2046-05-09')).status).toBe(true)
    // Of somebody without a week nobody knows the days off.
    expect((await enter(ids[1]!, '2046-05-14')).status).toBe(true)
  })

  it('of nothing but days off is approved only by who has read so, and takes the shift that is entered first', async () => {
    const budget = await a.addBudget(9, { budget_start_date: '2046-04-01', budget_end_date: '2046-04-30' })
    const days = ['2046-04-03', '2046-04-04']
    // Both days are planned as off, so the leave would take days from the budget without freeing
    // the employee from any work.
    const off = days.map((ws_date) => ({ ws_employee: a.id.cashier, ws_date, ws_day_type1: 254 }))
    for (const plan of off) expect((await a.as.hr.put('/api/WorkSchedule/', plan)).status).toBe(200)
    const no = await ask(a.leave(budget, days[0]!, days[1]!))
    await acts.approve('accounts', no)
    const approve = () => a.as.hr.get(`${base}/Approval/${no}?answers=`)
    expect((await approve()).body).toMatchObject({ question: 'isFree', needsYes: true })
    const key = `/api/WorkSchedule/${a.id.cashier}/${days[1]}`
    // One of the two days becomes a work day between the question and the approval.
    await a.as.hr.put(key, { ws_day_type1: 93, ws_normal_start1: '09:00', ws_normal_end1: '18:00' })
    // The plan is looked at anew: with a shift to be freed from, nothing is asked any more, and
    // the approval turns that shift into leave.
    expect([(await approve()).status, (await a.as.hr.get(key)).body.ws_day_type1]).toEqual([200, 258])
  })

  it('is entered by a planner for others only, on the first budget that covers it', async () => {
    const period = { budget_approval_no: 4, budget_start_date: '2043-01-01' }
    // Three budgets of one type: this one is given no period, the next ends before February, and
    // the last covers the leave.
    const open = await a.addBudget(9, { budget_approval_no: 4 })
    await a.addBudget(9, { ...period, budget_end_date: '2043-01-31' })
    const fitting = await a.addBudget(9, { ...period, budget_end_date: '2043-12-31' })
    const enter = (login: Login, aprq_emp_request: number) =>
      a.as[login].put(`${base}/Approver/Create`, {
        data: { aprq_emp_request, ...a.leave(0, '2043-02-02', '2043-02-03', { aprdt_objective: 4 }).appRqDetail[0] },
        weeks: ['2043-02-02', '2043-02-08'],
      })
    // Staff may not enter leave at all, and hr may not enter their own, which would pass by their
    // approvers.
    expect([(await enter('staff', a.id.cashier)).status, (await enter('hr', a.id.hr)).status]).toEqual([403, 403])
    expect((await enter('hr', a.id.cashier)).body).toEqual({ status: true, data: [] })
    // The two days come from the budget whose period holds the dates; the one without a given
    // period stays whole.
    expect([await daysOf(fitting), await daysOf(open)]).toEqual([
      [2, 7],
      [0, 9],
    ])
    // The same entry again meets the leave that it has just made.
    expect((await enter('hr', a.id.cashier)).body).toEqual({
      status: false,
      message: 'There is another leave on these days.',
    })

    // Enters a leave of type 7, which has a single budget for 2043, and answers the message of the
    // refusal.
    const enterOver = async (start: string, end: string) => {
      const data = { aprq_emp_request: a.id.cashier, ...a.leave(0, start, end, { aprdt_objective: 7 }).appRqDetail[0] }
      return (await a.as.hr.put(`${base}/Approver/Create`, { data, weeks: [start, end] })).body.message
    }
    const year = { budget_approval_no: 7, budget_start_date: '2043-01-01', budget_end_date: '2043-12-31' }
    await a.addBudget(9, year)
    // The first leave begins within the budget and runs past its end, the second lies wholly after
    // it, and each gets its own explanation.
    expect([await enterOver('2043-12-28', '2044-01-05'), await enterOver('2044-01-01', '2044-01-05')]).toEqual([
      'A budget ends within these dates. Please enter the days of each one separately.',
      'The employee has no budget of this leave type for these dates.',
    ])

    // What is left of an earlier one would lapse unseen.
    await a.addBudget(1.5, { ...period, budget_end_date: '2043-03-31' })
    const enterLonger = async (start: string, end: string) => {
      const longer = a.leave(0, start, end, { aprdt_objective: 4 }).appRqDetail[0]
      const data = { aprq_emp_request: a.id.cashier, ...longer }
      return (await a.as.hr.put(`${base}/Approver/Create`, { data, weeks: [start, end] })).body.notice
    }
    const values = { name: 'Siti Hajar Ismail', from: '02/03/2043', until: '31/03/2043', less: 0, more: 10.5 }
    // The budget that ends in March has 1.5 days, too few for two. The later one pays, going from
    // 2 used to 4, and the notice names the date on which the earlier one ends.
    expect([await enterLonger('2043-03-02', '2043-03-03'), await daysOf(fitting)]).toMatchObject([[{ values }], [4, 5]])
    // Nothing does where both end on the same day.
    const further = await a.addBudget(9, { ...period, budget_end_date: '2043-12-31' })
    // Six days exceed the five left in the first budget, so the second is used. Both end on the
    // same day, so there is no earlier end to give notice of.
    expect([await enterLonger('2043-04-06', '2043-04-11'), await daysOf(further)]).toEqual([undefined, [6, 3]])
  })
})

it('files a missed clock with the last approval, in the zone of the company, also in place of a time set by hand', async () => {
  const clock = {
    aprq_approval_check_date: '2024-03-05',
    aprq_approval_check_time: '07:30:00',
    aprq_objective: 'Forgot',
  }
  // Dates many centuries back or far ahead are refused when the request is made, before an
  // approver sees them.
  for (const aprq_approval_check_date of ['1024-03-05', '2204-03-05']) {
    const appRgHeader = { approval_group: 3, ...clock, aprq_approval_check_date }
    expect((await a.as.cashier.put(`${base}/`, { appRgHeader, appRqDetail: [] })).status).toBe(400)
  }
  const aprq_no = await ask({ appRgHeader: { approval_group: 3, ...clock }, appRqDetail: [] })
  // Another time is sent with the approval. It must not count: what gets filed below is the 07:30
  // that the requester asked for.
  const approve = (login: Login) =>
    a.as[login].put(`${base}/Approve/TimeAttendance`, { appRgHeader: { aprq_no, aprq_approval_check_time: '05:00' } })
  const filed = () =>
    a.query(`select clock_type, time_checkin from thp_rawtimesheet join thp_timesheet on time_id = clock_id
      where time_checkdate = '2024-03-05'`)
  // This is the action for leave, and a missed clock is not found through it, even by its own
  // approver.
  expect((await acts.approve('accounts', aprq_no)).status).toBe(404)
  await approve('accounts')
  // The first level files nothing; the clock appears with the last one.
  expect(await filed()).toEqual([])
  // Two last approvals at once must file one clock, not two.
  await Promise.all([approve('hr'), approve('hr')])
  // 07:30 in the zone of the company is 23:30 UTC of the day before, yet the sheet is that of 5
  // March.
  expect(await filed()).toEqual([{ clock_type: 4, time_checkin: '2024-03-04T23:30:00.000Z' }])

  const readSheet = async () =>
    (await a.query(`select time_id, time_checkout from thp_timesheet where time_checkdate = '2024-03-05'`))[0]
  const ts = { time_id: (await readSheet()).time_id, time_checkout: '18:00:00' }
  await a.as.hr.put('/api/TimeAttendance/Set/TimeAttendanceAdjustment', { ts, ws: null })
  // Set by hand to 18:00, which is 10:00 UTC. The next request has to replace this very value.
  expect(await readSheet()).toMatchObject({ time_checkout: '2024-03-05T10:00:00.000Z' })
  const later = { approval_group: 3, ...clock, aprq_approval_check_time: '19:30:00' }
  const no = await ask({ appRgHeader: later, appRqDetail: [] })
  for (const login of ['accounts', 'hr'] as const)
    await a.as[login].put(`${base}/Approve/TimeAttendance`, { appRgHeader: { aprq_no: no } })
  // The approved 19:30, which is 11:30 UTC, stands in place of the time set by hand.
  expect(await readSheet()).toMatchObject({ time_checkout: '2024-03-05T11:30:00.000Z' })
})

it('rings for each approver in turn and for the requester, and lists a request where it has arrived', async () => {
  const logins = ['cashier', 'accounts', 'hr', 'sales'] as const
  const dates = { aprq_start_date: '2044-01-10', aprq_end_date: '2044-01-12', aprq_objective: 'Swap' }
  const no = await ask({ appRgHeader: { approval_group: 2, ...dates }, appRqDetail: [] })
  // Answers the logins for which a condition holds. Promise.all keeps their order, so the results
  // can be compared as plain lists.
  const who = async (has: (login: Login) => Promise<boolean>) =>
    (await Promise.all(logins.map(async (login) => ((await has(login)) ? [login] : [])))).flat()
  // A notification belongs to this request if its link leads to it.
  const rung = () =>
    who(async (login) =>
      (await a.as[login].get('/api/NotificationEvent/')).body.data.some(
        (row: Row) => row.noti_goto === `/Approval/Transaction/ChangeDate/${no}`,
      ),
    )
  // The search starts on the last day of the request by default, so it is found only because the
  // end of the range counts as part of it.
  const find = async (login: Login, path: string, from = '2044-01-12') =>
    (await a.as[login].post(`${base}/${path}`, { aprq_start_date: from, aprq_end_date: '2044-02-01' })).body.data
  const listed = () => who(async (login) => (await find(login, 'Approver/ChangeDate')).count === 1)
  expect([await rung(), await listed()]).toEqual([['accounts'], ['accounts']])
  // Whoever looks for it reads for whom it waits.
  const reported = async () => (await find('reader', 'Report/ChangeDate')).rows[0].aprq_emp_approver
  // An approval out of turn is refused with the name of whoever is to decide first, the same that
  // the report shows as its approver.
  expect((await a.as.hr.get(`${base}/Approve/ChangeDate/${no}`)).body.fields).toEqual(['Kavitha Raman'])
  expect(await reported()).toBe('Kavitha Raman')
  await a.as.accounts.get(`${base}/Approve/ChangeDate/${no}`)
  // The bell moves on to hr, but the request stays in the list of accounts, whose level it has
  // passed.
  expect([await rung(), await listed()]).toEqual([['hr'], ['accounts', 'hr']])
  expect(await reported()).toBe('Somchai Boonmee')
  await a.as.hr.get(`${base}/Approve/ChangeDate/${no}`)
  // Once all have decided, the bell is the requester's alone, while both approvers still find the
  // request in their lists.
  expect([await rung(), await listed()]).toEqual([['cashier'], ['accounts', 'hr']])

  const unread = async () => (await a.as.cashier.get('/api/NotificationEvent/CountMessageNumber')).body.countMsg
  const before = await unread()
  // Marked through the path of leave although it is a change of date, and still exactly one
  // message fewer is unread.
  await a.as.cashier.get(`/api/NotificationEvent/MarkRead/Leave/${no}`)
  expect(await unread()).toBe(before - 1)

  expect(await who(async (login) => (await find(login, 'ChangeDate')).count === 1)).toEqual(['cashier'])
  // One day after the end of the request the search finds nothing.
  expect((await find('cashier', 'ChangeDate', '2044-01-13')).count).toBe(0)
  // An export gives names and words in place of numbers. The 10th to the 12th are three days, and
  // with nobody left in turn the approver is the last to have decided.
  expect(await find('reader', 'Report/ChangeDate/Export')).toMatchObject([
    {
      aprq_emp_request: 'Siti Hajar Ismail',
      aprq_emp_approver: 'Somchai Boonmee',
      aprq_sum_date_nums: 3,
      aprq_approval_status: 'Approved',
    },
  ])
  expect((await a.as.staff.post(`${base}/Report/Leave`)).status).toBe(403)
  await a.as.accounts.put(`${base}/CancelBudgetApprove`, { aprq_no: no })
  // Taken back, the request is in no approver's list any more, and no notification leads to it.
  expect([await rung(), await listed()]).toEqual([[], []])
  // The first notification is the newest. It tells the requester who took the request back, and
  // its link is null.
  const [news] = (await a.as.cashier.get('/api/NotificationEvent/')).body.data
  expect(news).toMatchObject({
    noti_type: 'Change Date Request',
    noti_desc_status: 'Taken back by',
    noti_desc: expect.stringMatching(/^Kavitha .+ · CD\d{6} · 10\/01\/2044 – 12\/01\/2044$/),
    noti_goto: null,
  })
})

it.each<[string, ('approve' | 'reject')[], Login, number, Login]>([
  ['approved', ['approve', 'approve'], 'hr', 3, 'hr'],
  ['approved', ['approve', 'approve'], 'accounts', 0, 'accounts'],
  ['turned down at last', ['approve', 'reject'], 'hr', 3, 'hr'],
  ['turned down at first', ['reject'], 'hr', 0, 'accounts'],
])(
  'waits again, once %s by %j and taken back by %s, with status %d for %s',
  async (_, decisions, login, status, next) => {
    const no = await ask(a.leave(await a.addBudget(1), freeDay()))
    // The first decision is made by accounts and a second one by hr, following the chain.
    for (const [place, decision] of decisions.entries()) await acts[decision](place ? 'hr' : 'accounts', no)
    await acts.cancel(login, no)
    // Hr takes back the last level alone, which leaves 3. Accounts takes back the first and with
    // it all that followed, which leaves 0.
    expect(await statusOf(no)).toBe(status)
    const other = next === 'hr' ? 'accounts' : 'hr'
    // The login out of turn tries first, since the rejection that succeeds would change what the
    // other one meets.
    expect([(await acts.reject(other, no)).status, (await acts.reject(next, no)).status]).toEqual([409, 200])
  },
)

it('leaves approved leave in the audit log, also once its requester has deleted what was taken back', async () => {
  const no = await ask(a.leave(await a.addBudget(2), '2043-06-03', '2043-06-04'))
  await approveAll(no)
  await acts.cancel('hr', no)
  // Deletion is open to the requester again because no level is approved after the cancel.
  expect((await acts.delete('cashier', no)).status).toBe(200)
  const { rows } = (await a.as.admin.post('/api/AuditHeader/', { module: 'ApprovalRequestHeader', id_no: no })).body
    .data
  const days = 'E032 Siti Hajar Ismail · 03/06/2043 – 04/06/2043'
  expect(rows.map((row: Row) => row._display_module)).toEqual(['Leave', 'Leave'])
  // The running number is cut off, and the lines are sorted because their order is not what is
  // tested. The approval shows as 0 → 2 days, the taking back as 2 → 0.
  expect(rows.map((row: Row) => String(row._display_remark).replace(/^LV\d+ · /, '')).sort()).toEqual([
    `${days} (Days: 0 → 2)`,
    `${days} (Days: 2 → 0)`,
  ])
})

it('tells who took an approval back until the leave is decided again', async () => {
  const no = await ask(a.leave(await a.addBudget(1), freeDay()))
  // Gathers what a login's notifications say about this one request. An empty list means that
  // nothing rings there.
  const told = async (login: Login) => {
    const { data } = (await a.as[login].get('/api/NotificationEvent/')).body
    const own = data.filter((row: Row) => row.noti_goto === `/Approval/Transaction/Leave/${no}`)
    return own.map((row: Row) => row.noti_desc_status)
  }
  await approveAll(no)
  expect(await told('cashier')).toEqual(['Approved'])
  await acts.cancel('hr', no)
  // Hr took back the last level, so it waits for hr again, while accounts, whose approval stands,
  // hears nothing.
  expect([await told('cashier'), await told('accounts'), await told('hr')]).toEqual([
    ['Taken back by'],
    [],
    ['Pending'],
  ])
  const [{ noti_desc }] = (await a.as.cashier.get('/api/NotificationEvent/')).body.data
  expect(noti_desc).toMatch(/^Somchai Boonmee · LV/)
  await acts.approve('hr', no)
  // The new decision replaces the news of the taking back, and hr has nothing left to decide.
  expect([await told('cashier'), await told('hr')]).toEqual([['Approved'], []])
})

it('rings again for an approver who decides the next level too', async () => {
  // The first level goes to the employee's superior and the second to hr, so with hr as superior
  // both fall to the same person.
  const reportTo = (emp_parentid: number) => a.as.admin.put(`/api/Employee/${a.id.cashier}`, { emp_parentid })
  await reportTo(a.id.hr)
  const no = await ask(a.leave(await a.addBudget(3), freeDay()))
  const isRung = async () =>
    (await a.as.hr.get('/api/NotificationEvent/')).body.data.some((row: Row) =>
      String(row.noti_goto).endsWith(`/Leave/${no}`),
    )
  // Read before the first approval, so the bell for the second level has to ring for somebody who
  // has already dealt with the first.
  await a.as.hr.get(`/api/NotificationEvent/MarkRead/Leave/${no}`)
  await acts.approve('hr', no)
  expect([await statusOf(no), await isRung()]).toEqual([3, true])
  await acts.approve('hr', no)
  expect([await statusOf(no), await isRung()]).toEqual([2, false])
  // Accounts becomes the superior again, as the later tests expect.
  await reportTo(a.id.accounts)
})

it('lists leave newest first, sorts it by names, and counts leave in progress as pending', async () => {
  // A limit of 500 in place of the default of 10 brings in the requests that earlier tests have
  // left.
  const list = async (fields: Row) =>
    (await a.as.hr.post(`${base}/Report/Leave`, { limit: 500, ...fields })).body.data.rows as Row[]
  const numbers = (await list({})).map((row) => row.aprq_no as number)
  expect(numbers).toEqual(numbers.toSorted((one, other) => other - one))
  // Pending is asked for, and leave in progress must come too. A set is compared because many rows
  // share each status.
  expect(new Set((await list({ aprq_approval_status: 0 })).map((row) => row.aprq_approval_status))).toEqual(
    new Set([0, 3]),
  )
  expect((await list({ orderColumn: 'approval_type', orderDirection: 'DESC' }))[0]!.approval_type).toBe('Medical Leave')
  // A column to sort by has to be one of the known fields; other text is refused with 400 and does
  // not become part of the query.
  expect((await a.as.hr.post(`${base}/Report/Leave`, { orderColumn: '1; drop table x' })).status).toBe(400)
})

it('lists above all others what waits for the very approver', async () => {
  const budget = await a.addBudget(50)
  const numbers: number[] = []
  // Makes five requests: 0 and 2 stay pending, 1 and 4 are approved by accounts, and 3 is rejected
  // there.
  for (const act of [undefined, acts.approve, undefined, acts.reject, acts.approve]) {
    const no = await ask(a.leave(budget, freeDay()))
    await act?.('accounts', no)
    numbers.push(no)
  }
  const orderFor = async (login: Login) => {
    const { rows } = (await a.as[login].post(`${base}/Approver/Leave`, { limit: 500 })).body.data
    // Turns the numbers of requests into their places in the list above and drops those of other
    // tests.
    return rows.map((row: Row) => numbers.indexOf(row.aprq_no as number)).filter((place: number) => place >= 0)
  }
  // Accounts sees 2 and 0 first, which wait for it, then the rest, newest first. Hr sees just 4
  // and 1, the two that have passed the first level.
  expect([await orderFor('accounts'), await orderFor('hr')]).toEqual([
    [2, 0, 4, 3, 1],
    [4, 1],
  ])
})

it('has nothing to show a user without an employee, and takes no request from him', async () => {
  // Cuts the link between user and employee and keeps the user's number, by which the link is
  // restored at the end.
  const user = await a.query(`update usermst set user_emp_id = null where user_login = 'admin' returning user_no`)
  // Signs in after the change, so that the session is opened without an employee.
  const admin = await test.signIn('admin')
  for (const listing of ['Leave', 'Approver/Leave'])
    expect((await admin.post(`${base}/${listing}`)).body.data.count).toBe(0)
  expect((await admin.put('/api/TimeAttendance/GetTimeAttendance')).body.data).toEqual([])
  expect((await admin.put(`${base}/`, a.leave(1, freeDay()))).body.error_description).toContain('employee')
  await a.query(`update usermst set user_emp_id = ${a.id.admin} where user_no = ${user[0].user_no}`)
})

describe('chains', () => {
  const path = '/api/ApprovalApproverControl'
  const level = (one: 'parent' | Login[]) =>
    one === 'parent' ? { apvctrlm_by_parent: true } : { apvctrlm_by_emp_defines: one.map((login) => a.id[login]) }
  // Replaces the chain for leave, which all requests of that kind share, so each test below sets
  // the one it needs.
  const setChain = (...levels: ('parent' | Login[])[]) =>
    a.as.hr.put(`${path}/Create/1`, { header: { approval_grp_no: 1 }, detail: levels.map(level) })
  // A new budget of one day and a new date keep the request free of conflicts with earlier ones.
  const askAnew = async () => ask(a.leave(await a.addBudget(1), freeDay()))

  it('refuse no levels, an empty level, a second chain and who may not keep them', async () => {
    const second = { header: { approval_grp_no: 1 }, detail: [level('parent')] }
    // The four calls run side by side. As each of them is refused, none can change what the others
    // find.
    const answers = [
      setChain(),
      setChain('parent', []),
      a.as.hr.put(`${path}/Create`, second),
      a.as.staff.put(`${path}/Create/1`, second),
    ]
    expect((await Promise.all(answers)).map(({ status }) => status)).toEqual([400, 400, 409, 403])
  })

  it('are changed by the later of two keepers only after he has read them again', async () => {
    const readChain = async () => (await a.as.hr.get(`${path}/Entry/1`)).body
    const { header } = await readChain()
    // Both saves send the header as it was read once. The first one makes it out of date, so the
    // second is refused and the cashier stays in the chain.
    const save = (login: Login) => a.as.hr.put(`${path}/Create/1`, { header, detail: [level([login])] })
    expect([(await save('cashier')).status, (await save('sales')).status]).toEqual([200, 409])
    expect((await readChain()).detail).toMatchObject([{ apvctrlm_by_emp_defines: [a.id.cashier] }])
  })

  it('leave the requester out unless he is the last of those named, and pass over a level with nobody', async () => {
    await setChain(['cashier', 'staff'], ['sales'])
    const no = await askAnew()
    // The cashier is named in the first level, but staff can still decide there, so the requester
    // is left out.
    expect((await read('cashier', no)).isSelfApprove).toBe(false)
    await a.query(`update usermst set user_active = 0 where user_login = 'staff'`)
    await a.query(`update thp_employee set emp_active = 0 where emp_id = ${a.id.sales}`)
    // With staff inactive the cashier is the last one in that level who can decide. The chain is
    // judged anew at each reading, without a change to the request.
    expect((await read('cashier', no)).isSelfApprove).toBe(true)
    await acts.approve('cashier', no)
    // One approval is enough, as the second level has nobody in it and is passed over.
    expect(await statusOf(no)).toBe(2)
    const powerlessOf = async (...levels: Login[][]) => (await setChain(...levels)).body.powerless
    // A level counts as long as one of its people can decide: staff beside hr is not reported,
    // while staff and sales on their own both are.
    expect(await powerlessOf(['staff', 'hr'], ['accounts'])).toEqual([])
    expect(await powerlessOf(['accounts'], ['staff', 'sales'])).toEqual(['Mei Ling Wong', 'Wei Jian Tan'])
    const refusal = async () =>
      (await a.as.cashier.put(`${base}/`, a.leave(await a.addBudget(1), freeDay()))).body as Row
    await setChain(['staff'], ['sales'])
    // A request that nobody could decide is not accepted. The refusal names the people concerned
    // and why they can not act.
    expect(await refusal()).toMatchObject({
      error_description: expect.stringContaining('no user account'),
      fields: ['Mei Ling Wong'],
    })
    await setChain(['sales'])
    expect(await refusal()).toMatchObject({
      error_description: expect.stringContaining('may not decide'),
      fields: ['Wei Jian Tan'],
    })
  })

  it('take one level from one approval, though its answer is lost and it is sent again', async () => {
    // Accounts is the superior as well as the second level, so a repeated approval could count for
    // the next level by mistake.
    await setChain('parent', ['accounts'])
    const no = await askAnew()
    const approve = () => a.as.accounts.get(`${base}/Approval/${no}`, { 'Idempotency-Key': `approval ${no}` })
    // Both calls carry the same key, and the second gets the answer of the first. The status stays
    // in progress, with one level approved.
    expect([await approve(), await approve()]).toMatchObject([{ body: { result: true } }, { body: { result: true } }])
    expect(await statusOf(no)).toBe(3)
  })

  it('count as they stand at each step', async () => {
    await setChain('parent', ['accounts', 'hr'], ['admin'])
    const no = await askAnew()
    await acts.approve('accounts', no)
    // Accounts has approved the first level but stands in the second as well, so for this login
    // the level is still open.
    expect((await read('accounts', no)).isLevelApproved).toBe(false)
    await acts.approve('hr', no)
    expect((await read('accounts', no)).isLevelApproved).toBe(true)
    // The chain shrinks to one level while two are already approved, and that level passes to a
    // new superior.
    await setChain('parent')
    await a.as.admin.put(`/api/Employee/${a.id.cashier}`, { emp_parentid: a.id.hr })
    // Accounts is no longer in the chain and does not find the request. Hr holds the one level
    // left, and this approval completes it.
    expect([(await acts.approve('accounts', no)).status, (await acts.approve('hr', no)).status]).toEqual([404, 200])
    expect(await statusOf(no)).toBe(2)
  })

  it('pass nobody over who had still to decide when an earlier level falls away', async () => {
    await a.as.admin.put(`/api/Employee/${a.id.cashier}`, { emp_parentid: a.id.accounts })
    await setChain('parent', ['hr'], ['admin'])
    const [first, second] = [await askAnew(), await askAnew()]
    await acts.approve('accounts', first)
    // Accounts and hr approve the second request, so it waits for admin, while the first one still
    // waits for hr.
    await approveAll(second)
    await setChain(['hr'], ['admin'])
    // Saved twice with the same levels: the second time must not shift the progress of the
    // requests again.
    await setChain(['hr'], ['admin'])
    // The first level has gone, and its approval with it. The first request still waits for hr, so
    // admin is refused until hr has decided.
    expect([(await acts.approve('admin', first)).status, (await acts.approve('hr', first)).status]).toEqual([409, 200])
    // Now both requests wait for admin alone, whose approval finishes them.
    for (const no of [first, second])
      expect([(await acts.approve('admin', no)).status, await statusOf(no)]).toEqual([200, 2])
  })
})
