/*
 * Opens a company whose rows SQL has first put into an older state, then reads it through the API
 * and straight from its tables. The admin's session checks the counts, books and backorders; a
 * second user's session then checks which kinds of request can be chosen again.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService()
})
afterAll(() => tested.close())

// The three updates are one statement: Postgres carries out the updates inside "with" even though
// the last one never reads from them.
test('A company of the last version works on with its documents, books, people and hours', async () => {
  // That version let leave types go that budgets name, and the kinds of request and claim that the system itself needs.
  // The kinds of receive types could be translated.
  const old = await openOldCompany(
    tested,
    sql`with claims as (update listofvaluemst set list_code = 'BACK' where list_code = 'RTN'),
        kinds as (update listofvaluemst set list_remark = '现金' where list_code = 'CSH')
      update approvalmst set approval_sys_delete_flag = 1 where approval_no in (3, 6, 10001)`,
  )
  const admin = await old.signIn('admin')
  const count = async (entity: string) => (await admin.post(`/api/${entity}/`)).body.data.count
  expect(await Promise.all(['OrderHeader', 'BillHeader', 'Employee', 'WorkSchedule'].map(count))).toEqual([5, 3, 3, 9])
  expect(await old.rows(sql`select time_checkdate from thp_timesheet`)).toHaveLength(4)
  await expectBooksInOrder(tested, 'Rimau Trading')
  // Its three invoices have delivered the first order, and some of the next three.
  const { data } = (await admin.post('/api/SO/Backorder/List', {})).body
  // Five orders are counted above and four listed, as the one delivered in full drops out. The
  // middle number is what is still owed: 4 of 5 means one was delivered, 18 of 33 means fifteen.
  expect(data.map((order: Row) => [order.hd_trandate, order.dt_backorder, order.dt_qty])).toEqual([
    ['2026-12-13', 40, 40],
    ['2026-11-20', 4, 5],
    ['2026-11-08', 40, 60],
    ['2026-10-25', 18, 33],
  ])
  // The renamed row keeps its new code and the needed one stands beside it again, hence two.
  expect(await old.rows(sql`select from listofvaluemst where list_code in ('BACK', 'RTN')`)).toHaveLength(2)
  expect(
    await old.rows(sql`select list_remark from listofvaluemst where list_type = 'receive_type' order by list_code`),
  ).toEqual([{ list_remark: 'Cheque' }, { list_remark: 'Cash' }, { list_remark: 'Transfer' }])
  const bala = await old.signIn('bala')
  const kinds: { approval_no: number }[] = (await bala.get('/api/SelectOptions/Approval')).body.data
  // 6 was deleted along with 3 and 10001 but stays away: a deleted row comes back when the system
  // needs it or a live record names it, not merely because it was deleted.
  expect([3, 6, 10001].map((no) => kinds.some(({ approval_no }) => approval_no === no))).toEqual([true, false, true])
  expect((await bala.get('/api/ApprovalRequest/GetBudgets?approval_no=3')).body.data).toHaveLength(1)
})
