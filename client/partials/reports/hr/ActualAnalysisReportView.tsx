/*
 * Turns the screen's report into a listing inside the shared report panel. The listing is its own
 * observer, so what actualListing reads is tracked there.
 */
import { observer } from 'mobx-react-lite'
import type ActualAnalysisReportCtrl from '../../../screens/hranalytics/ActualAnalysisReportCtrl.ts'
import { actualListing, type ActualReport } from '../../../screens/hranalytics/actualListing.ts'
import { PanelReport } from './parts/PanelReport.tsx'
import { ReportTableView } from './parts/ReportTableView.tsx'

export default observer(function ActualAnalysisReportView({ screen }: { screen: ActualAnalysisReportCtrl }) {
  return (
    <PanelReport screen={screen}>
      <KvActualAnalysisListing id={screen.tableId} report={screen.report} />
    </PanelReport>
  )
})

/**
 * Without a report an empty one is listed, and isUnasked tells that apart from an answer with no
 * rows.
 */
const KvActualAnalysisListing = observer(({ id, report }: { id: string; report?: ActualReport }) => (
  <ReportTableView id={id} table={actualListing(report ?? { data: [], leaves: [] })} isUnasked={!report} />
))
