/*
 * Draws a report screen as one grid, with its facts as the grid's info and an optional chart.
 * Searches and row clicks go straight to the screen. When the table has aggregates, a return of
 * the user finds the grid by its table name on the page and reloads it.
 */
import { observer } from 'mobx-react-lite'
import { type ReactNode, useEffect } from 'react'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { usePageScreen } from '../../components/pageScreen.ts'
import { RouteLink } from '../../components/RouteLink.tsx'
import { onReturn } from '../../core/onReturn.ts'
import { t } from '../../core/translations.ts'
import type { Grid } from '../../forms/tableConfig.ts'
import type { ReportScreen } from '../../screens/periodreports/reportScreen.ts'
import styles from './ReportView.module.css'

/** Any level of a report that is one grid. Its sums are those of now whenever their user comes back. */
export default observer(function ReportView({ screen, chart }: { screen: ReportScreen; chart?: ReactNode }) {
  const page = usePageScreen()
  const { tName, tOptions } = screen.tableConfig
  const hasSums = tOptions.isAggregate
  // The grid is looked up at the moment of return, not when the effect runs; without a page or a
  // found grid nothing happens. What onReturn gives back is the effect's cleanup, so a new table
  // name does not leave the former listener behind.
  useEffect(
    () => (hasSums ? onReturn(() => void page?.find<Grid>(tName)?.reload()) : undefined),
    [page, tName, hasSums],
  )
  return (
    <div className={styles.report} data-charted={chart ? true : undefined}>
      <KvGridTable
        title={t(screen.title)}
        kind={screen.subtitle && t(screen.subtitle)}
        tableConfig={screen.tableConfig}
        search={(request, isNew) => screen.search(request, isNew)}
        clickRow={screen.clickRow}
        chart={chart}
        info={
          <dl className={styles.facts}>
            {screen.facts.map(({ label, value, path }) => (
              <div key={label}>
                <dt>{label}</dt>
                <dd>{path ? <RouteLink to={path}>{value}</RouteLink> : value}</dd>
              </div>
            ))}
          </dl>
        }
      />
    </div>
  )
})
