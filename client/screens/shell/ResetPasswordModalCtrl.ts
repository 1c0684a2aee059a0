import { UserResetPassword } from '../../../common/actions/access/userActivation.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { Screen } from '../../core/screen.ts'
import { localDBService } from '../../core/localDBService.ts'
import type { StoredCompany } from '../../core/store/companyRecords.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { check, noRules } from '../../forms/validation.ts'
import { resource } from '../../core/resource.ts'

const rules = { ...noRules(), format: [{ name: 'user_email', type: 'email' }], require: ['user_email'] }

/** Has a link mailed to a user who has forgotten his password. */
export default class ResetPasswordModalCtrl extends Screen {
  static refs = ['companies']
  currentTab = 1
  /** Without a company the account is looked for in all of them. */
  fields = { comp_id: undefined as number | undefined, user_email: '' }
  companies: StoredCompany[] = []

  override async open(): Promise<void> {
    this.companies = await localDBService.getCompanyChoices().catch(() => [])
  }

  async passwordReset(): Promise<void> {
    this.fields.user_email = this.fields.user_email.trim()
    if (!check(this.fields, rules)) return
    notyHelper.notify(t('Working...'), 'info', { timeout: false })
    try {
      const { message } = await whileLoading(() => resource(UserResetPassword).setPasswordReset({ ...this.fields }))
      this.currentTab = 2
      notyHelper.notify(t(message), 'success', { modal: false })
    } catch (failure) {
      notyHelper.displayError(failure, t)
    }
  }

  closePasswordResetModal(): void {
    modalHelper.close(this.context.modalName)
  }
}
