import { plainCode } from '../../../../common/rules/clockCodes.ts'
import type { Db } from '../../../database/database.ts'
import { fixed, raw, Slot, sql } from '../../../database/sql.ts'

/** Those who can clock. */
export const isWorking = raw('emp_active = 1 and emp_sys_delete_flag = 0')

/** A look-up of the working employees whom these codes name, whole, without blanks and in any case. */
export async function findByCodes(db: Db, codes: readonly string[]): Promise<(code: string) => number | undefined> {
  const plain = codes.map(plainCode).filter((code) => code && !code.includes('\0'))
  const found = plain.length ? await db.rows<{ emp_id: number; emp_code: string }>(selectByCodes(plain)) : []
  const exact = new Map(found.map(({ emp_code, emp_id }) => [emp_code.toLowerCase(), emp_id]))
  const alike = new Map(found.map(({ emp_code, emp_id }) => [plainCode(emp_code), emp_id]))
  return (code) => exact.get(code.trim().toLowerCase()) ?? alike.get(plainCode(code))
}

/** The working employees of active users, by user. */
export async function findByUsers(db: Db, users: readonly number[]): Promise<Map<number, number>> {
  const found = users.length ? await db.rows<{ user_no: number; emp_id: number }>(selectByUsers(users)) : []
  return new Map(found.map(({ user_no, emp_id }) => [user_no, emp_id]))
}

const selectByCodes = fixed(
  'employees by code',
  sql`select emp_id, emp_code from thp_employee
    where lower(replace(emp_code, ' ', '')) = any(${new Slot(0)}::text[]) and ${isWorking}`,
)

const selectByUsers = fixed(
  'employees by user',
  sql`select user_no, emp_id from usermst join thp_employee on emp_id = user_emp_id
    where user_no = any(${new Slot(0)}::int[]) and user_active = 1 and user_sys_delete_flag = 0 and ${isWorking}`,
)
