/*
 * Takes the amount in the drawer and opens a session with it for the counter that belongs to this
 * device. The counter is looked up while the screen opens, and once more when storing, so that the
 * session goes to the counter as it is registered at that moment. After the save, the start route
 * replaces this screen.
 */
import { type Counter, PosCashReg } from '../../../common/actions/pos/posCashReg.ts'
import { posRoutes } from '../../../common/actions/pos/posRoutes.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { replace } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { refuse } from '../../forms/validation.ts'
import { findCounter } from './findSession.ts'
import { readTillFigure } from './tillFigures.ts'
import { TillForm } from './TillForm.ts'
import { tellSaved, warnAt } from './tillNotices.ts'

/** Opens a session of this device's counter with the cash that lies in its drawer. */
export default class MobilePosCashRegStartCtrl extends TillForm {
  readonly title = 'Open Counter'
  readonly fields = []
  override hint = 'Is this the wrong counter?'
  override link = { to: posRoutes.registration, title: 'Register Counter' }
  /** What is about to be opened. */
  counter: Counter | undefined = undefined
  amount = '0.00'

  override async open(): Promise<void> {
    // Asked before super.open() so that both run side by side; the answer is used if the screen
    // did open.
    const coming = askAlongside(findCounter)
    await super.open()
    if (this.isOpen) this.counter = await coming
  }

  protected async store(): Promise<void> {
    // A blank field is read as 0 and so meets the refusal of amounts up to 0, not the warning
    // about the format.
    const tcr_open_amt = readTillFigure(this.amount.trim() || '0')
    if (tcr_open_amt === undefined) return warnAt(this, 'amount', 'Open Counter Amount Is Not In Correct Format', 1300)
    if (tcr_open_amt <= 0)
      return refuse(this as never, 'amount', t('Cannot open counter with amount = ') + this.amount, 'error')
    const counter = await findCounter()
    if (!counter) return notyHelper.notify(t('Cash Register Not Register Yet.'), 'error')
    const opened = { tcr_pos_store_no: counter.cr_store, tcr_id: counter.cr_id, tcr_open_amt }
    await whileSaving(() => resource(PosCashReg).openCounter(opened))
    tellSaved()
    replace(posRoutes.start)
  }
}
