/*
 * Looks up the counter and session of this device and replaces itself with the entry, opening or
 * registration route. Where no counter is found, the user may be asked whether this browser sells
 * as a shared one. A yes keeps that identity first and then repeats the lookup, which can find the
 * counter under it.
 */
import { posRoutes } from '../../../common/actions/pos/posRoutes.ts'
import { sharedBrowser } from '../../../common/rules/tillDevices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { replace } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { browserIdentity, findSession, lookForCounter } from './findSession.ts'
import { nameCounter } from './nameCounter.ts'
import { askWhether } from './tillNotices.ts'

/** Leads to whatever this device still lacks for selling: a counter, an open session, or nothing. */
export default class MobilePosCtrl extends Screen {
  override async open(): Promise<void> {
    const coming = askAlongside(findSession)
    if (!(await openScreen(this, { part: 'Till', denied: 'page' }))) return
    let { counter, session } = await whileLoading(() => coming)
    if (!counter && (await this.#isShared())) ({ counter, session } = await whileLoading(findSession))
    if (this.closed) return
    // Set before the route is replaced, so that the session is in place when the next screen
    // starts.
    root.viewParams = { tillSession: session }
    replace(session ? posRoutes.entry : counter ? posRoutes.opening : posRoutes.registration)
  }

  /** Whether a browser that keeps no number sells as the counter that browsers share. */
  async #isShared() {
    const { counter, isDoubtful } = await whileLoading(lookForCounter)
    // Without a counter found in doubt there is nothing to ask, and a closed screen must not raise
    // a question.
    if (!counter || !isDoubtful || this.closed) return false
    const isShared = await askWhether(
      'This browser is new to the till. Does it sell as this counter?',
      nameCounter(counter),
    )
    if (isShared) browserIdentity.keep(sharedBrowser)
    return isShared
  }
}
