import { observer } from 'mobx-react-lite'
import { useMemo, useState } from 'react'
import type { EmployeeAttendance } from '../../../../../common/actions/hranalytics/reportRows.ts'
import { type ChartData, ChartView } from '../../../../components/grid/ChartView.tsx'
import { formatNumber } from '../../../../core/numbers.ts'
import { t } from '../../../../core/translations.ts'
import {
  type ApprovalStatus,
  overtimeEntries,
  type OvertimeEntry,
  overtimeTable,
} from '../../../../screens/hranalytics/overtimeFigures.ts'
import styles from './parts.module.css'
import { ReportTableView } from './ReportTableView.tsx'

interface Props {
  timesheets: readonly EmployeeAttendance[] | undefined
  approvalStatus?: ApprovalStatus | null
}

/** Pixels that an employee's bar needs at least. */
const barWidth = 28

/** Each employee's regular hours and overtime: a table whose lines open to his days, and stacked bars. */
export const KvOtAnalysisChart = observer(function KvOtAnalysisChart({ timesheets, approvalStatus }: Props) {
  const [opened, setOpened] = useState<number[]>([])
  const entries = useMemo(
    () => overtimeEntries(timesheets ?? [], approvalStatus || 'All'),
    [timesheets, approvalStatus],
  )
  const chartData = useMemo(() => () => chartOf(entries), [entries])
  const toggle = (empId: number) =>
    setOpened(opened.includes(empId) ? opened.filter((other) => other !== empId) : [...opened, empId])
  const table = overtimeTable(entries, opened, toggle)
  return (
    <>
      <ReportTableView id="otAnalysisPrint" table={table} isUnasked={!timesheets} isPressed isShort />
      {table.lines.length > 0 && (
        <div className={styles.sideways} role="img" aria-label={t('OTAnalysis')} tabIndex={0}>
          <div style={{ minWidth: Math.min(8000, 100 + entries.length * barWidth) }}>
            <ChartView data={chartData} rowCount={30} />
          </div>
        </div>
      )}
    </>
  )
})

function chartOf(entries: readonly OvertimeEntry[]): ChartData {
  const series = (label: string, backgroundColor: string, figure: 'regular' | 'overtime') => ({
    label: t(label),
    backgroundColor,
    maxBarThickness: 56,
    data: entries.map((entry) => entry[figure]),
  })
  return {
    type: 'bar',
    data: {
      labels: entries.map(({ title }) => title),
      datasets: [series('Regular', '#2196F3', 'regular'), series('OT', '#9C27B0', 'overtime')],
    },
    options: {
      maintainAspectRatio: false,
      animation: matchMedia('(prefers-reduced-motion)').matches ? false : { duration: 500 },
      layout: { padding: { top: 20 } },
      scales: {
        x: { stacked: true, grid: { display: false }, ticks: { maxRotation: 90 } },
        y: {
          stacked: true,
          min: 0,
          suggestedMax: 24,
          title: { display: true, text: t('Hours') },
          ticks: { maxTicksLimit: 25, callback: formatNumber },
        },
      },
    },
  }
}
