/*
 * Feeds one grid with everything the screen knows about a bar: rows, facts and bars. Searches and
 * clicks on a row go back to the screen, whose changed state then redraws the view.
 */
import { observer } from 'mobx-react-lite'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { t } from '../../core/translations.ts'
import type AgingMonthCtrl from '../../screens/accounting/AgingMonthCtrl.ts'
import styles from './Aging.module.css'
import { BarChart } from '../../components/grid/BarChart.tsx'

/** The documents behind a bar, as a table or as bars of their own. */
export default observer(function AgingMonthView({ screen }: { screen: AgingMonthCtrl }) {
  // The text of a fact is its key too, so two equal facts in one list would clash in React.
  return (
    <KvGridTable
      title={t(screen.title)}
      tableConfig={screen.tableConfig}
      search={(request) => screen.search(request)}
      clickRow={(row, index) => screen.showInvItem(row, index)}
      chart={<BarChart bars={screen.bars} axis={t('Outstanding')} />}
      info={
        <p className={styles.facts} data-named>
          {screen.facts.map((fact) => (
            <span key={fact}>{fact}</span>
          ))}
        </p>
      }
    />
  )
})
