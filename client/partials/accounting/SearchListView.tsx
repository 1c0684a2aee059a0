/*
 * Draws a searchable grid whose rows, title and facts come from the screen.
 */
import { observer } from 'mobx-react-lite'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { t } from '../../core/translations.ts'
import type SearchListCtrl from '../../screens/accounting/SearchListCtrl.ts'

/** A list of accounting under its search. */
export default observer(function SearchListView({ screen }: { screen: SearchListCtrl }) {
  // The grid fills the page only if it has search fields. clickRow is handed over unwrapped,
  // unlike search, so it cannot count on being called with the screen as its "this".
  return (
    <KvGridTable
      fills={screen.tableConfig.tSearches.length > 0}
      title={t(screen.title)}
      tableConfig={screen.tableConfig}
      search={(request) => screen.search(request)}
      clickRow={screen.clickRow}
      subInfo={screen.facts.join(' · ')}
    />
  )
})
