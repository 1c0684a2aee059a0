import { UserResetPassword } from '../../../common/actions/access/userActivation.ts'
import { logout } from '../../core/logout.ts'
import { notyHelper } from '../../core/notices.ts'
import { redirect } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { resource } from '../../core/resource.ts'
import { findLinkFault, NewPasswordScreen } from './NewPasswordScreen.ts'
import { openPublicPage } from './openPublicPage.ts'

/** Sets a new password by the link of a reset mail. */
export default class ResetUserPasswordCtrl extends NewPasswordScreen {
  override async open(): Promise<void> {
    await openPublicPage(this, 'ResetPasswordForm')
  }

  async changeUserPassword(): Promise<void> {
    if (!this.isRepeated()) return
    const { password, passwordConfirm } = this.fields
    const request = {
      resetToken: this.context.params.resetPasswordToken,
      resetPassword: password,
      resetConfirm: passwordConfirm,
    }
    try {
      const { message, compInfo } = await whileLoading(() => resource(UserResetPassword).setResetConfirm(request))
      this.currentTab = 2
      notyHelper.notify(t(message), 'success', { modal: false })
      await this.keepCompany(compInfo)
    } catch (failure) {
      if (!findLinkFault(failure)) return notyHelper.displayError(failure, t)
      notyHelper.notify(t((failure as Error).message), 'error', { timeout: 2500 })
      await this.keepCompanyOf(failure)
      // Nothing more can be done here.
      setTimeout(() => this.closed || redirect('/Login'), 3000)
    }
  }

  /** Whoever was signed in here isn't any more: the new password is to be used. */
  goToLogin(): void {
    void logout()
  }
}
