/*
 * Hands the screen's table configuration to the shared data listing and passes no search of its
 * own.
 */
import { KvDataListing } from '../../../components/grid/KvDataListing.tsx'
import type FaceWarningReportCtrl from '../../../screens/hranalytics/FaceWarningReportCtrl.ts'

export default function FaceWarningReport({ screen }: { screen: FaceWarningReportCtrl }) {
  return <KvDataListing pageTitle="FaceWarningReport" tableConfig={screen.tableConfig} />
}
