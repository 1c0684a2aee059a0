/*
 * Checks who is told of a leave request and who can decide it, and that notifications follow when
 * roles, supervisors or levels change. Requests are made through the API as the cashier, while
 * many of the changes go straight into the tables. Such changes reach the notifications when
 * runTimedJobs runs, whereas changes made through the API must show at once. All cases share one
 * service and one database, and some leave users or approval levels altered, so their order
 * matters.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { addDays } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { raw, sql } from '../../database/sql.ts'
import { runTimedJobs } from '../../runTimedJobs.ts'
import { type Approvals, type Login, openApprovals } from '../../testing/openApprovals.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
let a: Approvals
beforeAll(async () => {
  test = await openTestService()
  a = await openApprovals(test)
  // Clerk is created with nothing but a name, so whoever holds it lacks the approval screen. The
  // cases below use it for that.
  await a.as.admin.put('/api/Role/', { role_name1: 'Clerk' })
})
afterAll(() => test.close())

const base = '/api/ApprovalRequest'
const messagesOf = async (login: Login): Promise<Row[]> => (await a.as[login].get('/api/NotificationEvent/')).body.data
/**
 * Sends a list with this one role, and the cases count on it taking the place of the roles held
 * before. Names are looked up in the tables, so a misspelt role fails here and not later in an
 * expectation.
 */
const giveRole = async (login: Login, name: string) => {
  const [{ role_no }] = await a.query(`select role_no from rolemst where role_name1 = '${name}'`)
  const [{ user_no }] = await a.query(`select user_no from usermst where user_login = '${login}'`)
  expect((await a.as.admin.put(`/api/User/${user_no}`, { user_roles: [role_no] })).status).toBe(200)
}

