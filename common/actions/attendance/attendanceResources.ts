import { ExtendedEmployeeBranchMap, plannedEmployees } from './schedules/plannedEmployees.ts'
import { ExtendedWorkSchedule } from './schedules/workSchedule.ts'

export const attendanceResources = {
  ExtendedEmployee: { ...plannedEmployees },
  ExtendedEmployeeBranchMap,
  ExtendedWorkSchedule,
}
