/*
 * Drives the service over its API and checks how leave budgets are offered, saved, refused, moved
 * and generated. One service is opened before the first test and shared with its database by the
 * whole suite, so what a test stores stays there for the later ones. The tests therefore mostly
 * work in years of their own, and the first one, which expects a complete list of the cashier's
 * budgets, has to run before others add more of them. Requests go through the logins of different
 * roles, while raw queries set joining dates and look at what was stored.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { addDays } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { today } from '../../testing/bookkeeping.ts'
import { type Approvals, openApprovals } from '../../testing/openApprovals.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { type Answer, openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
let a: Approvals
beforeAll(async () => {
  test = await openTestService()
  a = await openApprovals(test)
})
afterAll(() => test.close())

/**
 * Asks for leave as the cashier and has it approved by accounts and then hr, one after the other,
 * so that its days count as used in the budget. The answers' statuses aren't checked here: a
 * refusal shows only in the figures that a test expects afterwards. Leave is of type 3 unless a
 * test passes another one, which has to be the type of the budget.
 */
async function take(budget: number, start: string, end: string, aprdt_objective = 3) {
  const { body } = await a.as.cashier.put('/api/ApprovalRequest/', a.leave(budget, start, end, { aprdt_objective }))
  for (const login of ['accounts', 'hr'] as const)
    await a.as[login].get(`/api/ApprovalRequest/Approval/${body.aprq_no}`)
}

it('offers my budgets that can be drawn on, the earliest end first, and keeps their balance', async () => {
  const until = (budget_end_date: string) => ({ budget_start_date: '2020-01-01', budget_end_date })
  const open = await a.addBudget(5)
  const late = await a.addBudget(5, until('2051-12-31'))
  const early = await a.addBudget(5, until('2050-12-31'))
  // An end 60 days ago is still offered and one 61 days ago no longer is, which pins both sides of
  // the limit that earliestEnd sets. The further budgets of the list below each miss one
  // condition: the end, the active flag, a balance above zero, or the owner.
  const ended = await a.addBudget(5, until(addDays(today(), -60)))
  for (const more of [
    until(addDays(today(), -61)),
    { budget_flag: 0 },
    { budget_number: 0 },
    { budget_emp_no: a.id.sales },
  ])
    await a.addBudget(5, more)
  // Two of the five days are used from here on, so an entitlement of 1.5 is refused as below them.
  // Neither an entitlement of null nor a budget_used that the caller sends moves the balance: it
  // stays 5 - 2 = 3.
  await take(early, '2040-01-01', '2040-01-02')
  const change = (values: Row) => a.as.hr.put(`/api/ApprovalBudget/${early}`, values)
  expect((await change({ budget_number: 1.5 })).status).toBe(400)
  expect((await change({ budget_number: null, budget_used: 0 })).body.budget_balance).toBe(3)
  // The balance that is sent gives way to the one worked out on saving. 2.3 - 2 must come out as
  // 0.3 below, which floating point would miss; hence the decimal arithmetic in budgetRule.
  await change({ budget_number: 2.3, budget_balance: 99 })
  // An array in toMatchObject must have the same length, so this also proves that the four budgets
  // made in the loop are left out. The one without a period comes last, and its empty dates are
  // told as 0000-00-00.
  expect((await a.as.cashier.get('/api/ApprovalRequest/GetBudgets?approval_no=3')).body.data).toMatchObject([
    { budget_no: ended },
    { budget_no: early, budget_balance: 0.3 },
    { budget_no: late },
    { budget_no: open, budget_start_date: '0000-00-00', budget_end_date: '0000-00-00' },
  ])
  const stored = (await a.as.hr.get(`/api/ApprovalBudget/${late}`)).body
  // The record goes back as a form would send it, display names included. Its leave type may
  // change because no leave was asked for from it, and the name read afterwards must follow the
  // new type, not the text that was sent.
  expect((await a.as.hr.put(`/api/ApprovalBudget/${late}`, { ...stored, budget_approval_no: 2 })).status).toBe(200)
  expect([stored, (await a.as.hr.get(`/api/ApprovalBudget/${late}`)).body]).toMatchObject([
    { emp_display_name: 'E032 : Siti Hajar Ismail', approval_display_name: 'EL : Emergency Leave' },
    { approval_display_name: 'ML : Medical Leave' },
  ])
  // Another employee's budget is answered as not found, though it exists.
  expect((await a.as.sales.get(`/api/ApprovalRequest/GetBudget?approval_no=3&budget_no=${open}`)).status).toBe(404)
})