describe('a request goes to those who can decide it', () => {
  // Writes to the table directly, so no handler of the employee resource runs. Null becomes the
  // SQL word null and leaves the cashier without a supervisor.
  const reportTo = (employee: number | null) =>
    a.query(`update thp_employee set emp_parentid = ${employee} where emp_id = ${a.id.cashier}`)
  // The day is pasted in as SQL, so a date needs its own quotes, while null goes without.
  const resign = (employee: number, day: string) =>
    a.query(`update thp_employee set emp_dateresigned = ${day} where emp_id = ${employee}`)
  // Puts back what the cases change most: accounts is employed, accounts and hr have their roles,
  // and the cashier reports to accounts. It does not restore whether a user is active, so a case
  // that switches one off leaves it so for the next.
  beforeEach(async () => {
    await resign(a.id.accounts, 'null')
    await giveRole('accounts', 'Accounts')
    await giveRole('hr', 'Human Resource')
    await reportTo(a.id.accounts)
  })

  // Moves on by a day with each request, the first being for 2041-01-02, so that no two of them
  // ask for the same leave. Each also brings a budget of its own.
  let lastDay = '2041-01-01'
  const ask = async () => {
    lastDay = addDays(lastDay, 1)
    return (await a.as.cashier.put(`${base}/`, a.leave(await a.addBudget(1), lastDay))).body
  }
  // Approving is a GET here and gives one approval only. A request of the cashier takes two, first
  // that of accounts and then that of hr.
  const approve = async (login: Login, no: number) => (await a.as[login].get(`${base}/Approval/${no}`)).status
  /** Whose bells tell of a request. */
  async function rung(no: number) {
    const logins = ['accounts', 'hr', 'sales'] as const
    const isTold = async (login: Login) =>
      // Whoever has left hears nothing any more.
      (await messagesOf(login))?.some(({ noti_goto }) => noti_goto === `/Approval/Transaction/Leave/${no}`)
    const told = await Promise.all(logins.map(isTold))
    // The names come out in the order of the list above, whichever answer arrives first, so
    // expectations have to name them in that order too.
    return logins.filter((_, place) => told[place])
  }

  // Each row holds what is wrong with the supervisor, the change that brings it about, and who
  // must then be both told and able to approve. In all rows but the first that is hr, who
  // otherwise comes second.
  it.each([
    ['may decide', async () => {}, 'accounts'],
    ['may only read requests', () => giveRole('accounts', 'Reader'), 'hr'],
    ['lacks their screen', () => giveRole('accounts', 'Clerk'), 'hr'],
    [
      'has no user',
      async () => reportTo((await a.query(`select emp_id from thp_employee where emp_code = 'E019'`))[0].emp_id),
      'hr',
    ],
    ['is the requester himself', () => reportTo(a.id.cashier), 'hr'],
    ['is nobody', () => reportTo(null), 'hr'],
    ['has left', () => resign(a.id.accounts, `'2020-01-01'`), 'hr'],
  ] as const)('where the supervisor %s', async (_, change, first) => {
    await change()
    const { aprq_no } = await ask()
    // The notifications have to be read before the approval, which hands the request on to the
    // next approver and would change who is told.
    expect([await rung(aprq_no), await approve(first, aprq_no)]).toEqual([[first], 200])
  })

  it('and is refused where nobody can', async () => {
    const leave = a.leave(await a.addBudget(1), '2042-01-01')
    await giveRole('accounts', 'Clerk')
    await giveRole('hr', 'Reader')
    expect(await a.as.cashier.put(`${base}/`, leave)).toMatchObject({
      status: 400,
      body: { error_description: expect.stringContaining('ask HR') },
    })
  })

  it('also when its approver has gone since', async () => {
    // One request still waits for its first approval, the other has the first from accounts and
    // waits for hr. Each expectation below lists who is told of the former and then of the latter.
    const [pending, halfApproved] = [(await ask()).aprq_no, (await ask()).aprq_no]
    await approve('accounts', halfApproved)
    const standing = async () => {
      // The changes below include direct updates of the tables, which move no notification by
      // themselves. Without this run the old approvers would still be the ones told.
      await runTimedJobs(test.service)
      return [await rung(pending), await rung(halfApproved)]
    }
    expect(await standing()).toEqual([['accounts'], ['hr']])
    await giveRole('hr', 'Reader')
    // With hr reduced to reading, the half approved request falls back to accounts, although
    // accounts gave its first approval.
    expect(await standing()).toEqual([['accounts'], ['accounts']])
    await giveRole('hr', 'Human Resource')
    await reportTo(a.id.sales)
    expect(await standing()).toEqual([['sales'], ['hr']])
    // An inactive user counts like a missing one, though the employee still works here: the first
    // step passes from sales to hr, who then has both requests.
    await a.query(`update usermst set user_active = 0 where user_login = 'sales'`)
    expect(await standing()).toEqual([['hr'], ['hr']])
    expect([await approve('hr', pending), await approve('hr', halfApproved)]).toEqual([200, 200])
  })

  it('and opens to whoever succeeds him, which the office reads where it has a paper', async () => {
    // The case before has switched this user off, and sales is the new supervisor here.
    await a.query(`update usermst set user_active = 1 where user_login = 'sales'`)
    // Changes the supervisor through the API, since the notice comes with the answer to that call.
    // It counts the notices that mention certificates.
    const told = async (emp_parentid: number) => {
      const { body } = await a.as.admin.put(`/api/Employee/${a.id.cashier}`, { emp_parentid })
      return (body.notice ?? []).filter(({ text }: Row) => String(text).includes('certificates')).length
    }
    // Moves the cashier to sales and back to accounts, so each call ends where it began and can be
    // repeated. The first number belongs to the move to sales, the second to the return.
    const moves = async () => [await told(a.id.sales), await told(a.id.accounts)]
    const { aprq_no } = await ask()
    expect(await moves()).toEqual([0, 0])
    await a.query(`update approval_request_header set aprq_approval_document = 'note.pdf' where aprq_no = ${aprq_no}`)
    // It still waits: whoever is to decide reads it.
    expect(await moves()).toEqual([0, 0])
    await approve('accounts', aprq_no)
    await approve('hr', aprq_no)
    expect(await moves()).toEqual([1, 0])
    // A head of department gets many people: it is told with the first.
    const { aprq_no: another } = await ask()
    // Turns the second request into one of hr with a paper, and hr is then put under sales. Sales
    // thus has somebody with a paper already, and the cashier's move brings no further notice.
    await a.query(`update approval_request_header set aprq_emp_request = ${a.id.hr}, aprq_approval_status = 2,
      aprq_approval_document = 'note.pdf' where aprq_no = ${another}`)
    await a.query(`update thp_employee set emp_parentid = ${a.id.sales} where emp_id = ${a.id.hr}`)
    expect(await moves()).toEqual([0, 0])
  })
})

