/*
 * Shows in one grid whichever till list the screen describes, and hands the criteria of a search
 * back to `screen.search`, called as a method of the screen.
 */
import { observer } from 'mobx-react-lite'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { t } from '../../core/translations.ts'
import type TillListCtrl from '../../screens/pos/TillListCtrl.ts'

/** Store mappings, bills or closings. */
export default observer(function TillListView({ screen }: { screen: TillListCtrl }) {
  return (
    <KvGridTable
      fills
      title={t(screen.title)}
      tableConfig={screen.tableConfig}
      search={(criteria) => screen.search(criteria)}
    />
  )
})
