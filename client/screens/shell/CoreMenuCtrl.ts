import { loadFormsAhead } from '../../core/loadForms.ts'
import type { MenuItem } from '../../core/reduceMenus.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { applyLanguage } from '../../core/translations.ts'
import { userTutorial } from '../../core/tutorial/userTutorial.ts'
import { recallMenu } from '../../resources/menus.ts'
import { openMenu } from './openMenu.ts'

/** The menu page of a module or of one of its levels. */
export default class CoreMenuCtrl extends Screen {
  static refs = ['menuList']
  /** Nothing until the device or the service has answered. */
  menuList: MenuItem[] | undefined = recallMenu(this.context.path)

  override async open(): Promise<void> {
    Object.assign(root, { requireUI: true, preventInjector: true, pageBack: {} })
    await applyLanguage()
    await openMenu(this, (menu) => {
      this.menuList = menu
    })
    loadFormsAhead()
    if (!this.closed) await userTutorial.loadNextTutorial()
  }
}
