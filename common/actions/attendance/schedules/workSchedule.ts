import type { Plan } from '../../../rules/plan.ts'
import { action, type } from '../../action.ts'
import type { DataReply, Noticed, SearchReply } from '../../replies.ts'
import type {
  Mailing,
  MailingOutcome,
  PlannedEmployee,
  ScheduleCalendarRow,
  ScheduleGenerationAnswer,
  ScheduleImportError,
  WeekEmployee,
  WeekPlan,
} from './scheduleRows.ts'

const screens = (...names: string[]) => names.map((name) => `/HumanResource/Transaction/${name}`)
const monthCalendars = [...screens('WorkScheduleCalendar'), '/SetupUtilities/UserSetup/WorkScheduleCalendar']
const editor = screens('FlexibleWorkSchedule')
const weekCalendars = screens('FlexibleWorkScheduleCalendar', 'FlexibleWorkScheduleCalendarByBranch')
const day = { ws_employee: 'integer', ws_date: 'date' } as const
const done = type<{ result: boolean } & Noticed>()

/** The most days from the first to the last date of a period that is generated. */
export const dateRangeLimit = 180

/** Plans as the planners' screens read and write them, each for the employees whom the user reaches. */
export const ExtendedWorkSchedule = {
  getWorkScheduleByYearMonth: action({
    method: 'GET',
    path: '/api/WorkScheduleByYearMonth/:year/:month/:ids',
    right: 'signedIn',
    input: { year: 'integer', month: 'integer', ids: 'integers?' },
    reply: type<DataReply<ScheduleCalendarRow>>(),
  }),
  getEmployee: action({
    method: 'GET',
    path: '/api/WorkSchedule/Employee/:empId',
    right: 'signedIn',
    input: { empId: 'integer' },
    reply: type<PlannedEmployee>(),
  }),
  /** The body is the plan. */
  createWorkSchedule: action({
    method: 'POST',
    path: '/api/WorkScheduleCreate',
    right: { routes: monthCalendars, write: true },
    input: day,
    isOpen: true,
    reply: type<Plan & Noticed>(),
  }),
  /**
   * With another `ws_date`, `data` that holds the double shift's fields moves the day; without them it makes one.
   * `second` is the double shift on a date of its own: both records are stored, or neither. `seen` is the day as the month
   * row showed it: a save that would undo what somebody else has stored since is refused, with the day as `stored`.
   */
  updateWorkSchedule: action({
    method: 'PUT',
    path: '/api/WorkScheduleUpdate/:empId/:workDate',
    right: { routes: monthCalendars, write: true },
    input: { empId: 'integer', workDate: 'date', data: 'record', second: 'record?', seen: 'record?' },
    reply: type<Plan & Noticed>(),
  }),
  searchByRole: action({
    method: 'POST',
    path: '/api/WorkSchedule/searchByRole',
    right: { routes: screens('WorkScheduleListing', 'WorkSchedule') },
    isOpen: true,
    reply: type<SearchReply>(),
  }),

  /** Periods: 1 this week, 2 the next, 3 two months and 4 six from `startMonth` on, 5 from date to date. */
  genarateWorkSchedule: action({
    method: 'PUT',
    path: '/api/WorkSchedule/Genarate',
    right: { routes: screens('WorkScheduleGenerate'), write: true },
    input: {
      workSchedules: {
        data: {
          employees: [{ emp_id: 'integer', isChecked: 'any' }],
          periodId: 'text',
          year: 'integer?',
          startMonth: 'integer?',
          // Sent with every period, so they are read only where they count.
          conditions: { dateFrom: 'text?', dateTo: 'text?' },
        },
      },
    },
    reply: type<ScheduleGenerationAnswer & Noticed>(),
  }),
  /** The form carries the spreadsheet as `excel`. */
  importWorkSchedule: action({
    method: 'PUT',
    path: '/api/WorkSchedule/import',
    body: 'multipart',
    right: { routes: screens('WorkScheduleImport'), write: true },
    input: { excel: 'any' },
    reply: type<{ created: { ws_employee: number; ws_date: string }[]; error: ScheduleImportError[] } & Noticed>(),
  }),

  getFlexibleWorkSchedule: action({
    method: 'PUT',
    path: '/api/WorkSchedule/Flexible/Get',
    isRead: true,
    right: { routes: editor },
    input: { dateFrom: 'date', dateTo: 'date', deptId: 'integer' },
    reply: type<DataReply<Plan & { Employee: PlannedEmployee }>>(),
  }),
  /**
   * Stores all or nothing. `seen` holds for each of `updates` the kind of day with its times as the planner has read
   * them: one that somebody else has changed since is refused. A refusal carries `days`, a list of `RefusedDay`.
   */
  createFlexibleWorkSchedule: action({
    method: 'PUT',
    path: '/api/WorkSchedule/Flexible/Create',
    right: { routes: editor, write: true },
    input: { creates: 'records', updates: 'records', seen: 'records?', sendMail: 'any', searches: 'record?' },
    reply: type<{ result: boolean; mailing?: Mailing } & Noticed>(),
  }),
  /** What became of the mails of a save, once each has been tried. */
  getMailing: action({
    method: 'GET',
    path: '/api/WorkSchedule/Flexible/Mailing/:batch',
    right: { routes: editor, write: true },
    input: { batch: 'text' },
    reply: type<MailingOutcome>(),
  }),
  switchWorkDay: action({
    method: 'PUT',
    path: '/api/WorkSchedule/Flexible/SwitchWorkDay',
    right: { routes: editor, write: true },
    input: { ...day, ws_day_type1: 'integer' },
    reply: done,
  }),
  generateDayOff: action({
    method: 'PUT',
    path: '/api/WorkSchedule/Flexible/DayOffGenerate',
    right: { routes: editor, write: true },
    input: { dayOffArray: [day] },
    reply: done,
  }),
  deleteFlexibleWorkSchedule: action({
    method: 'DELETE',
    path: '/api/WorkSchedule/Flexible/Delete/:ws_employee/:ws_date',
    right: { routes: editor, write: true },
    input: day,
    reply: done,
  }),

  getFlexibleWorkScheduleCalendar: action({
    method: 'PUT',
    path: '/api/WorkSchedule/Flexible/Calendar',
    isRead: true,
    right: { routes: weekCalendars },
    input: { weeks: ['date'], branch: 'integer?', depart: 'integers?', employees: 'integers?' },
    reply: type<DataReply<WeekEmployee>>(),
  }),
  /**
   * Changes the fields of `data`. `seen` is the kind of day with its times as the planner has read them, empty for a day
   * without a plan: a save that would undo what somebody else has stored since is refused. Answers the employee's plans
   * of the week.
   */
  setFlexibleWorkScheduleCalendar: action({
    method: 'PUT',
    path: '/api/WorkSchedule/Flexible/Calendar/Save',
    right: { routes: weekCalendars, write: true },
    input: { data: 'record', seen: 'record?', weeks: ['date'] },
    reply: type<DataReply<WeekPlan> & Noticed>(),
  }),
  copyFlexibleWorkScheduleCalendar: action({
    method: 'PUT',
    path: '/api/WorkSchedule/Flexible/Calendar/Copy',
    right: { routes: weekCalendars, write: true },
    input: { data: 'records' },
    reply: done,
  }),
}
