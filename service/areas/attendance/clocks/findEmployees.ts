import { readingsOf } from '../../../../common/rules/clockCodes.ts'
import { makeCode } from '../../../../common/rules/makeAlike.ts'
import type { Db } from '../../../database/database.ts'
import { fixed, listSlot, raw, type Sql, sql } from '../../../database/sql.ts'

/** Those who can clock. */
export const isWorking = raw('emp_active = 1 and emp_sys_delete_flag = 0')
/** Those whose earlier clocks may still arrive: whoever is inactive by now worked when he made them. */
const isKept = raw('emp_sys_delete_flag = 0')

/**
 * A look-up of the working employees whom these codes name, whole, without blanks and in any case. `isQueued`: inactive
 * ones count too, since the clocks were made earlier.
 */
export async function findByCodes(
  db: Db,
  codes: readonly string[],
  isQueued = false,
): Promise<(code: string) => number | undefined> {
  const asTyped = (code: string) => makeCode(code).toLowerCase()
  const { selectExact, selectAlike } = isQueued ? amongKept : amongWorking
  const exact = await readByCodes(db, selectExact, codes.map(asTyped))
  // Only what was typed with other blanks than it has, or on a Thai keyboard, costs a look at everyone.
  const others = codes.filter((code) => !exact.has(asTyped(code)))
  const alike = await readByCodes(db, selectAlike, others.flatMap(readingsOf))
  const findAlike = (code: string) => readingsOf(code).flatMap((read) => alike.get(read) ?? [])[0]
  return (code) => exact.get(asTyped(code)) ?? findAlike(code)
}

async function readByCodes(db: Db, select: (codes: unknown) => Sql, codes: readonly string[]) {
  const wanted = codes.filter((code) => code && !code.includes('\0'))
  const found = wanted.length ? await db.rows<{ code: string; emp_id: number }>(select(wanted)) : []
  return new Map(found.map(({ code, emp_id }) => [code, emp_id]))
}

/** The working employees of active users, by user. `isQueued`: whoever is inactive by now counts too. */
export async function findByUsers(db: Db, users: readonly number[], isQueued = false): Promise<Map<number, number>> {
  const select = isQueued ? selectKeptByUsers : selectByUsers
  const found = users.length ? await db.rows<{ user_no: number; emp_id: number }>(select(users)) : []
  return new Map(found.map(({ user_no, emp_id }) => [user_no, emp_id]))
}

/** Whether these employees are still kept. Nothing for one who was lost, as when an older backup was restored. */
export async function findKept(db: Db, employees: readonly number[]): Promise<ReadonlyMap<number, boolean>> {
  const found = employees.length ? await db.rows<{ emp_id: number; isKept: boolean }>(selectKept(employees)) : []
  return new Map(found.map((one) => [one.emp_id, one.isKept]))
}

/** Of several who have a code by other blanks, the last counts: one who works. */
const selectBy = (name: string, code: Sql, who: Sql) =>
  fixed(
    name,
    sql`select emp_id, ${code} as code from thp_employee where ${code} = any(${listSlot(0, 'text')}) and ${who}
      order by emp_active`,
  )
const exactCode = raw('lower(emp_code)')
const plain = raw("lower(replace(emp_code, ' ', ''))")
const amongWorking = {
  selectExact: selectBy('employees by code', exactCode, isWorking),
  selectAlike: selectBy('employees by plain code', plain, isWorking),
}
const amongKept = {
  selectExact: selectBy('all employees by code', exactCode, isKept),
  selectAlike: selectBy('all employees by plain code', plain, isKept),
}

const selectKept = fixed(
  'kept employees',
  sql`select emp_id, ${isKept} as "isKept" from thp_employee where emp_id = any(${listSlot(0, 'int')})`,
)

const selectByUsers = fixed(
  'employees by user',
  sql`select user_no, emp_id from usermst join thp_employee on emp_id = user_emp_id
    where user_no = any(${listSlot(0, 'int')}) and user_active = 1 and user_sys_delete_flag = 0 and ${isWorking}`,
)
const selectKeptByUsers = fixed(
  'all employees by user',
  sql`select user_no, emp_id from usermst join thp_employee on emp_id = user_emp_id
    where user_no = any(${listSlot(0, 'int')}) and ${isKept}`,
)
