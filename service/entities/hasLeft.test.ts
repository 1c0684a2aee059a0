/*
 * Lets the database combine all leaving, retiring and rejoining dates over three neighbouring
 * days, then compares the SQL condition with the TypeScript rule row by row, so that a change to
 * only one of them shows up.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Employment, hasLeft as hasLeftByRule } from '../../common/rules/isEmployed.ts'
import { sql } from '../database/sql.ts'
import { openTestService, type TestService } from '../testing/openTestService.ts'
import { hasLeft } from './hasLeft.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService()
})
afterAll(() => tested.close())

test('the database says of everyone on every day what the common rule says', async () => {
  const days = ['2026-12-26', '2026-12-27', '2026-12-28']
  const anyOf = (given: readonly (string | null)[]) => sql`unnest(${given}::date[])`
  const found = await tested.service.database.rows<Employment & { date: string; has_left: boolean }>(sql`
    select *, ${hasLeft(sql`date`)} as has_left from (
      select * from ${anyOf([null, ...days])} emp_dateresigned, ${anyOf([null, ...days])} emp_dateretired,
        ${anyOf([null, ...days])} emp_daterejoined, ${anyOf(days)} date
    ) everyone`)
  // Null or one of three days in three columns, times three dates, makes 192 rows; an empty answer
  // would otherwise pass the next check.
  expect(found).toHaveLength(4 * 4 * 4 * 3)
  expect(found.filter((row) => row.has_left !== hasLeftByRule(row, row.date))).toEqual([])
})
