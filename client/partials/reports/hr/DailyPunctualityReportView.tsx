/*
 * Puts the punctuality listing into the shared report panel. An item chosen in the panel goes to
 * the screen's table configuration, while grouping is taken from the current search values and
 * columns from the screen.
 */
import { observer } from 'mobx-react-lite'
import type DailyPunctualityReportCtrl from '../../../screens/hranalytics/DailyPunctualityReportCtrl.ts'
import { KvDailyPunctualListing } from './parts/KvDailyPunctualListing.tsx'
import { PanelReport } from './parts/PanelReport.tsx'

export default observer(function DailyPunctualityReportView({ screen }: { screen: DailyPunctualityReportCtrl }) {
  return (
    <PanelReport screen={screen} choose={(item) => screen.configDailyPunctualTable(item)}>
      <KvDailyPunctualListing
        timesheets={screen.timesheets}
        leaves={screen.leaves}
        groupBy={screen.searches.groupBy}
        displayColumns={screen.displayColumns}
      />
    </PanelReport>
  )
})
