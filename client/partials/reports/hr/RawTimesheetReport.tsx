/*
 * Shows raw clock records as a table by employee, with a search box and the full picture of a
 * clock. Beside the visible table a second one, "rawdata", is offered for the copy menu's sheet
 * and is not drawn in the page itself.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { CopyMenu } from '../../../components/grid/CopyMenu.tsx'
import { offerTable } from '../../../components/grid/print.ts'
import { KvSearchBox } from '../../../components/KvSearchBox.tsx'
import { PanelPage } from '../../../components/PanelPage.tsx'
import type RawTimesheetReportCtrl from '../../../screens/hranalytics/RawTimesheetReportCtrl.ts'
import { drawTable } from './parts/drawTable.ts'
import { FullPicture } from './parts/FullPicture.tsx'
import { ReportTableView } from './parts/ReportTableView.tsx'

export default observer(function RawTimesheetReport({ screen }: { screen: RawTimesheetReportCtrl }) {
  // The name must equal the copy menu's sheetId. The function reads the screen's rawdata when it
  // is called, so a later search needs no new offer; the effect runs again for another screen.
  useEffect(() => offerTable('rawdata', () => drawTable(screen.rawdata)), [screen])
  return (
    <PanelPage
      title={screen.pageTitle}
      tools={<CopyMenu text="Raw time sheet report" id="emplist" sheetId="rawdata" />}
      result={screen.clocks}
      side={
        <KvSearchBox
          columns={screen.searchOptions}
          values={screen.searches}
          inert={!screen.isGranted}
          search={() => void screen.getRawTimesheet()}
        />
      }
    >
      <ReportTableView id="emplist" table={screen.emplist} isUnasked={!screen.clocks} isRoomy />
      <FullPicture screen={screen} />
    </PanelPage>
  )
})