it('asks whoever types no more days than somebody has: he may mean to add them', async () => {
  const budget = await a.addBudget(14.5)
  const save = (values: Row) => a.as.hr.put(`/api/ApprovalBudget/${budget}`, values)
  // `former` is what the budget holds and `days` what it would hold after the save. For a budget
  // that exists, the typed number replaces the old one, so the total is 1 and not 15.5.
  const asked = { question: 'isTotal', needsYes: true, values: { former: 14.5, days: 1 } }
  expect((await save({ budget_number: 1, answers: '' })).body).toMatchObject(asked)
  // Typing just the days he has is asked about too: only a number above the former one counts as
  // clear, and 14.5 isn't above 14.5.
  expect((await save({ budget_number: 14.5, answers: '' })).status).toBe(409)
  // The saves build on each other, so their order matters. The first sends no entitlement and
  // isn't asked about; 15.5 is above 14.5; 1 is below 15.5 but comes with the yes; 0.5 comes
  // without `answers`, from a caller who can't be asked, and is stored at once.
  const balances = []
  for (const values of [
    { budget_end_date: '2041-12-31', answers: '' },
    { budget_number: 15.5, answers: '' },
    { budget_number: 1, answers: 'isTotal=yes' },
    { budget_number: 0.5 },
  ])
    balances.push((await save(values)).body.budget_balance)
  expect(balances).toEqual([14.5, 15.5, 1, 0.5])
})

it('asks whoever adds as many days as somebody has for the same period: they may be what he is to have in all', async () => {
  const year = { budget_start_date: '2034-01-01', budget_end_date: '2034-12-31' }
  await a.addBudget(14, year)
  // Adds a budget for the cashier and returns the body, be it the stored budget or the question.
  // `more` is spread last, so that it can replace the answers or a date of the period.
  const add = async (budget_number: number, more: Row = {}) => {
    const budget = { budget_emp_no: a.id.cashier, budget_approval_no: 3, budget_number, answers: '', ...year, ...more }
    return (await a.as.hr.put('/api/ApprovalBudget/', budget)).body
  }
  // For a new budget the question is the other way round: 16 is no less than the 14 he has, so it
  // may be meant as the whole. `days` is the sum, 14 + 16 = 30, because the new budget would stand
  // beside the old one.
  expect(await add(16)).toMatchObject({ question: 'isTotal', values: { former: 14, days: 30 } })
  // Once the 16 are confirmed he has 30 days in that period, and 1 is plainly an addition. The
  // last budget ends a year later; days count as former only if both dates match, so it starts
  // from 0 and nothing is asked.
  for (const [days, more] of [
    [16, { answers: 'isTotal=yes' }],
    [1, {}],
    [14, { budget_end_date: '2035-12-31' }],
  ] as const)
    expect(await add(days, more)).toMatchObject({ budget_balance: days })
})

it('keeps a budget with its employee and leave type once days were taken from it', async () => {
  const [used, unused] = [await a.addBudget(5), await a.addBudget(5)]
  await take(used, '2041-03-04', '2041-03-04')
  const path = `/api/ApprovalBudget/${used}`
  const { hr } = a.as
  // Read before the refused changes, to be sent back whole further down. Fields that are sent but
  // hold their old value don't count as moved, so the budget can still be switched off with its
  // employee and type in the request.
  const stored = (await hr.get(path)).body
  for (const moved of [{ budget_emp_no: a.id.sales }, { budget_approval_no: 2 }])
    expect((await hr.put(path, moved)).status).toBe(409)
  expect((await hr.delete(path)).status).toBe(409)
  expect((await hr.put(path, { ...stored, budget_flag: 0 })).body).toMatchObject({ budget_used: 1, budget_flag: 0 })

  // Nor may it go while leave waits that only this budget can bear.
  const asked = (await a.as.cashier.put('/api/ApprovalRequest/', a.leave(unused, '2041-03-05'))).body
  // No day of this budget is used yet, so budget_used alone would let it go. The open request that
  // names it is what holds it, and once that is deleted the budget can be deleted too.
  expect((await hr.delete(`/api/ApprovalBudget/${unused}`)).status).toBe(409)
  await a.as.cashier.delete(`/api/ApprovalRequestHeader/${asked.aprq_no}`)
  expect((await hr.delete(`/api/ApprovalBudget/${unused}`)).status).toBe(200)
})

it("makes no next year's budget of one that leave was taken from: its days would be missing there", async () => {
  const year = (year: number) => ({ budget_start_date: `${year}-01-01`, budget_end_date: `${year}-12-31` })
  const [used, unused] = [await a.addBudget(10, year(2031)), await a.addBudget(10, year(2031))]
  await take(used, '2031-03-04', '2031-03-07')
  const save = async (budget: number, values: Row) =>
    (await a.as.hr.put(`/api/ApprovalBudget/${budget}`, values)).status
  // A start in 2032 would leave the March leave before the period, while the untouched twin may
  // move. In the loop below, 2031-03-04 is the first day of that leave and still allowed, since
  // only leave that starts earlier counts; with null there is no start that leave could precede.
  expect([await save(used, year(2032)), await save(unused, year(2032))]).toEqual([409, 200])
  // It may still begin earlier or later in its year, or hold always.
  for (const budget_start_date of ['2030-12-01', '2031-03-04', null])
    expect(await save(used, { budget_start_date })).toBe(200)
})

