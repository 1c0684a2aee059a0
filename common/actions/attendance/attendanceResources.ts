/*
 * Gathers the clocking and scheduling actions into one object keyed by resource, with
 * `ExtendedEmployee` joined from two sources.
 */
import { ExtendedEmployee as employeesAtClocks, ExtendedEmployeeFaces } from './clocks/employee.ts'
import { ExtendedTimeAttendance } from './clocks/timeAttendance.ts'
import { ExtendedTimeSheet } from './clocks/timeSheet.ts'
import { ExtendedEmployeeBranchMap, plannedEmployees } from './schedules/plannedEmployees.ts'
import { ExtendedWorkSchedule } from './schedules/workSchedule.ts'

/**
 * The two halves of `ExtendedEmployee` share no action name; if they did, the clock side, spread
 * last, would silently win.
 */
export const attendanceResources = {
  ExtendedEmployee: { ...plannedEmployees, ...employeesAtClocks },
  ExtendedEmployeeBranchMap,
  ExtendedEmployeeFaces,
  ExtendedTimeAttendance,
  ExtendedTimeSheet,
  ExtendedWorkSchedule,
}
