/*
 * Resolves a name to a loader in three attempts: the list of period reports, then the page
 * folders, then the document slides. The first hit wins, and undefined leaves the name to others.
 */
import { reportOf } from '../../../common/routes/periodReports.ts'
import type { FamilyMatcher } from '../../core/registry.ts'

/**
 * Keyed by a report's level; figures and weekdays share one screen.
 */
const screens = {
  list: () => import('../../screens/periodreports/ReportListCtrl.ts'),
  figures: () => import('../../screens/periodreports/ReportFiguresCtrl.ts'),
  weekdays: () => import('../../screens/periodreports/ReportFiguresCtrl.ts'),
  documents: () => import('../../screens/periodreports/ReportDocumentsCtrl.ts'),
}

/**
 * The reports by period: screens such as "MonthlyOrderByStoreDrillReportCtrl", pages such as
 * "reports/order/store/MonthlyOrderByStoreReport", and the slides that show a document.
 */
export const reportFamily: FamilyMatcher = (name) => {
  const report = reportOf(name)
  if (report) return { member: name, load: screens[report.level] }
  if (/^reports\/(sales|order|purchase)\//.test(name)) return { member: name, load: () => import('./ReportView.tsx') }
  // A failed match gives null, hence the empty list. "OrderDetailModalCtrl" and
  // "reports/OrderDetailModal" both capture "Order"; the ending then decides between screen and
  // page.
  const [, slide] = /^(?:reports\/)?(Order|Debtor|Creditor)DetailModal(?:Ctrl)?$/.exec(name) ?? []
  if (!slide) return undefined
  const load = name.endsWith('Ctrl')
    ? () => import('../../screens/periodreports/DocumentDetailCtrl.ts')
    : () => import('./DocumentDetailView.tsx')
  return { member: slide, load }
}
