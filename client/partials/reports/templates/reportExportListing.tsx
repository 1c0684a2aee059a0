import { observer } from 'mobx-react-lite'
import { KvButton } from '../../../components/controls/KvButton.tsx'
import { KvGridTable } from '../../../components/grid/KvGridTable.tsx'
import { ModalFooter } from '../../../components/ModalFooter.tsx'
import { PageHeading } from '../../../components/PageHeading.tsx'
import { modalHelper } from '../../../core/modals.ts'
import { t } from '../../../core/translations.ts'
import type ReportExprtListingCtrl from '../../../screens/admin/ReportExprtListingCtrl.ts'

export default observer(function ReportExportListing({ screen }: { screen: ReportExprtListingCtrl }) {
  return (
    <>
      <PageHeading title={t(screen.title)} />
      <KvGridTable tableConfig={screen.tableConfig} />
      <ModalFooter>
        <KvButton title={t('CLOSE')} press={() => modalHelper.close(screen.context.modalName)} />
      </ModalFooter>
    </>
  )
})
