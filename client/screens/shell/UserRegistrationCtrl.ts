import { root } from '../../core/root.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'

/** Clears the way for a page on which a user registers: no frame, and no notices of failed calls. No route names it. */
export default class UserRegistrationCtrl extends Screen {
  constructor(context: ScreenContext) {
    super(context)
    Object.assign(root, { requireUI: false, preventInjector: true })
  }
}