describe('a message goes at once with its business', () => {
  const path = '/Approval/Transaction/Leave'
  // Asks for the same day each time, and the cases withdraw their request at the end.
  const asks = async () =>
    (await a.as.cashier.put(`${base}/`, a.leave(await a.addBudget(9), '2043-04-05'))).body.aprq_no
  const isTold = async (login: Login, no: number) =>
    (await messagesOf(login)).some(({ noti_goto }) => noti_goto === `${path}/${no}`)
  const unread = async (login: Login) =>
    (await a.as[login].get('/api/NotificationEvent/CountMessageNumber')).body.countMsg

  it.each([
    ['its reader may only read by now', () => giveRole('accounts', 'Reader')],
    ['his role has lost the screen', () => giveRole('accounts', 'Clerk')],
    [
      'the requester has another supervisor',
      () => a.as.admin.put(`/api/Employee/${a.id.cashier}`, { emp_parentid: a.id.sales }),
    ],
    ['the request is withdrawn', (no: number) => a.as.cashier.delete(`/api/ApprovalRequestHeader/${no}`)],
  ])('when %s', async (_, change) => {
    // Role and supervisor are set again for each row, as the row before may have changed either.
    // No timed job runs in this case: the message has to vanish with the change itself.
    await giveRole('accounts', 'Accounts')
    await a.as.admin.put(`/api/Employee/${a.id.cashier}`, { emp_parentid: a.id.accounts })
    const no = await asks()
    expect(await isTold('accounts', no)).toBe(true)
    const before = await unread('accounts')
    await change(no)
    expect(await isTold('accounts', no)).toBe(false)
    // Asks for a smaller number and not for exactly one less, as the same change may take other
    // messages of accounts along.
    expect(await unread('accounts')).toBeLessThan(before)
    await a.as.cashier.delete(`/api/ApprovalRequestHeader/${no}`)
  })

  it('within the hour when he can still open it, and stays with the others who decide', async () => {
    // Joins employee ids with commas, the form in which a level keeps the people it names.
    const named = (...logins: Login[]) => logins.map((login) => a.id[login]).join()
    // Makes the first level go by named people instead of the supervisor. Nothing sets it back, so
    // a case added further down finds accounts named there.
    const setLevel = (people: string) =>
      a.query(`update approval_approver_control_map set apvctrlm_by_parent = 0, apvctrlm_by_emp_defines = '${people}'
        where apvctrl_no = 1 and apvctrlm_order = 1`)
    await giveRole('accounts', 'Accounts')
    await setLevel(named('hr', 'accounts'))
    const no = await asks()
    const newsOf = async (login: Login) =>
      (await messagesOf(login)).find(({ noti_goto }) => noti_goto === `${path}/${no}`)
    const told = await newsOf('accounts')
    expect([told, await newsOf('hr')]).not.toContain(undefined)
    // Who clears his bell hears nothing more of it, until he decides again after somebody else has stood in for him.
    await a.query(`update notification_target set noti_cleared = 1 from notification_event
      where noti_id = noti_event_id and noti_refid = ${no}
        and noti_user_no = (select user_no from usermst where user_login = 'hr')`)
    await runTimedJobs(test.service)
    expect(await newsOf('hr')).toBeUndefined()
    await setLevel(named('accounts'))
    await runTimedJobs(test.service)
    expect([await newsOf('hr'), await newsOf('accounts')]).toEqual([undefined, told])
    await setLevel(named('accounts', 'hr'))
    await runTimedJobs(test.service)
    // Named again, hr gets the message back in spite of having cleared it. It equals the one that
    // accounts has held all along, which shows that accounts was not told a second time.
    expect([await newsOf('hr'), await newsOf('accounts')]).toEqual([told, told])
    await setLevel(named('accounts'))
    // Nobody could decide it now.
    await a.query('update approval_approver_control set apvctrl_active = 0 where apvctrl_no = 1')
    await runTimedJobs(test.service)
    expect(await newsOf('accounts')).toBeUndefined()
    await a.query('update approval_approver_control set apvctrl_active = 1 where apvctrl_no = 1')
    await runTimedJobs(test.service)
    // Only the text is compared here, not the whole message as above.
    expect(await newsOf('accounts')).toMatchObject({ noti_desc: told!.noti_desc })
    await a.as.cashier.delete(`/api/ApprovalRequestHeader/${no}`)
  })
})

