import { attendanceResources } from '../../../common/actions/attendance/attendanceResources.ts'
import { defineArea } from '../defineArea.ts'
import { branchMapHandlers, plannedEmployeeHandlers } from './schedules/lookUpHandlers.ts'
import { clockRules } from './clocks/clockRules.ts'
import { clockEmployeeHandlers, faceHandlers } from './clocks/employeeHandlers.ts'
import { timeAttendanceHandlers } from './clocks/timeAttendanceHandlers.ts'
import { timeSheetHandlers } from './clocks/timeSheetHandlers.ts'
import { timePatternRule } from './schedules/demandOrder.ts'
import { employmentRule } from './schedules/followEmployment.ts'
import { holidayRule } from './schedules/holidayRule.ts'
import { planRule } from './schedules/planRule.ts'
import { tellOfHours, tellOfWeek } from './schedules/tellOutdated.ts'
import { workScheduleHandlers } from './schedules/workScheduleHandlers.ts'

/** When people are to work, and when they did. */
export const attendanceArea = defineArea({
  resources: attendanceResources,
  handlers: {
    ExtendedEmployee: { ...plannedEmployeeHandlers, ...clockEmployeeHandlers },
    ExtendedEmployeeBranchMap: branchMapHandlers,
    ExtendedWorkSchedule: workScheduleHandlers,
    ExtendedEmployeeFaces: faceHandlers,
    ExtendedTimeAttendance: timeAttendanceHandlers,
    ExtendedTimeSheet: timeSheetHandlers,
  },
  rules: {
    Employee: employmentRule,
    Holiday: holidayRule,
    TimePattern: { ...timePatternRule, follow: tellOfHours },
    WeeklyPattern: { follow: tellOfWeek },
    WorkSchedule: planRule,
    ...clockRules,
  },
})
