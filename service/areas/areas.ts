import type { declared } from '../../common/actions/declared.ts'
import { accessArea } from './access/accessArea.ts'
import { adminArea } from './admin/adminArea.ts'
import { accountingArea } from './accounting/accountingArea.ts'
import { attendanceArea } from './attendance/attendanceArea.ts'
import { approvalArea } from './approval/approvalArea.ts'
import { companiesArea } from './companies/companiesArea.ts'
import { dashboardArea } from './dashboard/dashboardArea.ts'
import { filesArea } from './files/filesArea.ts'
import { hranalyticsArea } from './hranalytics/hranalyticsArea.ts'
import { ledgerArea } from './ledger/ledgerArea.ts'
import { masterdataArea } from './masterdata/masterdataArea.ts'
import { notificationsArea } from './notifications/notificationsArea.ts'
import { periodreportsArea } from './periodreports/periodreportsArea.ts'
import { posArea } from './pos/posArea.ts'
import { reportsArea } from './reports/reportsArea.ts'
import { salesArea } from './sales/salesArea.ts'
import type { Area } from './defineArea.ts'

/** The business of the service. The compiler names an area whose calls are declared and not served. */
export const areas: readonly Area[] = Object.values({
  access: accessArea,
  admin: adminArea,
  accounting: accountingArea,
  attendance: attendanceArea,
  approval: approvalArea,
  companies: companiesArea,
  dashboard: dashboardArea,
  files: filesArea,
  hranalytics: hranalyticsArea,
  ledger: ledgerArea,
  masterdata: masterdataArea,
  notifications: notificationsArea,
  periodreports: periodreportsArea,
  pos: posArea,
  reports: reportsArea,
  sales: salesArea,
} satisfies Record<keyof typeof declared, Area> & Record<string, Area>)
