import { observer } from 'mobx-react-lite'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { t } from '../../core/translations.ts'
import type PaymentHistoryListModalCtrl from '../../screens/admin/PaymentHistoryListModalCtrl.ts'

export default observer(function PaymentHistoryListModalView({ screen }: { screen: PaymentHistoryListModalCtrl }) {
  return (
    <>
      <KvGridTable title={t('Payment History Listing')} tableConfig={screen.tableConfig} />
      <KvGridTable title={t('Payments')} tableConfig={screen.payments} />
    </>
  )
})
