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

/** Screens of those who keep the employees of their own departments or branches. */
export const ownPeopleScreens = {
  departmentEntry: '/HumanResource/Master/EmployeeByDepartment',
  departmentListing: '/HumanResource/Master/EmployeeByDepartmentListing',
  branchListing: '/HumanResource/Master/EmployeeByBranchList',
} as const
