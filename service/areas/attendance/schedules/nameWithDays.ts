/*
 * Builds a short text of people and their dates for messages, fetching the names in one query and
 * matching the days to them in memory.
 */
import { showDay } from '../../../../common/rules/businessDays.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import { employeeName } from '../../../entities/namesakes.ts'
import { type Day, employeesOf } from './storedPlans.ts'

/** Names those who have some of these days, each with his first and last one. */
export async function nameWithDays(db: Db, days: readonly Day[]): Promise<string> {
  const people = await db.rows<{ id: number; name: string }>(sql`select emp_id as id, ${employeeName} as name
    from thp_employee where emp_id = any(${employeesOf(days)}) order by emp_code`)
  const named = people.map(({ id, name }) => {
    const own = days.flatMap(({ ws_employee, ws_date }) => (ws_employee === id ? ws_date : [])).sort()
    // The set drops the second date when both are equal, so a single day shows once. The 3rd, 1st
    // and 7th show as the 1st to the 7th, without a hint of gaps.
    return `${name} ${[...new Set([own[0]!, own.at(-1)!])].map(showDay).join(' - ')}`
  })
  return someOf(named).join(', ')
}
