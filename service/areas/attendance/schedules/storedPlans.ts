import { workSchedule } from '../../../../common/dictionary/people/workSchedule.ts'
import type { Plan } from '../../../../common/rules/plan.ts'
import type { Call } from '../../../core/call.ts'
import { type Sql, sql } from '../../../database/sql.ts'

/** Who stored a plan and when. */
export const stamped = ['ws_first_add_date', 'ws_sys_last_mod_date', 'ws_sys_last_mod_user', 'ws_sys_delete_flag']
/** All other columns of a plan. */
export const planFields = Object.keys(workSchedule.columns).filter((field) => !stamped.includes(field))

/** One employee's day. */
export type Day = Pick<Plan, 'ws_employee' | 'ws_date'>

/** Stands for a day in maps and sets. */
export const keyOf = ({ ws_employee, ws_date }: Day): string => `${ws_employee} ${ws_date}`

/** The employees of some days, each once. */
export const employeesOf = (days: readonly Day[]): number[] => [...new Set(days.map((day) => day.ws_employee))]

/** Days as a query in brackets, with the columns `ws_employee` and `ws_date`. */
export const selectDays = (days: readonly Day[]): Sql =>
  sql`(select * from unnest(${days.map((day) => day.ws_employee)}::integer[], ${days.map((day) => day.ws_date)}::date[])
    as days (ws_employee, ws_date))`

/** Lets others who plan or clock these employees wait until this transaction ends. */
export async function lockEmployees({ db }: Call, employeeIds: readonly number[]): Promise<void> {
  await db.run(sql`select from thp_employee where emp_id = any(${employeeIds}) order by emp_id for no key update`)
}

/** The plans that some days have, by `keyOf`. Nobody else changes these days until the transaction ends. */
export async function holdDays(call: Call, days: readonly Day[]): Promise<Map<string, Plan>> {
  await lockEmployees(call, employeesOf(days))
  const plans = await call.db.rows<Plan>(
    sql`select * from thp_workschedule where (ws_employee, ws_date) in ${selectDays(days)} and ws_sys_delete_flag = 0`,
  )
  return new Map(plans.map((plan) => [keyOf(plan), plan]))
}

/** The plans of some employees from one date to another, in the order of the employees, then by date. */
export const readPlans = ({ db }: Call, employeeIds: readonly number[], from: string, to: string): Promise<Plan[]> =>
  db.rows<Plan>(sql`select * from thp_workschedule
    where ws_employee = any(${employeeIds}) and ws_date between ${from} and ${to} and ws_sys_delete_flag = 0
    order by array_position(${employeeIds}, ws_employee), ws_date`)
