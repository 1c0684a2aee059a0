import { observer } from 'mobx-react-lite'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { t } from '../../core/translations.ts'
import type PeriodReportCtrl from '../../screens/periodreports/PeriodReportCtrl.ts'
import styles from './ReportView.module.css'

/** Any level of a report by period. */
export default observer(function ReportView({ screen }: { screen: PeriodReportCtrl }) {
  return (
    <div className={styles.report}>
      <KvGridTable
        title={t(screen.title)}
        kind={t(screen.subtitle)}
        tableConfig={screen.tableConfig}
        search={(request) => screen.search(request)}
        clickRow={screen.clickRow}
        info={
          <dl className={styles.facts}>
            {screen.facts.map(({ label, value }) => (
              <div key={label}>
                <dt>{label}</dt>
                <dd>{value}</dd>
              </div>
            ))}
          </dl>
        }
      />
    </div>
  )
})
