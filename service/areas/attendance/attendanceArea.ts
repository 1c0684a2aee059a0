import { attendanceResources } from '../../../common/actions/attendance/attendanceResources.ts'
import { defineArea } from '../defineArea.ts'
import { branchMapHandlers, plannedEmployeeHandlers } from './schedules/lookUpHandlers.ts'
import { planRule } from './schedules/planRule.ts'
import { workScheduleHandlers } from './schedules/workScheduleHandlers.ts'

/** When people are to work, and when they did. */
export const attendanceArea = defineArea({
  resources: attendanceResources,
  handlers: {
    ExtendedEmployee: { ...plannedEmployeeHandlers },
    ExtendedEmployeeBranchMap: branchMapHandlers,
    ExtendedWorkSchedule: workScheduleHandlers,
  },
  rules: { WorkSchedule: planRule },
})
