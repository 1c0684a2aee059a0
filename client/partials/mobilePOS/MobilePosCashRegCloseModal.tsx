/*
 * Asks for one amount, which `FigureBox` writes as typed into `total_amount` of the controller
 * itself.
 */
import { KvButton } from '../../components/controls/KvButton.tsx'
import { t } from '../../core/translations.ts'
import type MobilePosCashRegCloseModalCtrl from '../../screens/pos/MobilePosCashRegCloseModalCtrl.ts'
import { FigureBox } from './FigureBox.tsx'
import { TillSlideForm } from './TillSlideForm.tsx'

/** Asks for the cash that the drawer ends with. */
export default function MobilePosCashRegCloseModal({ screen }: { screen: MobilePosCashRegCloseModalCtrl }) {
  // "UPDATE" has no press of its own and acts through the form's `submit`; "Cancel" goes straight
  // to the controller.
  const buttons = (
    <>
      <KvButton type="submit" mode="primary" title={t('UPDATE')} />
      <KvButton title={t('Cancel')} press={() => screen.cancel()} />
    </>
  )
  // No observer is needed here, as `FigureBox` is one and reads the field itself.
  return (
    <TillSlideForm title={t('Close Counter')} submit={() => screen.save()} buttons={buttons}>
      <FigureBox isMain label="Total Amount" placeholder="Enter Total Amount" record={screen} field="total_amount" />
    </TillSlideForm>
  )
}
