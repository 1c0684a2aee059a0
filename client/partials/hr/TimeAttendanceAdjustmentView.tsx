/*
 * Shows the screen's `tableConfig` in the shared listing under this page's title; the view adds no
 * state or handlers.
 */
import { KvDataListing } from '../../components/grid/KvDataListing.tsx'
import type TimeAttendanceAdjustmentCtrl from '../../screens/attendance/clocks/TimeAttendanceAdjustmentCtrl.ts'

export default function TimeAttendanceAdjustmentView({ screen }: { screen: TimeAttendanceAdjustmentCtrl }) {
  return <KvDataListing pageTitle="TimeAttendanceAdjustment" tableConfig={screen.tableConfig} />
}
