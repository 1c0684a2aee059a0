/*
 * Lays out the overtime analysis: search box at the side, chart in the page, and above the chart a
 * list of hours that could not be placed. The search goes to the screen, whose timesheets then
 * feed the chart. Further choices given as children stand inside the search box.
 */
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { CopyMenu } from '../../../components/grid/CopyMenu.tsx'
import { KvRejectMessages } from '../../../components/KvRejectMessages.tsx'
import { KvSearchBox } from '../../../components/KvSearchBox.tsx'
import { PanelPage } from '../../../components/PanelPage.tsx'
import type OTAnalysisCtrl from '../../../screens/hranalytics/OTAnalysisCtrl.ts'
import { KvOtAnalysisChart } from './parts/KvOtAnalysisChart.tsx'

/** `children` are further choices. */
export default observer(function OTAnalysis({ screen, children }: { screen: OTAnalysisCtrl; children?: ReactNode }) {
  // The message list expects a date with each message; these have none, so it is left empty. The
  // approval status comes from the current search values, not from the result, so the chart
  // follows the field.
  return (
    <PanelPage
      title={screen.pageTitle}
      tools={<CopyMenu text="Daily Punctual report" id="otAnalysisPrint" />}
      result={screen.timesheets}
      side={
        <KvSearchBox
          columns={screen.fields}
          values={screen.searches}
          inert={!screen.isGranted}
          search={() => void screen.getOTAnalysis()}
        >
          {children}
        </KvSearchBox>
      }
    >
      {screen.unplaced.length > 0 && (
        <KvRejectMessages
          title="Hours of employees without department and branch"
          messages={screen.unplaced.map((message) => ({ message, date: '' }))}
        />
      )}
      <KvOtAnalysisChart timesheets={screen.timesheets} approvalStatus={screen.searches.approvalStatus} />
    </PanelPage>
  )
})
