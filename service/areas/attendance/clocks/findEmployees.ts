import { plainCode } from '../../../../common/rules/clockCodes.ts'
import type { Db } from '../../../database/database.ts'
import { fixed, listSlot, raw, type Sql, sql } from '../../../database/sql.ts'

/** Those who can clock. */
export const isWorking = raw('emp_active = 1 and emp_sys_delete_flag = 0')

/** A look-up of the working employees whom these codes name, whole, without blanks and in any case. */
export async function findByCodes(db: Db, codes: readonly string[]): Promise<(code: string) => number | undefined> {
  const asTyped = (code: string) => code.trim().toLowerCase()
  const exact = await readByCodes(db, selectExact, codes.map(asTyped))
  // Only what was typed with other blanks than it has costs a look at everyone.
  const alike = await readByCodes(db, selectAlike, codes.filter((code) => !exact.has(asTyped(code))).map(plainCode))
  return (code) => exact.get(asTyped(code)) ?? alike.get(plainCode(code))
}

async function readByCodes(db: Db, select: (codes: unknown) => Sql, codes: readonly string[]) {
  const wanted = codes.filter((code) => code && !code.includes('\0'))
  const found = wanted.length ? await db.rows<{ code: string; emp_id: number }>(select(wanted)) : []
  return new Map(found.map(({ code, emp_id }) => [code, emp_id]))
}

/** The working employees of active users, by user. */
export async function findByUsers(db: Db, users: readonly number[]): Promise<Map<number, number>> {
  const found = users.length ? await db.rows<{ user_no: number; emp_id: number }>(selectByUsers(users)) : []
  return new Map(found.map(({ user_no, emp_id }) => [user_no, emp_id]))
}

const selectBy = (name: string, code: Sql) =>
  fixed(
    name,
    sql`select emp_id, ${code} as code from thp_employee where ${code} = any(${listSlot(0, 'text')}) and ${isWorking}`,
  )
const selectExact = selectBy('employees by code', raw('lower(emp_code)'))
const selectAlike = selectBy('employees by plain code', raw("lower(replace(emp_code, ' ', ''))"))

const selectByUsers = fixed(
  'employees by user',
  sql`select user_no, emp_id from usermst join thp_employee on emp_id = user_emp_id
    where user_no = any(${listSlot(0, 'int')}) and user_active = 1 and user_sys_delete_flag = 0 and ${isWorking}`,
)
