/*
 * Turns attendance records into two views of the same overtime entries: a table whose lines open,
 * and a stacked bar chart beneath it. The entries are worked out once per set of timesheets and
 * approval status, and both views read them. Which lines are open is state of this component and
 * reaches only the table. The chart appears only when the table has lines, in a frame that scrolls
 * sideways once the bars need more width than the page gives.
 */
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
  /**
   * Undefined means that nothing has been searched yet, and the table then asks for a search. An
   * empty list means a search without results.
   */
  timesheets: readonly EmployeeAttendance[] | undefined
  approvalStatus?: ApprovalStatus | null
}

/** Pixels that a label gets at least, and that a letter takes. Labels take turns on two lines: each spans two bars. */
const label = { width: 160, letter: 7 }
/** A phone can't draw a wider canvas. */
const mostWidth = 8000

/** Each employee's regular hours and overtime: a table whose lines open to his days, and stacked bars. */
export const KvOtAnalysisChart = observer(function KvOtAnalysisChart({ timesheets, approvalStatus }: Props) {
  const [opened, setOpened] = useState<number[]>([])
  // A missing, null or empty status counts as 'All'.
  const groupByEmp = useMemo(
    () => overtimeEntries(timesheets ?? [], approvalStatus || 'All'),
    [timesheets, approvalStatus],
  )
  // The memo keeps a function that builds the chart, not the chart itself. Its identity changes
  // only with the entries, so opening a line of the table doesn't hand the chart new data.
  const chartData = useMemo(() => () => chartOf(groupByEmp), [groupByEmp])
  const toggle = (empId: number) =>
    setOpened(opened.includes(empId) ? opened.filter((other) => other !== empId) : [...opened, empId])
  // Built in each render, so that it follows the opened employees at once.
  const table = overtimeTable(groupByEmp, opened, toggle)
  return (
    <>
      <ReportTableView id="otAnalysisPrint" table={table} isUnasked={!timesheets} isPressed isShort />
      {table.lines.length > 0 && (
        <div className={styles.sideways} role="img" aria-label={t('OTAnalysis')} tabIndex={0}>
          <div style={{ minWidth: 100 + Math.min(mostWidth, ((groupByEmp.length + 1) * label.width) / 2) }}>
            <ChartView data={chartData} rowCount={30} />
          </div>
        </div>
      )}
    </>
  )
})

function chartOf(entries: readonly OvertimeEntry[]): ChartData {
  // Both series walk the entries in the same order as the labels, so the figures at one index
  // belong to one employee and stack into one bar.
  const series = (name: string, backgroundColor: string, figure: `totalRounded${'Regular' | 'OT'}Hrs`) => ({
    label: t(name),
    backgroundColor,
    maxBarThickness: 56,
    data: entries.map((entry) => entry[figure]),
  })
  // Where the bars stand too close for all their labels, the tooltip tells the others.
  const step = Math.ceil((entries.length * label.width) / 2 / mostWidth)
  // Must stay a function with its own `this`, through which the chart library hands over the axis;
  // an arrow function would lose the width. With 150 entries the step is ceil(150 * 160 / 2 /
  // 8000) = 2, so every second bar is labelled, and those labels alternate between the upper and
  // the lower line. With 10 entries on a canvas 980 wide, a label gets floor(2 * 880 / 10 / 7) =
  // 25 letters; a longer title keeps 24 and an ellipsis.
  function stagger(this: { chart: { width: number } }, _value: unknown, place: number) {
    if (place % step) return null
    const { title } = entries[place]!
    const letters = Math.floor((2 * step * (this.chart.width - 100)) / entries.length / label.letter)
    const text = title.length > letters ? `${title.slice(0, letters - 1)}…` : title
    return (place / step) % 2 ? ['', text] : [text, '']
  }
  // The hours axis reaches at least 24 and grows when a stacked bar is higher. The pixel ratio
  // stops at 2, because it multiplies the width of a canvas that may already be very wide.
  return {
    type: 'bar',
    data: {
      labels: entries.map(({ title }) => title),
      datasets: [series('Regular', '#2196F3', 'totalRoundedRegularHrs'), series('OT', '#9C27B0', 'totalRoundedOTHrs')],
    },
    options: {
      maintainAspectRatio: false,
      animation: matchMedia('(prefers-reduced-motion)').matches ? false : { duration: 500 },
      devicePixelRatio: Math.min(2, devicePixelRatio),
      layout: { padding: { top: 20 } },
      scales: {
        x: { stacked: true, grid: { display: false }, ticks: { maxRotation: 0, autoSkip: false, callback: stagger } },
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