it("tells, as last year's days are carried over, which leave was asked for before and lets them lapse", async () => {
  const year = (year: number) => ({ budget_start_date: `${year}-01-01`, budget_end_date: `${year}-12-31` })
  // The days left of 2036 are the ones carried over, by moving the end of `old` into 2037; the
  // leave below is all asked for from `next`.
  const [old, next] = [await a.addBudget(3.5, year(2036)), await a.addBudget(16, year(2037))]
  const ask = (start: string, end: string) => a.as.cashier.put('/api/ApprovalRequest/', a.leave(next, start, end))
  await take(next, '2037-02-05', '2037-02-09')
  await ask('2037-02-01', '2037-02-01')
  await ask('2037-03-30', '2037-04-01')
  // Rejected leave must not count: it is why an end on 31 January, which covers these two days,
  // brings no notice below.
  const { aprq_no } = (await ask('2037-01-04', '2037-01-05')).body
  await a.as.accounts.put('/api/ApprovalRequest/Reject', { aprq_no, reject_message: 'Stocktaking' })

  // Gives undefined when the answer has no notice, which keeps "nothing to tell" apart from an
  // empty list.
  const told = ({ body }: Answer) => body.notice?.map(({ values }: Row) => values)
  const change = async (values: Row, budget = old) => told(await a.as.hr.put(`/api/ApprovalBudget/${budget}`, values))
  const name = 'Siti Hajar Ismail'
  expect(await change({ budget_end_date: '2037-01-31' })).toBeUndefined()
  // The earliest leave that the longer period now covers starts on 1 February. `less` and `more`
  // are what the two budgets would hold if the days were moved: 0 in the old one and 16 + 3.5 =
  // 19.5 in the next. They are only told; nothing is stored, so `next` keeps its 16.
  expect(await change({ budget_end_date: '2037-03-31' })).toEqual([
    { name, from: '01/02/2037', until: '31/03/2037', less: 0, more: 19.5 },
  ])
  // Once she has moved them over, other changes don't make her do it again.
  expect(await change({ budget_number: 0.5 })).toBeUndefined()
  // Only what the further extension reaches counts now: the leave from 30 March to 1 April goes
  // beyond the former end of 31 March. With 0.5 days left in `old`, the next budget would come to
  // 16.5.
  expect(await change({ budget_end_date: '2037-04-15' })).toEqual([
    { name, from: '30/03/2037', until: '15/04/2037', less: 0, more: 16.5 },
  ])
  expect(await change({ budget_end_date: '2038-03-31' }, next)).toBeUndefined()

  const carried = { budget_emp_no: a.id.cashier, budget_approval_no: 3, budget_number: 2 }
  // A new budget can carry days over as well. It starts on 5 February, so the leave of 1 February
  // lies outside and the notice begins with that of the 5th; 16 + 2 makes 18.
  const period = { budget_start_date: '2037-02-05', budget_end_date: '2037-03-31' }
  expect(told(await a.as.hr.put('/api/ApprovalBudget/', { ...carried, ...period }))).toEqual([
    { name, from: '05/02/2037', until: '31/03/2037', less: 0, more: 18 },
  ])
})

it('bears what was asked of a budget before that was switched off, and nothing new', async () => {
  const budget = await a.addBudget(5)
  const ask = (day: string) => a.as.cashier.put('/api/ApprovalRequest/', a.leave(budget, day))
  const { aprq_no } = (await ask('2041-12-30')).body
  // The first request is still waiting when the budget goes inactive. readBudgets lets a request
  // keep the budget it draws on, so both approvals succeed, whereas a new request finds no active
  // budget and gets 400.
  await a.as.hr.put(`/api/ApprovalBudget/${budget}`, { budget_flag: 0 })
  expect((await ask('2041-12-31')).status).toBe(400)
  for (const login of ['accounts', 'hr'] as const)
    expect((await a.as[login].get(`/api/ApprovalRequest/Approval/${aprq_no}`)).status).toBe(200)
  expect((await a.as.hr.get(`/api/ApprovalBudget/${budget}`)).body).toMatchObject({ budget_used: 1, budget_balance: 4 })
})

