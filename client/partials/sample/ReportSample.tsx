/*
 * Connects a search form, a table and a chart through the screen, where the table and the report
 * are found by name. A search totals the sales per store, commits them to the table and switches
 * to it; the chart then takes its bars from the table's rows and so follows the last search
 * instead of filtering by itself.
 */
import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import type { ChartData } from '../../components/grid/ChartView.tsx'
import { KvReportMobile, type ReportMobile } from '../../components/grid/KvReportMobile.tsx'
import { defineColumn } from '../../forms/defineColumn.ts'
import type { Grid, Row, TableConfig } from '../../forms/tableConfig.ts'
import type SampleCtrl from '../../screens/sample/SampleCtrl.ts'
import styles from './samples.module.css'

const colDef = [defineColumn({ id: 'store', title: 'Store' })]

/**
 * The name is also the key by which the grid is looked up below. The rows start empty and are
 * filled by a search.
 */
const table: TableConfig = {
  tName: 'storeSales',
  tCols: [
    { colHead: 'Store', colField: 'store' },
    { colHead: 'Sales', colField: 'amount', colFormat: 'number', colAlign: 'right' },
  ],
  tSearches: [],
  tRows: [],
  tOptions: { isPaginated: false, notCardView: true },
}

/** A report for phones: this year's sales of the stores whose name is searched, as a table or as a chart. */
export const ReportSample = observer(({ screen }: { screen: SampleCtrl }) => {
  // Without sales the list is empty, so a search then commits no rows instead of failing.
  const { sales = [] } = screen.company
  // Looked up again at each call, so no reference to an earlier grid is kept. The grid must be
  // there by the time of the call.
  const grid = () => screen.find<Grid>(table.tName)!
  const report = () => screen.find<ReportMobile>('kvReportMobile')!
  const search = ({ store: typed = '' }: Row) => {
    const found = sales.filter(({ store }) => store.toLowerCase().includes(String(typed).toLowerCase()))
    // The sum starts at 0, so a store without amounts gets 0 where reduce would otherwise throw;
    // amounts of 100 and 250 give 350.
    grid().commitListing(found.map(({ store, amounts }) => ({ store, amount: amounts.reduce((a, b) => a + b, 0) })))
    report().switchView('table')
  }
  const chartData = (): ChartData => ({
    type: 'bar',
    data: {
      labels: grid().rows.map(({ store }) => store),
      datasets: [{ label: 'Sales', data: grid().rows.map(({ amount }) => Number(amount)), backgroundColor: '#7dc4d5' }],
    },
    options: { maintainAspectRatio: false },
  })
  return (
    <div className={styles.report}>
      <KvReportMobile
        pageTitle="Report for Phones"
        form
        table
        chart
        {...{ colDef, search, chartData }}
        rowData={table}
      />
      <p className={styles.line}>
        <KvButton title="TABLE" press={() => report().switchView('table')} />
        <KvButton title="CHART" press={() => report().switchView('chart')} />
        <KvButton title="CLEAR THE FORM" press={() => report().setForm({})} />
      </p>
    </div>
  )
})
