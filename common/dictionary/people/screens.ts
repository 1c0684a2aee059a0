const transactions = (names: readonly string[]) => names.map((name) => `/HumanResource/Transaction/${name}`)
const reports = (names: readonly string[]) => names.map((name) => `/Reports/HumanResource/${name}`)

/** Screens that plan work days. */
export const scheduleScreens: readonly string[] = [
  ...transactions([
    'WorkScheduleCalendar',
    'WorkScheduleGenerate',
    'WorkScheduleImport',
    'FlexibleWorkSchedule',
    'FlexibleWorkScheduleCalendar',
    'FlexibleWorkScheduleCalendarByBranch',
  ]),
  '/SetupUtilities/UserSetup/WorkScheduleCalendar',
]

/** Screens that show what was clocked. */
export const attendanceScreens: readonly string[] = [
  ...transactions(['TimeAttendanceAdjustment']),
  ...reports([
    'ActualAnalysis',
    'ActualAnalysisByBranch',
    'DailyPunctualityChart',
    'DailyPunctualityChartByBranch',
    'FaceWarning',
    'MyTimeClockHistory',
    'OTAnalysis',
    'OTAnalysisByBranch',
    'PlanningAnalysis',
    'RawTimesheet',
    'RawTimesheetByBranch',
    'TimeClockHistoryAtStation',
    'Whereabouts',
  ]),
]

/** Screens that open whole employee records. */
export const personnelScreens: readonly string[] = [
  '/HumanResource/Master/EmployeeByBranchList',
  '/HumanResource/Master/EmployeeByDepartmentListing',
  ...transactions(['FaceRegistration', 'WorkScheduleGenerate']),
  '/SetupUtilities/UserSetup/ImportEmployee',
]