/** Does some work at the service while this has the budgets in its hands, once that waits for it. */
async function meanwhile(work: () => Promise<Answer>, first: Sql, then?: Sql): Promise<Answer> {
  const { schema } = test.service.companies.list('DEMO').find(({ name }) => name === 'Kestrova Trading')!
  const { database } = test.service
  // `first` takes its locks in this transaction and they last until it ends, so the work started
  // inside can only finish after the commit.
  const [working] = await database.transaction(schema, async (db) => {
    await db.run(first)
    // Not awaited: the work waits for this transaction, and awaiting it here would leave both
    // waiting for each other.
    const answer = work()
    // Looks at the whole database, so it shows that some session waits for a lock, not which one.
    // The select names no columns, but each waiting session still gives a row, and the poll goes
    // on until there is one.
    const waiting = sql`select from pg_stat_activity where datname = current_database() and wait_event_type = 'Lock'`
    await expect.poll(() => database.rows(waiting)).not.toEqual([])
    if (then) await db.run(then)
    // The promise is wrapped in an array because an async function that returns a bare promise
    // waits for it. The transaction would then stay open for work that needs it to end.
    return [answer]
  })
  return working!
}

it('works the balance and its log out from the days that a colleague stores at that moment', async () => {
  const budget = await a.addBudget(5)
  // The colleague's update holds the row with 17 days while hr's save waits. If the save went by
  // the 5 days it could have read earlier, it would write an outdated balance or log a change that
  // nobody made.
  await meanwhile(
    () => a.as.hr.put(`/api/ApprovalBudget/${budget}`, { budget_flag: 0 }),
    sql`with changed as (update approval_budget set budget_number = 17, budget_balance = 17 where budget_no = ${budget})
      insert into approval_budget_log (budget_no, budget_log_change, budget_log_balance) values (${budget}, 12, 17)`,
  )
  // The log has to add up to the entitlement: 5 from adding the budget and 12 from the colleague
  // make 17, and switching it off adds nothing.
  expect(
    await a.query(`select budget_number, budget_balance, sum(budget_log_change) as logged
      from approval_budget join approval_budget_log using (budget_no) where budget_no = ${budget} group by 1, 2`),
  ).toEqual([{ budget_number: 17, budget_balance: 17, logged: 17 }])
})

it('holds no budget that a generation has yet to set while it waits for that', async () => {
  const budget = await a.addBudget(5)
  // Saving a budget and asking for leave both touch its row, so both have to wait for the table
  // before they lock it.
  for (const work of [
    () => a.as.hr.put(`/api/ApprovalBudget/${budget}`, { budget_number: 6 }),
    () => a.as.cashier.put('/api/ApprovalRequest/', a.leave(budget, '2041-05-06')),
  ]) {
    // The table lock stands in for a running generation and conflicts with the one that
    // awaitGeneration takes. While the work waits, `for update nowait` fails at once if the work
    // already holds the row; a real generation would wait for that row while the work waits for
    // the table, and neither could go on.
    const { status } = await meanwhile(
      work,
      sql`lock table approval_budget in share row exclusive mode`,
      sql`select from approval_budget where budget_no = ${budget} for update nowait`,
    )
    expect(status).toBe(200)
  }
})

it("offers who keeps no budgets none of a colleague's", async () => {
  // Collects the owners of the budgets offered for picking; the set drops repeats, as one person
  // may have several. Staff must see exactly their own, because the rule's `within` narrows the
  // list for those who can't list budgets.
  const ownersFor = async (login: 'staff' | 'hr') =>
    new Set((await a.as[login].get('/api/SelectOptions/ApprovalBudget')).body.data.map((row: Row) => row.budget_emp_no))
  expect(await ownersFor('staff')).toEqual(new Set([a.id.staff]))
  expect(await ownersFor('hr')).toContain(a.id.staff)
})

