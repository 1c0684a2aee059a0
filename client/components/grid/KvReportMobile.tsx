import { makeAutoObservable } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useLayoutEffect, useState } from 'react'
import { t } from '../../core/translations.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import type { Row, TableConfig } from '../../forms/tableConfig.ts'
import { KvSearchBox } from '../KvSearchBox.tsx'
import { PageHeading } from '../PageHeading.tsx'
import { usePageScreen } from '../pageScreen.ts'
import { type ChartData, ChartView } from './ChartView.tsx'
import { KvGridTable } from './KvGridTable.tsx'
import styles from './KvReportMobile.module.css'

/** What a screen can ask of its report: `this.find<ReportMobile>('kvReportMobile')`. */
export class ReportMobile {
  view: 'table' | 'chart' = 'table'
  /** Search values that the form holds. */
  searchField: Row = {}

  constructor() {
    makeAutoObservable(this)
  }

  switchView(view: 'table' | 'chart'): void {
    this.view = view
  }

  /** Replaces the search values, such as those of an earlier visit. */
  setForm(values: Row): void {
    this.searchField = { ...values }
  }
}

interface Props {
  /** Search fields. */
  colDef: readonly ColumnDefinition[]
  rowData: TableConfig
  /** Translation key. */
  pageTitle: string
  search: (values: Row) => void
  /** Parts that the page has. */
  form?: boolean
  table?: boolean
  chart?: boolean
  chartData?: () => ChartData
}

/** A report for phones: what to search for, then a table or a chart. */
export const KvReportMobile = observer(function KvReportMobile({
  colDef,
  rowData,
  pageTitle,
  search,
  form,
  table,
  chart,
  chartData,
}: Props) {
  const screen = usePageScreen()
  const [report] = useState(() => new ReportMobile())
  useLayoutEffect(() => screen?.register('kvReportMobile', report), [screen, report])
  return (
    <div className={styles.report}>
      <header>
        <PageHeading title={t(pageTitle)} />
      </header>
      {form && <KvSearchBox columns={colDef} values={report.searchField} search={search} />}
      {/* Behind the chart the grid keeps its rows, page and order. */}
      {table && (
        <div hidden={report.view !== 'table'}>
          <KvGridTable tableConfig={rowData} chartData={chartData} />
        </div>
      )}
      {chart && chartData && report.view === 'chart' && <ChartView data={chartData} rowCount={0} />}
    </div>
  )
})
