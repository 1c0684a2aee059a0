import { posRoutes } from '../../../common/actions/pos/posRoutes.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { replace } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { findSession } from './findSession.ts'

/** Leads to whatever this device still lacks for selling: a counter, an open session, or nothing. */
export default class MobilePosCtrl extends Screen {
  override async open(): Promise<void> {
    const coming = askAlongside(findSession)
    if (!(await openScreen(this, { part: 'Till', denied: 'page' }))) return
    const { counter, session } = await whileLoading(() => coming)
    if (this.closed) return
    root.viewParams = { tillSession: session }
    replace(session ? posRoutes.entry : counter ? posRoutes.opening : posRoutes.registration)
  }
}
