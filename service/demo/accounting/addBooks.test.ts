/*
 * Checks the books that the demo companies are opened with. The tests only read, so one service,
 * opened beforehand, serves both companies.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { sql } from '../../database/sql.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
beforeAll(async () => {
  test = await openTestService()
})
afterAll(() => test.close())

describe.each(['Kestrova Trading', 'Kestrova Retail'])('the books of %s', (company) => {
  it('are in order', () => expectBooksInOrder(test, company))

  it('leave no bank or cash account below zero, and have something of today on every screen', async () => {
    // Each company has its own schema, found here by its name; the table names in the query then
    // need no prefix.
    const { schema } = test.service.companies.list('DEMO').find(({ name }) => name === company)!
    const found = await test.service.database.transaction(schema, (db) =>
      db.row(sql`select
        (select count(*) from accountmst where acct_type > 1 and acct_balance < 0) as overdrawn,
        (select count(*) from middle_receipt_ack where ra_cheque_date > ra_receipt_date) as "postDated",
        (select count(*) from middle_ledger_header where hd_posting is null) as incomplete,
        (select count(*) from middle_ledger_header where hd_active = 9) as cancelled`),
    )
    // The numbers are exact, so a change to the demo entries has to change them too. The three
    // incomplete ones match the entries that addCashBook keys today without an account.
    expect(found).toEqual({ overdrawn: 0, postDated: 1, incomplete: 3, cancelled: 1 })
  })
})
