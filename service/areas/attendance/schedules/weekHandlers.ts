import { daysBetween } from '../../../../common/rules/businessDays.ts'
import { dayTypes } from '../../../../common/rules/plan.ts'
import { badRequest } from '../../../core/appError.ts'
import { sql } from '../../../database/sql.ts'
import { readPeriod } from './periods.ts'
import { readApprovedLeave } from './readApprovedLeave.ts'
import { isActive, readEmployees } from './readEmployees.ts'
import { readWeekOf } from './readWeekOf.ts'
import type { ScheduleHandlers } from './ScheduleHandlers.ts'
import { changePlan } from './settlePlans.ts'
import { readPlans } from './storedPlans.ts'
import { type Meeting, readSent, writePlans } from './writePlans.ts'

const noDocuments = { ws_document_names: null, ws_document1: null, ws_document2: null, ws_document3: null }

/** The week calendars. */
export const weekHandlers: ScheduleHandlers<
  'getFlexibleWorkScheduleCalendar' | 'setFlexibleWorkScheduleCalendar' | 'copyFlexibleWorkScheduleCalendar'
> = {
  async getFlexibleWorkScheduleCalendar(call, { weeks, branch, depart, employees: chosen }) {
    const week = readPeriod(weeks)
    if (daysBetween(...week) > 6) throw badRequest('There is no such period.')
    const employees = await readEmployees(
      call,
      isActive,
      ...(branch ? [sql`emp_branchid = ${branch}`] : []),
      ...(depart?.length ? [sql`emp_deptid = any(${depart})`] : []),
      ...(chosen?.length ? [sql`emp_id = any(${chosen})`] : []),
    )
    const ids = employees.map(({ emp_id }) => emp_id)
    const [plans, leaves, departments] = await Promise.all([
      readPlans(call, ids, ...week),
      readApprovedLeave(call, ids, ...week),
      call.db.rows<{ dept_id: number; dept_deptname: string }>(sql`select dept_id, dept_deptname from thp_department`),
    ])
    return {
      data: employees.map((employee) => ({
        ...employee,
        Department: departments.find(({ dept_id }) => dept_id === employee.emp_deptid) ?? null,
        WorkSchedules: plans.filter(({ ws_employee }) => ws_employee === employee.emp_id),
        ApprovalRequestHeaders: leaves.filter(({ aprq_emp_request }) => aprq_emp_request === employee.emp_id),
      })),
    }
  },

  async setFlexibleWorkScheduleCalendar(call, { data, weeks }) {
    const [plan] = await writePlans(call, await readSent(call, [data]), changePlan)
    return { data: await readWeekOf(call, plan!.ws_employee, weeks) }
  },

  async copyFlexibleWorkScheduleCalendar(call, { data }) {
    // Approval marks are no fields that users set, so they never arrive.
    const copies = await readSent(
      call,
      data.map((record) => ({ ...record, ...noDocuments })),
    )
    const keepLeave: Meeting = (stored, copy) => (stored.ws_day_type1 === dayTypes.leave ? undefined : copy)
    // Whoever copies a week sees no single rest.
    const named = copies.map(() => ({}))
    await writePlans(call, copies, keepLeave, named)
    return { result: true }
  },
}
