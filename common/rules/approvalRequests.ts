import { addDays } from './businessDays.ts'

/** What can be asked for, by `approval_group`. */
export const requestGroups = { leave: 1, changeDate: 2, timeAttendance: 3 } as const
export type RequestGroup = (typeof requestGroups)[keyof typeof requestGroups]

/** Values of `aprq_approval_status`. */
export const statuses = { pending: 0, rejected: 1, approved: 2, inProgress: 3 } as const

/** Route of each kind's entry. */
export const entryRoutes: Readonly<Record<RequestGroup, string>> = {
  [requestGroups.leave]: '/Approval/Transaction/Leave',
  [requestGroups.changeDate]: '/Approval/Transaction/ChangeDate',
  [requestGroups.timeAttendance]: '/Approval/Transaction/TimeAttendanceRequest',
}

/** `aprq_approval_no` of the kinds that have no types to choose from. */
export const fixedTypes = { changeDate: 10000, timeAttendance: 10001 } as const

/** Both dates of a budget without a period, on the wire. */
export const noDate = '0000-00-00'

/**
 * Budgets that ended on this day or later can still be asked of: in January, leave for the days between the years. Those
 * that are still to come and those without a period can too.
 */
export const earliestEnd = (today: string): string => addDays(today, -60)

/** True until a request is approved or rejected. */
export const isWaiting = (status: unknown): boolean => status === statuses.pending || status === statuses.inProgress

/** Days of a request: both ends count, weekends and holidays too. Only a single day can be halved. */
export const requestDayCount = (start: string, end: string, half?: unknown): number =>
  start === end && half ? 0.5 : Math.abs(Date.parse(end) - Date.parse(start)) / 86_400_000 + 1
