/*
 * Shows the screen's table under its translated title inside a modal, with a button to leave it.
 * The table's configuration comes entirely from the screen.
 */
import { observer } from 'mobx-react-lite'
import { KvButton } from '../../../components/controls/KvButton.tsx'
import { ButtonBar } from '../../../components/entry/ButtonBar.tsx'
import { KvGridTable } from '../../../components/grid/KvGridTable.tsx'
import { PageHeading } from '../../../components/PageHeading.tsx'
import { modalHelper } from '../../../core/modals.ts'
import { t } from '../../../core/translations.ts'
import type ReportExprtListingCtrl from '../../../screens/admin/ReportExprtListingCtrl.ts'

/**
 * Closing goes by the modal name in the screen's context, so the screen must have been opened as a
 * modal.
 */
export default observer(function ReportExportListing({ screen }: { screen: ReportExprtListingCtrl }) {
  return (
    <>
      <PageHeading title={t(screen.title)} />
      <KvGridTable tableConfig={screen.tableConfig} />
      <ButtonBar
        isModal
        start={<KvButton title={t('CLOSE')} press={() => modalHelper.close(screen.context.modalName)} />}
      />
    </>
  )
})
