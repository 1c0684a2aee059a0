/*
 * Puts a party's summary above the grid as its chart and speaks the total when a new summary
 * arrives. A search goes to the screen; the summary and facts it holds are what both the chart and
 * the spoken line are drawn from.
 */
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { formatNumber } from '../../core/numbers.ts'
import { say } from '../../core/spoken.ts'
import { t } from '../../core/translations.ts'
import type AgingCtrl from '../../screens/accounting/AgingCtrl.ts'
import styles from './Aging.module.css'
import { BarChart } from '../../components/grid/BarChart.tsx'

/** A party's facts, his seven bars and their total. */
export default observer(function AgingView({ screen }: { screen: AgingCtrl }) {
  const { summary, facts } = screen
  // Runs again when the summary object is replaced, not when its fields change in place. What
  // say() returns becomes the cleanup of the effect.
  useEffect(
    () => (summary ? say(`${summary.name}: ${t('Total Outstanding')} ${formatNumber(summary.total)}`) : undefined),
    [summary],
  )
  // Without a summary this is undefined, so the grid stands without a chart.
  const chart = summary && (
    <section className={styles.summary}>
      <h2>{summary.name}</h2>
      <p className={styles.facts}>
        {facts.map((fact) => (
          <span key={fact}>{fact}</span>
        ))}
      </p>
      <BarChart bars={summary.bars} axis={t('Amount')} />
      <p className={styles.total} data-main>
        <b>{t('Total Outstanding')}: </b>
        {formatNumber(summary.total)}
      </p>
      <p className={styles.total}>
        <b>{t('Total Unpost Outstanding')}: </b>
        {formatNumber(summary.unposted)}
      </p>
    </section>
  )
  return (
    <KvGridTable
      title={t(screen.title)}
      tableConfig={screen.tableConfig}
      search={(request) => screen.search(request)}
      chart={chart}
    />
  )
})
