import { action, notOffered, type } from '../action.ts'
import type { DataReply } from '../replies.ts'
import { reportRoutes } from './reportRoutes.ts'
import type {
  ActualLeave,
  ActualSheet,
  CheckIn,
  CheckInPlace,
  EmployeeAttendance,
  LeaveDayRow,
  PlanningRow,
  PunctualityListingRow,
  RawClockRow,
  ReportedEmployee,
} from './reportRows.ts'

/** What every report may be narrowed by. `byBranch` keeps a user who also holds the plain route to his branches. */
const search = {
  dateFrom: 'date?',
  dateTo: 'date?',
  branchId: 'integers?',
  departmentId: 'integers?',
  deptId: 'integers?',
  employee: 'integers?',
  employees: 'integers?',
  timeZone: 'text?',
  byBranch: 'flag?',
} as const

const attendances = type<DataReply<EmployeeAttendance>>()

/** The analyses of `ExtendedWorkSchedule`. Self-service reaches the user and the departments that he manages. */
export const scheduleAnalyses = {
  /** A row for each plan day; with `employees` in the request, even an empty list, one for each employee. */
  getDailyPunctuality: action({
    method: 'PUT',
    path: '/api/WorkSchedule/DailyPunctuality',
    isRead: true,
    right: { routes: reportRoutes.punctuality },
    input: search,
    reply: type<{ data: PunctualityListingRow[] | EmployeeAttendance[]; ws: LeaveDayRow[]; setting?: 1 }>(),
  }),
  getDailyPunctualityEss: action({
    method: 'PUT',
    path: '/api/WorkSchedule/DailyPunctuality/Ess',
    isRead: true,
    right: 'signedIn',
    input: search,
    reply: type<DataReply<EmployeeAttendance> & { ws: LeaveDayRow[] }>(),
  }),
  getOTAnalysis: action({
    method: 'POST',
    path: '/api/WorkSchedule/OTAnalysis',
    right: { routes: reportRoutes.overtime },
    input: search,
    /** `unplaced` names who has hours too, but no department or branch to be found by. */
    reply: type<DataReply<EmployeeAttendance> & { unplaced: string[] }>(),
  }),
  getOTAnalysisEss: action({
    method: 'POST',
    path: '/api/WorkSchedule/OTAnalysis/Ess',
    right: 'signedIn',
    input: { ...search, locationId: 'integers?' },
    reply: attendances,
  }),
  getPlanningAnalysis: action({
    method: 'POST',
    path: '/api/WorkSchedule/PlanningAnalysis',
    right: { routes: reportRoutes.planning },
    input: search,
    reply: type<DataReply<PlanningRow>>(),
  }),
}

/** Where street pictures come from, and whom the map credits for them; both empty without such a server. */
export interface MapTiles {
  url: string
  credit: string
}

/** The analyses of `ExtendedTimeSheet`. */
export const sheetAnalyses = {
  /** Every sheet, and the approved leave that starts in the period; `time_zone` is the company's. */
  actualAnalysisReport: action({
    method: 'POST',
    path: '/api/TimeSheet/ActualAnalysis',
    right: { routes: reportRoutes.actual },
    input: search,
    reply: type<{ data: ActualSheet[]; leaves: ActualLeave[]; time_zone: string }>(),
  }),
  getEmployeeWhereabouts: action({
    method: 'PUT',
    path: '/api/EmployeeWhereabouts',
    isRead: true,
    right: { routes: reportRoutes.whereabouts },
    input: { ...search, dateSearchFrom: 'date', dateSearchTo: 'date', employeeIds: 'integers?' },
    reply: type<{ groupLocations: CheckInPlace[]; data: CheckIn[] }>(),
  }),
  getMapTiles: action({
    method: 'GET',
    path: '/api/EmployeeWhereabouts/MapTiles',
    right: { routes: reportRoutes.whereabouts },
    reply: type<MapTiles>(),
  }),
}

export const ReportTimeSheet = {
  search: notOffered('PUT', '/api/MyTimeClockHistory'),
  /** Everybody reads his own clocks. */
  getRawTimeSheets: action({
    method: 'POST',
    path: '/api/TimeSheet/EmployeeWithTimeSheet',
    right: 'signedIn',
    input: { ...search, empId: 'integers?', clockType: 'integer?' },
    reply: type<DataReply<RawClockRow>>(),
  }),
}

/** The calls of `ExtendedEmployee` that the reports ask. */
export const reportedEmployees = {
  getEmployeeByUserId: action({
    method: 'GET',
    path: '/api/Employee/EmployeeByUserId',
    right: 'signedIn',
    reply: type<{ 'Employee.emp_id': number }>(),
  }),
  /** The user's own branches, joined by commas; null without any. */
  getManagerWithBranch: action({
    method: 'GET',
    path: '/api/Employee/ManagerWithBranch/:empId',
    right: 'signedIn',
    input: { empId: 'integer' },
    reply: type<{ data: { 'EmployeeBranchMaps.cbIds': string | null } }>(),
  }),
  getEmployeesByBranchIds: action({
    method: 'POST',
    path: '/api/Employee/EmployeeListByBranchIds/',
    right: 'signedIn',
    input: { branchIds: 'integers?' },
    reply: type<{ subordinates: ReportedEmployee[] }>(),
  }),
  getSubordinates: notOffered('GET', '/api/Employee/Subordinates'),
  getSubordinatesBySupId: notOffered('GET', '/api/Employee/Subordinates/:supId'),
  getSupervisors: notOffered('GET', '/api/Employee/Supervisors/:deptId'),
  getSubordinateWithSupervisor: notOffered('GET', '/api/Employee/getSubordinate/Supervisor'),
}
