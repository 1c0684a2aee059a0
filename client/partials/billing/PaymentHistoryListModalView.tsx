import { observer } from 'mobx-react-lite'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { t } from '../../core/translations.ts'
import type { TableListing } from '../../screens/admin/TableListing.ts'

export default observer(function PaymentHistoryListModalView({ screen }: { screen: TableListing }) {
  return <KvGridTable title={t('Payment History Listing')} tableConfig={screen.tableConfig} />
})