it('rings once a day for days that wait on the board, until the first of them is decided', async () => {
  const board = '/Approval/Transaction/TimeAttendanceApproval'
  // Runs the jobs and counts the messages about the board for hr, accounts and the cashier, in
  // this order.
  const bells = async () => {
    await runTimedJobs(test.service)
    return Promise.all(
      (['hr', 'accounts', 'cashier'] as const).map(
        async (login) => (await messagesOf(login)).filter(({ noti_goto }) => noti_goto === board).length,
      ),
    )
  }
  // Dates all notifications back by a day, which lets the next run ring again without waiting.
  const passDay = () =>
    a.query(`update notification_event set noti_sys_last_mod_date = noti_sys_last_mod_date - interval '1 day'`)
  const unread = async () => (await a.as.hr.get('/api/NotificationEvent/CountMessageNumber')).body.countMsg
  await a.query(`insert into thp_timesheet (time_empid, time_checkdate) values (${a.id.cashier}, '2020-03-01')`)
  // The second run adds nothing on the same day. The cashier, whose sheet it is, hears nothing.
  expect([await bells(), await bells()]).toEqual([
    [1, 1, 0],
    [1, 1, 0],
  ])
  await a.as.accounts.get('/api/NotificationTarget/ClearAll')
  // Having cleared it, accounts stays at 0 until a day has passed. Then it rings for accounts
  // anew, while hr keeps the one message and gets no second.
  expect(await bells()).toEqual([1, 0, 0])
  await passDay()
  expect(await bells()).toEqual([1, 1, 0])

  const before = await unread()
  const [{ TimeSheets }] = (await a.as.hr.put('/api/TimeAttendance/GetTimeAttendance')).body.data
  // Opening any one sheet of the board marks the board's message as read, which takes one off the
  // count.
  await a.as.hr.get(`/api/NotificationEvent/MarkRead/Time%20Attendance/${TimeSheets[0].time_id}`)
  expect(await unread()).toBe(before - 1)

  await a.query('update thp_timesheet set time_approval_status = 1')
  expect(await bells()).toEqual([0, 0, 0])

  // Nobody signs off his own days, also where he alone is named.
  await a.query(`update approval_approver_control_map set apvctrlm_by_parent = 0, apvctrlm_by_emp_defines = '${a.id.hr}'
    where apvctrl_no = 3`)
  await a.query(`insert into thp_timesheet (time_empid, time_checkdate) values (${a.id.hr}, '2020-03-01')`)
  // Lets a day pass first, so that the silence comes from the rule about one's own days and not
  // from the daily limit.
  await passDay()
  expect(await bells()).toEqual([0, 0, 0])
})

it('tells who can decide of a request that an older version left to a supervisor who may only read', async () => {
  // Admin becomes the user of employee 3, who is made active and named at the second level. That
  // leaves one person who can decide, and the message must reach him alone.
  const old = await openOldCompany(
    test,
    raw(`update roleusermap set role_no = 7 where user_no = 2;
      update usermst set user_emp_id = 3 where user_login = 'admin';
      update thp_employee set emp_active = 1 where emp_id = 3;
      insert into approval_approver_control_map (apvctrl_no, apvctrlm_order, apvctrlm_by_emp_defines) values (1, 2, '3')`),
  )
  // The jobs are run for the whole service, and so they reach the old company too.
  await runTimedJobs(test.service)
  const told = await old.rows(sql`select user_login from notification_target join usermst on user_no = noti_user_no
    join notification_event on noti_id = noti_event_id where noti_type = 'Leave Request' and noti_cleared = 0`)
  expect(told).toEqual([{ user_login: 'admin' }])
})
