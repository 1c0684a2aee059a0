import { afterAll, beforeAll, expect, test } from 'vitest'
import { sql } from '../../database/sql.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService()
})
afterAll(() => tested.close())

test('A company of the last version works on with its documents, books, people and hours', async () => {
  const old = await openOldCompany(tested)
  const admin = await old.signIn('admin')
  const count = async (entity: string) => (await admin.post(`/api/${entity}/`)).body.data.count
  expect(await Promise.all(['OrderHeader', 'BillHeader', 'Employee', 'WorkSchedule'].map(count))).toEqual([5, 3, 3, 9])
  expect(await old.rows(sql`select time_checkdate from thp_timesheet`)).toHaveLength(4)
  await expectBooksInOrder(tested, 'Rimau Trading')
  const bala = await old.signIn('bala')
  expect((await bala.get('/api/ApprovalRequest/GetBudgets?approval_no=3')).body.data).toHaveLength(1)
})
