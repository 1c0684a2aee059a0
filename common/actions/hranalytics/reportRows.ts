import type { PlanTimes } from '../../rules/plan.ts'
import type { CheckField, RoundedField } from '../../rules/sheetPairs.ts'

export interface EmployeeNames {
  emp_code: string
  emp_firstname: string | null
  emp_lastname: string | null
  emp_nicname: string | null
}

export interface ReportedEmployee extends EmployeeNames {
  emp_id: number
}

/** Days travel as midnight UTC. */
export interface ReportedPlan extends PlanTimes {
  ws_employee: number
  ws_date: string
  ws_day_type1: number
  /** 0 without a second shift. */
  ws_day_type2: number
}

export type TimeSheet = {
  time_id?: number
  time_checkdate: string
  time_approval_status?: number | null
  /**
   * Somebody forgot to clock, which has cost him hours, and nobody has decided on that day yet. False while the day goes
   * on: he may still be at work, and has no hours for it so far.
   */
  lacks_time?: boolean | null
  /** Its clocks may tell other hours, and nobody has decided on that day yet. */
  is_doubtful?: boolean
} & Partial<
  Record<CheckField | `${CheckField}_loc_addr`, string | null> &
    Record<RoundedField | `${CheckField}_last_mod_by`, number | null>
>

/** One day of approved leave. */
export interface LeaveDayRow {
  ws_employee: number
  ws_date: string
  'ApprovalRequestHeader.ApprovalRequestDetails.aprdt_aprq_no': number | null
  'ApprovalRequestHeader.ApprovalRequestDetails.Approval.approval_name1': string
}

/** An employee with his plans and sheets of a period, oldest first. */
export interface EmployeeAttendance extends ReportedEmployee {
  emp_workpattern_day: number | null
  /** The zone on whose walls the planned times stand. */
  time_zone: string
  WorkSchedules?: ReportedPlan[]
  TimeSheets: TimeSheet[]
  leaves?: LeaveDayRow[]
}

type ListedClock = `time_check${'in' | 'out'}${'' | '2'}`

/** A plan day with its sheet, or a day worked without a plan. The clock times are the company's wall-clock times, written as if they were UTC. */
export type PunctualityListingRow = ReportedEmployee &
  Omit<ReportedPlan, 'ws_employee' | 'ws_day_type1' | 'ws_day_type2'> &
  Record<ListedClock | `${ListedClock}_loc_addr` | `time_rest_check${'in' | 'out'}`, string | null> &
  Record<RoundedField, number | null> &
  Pick<TimeSheet, 'time_approval_status'> & {
    emp_title: string
    /** Empty without a plan. */
    ws_day_type1: number | null
    /** The sheet has a time, in whichever shift. */
    is_clocked: boolean
    /** The shift has not begun yet. */
    is_ahead: boolean
    dept_deptname: string | null
    clockin_action: number | null
    clockout_action: number | null
    station_id_in: string | null
    station_id_out: string | null
  }

export type PlannedHours = Record<`num_${`shift${1 | 2}${'' | '_eot' | '_ot'}` | 'rest' | 'ot_rest'}_hours`, number>

export interface PlanningRow extends EmployeeNames, PlannedHours {
  ws_employee: number
  ws_date: string
  ws_day_type1: number
  approval_name1: string | null
}

export interface ActualSheet extends EmployeeNames, TimeSheet {
  dept_deptname: string | null
}

export interface ActualLeave extends EmployeeNames {
  dept_deptname: string | null
  aprdt_start_date: string
  approval_name1: string
}

export interface CheckInPlace {
  time_checkin_location: string | null
  time_checkin_lat: number
  time_checkin_lon: number
}

export interface CheckIn extends CheckInPlace {
  time_checkin: string
  Employee: ReportedEmployee
}

/** Date and time are UTC. */
export interface RawClockRow extends ReportedEmployee {
  emp_branch: string | null
  stationid: string | null
  clock_date: string
  clock_time: string
  clock_location: string | null
  clock_type: string | null
  /** The thumbnail; "missing" without a photo, "search" for one that has to be fetched. */
  clock_pict: { data: number[] } | string
  clock_full_pict: string
}
