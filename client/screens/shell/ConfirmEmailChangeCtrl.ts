import { UserActivation } from '../../../common/actions/access/userActivation.ts'
import { notyHelper } from '../../core/notices.ts'
import { redirect } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { resource } from '../../core/resource.ts'
import { findLinkFault } from './NewPasswordScreen.ts'
import { openPublicPage } from './openPublicPage.ts'

/** Confirms a changed e-mail address by the link that was mailed to it. */
export default class ConfirmEmailChangeCtrl extends Screen {
  /** 1 while the service is asked, 2 after a refusal, 3 once confirmed. */
  currentTab = 1
  /** What is wrong with the link: a translation key. */
  refusal = ''

  override async open(): Promise<void> {
    await openPublicPage(this, 'SetEmailConfirmForm')
    const { secretData, activationKey } = this.context.params
    try {
      await whileLoading(() => resource(UserActivation).setUserConfirmEmail({ secretData, activationKey }))
      this.currentTab = 3
    } catch (failure) {
      this.currentTab = 2
      if (findLinkFault(failure)) this.refusal = (failure as Error).message
      else notyHelper.displayError(failure, t)
    }
  }

  goToLoginPage(): void {
    redirect('/Login')
  }
}
