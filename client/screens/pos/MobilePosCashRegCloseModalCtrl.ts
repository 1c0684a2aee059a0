import { type PosSession, PosCashReg } from '../../../common/actions/pos/posCashReg.ts'
import { notyHelper } from '../../core/notices.ts'
import { readPrinterSettings } from '../../core/readPrinterSettings.ts'
import { RequestId } from '../../core/RequestId.ts'
import { resource } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { generateReceipt } from '../../device/printers/generateReceipt.ts'
import { Unsupported } from '../../device/Unsupported.ts'
import { refuse } from '../../forms/validation.ts'
import { deviceIdentity, findSession } from './findSession.ts'
import { buildClosingReceipt } from './receipts/buildClosingReceipt.ts'
import { readClosing } from './receipts/readClosing.ts'
import { readTillFigure } from './tillFigures.ts'
import { afterNotice, tellSaved } from './tillNotices.ts'
import { TillSlide } from './TillSlide.ts'

/** Closes the counter with the cash that was counted in its drawer. */
export default class MobilePosCashRegCloseModalCtrl extends TillSlide {
  total_amount = '0.00'
  #isSaving = false
  /** Kept for a second try: after a lost answer the session is no longer found open. */
  #session: PosSession | undefined
  readonly #requestId = new RequestId()

  override get hasChanges(): boolean {
    return Boolean(readTillFigure(this.total_amount))
  }

  async save(): Promise<void> {
    const counted = readTillFigure(this.total_amount) ?? 0
    if (counted <= 0)
      return refuse(this as never, 'total_amount', t('Cant close counter with amount= ') + this.total_amount, 'error')
    if (this.#isSaving) return
    this.#isSaving = true
    await whileLoading(() => this.#close(counted)).catch((failure: unknown) => notyHelper.displayError(failure, t))
    this.#isSaving = false
  }

  async #close(tcr_close_amt: number) {
    if (!this.#session) {
      const { counter, session } = await findSession()
      if (!counter) this.cancel()
      if (!session) return fail(t(counter ? 'Error: Record not saved' : 'Close counter error'))
      // Another tab may have registered this browser for another counter, whose drawer nobody has counted.
      if (session.tcr_id !== this.till.session!.tcr_id)
        return fail(t('This device no longer sells as this counter. Please open the till anew.'))
      this.#session = session
    }
    const { tcr_no, tcr_id } = this.#session
    const device_id = await deviceIdentity()
    await whileSaving(() =>
      resource(PosCashReg).closeCounter({ tcr_no, tcr_id, tcr_close_amt, device_id }, this.#requestId),
    )
    this.till.leave()
    tellSaved()
    report(tcr_no).catch((failure: unknown) =>
      afterNotice(() => (failure instanceof Unsupported ? fail(t(noPrinting)) : notyHelper.displayError(failure, t))),
    )
  }
}

const noPrinting = 'Web browser does not support printing.'
const fail = (text: string) => notyHelper.notify(text, 'error')

/** Tells whether the drawer was right, also where nothing can be printed. */
async function report(sessionNo: number) {
  const closing = await readClosing(sessionNo)
  if (closing.tally === 'Tally') tellSaved(undefined, t('Tally'))
  else {
    // Whoever counts the next drawer meanwhile must not miss it.
    const large = `${t('Not Tally')} ${closing.different}`
    notyHelper.notify(t('Record saved.'), 'warning', { layout: 'center', modal: false, timeout: false, large })
  }
  await generateReceipt(readPrinterSettings, (form) => buildClosingReceipt(closing, form, false))
}
