import { observer } from 'mobx-react-lite'
import { BarChart } from '../../../components/grid/BarChart.tsx'
import { Hint } from '../../../components/Hint.tsx'
import { t } from '../../../core/translations.ts'
import type { Bar } from '../../../forms/bar.ts'
import type { ReportScreen } from '../../../screens/periodreports/reportScreen.ts'
import ReportView from '../ReportView.tsx'

/** Stock as a table, or its balances as bars. */
export default observer(function StockView({ screen }: { screen: ReportScreen & { bars: Bar[] } }) {
  const chart = screen.bars.length ? (
    <BarChart bars={screen.bars} axis={t('Balance')} isDense />
  ) : (
    <Hint text="No Records" />
  )
  return <ReportView screen={screen} chart={chart} />
})
