/*
 * Edits one line of the bill on a slide. The boxes are bound by field name to the screen, which
 * also supplies the amount, so the component computes nothing. Save goes through the submit of the
 * form and therefore also runs on Enter, while Delete and Close call the screen directly.
 */
import { IconMinus, IconPlus } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { ControlButton } from '../../components/controls/ControlButton.tsx'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { t } from '../../core/translations.ts'
import type mobilePosChangeModalCtrl from '../../screens/pos/mobilePosChangeModalCtrl.ts'
import { showMoney } from '../../screens/pos/tillFigures.ts'
import { decodeName } from '../../forms/decodeName.ts'
import { Figure, FigureBox } from './FigureBox.tsx'
import { TillSlideForm } from './TillSlideForm.tsx'

/** One line of the bill. */
export default observer(function MobilePOSChangeModal({ screen }: { screen: mobilePosChangeModalCtrl }) {
  const { product } = screen.line
  const buttons = (
    <>
      <KvButton type="submit" mode="primary" title={t('Save')} />
      <KvButton mode="danger" title={t('Delete')} press={() => screen.delete()} />
      <KvButton title={t('Close')} press={() => screen.cancel()} />
    </>
  )
  // Only a return gets a box for the unit price, bound to `unit_price`; any other line shows
  // `screen.price` as a plain figure. The quantity box is signed for a return only. The buttons
  // beside it pass -1 and 1 to `screen.step`, which leaves the arithmetic and its limits to the
  // screen.
  return (
    <TillSlideForm title={decodeName(product.prdt_name1)} submit={() => screen.save()} isBrief buttons={buttons}>
      <FigureBox
        label="Qty"
        record={screen}
        field="qty"
        isSigned={screen.isReturn}
        before={
          <>
            <ControlButton beside skipsTab icon={IconMinus} title={t('Take one off')} press={() => screen.step(-1)} />
            <ControlButton beside skipsTab icon={IconPlus} title={t('Add one')} press={() => screen.step(1)} />
          </>
        }
      />
      {screen.isReturn ? (
        <FigureBox label="Unit Price" record={screen} field="unit_price" />
      ) : (
        <Figure label="Unit Price" value={screen.price} />
      )}
      <FigureBox label="Item Discount(%)" record={screen} field="item_discount" />
      <Figure isTotal label="Amount" value={showMoney(screen.amount)} />
    </TillSlideForm>
  )
})
