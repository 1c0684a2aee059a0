/*
 * Builds the data of the week calendar from the employees of an answer.
 * `groupCalendarByDepartment` makes one entry per employee, with `attachLeaveToShifts` joining
 * each plan to its leave, and files it under the department. The entries are observable, so a
 * later change to one can reach what displays it.
 */
import dayjs from 'dayjs'
import { observable, observableRef } from 'mobx'
import type {
  Leave,
  LeaveDetail,
  WeekEmployee,
  WeekPlan,
} from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { datesBetween } from '../../../../common/rules/businessDays.ts'
import { tellApart } from '../../../../common/rules/employeeNames.ts'
import { findLeave } from '../../../../common/rules/findLeave.ts'
import type { Employment } from '../../../../common/rules/isEmployed.ts'
import type { Plan } from '../../../../common/rules/plan.ts'
import { decodeHtmlEntity } from '../../../forms/htmlEntities.ts'

export type Week = [monday: string, sunday: string]

/** What the week calendar shows. */
export interface WeekCalendar {
  days: CalendarDay[]
  department: { id: number | null; name: string; employees: CalendarEmployee[] }[]
}

export interface CalendarDay {
  date: string
  text: string
}

export interface CalendarEmployee {
  empId: number
  empTitle: string
  empBranch: number | null
  empWorkPatternDay: number | null
  employment: Employment
  /** Replaced whole by a save. */
  shift: readonly ShownPlan[]
}

/**
 * A plan without a matching leave still passes through, with `wsLeave` undefined.
 */
export interface ShownPlan extends Plan {
  wsLeave?: LeaveDetail
}

/** Plans with the leave that covers them: one of the employee's requests, or the one that a plan brings along. */
export const attachLeaveToShifts = (plans: readonly WeekPlan[], leaves: readonly Leave[] = []): ShownPlan[] =>
  plans.map(({ ApprovalRequestHeader: own, ...plan }) => ({
    ...plan,
    wsLeave: findLeave(own ? [own] : leaves, plan)?.ApprovalRequestDetails[0],
  }))

/** The employees of an answer under their departments, both in the order in which they come. */
export function groupCalendarByDepartment(employees: readonly WeekEmployee[], week: Week): WeekCalendar {
  // A Map keeps the order of insertion, so a department stands where its first employee came, even
  // if the others are scattered through the answer.
  const groups = new Map<number | null, WeekCalendar['department'][number]>()
  // Needs the whole list before the loop starts, since a title has to differ from those of other
  // employees. A missing first or last name leaves no stray space.
  const titleOf = tellApart(employees, ({ emp_firstname, emp_lastname }) =>
    decodeHtmlEntity([emp_firstname, emp_lastname].filter(Boolean).join(' ')),
  )
  for (const employee of employees) {
    // Employees without a department share one group under null.
    const id = employee.Department?.dept_id ?? null
    const name = decodeHtmlEntity(employee.Department?.dept_deptname ?? '')
    if (!groups.has(id)) groups.set(id, { id, name, employees: [] })
    const entry = {
      empId: employee.emp_id,
      empTitle: titleOf(employee),
      empBranch: employee.emp_branchid,
      empWorkPatternDay: employee.emp_workpattern_day,
      employment: employee,
      shift: attachLeaveToShifts(employee.WorkSchedules, employee.ApprovalRequestHeaders),
    }
    // `shift` is watched by reference: a new array is noticed, a change inside the present one is
    // not. `employment` is the employee's whole row and stays unobserved.
    groups.get(id)!.employees.push(observable(entry, { employment: false, shift: observableRef }))
  }
  const days = datesBetween(...week).map((date) => ({ date, text: dayjs(date).format('ddd D') }))
  return { days, department: [...groups.values()] }
}
