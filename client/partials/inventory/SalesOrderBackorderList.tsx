/*
 * Draws the controller's table configuration as a grid and passes the criteria of its search back
 * to the controller.
 */
import { observer } from 'mobx-react-lite'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { t } from '../../core/translations.ts'
import type SalesOrderBackorderListingCtrl from '../../screens/sales/SalesOrderBackorderListingCtrl.ts'

/** The orders that are still to be delivered. */
export default observer(function SalesOrderBackorderList({ screen }: { screen: SalesOrderBackorderListingCtrl }) {
  // The arrow around `search` keeps the controller as its `this`.
  return (
    <KvGridTable
      fills
      title={t('Sales Order Backorder Listing')}
      tableConfig={screen.tableConfig}
      search={(criteria) => screen.search(criteria)}
    />
  )
})
