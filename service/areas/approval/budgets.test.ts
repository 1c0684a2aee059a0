import { afterAll, beforeAll, expect, it } from 'vitest'
import { addDays } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { today } from '../../testing/bookkeeping.ts'
import { type Approvals, openApprovals } from '../../testing/openApprovals.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
let a: Approvals
beforeAll(async () => {
  test = await openTestService()
  a = await openApprovals(test)
})
afterAll(() => test.close())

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
  const ended = await a.addBudget(5, until(addDays(today(), -60)))
  for (const more of [
    until(addDays(today(), -61)),
    { budget_flag: 0 },
    { budget_number: 0 },
    { budget_emp_no: a.id.sales },
  ])
    await a.addBudget(5, more)
  await take(early, '2040-01-01', '2040-01-02')
  const change = (values: Row) => a.as.hr.put(`/api/ApprovalBudget/${early}`, values)
  expect((await change({ budget_number: 1.5 })).status).toBe(400)
  expect((await change({ budget_number: null, budget_used: 0 })).body.budget_balance).toBe(3)
  await change({ budget_number: 2.3, budget_balance: 99 })
  expect((await a.as.cashier.get('/api/ApprovalRequest/GetBudgets?approval_no=3')).body.data).toMatchObject([
    { budget_no: ended },
    { budget_no: early, budget_balance: 0.3 },
    { budget_no: late },
    { budget_no: open, budget_start_date: '0000-00-00', budget_end_date: '0000-00-00' },
  ])
  const stored = (await a.as.hr.get(`/api/ApprovalBudget/${late}`)).body
  expect((await a.as.hr.put(`/api/ApprovalBudget/${late}`, { ...stored, budget_approval_no: 2 })).status).toBe(200)
  expect([stored, (await a.as.hr.get(`/api/ApprovalBudget/${late}`)).body]).toMatchObject([
    { emp_display_name: 'E032 : Siti Hajar Ismail', approval_display_name: 'EL : Emergency Leave' },
    { approval_display_name: 'ML : Medical Leave' },
  ])
  expect((await a.as.sales.get(`/api/ApprovalRequest/GetBudget?approval_no=3&budget_no=${open}`)).status).toBe(404)
})

it('keeps a budget with its employee and leave type once days were taken from it', async () => {
  const [used, unused] = [await a.addBudget(5), await a.addBudget(5)]
  await take(used, '2041-03-04', '2041-03-04')
  const path = `/api/ApprovalBudget/${used}`
  const { hr } = a.as
  const stored = (await hr.get(path)).body
  for (const moved of [{ budget_emp_no: a.id.sales }, { budget_approval_no: 2 }])
    expect((await hr.put(path, moved)).status).toBe(409)
  expect((await hr.delete(path)).status).toBe(409)
  expect((await hr.put(path, { ...stored, budget_flag: 0 })).body).toMatchObject({ budget_used: 1, budget_flag: 0 })
  expect((await hr.delete(`/api/ApprovalBudget/${unused}`)).status).toBe(200)
})

it("offers who keeps no budgets none of a colleague's", async () => {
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
  await join(a.id.staff, '2043-01-03')
  await join(a.id.sales, '2045-01-02')
  const employee = [a.id.cashier, a.id.staff, a.id.sales]
  const sent = { dateFrom: '2045-01-01', dateTo: '2045-12-31', approval: [1, 8], employee }
  const generate = (more: Row = {}, caller = a.as.hr) =>
    caller.put('/api/ApprovalBudget/Leave/Adjustment/Generate', { ...sent, ...more })
  const lines = async (more?: Row) => (await generate(more)).body.data.map((row: Row) => Object.values(row).join('|'))
  await Promise.all([generate(), generate()])
  const stored = await a.query(`select * from approval_budget where budget_start_date = '2045-01-01'`)
  expect(stored).toHaveLength(2)
  await take(stored.find((budget) => budget.budget_emp_no === a.id.cashier).budget_no, '2045-03-01', '2045-03-09', 1)
  expect(await lines()).toEqual([
    'E022 : Mei Ling Wong|AL : Annual Leave|8|0|8',
    'E032 : Siti Hajar Ismail|AL : Annual Leave|12|9|3',
  ])
  const [{ emp_deptid }] = await a.query(`select emp_deptid from thp_employee where emp_id = ${a.id.staff}`)
  expect(await lines({ department: [emp_deptid] })).toHaveLength(1)

  await join(a.id.cashier, '2044-06-01')
  const refused = [
    generate(),
    generate({ employee: [] }),
    generate({ dateTo: '2044-12-31' }),
    generate({}, a.as.reader),
  ]
  expect((await Promise.all(refused)).map(({ status }) => status)).toEqual([400, 400, 400, 403])
  expect(
    await a.query(
      'select from approval_budget where budget_balance <> budget_number - budget_used or budget_balance < 0',
    ),
  ).toEqual([])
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
  const stored = () =>
    a.query(`select budget_no, budget_number, budget_balance, budget_sys_last_mod_date from approval_budget
      where budget_emp_no = ${a.id.cashier} and budget_start_date > '2046-01-01' order by budget_no`)
  const moment = await Promise.all([generate('2047-01-01', '2047-12-31'), generate('2047-01-01', '2047-12-30')])
  expect(moment.flat()).toEqual(expect.arrayContaining([['E032'], [], [], ['E032']]))
  const [first, ...more] = await stored()
  expect(more).toEqual([])

  await a.query(`update approval_budget set budget_end_date = '2047-12-31' where budget_no = ${first.budget_no}`)
  const before = await stored()
  for (const [from, to] of [
    ['2047-01-01', '2047-12-30'],
    ['2047-12-31', '2048-12-30'],
    ['2046-06-01', '2047-01-01'],
  ] as const)
    expect(await generate(from, to)).toEqual([[], ['E032']])
  expect(await generate('2047-01-01', '2047-12-30', [a.id.cashier, a.id.staff])).toEqual([['E022'], ['E032']])
  expect(await stored()).toEqual(before)
  expect(await generate('2048-01-01', '2048-12-31')).toEqual([['E032'], []])

  // Neither one without a period nor one that is no longer in use stands in the way.
  await a.addBudget(5, { budget_approval_no: 1 })
  await a.addBudget(5, {
    budget_approval_no: 1,
    budget_start_date: '2047-03-01',
    budget_end_date: '2047-03-31',
    budget_flag: 0,
  })
  expect(await generate('2047-01-01', '2047-12-31')).toEqual([['E032'], []])
})
