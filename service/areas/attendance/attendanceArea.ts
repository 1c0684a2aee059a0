import { attendanceResources } from '../../../common/actions/attendance/attendanceResources.ts'
import { defineArea } from '../defineArea.ts'
import { planRule } from './schedules/planRule.ts'

/** When people are to work, and when they did. */
export const attendanceArea = defineArea({
  resources: attendanceResources,
  handlers: {},
  rules: { WorkSchedule: planRule },
})