it('generates by the day of service, and sets a budget of the same period anew', async () => {
  const join = (id: number, date: string) =>
    a.query(`update thp_employee set emp_datejoined = '${date}' where emp_id = ${id}`)
  // General staff have 8 days until their 730th day, and 12 from then on.
  await join(a.id.cashier, '2043-01-02')
  // One day later than the cashier: 2044 is a leap year, so on 1 January 2045 the cashier is 730
  // days past his joining date and this colleague 729. That puts them on either side of the step
  // from 8 to 12.
  await join(a.id.staff, '2043-01-03')
  // Joins the day after the period begins and so gets no budget in the first runs.
  await join(a.id.sales, '2045-01-02')
  const employee = [a.id.cashier, a.id.staff, a.id.sales]
  const sent = { dateFrom: '2045-01-01', dateTo: '2045-12-31', approval: [1, 8], employee }
  const generate = (more: Row = {}, caller = a.as.hr) =>
    caller.put('/api/ApprovalBudget/Leave/Adjustment/Generate', { ...sent, ...more })
  // Joins the values in the order in which the service sends them: name, leave type, entitlement,
  // used, balance. A change in that order breaks these expectations too.
  const lines = async (more?: Row) => (await generate(more)).body.data.map((row: Row) => Object.values(row).join('|'))
  // Two runs at the same moment must leave one budget for each of the two people entitled, not
  // two; the second finds and sets anew what the first stored.
  await Promise.all([generate(), generate()])
  const stored = await a.query(`select * from approval_budget where budget_start_date = '2045-01-01'`)
  expect(stored).toHaveLength(2)
  // Takes nine days, so that the next run shows that used days survive: the entitlement is set to
  // 12 again and the balance becomes 12 - 9 = 3.
  await take(stored.find((budget) => budget.budget_emp_no === a.id.cashier).budget_no, '2045-03-01', '2045-03-09', 1)
  expect(await lines()).toEqual([
    'E022 : Mei Ling Wong|AL : Annual Leave|8|0|8',
    'E032 : Siti Hajar Ismail|AL : Annual Leave|12|9|3',
  ])
  const [{ emp_deptid }] = await a.query(`select emp_deptid from thp_employee where emp_id = ${a.id.staff}`)
  // Department and employees narrow each other: of the two who would get a budget, one is left.
  expect(await lines({ department: [emp_deptid] })).toHaveLength(1)

  // By now his scheme grants fewer days than he has taken: he stays as he is, and the others get theirs.
  await join(a.id.cashier, '2044-06-01')
  await join(a.id.sales, '2044-06-01')
  const { data, kept } = (await generate()).body
  expect(data.map((row: Row) => Object.values(row).join('|'))).toEqual([
    'E005 : Wei Jian Tan|AL : Annual Leave|14|0|14',
    'E022 : Mei Ling Wong|AL : Annual Leave|8|0|8',
  ])
  // The last two values are the active flag and the days that would be granted now. 8 is below the
  // 9 used and would make the balance negative, so the 12 stay.
  expect(kept.map((row: Row) => Object.values(row).join('|'))).toEqual([
    'E032 : Siti Hajar Ismail|AL : Annual Leave|12|9|1|8',
  ])
  // In turn: nobody chosen, a period that ends before it begins, and a caller without the right to
  // generate.
  const refused = [generate({ employee: [] }), generate({ dateTo: '2044-12-31' }), generate({}, a.as.reader)]
  expect((await Promise.all(refused)).map(({ status }) => status)).toEqual([400, 400, 403])
  // Holds for the whole table, so it also covers the budgets that earlier tests left behind.
  expect(
    await a.query(
      'select from approval_budget where budget_balance <> budget_number - budget_used or budget_balance < 0',
    ),
  ).toEqual([])
})

it('keeps days that were set by hand, and names whose, until they are the granted ones again', async () => {
  const join = (date: string) =>
    a.query(`update thp_employee set emp_datejoined = '${date}' where emp_id in (${a.id.cashier}, ${a.id.staff})`)
  await join('2043-01-01')
  const generate = async () => {
    const sent = { dateFrom: '2043-01-01', dateTo: '2043-12-31', approval: [1], employee: [a.id.cashier, a.id.staff] }
    const { data, kept } = (await a.as.hr.put('/api/ApprovalBudget/Leave/Adjustment/Generate', sent)).body
    // The first list has the days that were set, the second those that were kept, each with what
    // the scheme would grant, as in "17.5 of 8".
    return [
      data.map((row: Row) => row.budget_number),
      kept.map((row: Row) => [row.budget_number, row.granted].join(' of ')),
    ]
  }
  expect(await generate()).toEqual([[8, 8], []])
  const [{ budget_no }] = await a.query(`select budget_no from approval_budget
    where budget_emp_no = ${a.id.cashier} and budget_start_date = '2043-01-01'`)
  const setDays = (budget_number: number) => a.as.hr.put(`/api/ApprovalBudget/${budget_no}`, { budget_number })
  await setDays(17.5)
  // Run twice, because a run that keeps the days must not turn them into granted ones for the
  // next.
  for (let run = 0; run < 2; run++) expect(await generate()).toEqual([[8], ['17.5 of 8']])
  // More for long service is granted where nobody has set the days.
  await join('2033-01-01')
  expect(await generate()).toEqual([[16], ['17.5 of 16']])
  // 16 is what the scheme grants at this moment, so the budget counts as granted again. The last
  // run proves it: when the joining date moves back, this one follows to 8 as well instead of
  // being kept.
  await setDays(16)
  expect(await generate()).toEqual([[16, 16], []])
  await join('2043-01-01')
  expect(await generate()).toEqual([[8, 8], []])
})

