/*
 * Joins a search box and a table of tour sales on one screen object. The box edits the screen's
 * row and asks for new records, the table searches through the same screen, and a click on a row
 * opens its detail.
 */
import { observer } from 'mobx-react-lite'
import { KvGridTable } from '../../../components/grid/KvGridTable.tsx'
import { KvSearchBox } from '../../../components/KvSearchBox.tsx'
import { t } from '../../../core/translations.ts'
import type TourSummaryCtrl from '../../../screens/reports/TourSummaryCtrl.ts'
import styles from './Tours.module.css'

/** The days, agencies or outlets, and guides to search for, and what their tours have bought. */
export default observer(function TourSummaryView({ screen }: { screen: TourSummaryCtrl }) {
  // The road's member supplies the second part of the heading, so one view serves each road.
  return (
    <div className={styles.summary}>
      <KvGridTable
        title={t('Tour Guide Sales')}
        kind={t(screen.road.member.title)}
        tableConfig={screen.tableConfig}
        search={(values) => screen.search(values)}
        clickRow={(row) => screen.openDetail(row)}
        subInfo={
          <KvSearchBox
            columns={screen.fields}
            values={screen.row}
            title="Search"
            search={() => void screen.generateRecords()}
          />
        }
      />
    </div>
  )
})
