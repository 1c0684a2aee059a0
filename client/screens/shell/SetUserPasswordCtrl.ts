/*
 * Turns the two keys of an activation link and a first password into an account that is signed in
 * at once. The service answers the activation with the company and the user name, which the
 * sign-in then uses together with the password just typed. The screen moves by currentTab: a
 * refused link leads to 2, and a new mail that has been asked for leads to 3.
 */
import { UserActivation } from '../../../common/actions/access/userActivation.ts'
import { loginService } from '../../core/loginService.ts'
import { forgetUser } from '../../core/logout.ts'
import { notyHelper } from '../../core/notices.ts'
import { redirect } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { resource } from '../../core/resource.ts'
import { enterMainPage } from './enterMainPage.ts'
import { findLinkFault, type LinkFault, NewPasswordScreen } from './NewPasswordScreen.ts'
import { openPublicPage } from './openPublicPage.ts'

/** Activates a new account: its user chooses the first password and is signed in. */
export default class SetUserPasswordCtrl extends NewPasswordScreen {
  /** Why the link was refused, on step 2. */
  fault: LinkFault | undefined = undefined

  override async open(): Promise<void> {
    await openPublicPage(this, 'SetPasswordForm')
  }

  async setUserPassword(): Promise<void> {
    if (!this.isRepeated()) return
    await whileLoading(() => this.#activate()).catch(async (failure: unknown) => {
      // Failures that are no fault of the link, such as one of the sign-in, find nothing here:
      // they are shown as errors and the tab stays as it is.
      this.fault = findLinkFault(failure)
      if (!this.fault) return notyHelper.displayError(failure, t)
      this.currentTab = 2
      await this.keepCompanyOf(failure)
    })
  }

  async #activate(): Promise<void> {
    const { password, passwordConfirm } = this.fields
    const request = { ...this.#link, setPassword: password, setConfirm: passwordConfirm }
    const { compInfo, compId, username } = await resource(UserActivation).setUserActivation(request)
    // Somebody else may still be signed in here.
    await forgetUser()
    await this.keepCompany(compInfo)
    // By now the account is activated; a failure from here on still lands in the catch of
    // setUserPassword.
    await loginService.login(compId, username, password)
    await enterMainPage()
  }

  /** Has a new link mailed in place of one that has run out. */
  async resendToken(): Promise<void> {
    try {
      const { message, status } = await whileLoading(() => resource(UserActivation).resendUserActivation(this.#link))
      this.currentTab = 3
      // A success closes by itself after a second, while any other status asks for no timeout.
      notyHelper.notify(t(message), status, { modal: false, timeout: status === 'success' ? 1000 : false })
    } catch {
      notyHelper.notify(t("Error: Can't send Activation key."), 'error')
    }
  }

  goToLogin(): void {
    redirect('/Login')
  }

  get #link() {
    const { secretData, activationKey } = this.context.params
    return { secretData, activationKey }
  }
}