it('knows by the log which days of an older company were set by hand', async () => {
  // Each budget's number of days also ties it to its log entry. 102 had only its flag changed, 103
  // its days, and 104 was added by hand; the entry for 101 has the same id but belongs to another
  // module and must not count.
  const old = await openOldCompany(
    test,
    sql`with added as (
        insert into approval_budget (budget_emp_no, budget_approval_no, budget_number, budget_used, budget_balance)
        select emp_id, 1, days, 0, days from (select min(emp_id) as emp_id from thp_employee) one,
          generate_series(101, 104) days
        returning budget_no, budget_number)
      insert into audit_header (id_no, user_id, ah_time, business, remark, module)
      select budget_no, '127.0.0.1:hr', now(), business, remark, module from added join (values
        (102, 'Modify', '7 (budget_flag)', 'ApprovalBudget'), (103, 'Modify', '8 (budget_number)', 'ApprovalBudget'),
        (104, 'Insert', '9', 'ApprovalBudget'), (101, 'Insert', '6', 'Product')
      ) entry (days, business, remark, module) on days = budget_number`,
  )
  const found = await old.rows(
    sql`select budget_generated as days from approval_budget where budget_number > 100 order by budget_number`,
  )
  // budget_generated holds the days where they count as generated, and null where somebody set
  // them by hand.
  expect(found.map(({ days }) => days)).toEqual([101, 102, null, null])
})

it('generates a budget once for a period, and names who has another one that overlaps it', async () => {
  await a.query(
    `update thp_employee set emp_datejoined = '2010-01-01' where emp_id in (${a.id.cashier}, ${a.id.staff})`,
  )
  const generate = async (dateFrom: string, dateTo: string, employee = [a.id.cashier]) => {
    const sent = { dateFrom, dateTo, approval: [1], employee }
    const { data, overlapping } = (await a.as.hr.put('/api/ApprovalBudget/Leave/Adjustment/Generate', sent)).body
    const nameOf = ({ emp_display_name }: Row) => String(emp_display_name).split(' ')[0]
    return [data.map(nameOf), overlapping.map(nameOf)]
  }
  // The start date leaves out the cashier's budgets from earlier tests. The modification date is
  // read along, so that comparing two readings also shows a budget that was rewritten with the
  // same figures.
  const stored = () =>
    a.query(`select budget_no, budget_number, budget_balance, budget_sys_last_mod_date from approval_budget
      where budget_emp_no = ${a.id.cashier} and budget_start_date > '2046-01-01' order by budget_no`)
  // The periods differ by one day, so the second run can't take the first one's budget for its
  // own. Either may win, hence a comparison without order; that just one budget is stored is
  // checked right after.
  const moment = await Promise.all([generate('2047-01-01', '2047-12-31'), generate('2047-01-01', '2047-12-30')])
  expect(moment.flat()).toEqual(expect.arrayContaining([['E032'], [], [], ['E032']]))
  const [first, ...more] = await stored()
  expect(more).toEqual([])

  // Which of the two ends was stored depends on the race, so it is fixed here for the cases that
  // follow.
  await a.query(`update approval_budget set budget_end_date = '2047-12-31' where budget_no = ${first.budget_no}`)
  const before = await stored()
  // One period lies within the stored one; the others share a single day with it, its last and its
  // first. One common day is enough to overlap.
  for (const [from, to] of [
    ['2047-01-01', '2047-12-30'],
    ['2047-12-31', '2048-12-30'],
    ['2046-06-01', '2047-01-01'],
  ] as const)
    expect(await generate(from, to)).toEqual([[], ['E032']])
  // The cashier's overlap holds up only his own budget: the colleague in the same run still gets
  // one.
  expect(await generate('2047-01-01', '2047-12-30', [a.id.cashier, a.id.staff])).toEqual([['E022'], ['E032']])
  expect(await stored()).toEqual(before)
  expect(await generate('2048-01-01', '2048-12-31')).toEqual([['E032'], []])

  // Neither one without a period nor one that is no longer in use stands in the way.
  await a.addBudget(5, { budget_approval_no: 1 })
  const carryOver = { budget_approval_no: 1, budget_start_date: '2049-01-01', budget_end_date: '2049-03-31' }
  await a.addBudget(5, { ...carryOver, budget_flag: 0 })
  expect(await generate('2049-01-01', '2049-12-31')).toEqual([['E032'], []])
  // Nor do days that were carried over keep somebody's year from being renewed.
  await a.addBudget(2, carryOver)
  // The year's budget exists by now, so it is found by its exact period and set anew, although the
  // active budget from January to March overlaps it.
  expect(await generate('2049-01-01', '2049-12-31')).toEqual([['E032'], []])
})

