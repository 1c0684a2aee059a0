/*
 * Checks which input tax the expense accounts of an older company carry once it is opened, in
 * Thailand and in Malaysia, and that it is told of the change once.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { sql } from '../../database/sql.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
beforeEach(async () => {
  tested = await openTestService()
})
afterEach(() => tested.close())

test.each([
  ['Asia/Bangkok', 'VI7'],
  ['Asia/Kuala_Lumpur', 'EP'],
])(
  'Expenses of a company at %s claim no tax back that nobody gives, but for what it has made its own',
  async (zone, tax) => {
    // The rate of 7 differs from the 6 that `suppliersTaxes` has for TX, so `mendExpenseTaxes`
    // leaves such accounts alone and 920-100 keeps TX. PostgreSQL runs the update inside `with`
    // too, although nothing selects from `moved`.
    const old = await openOldCompany(
      tested,
      sql`with moved as (update kestrova.companies set time_zone = ${zone} where id = 900)
      update vatmst set vat_rate = 7 where vat_code = 'TX'`,
    )
    // The left join keeps accounts without an input tax, such as 980-000, as rows with a null
    // code.
    const expenses = await old.rows(sql`select acct_code, vat_code, acct_vatable from accountmst
    left join vatmst on vat_no = acct_input_tax
    where acct_code in ('910-000', '920-100', '930-000', '980-000') order by acct_code`)
    expect(expenses.map(Object.values)).toEqual([
      ['910-000', tax, 1],
      ['920-100', 'TX', 1],
      ['930-000', 'ZP', 1],
      ['980-000', null, 0],
    ])
    const told = await old.rows<{ count: number }>(sql`select (noti_figures::jsonb ->> 'count')::integer as count
      from notification_event where noti_type = 'Update' and noti_figures::jsonb ? 'count'`)
    expect(told).toHaveLength(1)
  },
)
