/*
 * Shows the clock records of a station in the shared data listing. Promise.resolve gives the
 * listing a promise whether the screen's search returns one or a plain value.
 */
import { KvDataListing } from '../../../components/grid/KvDataListing.tsx'
import type TimeClockHistoryAtStationCtrl from '../../../screens/hranalytics/TimeClockHistoryAtStationCtrl.ts'

export default function TimeClockHistoryAtStation({ screen }: { screen: TimeClockHistoryAtStationCtrl }) {
  return (
    <KvDataListing
      pageTitle="Time Clock History"
      tableConfig={screen.tableConfig}
      search={(fields) => Promise.resolve(screen.search(fields))}
    />
  )
}
