import type { scheduleAnalyses } from '../../../common/actions/hranalytics/analyses.ts'
import { reportRoutes } from '../../../common/actions/hranalytics/reportRoutes.ts'
import type { LeaveDayRow } from '../../../common/actions/hranalytics/reportRows.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { readAttendance } from './readAttendance.ts'
import { readLeaveDays } from './readLeaveDays.ts'
import { readPlanning } from './readPlanning.ts'
import { readPunctuality } from './readPunctuality.ts'
import { type Scope, scopeOf } from './scope.ts'

export const scheduleHandlers: Handlers<typeof scheduleAnalyses> = {
  async getDailyPunctuality(call, search) {
    const scope = scopeOf(call, reportRoutes.punctuality, search)
    const ws = await listLeave(call, scope)
    if (search.employees !== undefined) return { data: await readAttendance(call, scope, 'punctuality'), ws }
    return { data: await readPunctuality(call, scope), ws, setting: 1 }
  },
  async getDailyPunctualityEss(call, search) {
    const scope = scopeOf(call, 'selfService', search)
    return { data: await readAttendance(call, scope, 'punctuality'), ws: await listLeave(call, scope) }
  },
  getOTAnalysis: async (call, search) => ({
    data: await readAttendance(call, scopeOf(call, reportRoutes.overtime, search), 'overtime'),
  }),
  async getOTAnalysisEss(call, { locationId, ...search }) {
    const scope = scopeOf(call, 'selfService', { ...search, branchId: locationId ?? search.branchId })
    return { data: await readAttendance(call, scope, 'overtime') }
  },
  getPlanningAnalysis: async (call, search) => ({
    data: await readPlanning(call, scopeOf(call, reportRoutes.planning, search)),
  }),
}

const listLeave = async (call: Call, scope: Scope): Promise<LeaveDayRow[]> =>
  (await readLeaveDays(call, scope)).map(({ ws_employee, ws_date, aprq_no, approval_name1 }) => ({
    ws_employee,
    ws_date,
    'ApprovalRequestHeader.ApprovalRequestDetails.aprdt_aprq_no': aprq_no,
    'ApprovalRequestHeader.ApprovalRequestDetails.Approval.approval_name1': approval_name1,
  }))
