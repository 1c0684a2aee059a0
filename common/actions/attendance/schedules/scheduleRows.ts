import type { Employment } from '../../../rules/isEmployed.ts'
import type { Plan } from '../../../rules/plan.ts'

/** What names an employee. */
export interface NamedEmployee {
  emp_id: number
  emp_code: string
  emp_firstname: string | null
  emp_lastname: string | null
  emp_nicname: string | null
}

/** An employee as planners see him. */
export interface PlannedEmployee extends NamedEmployee, Employment {
  emp_active: number
  emp_deptid: number | null
  emp_branchid: number | null
  emp_workpattern_day: number | null
}

/** The times of a month row, each with the field of the plan that it shows. */
export const monthRowTimes = {
  start_time1: 'ws_normal_start1',
  end_time1: 'ws_normal_end1',
  start_time2: 'ws_normal_start2',
  end_time2: 'ws_normal_end2',
  start_early_ot1: 'ws_ot_early_start',
  end_early_ot1: 'ws_ot_early_end',
  start_ot1: 'ws_ot_start1',
  end_ot1: 'ws_ot_end1',
  start_early_ot2: 'ws_ot_early_start2',
  end_early_ot2: 'ws_ot_early_end2',
  start_ot2: 'ws_ot_start2',
  end_ot2: 'ws_ot_end2',
} as const

/** One employee's day in a month calendar. */
export interface ScheduleCalendarRow extends Record<keyof typeof monthRowTimes, string | null> {
  emp_id: number
  work_date: string
  work_day_type: number
  planned: boolean
  /** From the first shift's start to the last one's end; the whole day on all but work days. */
  start_time: string
  end_time: string
}

export interface GeneratedEmployee {
  emp_id: number
  emp_code: string
  text: string
}

export interface ScheduleGenerationAnswer {
  /** Number of employees who got a day written. */
  rowAffected: number
  empGenerated: GeneratedEmployee[]
  empNoPattern: GeneratedEmployee[]
}

/** A day that stood in the way of a save; `reason` is a translation key. */
export interface RefusedDay {
  ws_employee: number
  ws_date: string
  reason: string
  /** The kind of day with its times as they are stored; empty when the day has no plan any more. */
  stored: Partial<Plan>
}

/** The mails that tell employees their plans, as they are handed over. */
export interface Mailing {
  /** By this their outcome is asked for. */
  batch: string
  mails: number
  /** Names of those for whom no address is known. */
  unreached: string[]
}

export interface MailingOutcome {
  /** Names of those whose address the mail server refuses. */
  refused: string[]
  /** Names of those whose mail the server doesn't take yet. */
  kept: string[]
}

/** A row of a sheet that was not stored, as it stood there; `description` is a translation key. */
export interface ScheduleImportError {
  ws_employee: string
  ws_date: string
  name: string
  pattern: string
  description: string
}

export interface LeaveDetail {
  aprdt_objective: number
  aprdt_start_date: string
  aprdt_end_date: string
  aprdt_time_options: number | null
  aprdt_description: string | null
  Approval: { approval_name1: string }
}

/** An approved request for leave with its days. */
export interface Leave {
  aprq_no: number
  aprq_emp_request: number
  ApprovalRequestDetails: LeaveDetail[]
}

/** A plan as the saves of the week calendar answer it. */
export interface WeekPlan extends Plan {
  ApprovalRequestHeader?: Leave | null
}

/** A row of the week calendar. */
export interface WeekEmployee extends PlannedEmployee {
  Department: { dept_id: number; dept_deptname: string } | null
  WorkSchedules: Plan[]
  ApprovalRequestHeaders: Leave[]
}