it('leaves a budget that is switched off as it is, and says so; whoever has left before the period gets none', async () => {
  const change = (id: number, values: Row) => a.as.hr.put(`/api/Employee/${id}`, values)
  const generate = async (year: number) => {
    const period = { dateFrom: `${year}-01-01`, dateTo: `${year}-12-31` }
    const sent = { ...period, approval: [1], employee: [a.id.cashier, a.id.staff] }
    const { data, kept } = (await a.as.hr.put('/api/ApprovalBudget/Leave/Adjustment/Generate', sent)).body
    const nameOf = ({ emp_display_name }: Row) => String(emp_display_name).split(' ')[0]
    return [data.map(nameOf), kept.map((row: Row) => [nameOf(row), row.budget_flag].join(' '))]
  }
  expect(await generate(2051)).toEqual([['E022', 'E032'], []])
  const [{ budget_no }] = await a.query(`select budget_no from approval_budget
    where budget_emp_no = ${a.id.cashier} and budget_start_date = '2051-01-01'`)
  await a.as.hr.put(`/api/ApprovalBudget/${budget_no}`, { budget_flag: 0 })
  // A kept budget is told with its flag, and the 0 says that it is switched off. Generating
  // neither switches it on again nor adds a second one beside it.
  expect(await generate(2051)).toEqual([['E022'], ['E032 0']])

  // The resignation falls on the first day of the period and already counts as having left. Coming
  // back in November, within the year, brings the budget back below.
  await change(a.id.staff, { emp_dateresigned: '2052-01-01' })
  expect(await generate(2052)).toEqual([['E032'], []])
  await change(a.id.staff, { emp_daterejoined: '2052-11-01' })
  expect(await generate(2052)).toEqual([['E022', 'E032'], []])
  // Employees are shared by the tests, so the colleague is put back as he was.
  await change(a.id.staff, { emp_dateresigned: null, emp_daterejoined: null })
})

it('names whose records lack what a budget needs, and who is granted days only later, of all who were meant', async () => {
  const { body: department } = await a.as.admin.put('/api/Department', { dept_code: 'MESS', dept_deptname: 'Mess' })
  const { lshd_id } = (await a.as.hr.post('/api/LeaveScheme')).body.data.rows[0]
  const scheme = { emp_leavescheme: lshd_id, emp_datejoined: '2020-01-01' }
  // Each record differs in what decides its list. INACTIVE and LATER, who joins after the period's
  // end, must turn up in none of them; BEGINS joins within it and is named with that day.
  const people: Record<string, Row> = {
    WHOLE: scheme,
    NOSCHEME: { emp_datejoined: '2020-01-01' },
    NODATE: { ...scheme, emp_datejoined: null },
    INACTIVE: { emp_active: 0 },
    BEGINS: { ...scheme, emp_datejoined: '2053-02-15' },
    LATER: { ...scheme, emp_datejoined: '2054-01-01' },
  }
  for (const [emp_code, record] of Object.entries(people))
    await a.as.hr.put('/api/Employee', { emp_code, emp_firstname: 'Ann', emp_deptid: department.dept_id, ...record })
  const generate = async (dateFrom: string) => {
    const sent = { dateFrom, dateTo: '2053-12-31', approval: [1], department: [department.dept_id] }
    const { data, incomplete, beginning } = (await a.as.hr.put('/api/ApprovalBudget/Leave/Adjustment/Generate', sent))
      .body
    return [data.map((row: Row) => row.emp_display_name), incomplete, beginning.map(nameLater)]
  }
  const lacking = ['NODATE : Ann', 'NOSCHEME : Ann']
  const beginner = 'BEGINS AL 2053-02-15'
  expect(await generate('2053-01-01')).toEqual([['WHOLE : Ann'], lacking, [beginner]])
  // From his first day on, BEGINS gets his budget. WHOLE is missing from the list because his
  // budget for the full year overlaps this shorter period. In the run after it BEGINS is no longer
  // announced, since he has his days by then.
  expect(await generate('2053-02-15')).toEqual([['BEGINS : Ann'], lacking, []])
  expect(await generate('2053-01-01')).toEqual([['WHOLE : Ann'], lacking, []])
})

