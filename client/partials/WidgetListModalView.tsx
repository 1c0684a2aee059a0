/*
 * Shows the table configured by the screen, with a bar beneath whose one button closes the modal
 * named in screen.context.
 */
import { KvButton } from '../components/controls/KvButton.tsx'
import { ButtonBar } from '../components/entry/ButtonBar.tsx'
import { KvGridTable } from '../components/grid/KvGridTable.tsx'
import { modalHelper } from '../core/modals.ts'
import { t } from '../core/translations.ts'
import type WidgetListingCtrl from '../screens/shell/WidgetListingCtrl.ts'

/**
 * Not an observer, so replacing tableConfig on the screen does not by itself redraw the modal.
 */
export default function WidgetListModalView({ screen }: { screen: WidgetListingCtrl }) {
  return (
    <>
      <KvGridTable tableConfig={screen.tableConfig} />
      <ButtonBar
        isModal
        start={<KvButton title={t('CLOSE')} press={() => modalHelper.close(screen.context.modalName)} />}
      />
    </>
  )
}
