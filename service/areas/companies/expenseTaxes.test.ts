import { afterAll, beforeAll, expect, test } from 'vitest'
import { sql } from '../../database/sql.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService()
})
afterAll(() => tested.close())

test("A Thai company's expenses no longer bear Malaysian taxes, but those that it has made its own", async () => {
  const old = await openOldCompany(
    tested,
    sql`with moved as (update kestrova.companies set time_zone = 'Asia/Bangkok' where id = 900)
      update vatmst set vat_rate = 7 where vat_code = 'TX'`,
  )
  const expenses = await old.rows(sql`select acct_code, vat_code, acct_vatable from accountmst
    left join vatmst on vat_no = acct_input_tax
    where acct_code in ('910-000', '920-100', '930-000', '980-000') order by acct_code`)
  expect(expenses.map(Object.values)).toEqual([
    ['910-000', 'VI7', 1],
    ['920-100', 'TX', 1],
    ['930-000', 'ZP', 1],
    ['980-000', null, 0],
  ])
})
