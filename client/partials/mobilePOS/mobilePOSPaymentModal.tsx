/*
 * Shows what the bill comes to and takes its payment, with `isCard` choosing between the card's
 * fields and the cash received. Typed values go by field name into the screen, and the figures are
 * read back from its `totals`. Submitting calls `screen.submitForm`, which the second button calls
 * with true in order to print as well.
 */
import { observer } from 'mobx-react-lite'
import { useRef } from 'react'
import { taxOnTop } from '../../../common/rules/tillBill.ts'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvField } from '../../components/controls/KvField.tsx'
import { t } from '../../core/translations.ts'
import type MobilePosPaymentModalCtrl from '../../screens/pos/MobilePosPaymentModalCtrl.ts'
import { cardChoice } from '../../screens/pos/tillChoices.ts'
import { showMoney } from '../../screens/pos/tillFigures.ts'
import { Figure, FigureBox } from './FigureBox.tsx'
import styles from './TillSlide.module.css'
import { TillSlideForm } from './TillSlideForm.tsx'

/** The totals of the bill, and the cash or the card that pays it. */
export default observer(function MobilePOSPaymentModal({ screen }: { screen: MobilePosPaymentModalCtrl }) {
  const { totals, isCard, till } = screen
  const { isSaving } = till
  // A tax that comes on top is shown with cash too: the figures would not add up without it.
  const tax = taxOnTop(totals) || (isCard && totals.tax)
  // Surrounds both the choice of the card and the box for its number, so that choosing a card can
  // move the cursor on to `cc_no`. The timer puts this off until the change has been dealt with;
  // clearing the choice moves nothing.
  const card = useRef<HTMLDivElement>(null)
  // `isSaving` belongs to the till and not to this slide. It disables printing and cancelling, so
  // that a bill on its way is neither submitted again nor abandoned from there.
  const buttons = (
    <>
      <KvButton type="submit" mode="primary" title={t('CheckOut')} loading={isSaving} />
      <KvButton title={t('CheckOut & Print')} disabled={isSaving} press={() => void screen.submitForm(true)} />
      <KvButton title={t('Cancel')} disabled={isSaving} press={() => screen.cancel()} />
    </>
  )
  // `tax` is compared with false and not just tested: with a card, a tax of 0 is still shown as a
  // figure, while cash without a tax on top gives false and has no such line.
  return (
    <TillSlideForm
      title={t(isCard ? 'Pay By Credit Card' : 'Cash')}
      submit={() => screen.submitForm()}
      buttons={buttons}
    >
      <Figure label="Sub Total" value={showMoney(totals.subTotal)} />
      <FigureBox label="Bill Discount ({{currency}})" record={screen} field="bill_discount" />
      {tax !== false && <Figure label="GST Amount" value={showMoney(tax)} />}
      <Figure label="Rounding Amount" value={showMoney(totals.rounding)} />
      <Figure isTotal label="Total Amount" value={showMoney(totals.total)} />
      {isCard ? (
        <div ref={card} className={styles.card} data-autofocus>
          <KvField
            above
            column={cardChoice}
            record={screen.card}
            changed={(type) =>
              type && setTimeout(() => card.current?.querySelector<HTMLElement>('[name=cc_no]')?.focus())
            }
          />
          <FigureBox isMain isLater label="Credit Card Number" record={screen} field="cc_no" />
        </div>
      ) : (
        <FigureBox
          isMain
          fixed={screen.paidOut}
          label="Total Received Amount"
          record={screen}
          field="ttl_received_amt"
        />
      )}
    </TillSlideForm>
  )
})
