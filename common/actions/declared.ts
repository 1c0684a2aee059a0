import type { Resource } from './action.ts'
import { accessResources } from './access/accessResources.ts'
import { adminResources } from './admin/adminResources.ts'
import { accountingResources } from './accounting/accountingResources.ts'
import { attendanceResources } from './attendance/attendanceResources.ts'
import { approvalResources } from './approval/approvalResources.ts'
import { companiesResources } from './companies/companiesResources.ts'
import { dashboardResources } from './dashboard/dashboardResources.ts'
import { filesResources } from './files/filesResources.ts'
import { hranalyticsResources } from './hranalytics/hranalyticsResources.ts'
import { masterdataResources } from './masterdata/masterdataResources.ts'
import { notificationsResources } from './notifications/notificationsResources.ts'
import { periodreportsResources } from './periodreports/periodreportsResources.ts'
import { posResources } from './pos/posResources.ts'
import { reportsResources } from './reports/reportsResources.ts'
import { salesResources } from './sales/salesResources.ts'

/**
 * Every special call by area and resource. Several areas may each give some calls of one resource. Only the list of the
 * service's areas and the look-up by name import it; screens import their resource itself.
 */
export const declared = {
  access: accessResources,
  admin: adminResources,
  accounting: accountingResources,
  attendance: attendanceResources,
  approval: approvalResources,
  companies: companiesResources,
  dashboard: dashboardResources,
  files: filesResources,
  hranalytics: hranalyticsResources,
  masterdata: masterdataResources,
  notifications: notificationsResources,
  periodreports: periodreportsResources,
  pos: posResources,
  reports: reportsResources,
  sales: salesResources,
} satisfies Record<string, Record<string, Resource>>