it('names whom a type of leave is missing though another was granted, and who has fewer days than before', async () => {
  const { hr } = a.as
  const create = async (entity: string, record: Row) => (await hr.put(`/api/${entity}/`, record)).body
  const scheme = async (lshd_code: string, days: number) => {
    const { lshd_id } = await create('LeaveScheme', { lshd_code, lshd_name: lshd_code })
    await create('LeavePatternAdjustment', { lshd_id, approval_no: 1, lspt_adjustment: days, lspt_adj_day_from: 1 })
    // This step has no first day, unlike the one above, so leave of type 2 is granted even before
    // somebody has joined.
    await create('LeavePatternAdjustment', { lshd_id, approval_no: 2, lspt_adjustment: 14 })
    return lshd_id as number
  }
  const [whole, part] = [await scheme('WHOLE', 16), await scheme('PART', 9.5)]
  const hire = async (emp_code: string, emp_datejoined: string) =>
    (await create('Employee', { emp_code, emp_firstname: 'Ann', emp_leavescheme: whole, emp_datejoined })).emp_id
  const employee = [await hire('FIRST', '2050-01-02'), await hire('MONDAY', '2056-05-02')]
  const generate = async (dateFrom: string) => {
    const sent = { dateFrom, dateTo: '2056-12-31', approval: [1, 2], employee }
    const { data, lowered, beginning } = (await hr.put('/api/ApprovalBudget/Leave/Adjustment/Generate', sent)).body
    return [data.length, lowered.map((row: Row) => [row.former, row.budget_number]), beginning.map(nameLater)]
  }
  const beginner = 'MONDAY AL 2056-05-02'
  // Three budgets: both types for FIRST, and type 2 alone for MONDAY, whose annual leave starts
  // only on 2 May and is announced instead.
  expect(await generate('2056-01-01')).toEqual([3, [], [beginner]])
  await hr.put(`/api/Employee/${employee[0]}`, { emp_leavescheme: part })
  // The new scheme lowers 16 to 9.5. Only this run tells it: in the last one the former days are
  // 9.5 already, and MONDAY has his annual leave from the run of 2 May.
  expect(await generate('2056-01-01')).toEqual([3, [[16, 9.5]], [beginner]])
  expect(await generate('2056-05-02')).toEqual([1, [], []])
  expect(await generate('2056-01-01')).toEqual([3, [], []])
})

it.each([
  ['none', {}],
  ['0 days', { lspt_adjustment: 0, lspt_adj_day_from: 1, lspt_adj_day_to: 60 }],
])(
  'names who is on probation with %s as the year begins, and the day from which his leave can be generated',
  async (code, probation) => {
    const { hr } = a.as
    const create = async (entity: string, record: Row) => (await hr.put(`/api/${entity}/`, record)).body
    const { lshd_id } = await create('LeaveScheme', { lshd_code: code, lshd_name: 'After two months' })
    const steps = { lshd_id, approval_no: 1 }
    await create('LeavePatternAdjustment', {
      ...steps,
      lspt_adjustment: 8.5,
      lspt_adj_day_from: 61,
      lspt_adj_day_to: 730,
    })
    await create('LeavePatternAdjustment', { ...steps, lspt_adjustment: 12, lspt_adj_day_from: 731 })
    // A scheme without a step for the first 60 days and one with a step of 0 days must give the
    // same results; only the second case adds this step.
    if ('lspt_adjustment' in probation) await create('LeavePatternAdjustment', { ...steps, ...probation })
    const hire = async (emp_code: string, emp_datejoined: string) =>
      (await create('Employee', { emp_code, emp_firstname: 'Ann', emp_leavescheme: lshd_id, emp_datejoined })).emp_id
    // The case's first character keeps the codes of the two runs apart, as both store into the
    // same database. Counting the joining day as the first, 2 November reaches its 61st day on 1
    // January 2057, and 1 December on 30 January.
    const employee = [await hire(`NOVEMBER-${code[0]}`, '2056-11-02'), await hire(`ADVENT-${code[0]}`, '2056-12-01')]
    const generate = async (dateFrom: string, dateTo: string) => {
      const sent = { dateFrom, dateTo, approval: [1], employee }
      const { data, beginning } = (await hr.put('/api/ApprovalBudget/Leave/Adjustment/Generate', sent)).body
      return [data.map((row: Row) => [row.emp_display_name, row.budget_number].join(' ')), beginning.map(nameLater)]
    }
    const november = `NOVEMBER-${code[0]} : Ann 8.5`
    // Neither is told as beginning: on 31 December 2056 even the one from November is only at his
    // 60th day.
    expect(await generate('2056-01-01', '2056-12-31')).toEqual([[], []])
    expect(await generate('2057-01-01', '2057-12-31')).toEqual([[november], [`ADVENT-${code[0]} AL 2057-01-30`]])
    expect(await generate('2057-01-30', '2057-12-31')).toEqual([[`ADVENT-${code[0]} : Ann 8.5`], []])
    expect(await generate('2057-01-01', '2057-12-31')).toEqual([[november], []])
  },
)

/**
 * Shortens an announcement to the first word of the name and of the leave type and the date, as in
 * "BEGINS AL 2053-02-15". It can stand below the tests because they run only once the module has
 * been evaluated.
 */
const nameLater = ({ name, approval_display_name, entitled_from }: Row) =>
  [name, approval_display_name].map((text) => String(text).split(' ')[0]).join(' ') + ` ${String(entitled_from)}`
