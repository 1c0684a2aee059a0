/*
 * Wraps a report's own table in the common listing, which supplies the title, tool bar and search.
 * The listing's search runs the screen's search and then yields no rows, since the children show
 * the results.
 */
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { KvDataListing } from '../../../../components/grid/KvDataListing.tsx'
import type { ToolBarItem } from '../../../../forms/tableConfig.ts'
import type { PanelReportScreen } from '../../../../screens/hranalytics/PanelReportScreen.ts'

interface Props {
  screen: PanelReportScreen
  choose?: (item: ToolBarItem) => void
  children: ReactNode
}

/** Title, tool bar and search panel of a listing above a report's own table. */
export const PanelReport = observer(({ screen, choose, children }: Props) => (
  <KvDataListing
    pageTitle={screen.pageTitle}
    tableConfig={screen.tableConfig}
    toolbarCustomMethod={choose}
    search={() => screen.search().then(() => [])}
  >
    {children}
  </KvDataListing>
))
