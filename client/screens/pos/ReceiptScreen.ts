/*
 * Joins what a subclass supplies (reading, layout and file name) to the steps that each receipt
 * screen shares. The first key of the route identifies the receipt, both for the reading and for
 * the PDF. `open` has to store a receipt before `print` runs, since `print` hands it to `build`
 * unchecked.
 */
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { readPrinterSettings } from '../../core/readPrinterSettings.ts'
import { replace } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { companyTime } from '../../device/companyTime.ts'
import { printToPDFService } from '../../device/pdf/printToPDFService.ts'
import { generateReceipt } from '../../device/printers/generateReceipt.ts'
import type { ReceiptJob } from '../../device/printers/ReceiptPrinter.ts'
import type { ReceiptForm } from './receipts/receiptLines.ts'

/** Shows a stored receipt, prints it again and saves it as a PDF. Without a key it leads to its list. */
export abstract class ReceiptScreen<Receipt> extends Screen {
  static refs = ['receipt']
  /** Null where there is none of that key. */
  receipt: Receipt | null | undefined = undefined
  readonly #openedAt = companyTime.show().format('YYMMDD_HH:mmA')

  /** Ends the name of the PDF. */
  protected abstract readonly fileName: string
  protected abstract read(key: string): Promise<Receipt | undefined>
  protected abstract build(receipt: Receipt, form: ReceiptForm): ReceiptJob

  override async open(): Promise<void> {
    const { keys, path } = this.context
    // Cuts the detail part off the end: "/Till/Bills/Detail/7" becomes "/Till/Bills". A path
    // without it stays as it is.
    const list = path.replace(/\/Detail(\/.*)?$/, '')
    if (!keys.length) return replace(list)
    // Asked for before the access check and awaited after it; the answer is stored only if the
    // screen may open.
    const coming = askAlongside(() => this.read(this.#key))
    if (await openScreen(this, { part: 'Till', denied: 'access', deniedTo: list }))
      this.receipt = (await whileLoading(() => coming)) ?? null
  }

  get #key() {
    return this.context.params[this.context.keys[0]!]!
  }

  print(output: 'printer' | 'pdf'): Promise<void> {
    const build = (form: ReceiptForm) => this.build(this.receipt!, form)
    const printing =
      output === 'pdf'
        ? printToPDFService.generatePDF(this.#openedAt + this.fileName, this.#key, () => build('pdf'))
        : generateReceipt(readPrinterSettings, build)
    // A failed print ends as a notice, so the caller's promise doesn't tell that it failed.
    return printing.catch((failure: unknown) => notyHelper.displayError(failure, t))
  }
}
