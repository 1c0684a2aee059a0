import { isDiscountAllowed, maskCardNumber, natures, type TillTotals } from '../../../common/rules/tillBill.ts'
import { notyHelper } from '../../core/notices.ts'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import { markRefused } from '../../forms/validation.ts'
import { printPaidBill } from './receipts/printPaidBill.ts'
import { readTillFigure, showMoney } from './tillFigures.ts'
import { afterNotice, tellSaved, warnAt } from './tillNotices.ts'
import { TillSlide } from './TillSlide.ts'

/** What this page calls the fields that the service may refuse. */
const ownNames = {
  hd_discount: 'bill_discount',
  pymt_info1: 'cc_type',
  pymt_info2: 'cc_no',
  pymt_received_amt: 'ttl_received_amt',
}

type Fault = readonly [field: string, text: string]

/** Takes the payment of a bill, in cash or by card. */
export default class MobilePosPaymentModalCtrl extends TillSlide {
  readonly isCard = this.till.paymentType!.tpop_nature === natures.card
  bill_discount = '0.00'
  /** The nothing that an even exchange takes is known beforehand. */
  ttl_received_amt = this.#isReturn && !this.totals.total ? '0.00' : ''
  card: { cc_type?: number } = {}
  cc_no = ''

  get totals(): TillTotals {
    return this.till.totalWith(this.#discount)
  }

  /**
   * The cash that a return pays out, as an amount received. It is known: whoever types it without its minus would be told
   * to give twice as much.
   */
  get paidOut(): string | undefined {
    const { total } = this.totals
    return !this.isCard && total < 0 ? showMoney(total) : undefined
  }

  get #isReturn() {
    return this.till.lines.some(({ qty }) => qty < 0)
  }

  get #discount() {
    return readTillFigure(this.bill_discount.trim() || '0')
  }

  /** Saves the bill. A card's receipt is printed unasked wherever there can be a printer. */
  async submitForm(isPrinted = false): Promise<void> {
    const [field, fault] = this.#findFault() ?? []
    if (this.till.isSaving) return
    if (field) return warnAt(this.#recordOf(field), field, fault!, 1300)
    const { till, totals, isCard } = this
    const cardNumber = isCard ? maskCardNumber(this.cc_no) : ''
    const payment = {
      pymt_bil_amount: totals.total,
      pymt_received_amt: isCard || this.paidOut ? totals.total : readTillFigure(this.ttl_received_amt)!,
      ...(isCard && { pymt_info1: this.card.cc_type, pymt_info2: cardNumber }),
    }
    const saved = await till.saveBill(totals.discount, payment, (refusal) =>
      markRefused(this.#recordOf(ownNames[refusal.fields?.[0] as 'hd_discount']), refusal, ownNames),
    )
    if (!saved) return
    this.cancel()
    tellSaved(undefined, isCard ? undefined : `${t('Change:')} ${showMoney(saved[0].hd_pos_change_amount)}`)
    if (isPrinted || (isCard && root.isDeviceShell))
      printPaidBill(saved, till.session!, cardNumber).catch((failure: unknown) =>
        afterNotice(() =>
          notyHelper.displayError(failure, t, { before: `${saved[0].hd_refno} ${t('Record saved.')}`, modal: false }),
        ),
      )
  }

  /** The record that holds a field of this page. */
  #recordOf(field: string): Record<string, unknown> {
    return field === 'cc_type' ? this.card : (this as never)
  }

  /** The first field that has to change, and why. */
  #findFault(): Fault | undefined {
    const { totals } = this
    if (!isDiscountAllowed(totals)) return ['bill_discount', 'The bill discount can not be more than the sub total.']
    const fault = this.isCard ? this.#findCardFault() : this.#findCashFault(totals.total)
    if (fault || this.#discount !== undefined) return fault
    return ['bill_discount', 'Bill Discount Is Not In Correct Format']
  }

  #findCashFault(total: number): Fault | undefined {
    if (this.paidOut) return undefined
    const field = 'ttl_received_amt'
    const received = readTillFigure(this.ttl_received_amt)
    if (!total && !this.#isReturn) return ['bill_discount', 'Total bill amount cannot be 0.00']
    if (!this.ttl_received_amt.trim()) return [field, 'Please key in Total Received Amount']
    if (received === undefined) return [field, 'Received Amount Is Not In Correct Format']
    return received < total ? [field, 'Received Amount Less Than Total Amount'] : undefined
  }

  #findCardFault(): Fault | undefined {
    if (!this.card.cc_type) return ['cc_type', 'Please Select Credit Card Type']
    return maskCardNumber(this.cc_no) ? undefined : ['cc_no', 'Please Key In Credit Card Number']
  }
}
