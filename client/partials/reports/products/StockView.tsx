import { observer } from 'mobx-react-lite'
import { mostBalances } from '../../../../common/actions/reports/productReports.ts'
import { BarChart } from '../../../components/grid/BarChart.tsx'
import { Hint } from '../../../components/Hint.tsx'
import { t } from '../../../core/translations.ts'
import type { Bar } from '../../../forms/bar.ts'
import type { ReportScreen } from '../../../screens/periodreports/reportScreen.ts'
import ReportView from '../ReportView.tsx'

/** Stock as a table, or its balances as bars. */
export default observer(function StockView({ screen }: { screen: ReportScreen & { bars: Bar[] } }) {
  // Whoever looks for what runs out must not take the last bar for the lowest balance.
  const axis = t(screen.bars.length === mostBalances ? 'Balance (the {{most}} highest)' : 'Balance', {
    most: mostBalances,
  })
  const chart = screen.bars.length ? <BarChart bars={screen.bars} axis={axis} isDense /> : <Hint text="No Records" />
  return <ReportView screen={screen} chart={chart} />
})
