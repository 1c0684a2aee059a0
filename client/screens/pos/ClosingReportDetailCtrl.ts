import { unlessMissing } from './findSession.ts'
import { buildClosingReceipt } from './receipts/buildClosingReceipt.ts'
import { type PosClosingReceipt, readClosing } from './receipts/readClosing.ts'
import type { ReceiptForm } from './receipts/receiptLines.ts'
import { ReceiptScreen } from './ReceiptScreen.ts'

/** The figures of a closed session. A printer makes two copies. */
export default class ClosingReportDetailCtrl extends ReceiptScreen<PosClosingReceipt> {
  protected readonly fileName = '_PosClosingReport'

  protected read(number: string) {
    return unlessMissing(readClosing(Number(number) || 0))
  }

  protected build(closing: PosClosingReceipt, form: ReceiptForm) {
    const copy = buildClosingReceipt(closing, form, true)
    return form === 'pdf' ? copy : [...copy, ...copy]
  }
}
