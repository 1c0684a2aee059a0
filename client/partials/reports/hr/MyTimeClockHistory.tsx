/*
 * Lists the user's clock records by date beside a search box. A search fills the screen's clocks,
 * and while they are undefined the table counts as not yet asked for. The box is inert until the
 * screen is granted, and the full picture opens over the page when the screen holds one.
 */
import { observer } from 'mobx-react-lite'
import { CopyMenu } from '../../../components/grid/CopyMenu.tsx'
import { KvSearchBox } from '../../../components/KvSearchBox.tsx'
import { PanelPage } from '../../../components/PanelPage.tsx'
import type MyTimeClockHistoryCtrl from '../../../screens/hranalytics/MyTimeClockHistoryCtrl.ts'
import { FullPicture } from './parts/FullPicture.tsx'
import { ReportTableView } from './parts/ReportTableView.tsx'

export default observer(function MyTimeClockHistory({ screen }: { screen: MyTimeClockHistoryCtrl }) {
  // Shared by the copy menu and the table, which must agree on it.
  const id = 'MyTimeClockHistories'
  return (
    <PanelPage
      title="MyTimeClockHistory"
      tools={<CopyMenu text="Raw time sheet report" id={id} />}
      result={screen.clocks}
      side={
        <KvSearchBox
          columns={screen.searchOptions}
          values={screen.searches}
          inert={!screen.isGranted}
          search={() => void screen.getClockTimeHistory()}
        />
      }
    >
      <ReportTableView id={id} table={screen.groupByDate} isUnasked={!screen.clocks} isRoomy isShort />
      <FullPicture screen={screen} />
    </PanelPage>
  )
})
