import type { ExtendedWorkSchedule } from '../../../../common/actions/attendance/schedules/workSchedule.ts'
import type { Handlers } from '../../../core/call.ts'

type All = Handlers<typeof ExtendedWorkSchedule>

/** The handlers of some calls of `ExtendedWorkSchedule`. */
export type ScheduleHandlers<Name extends keyof All = keyof All> = Pick<All, Name>
