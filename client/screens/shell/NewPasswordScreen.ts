import type { LinkedCompany } from '../../../common/actions/access/userActivation.ts'
import { HttpFailure } from '../../core/http.ts'
import { localDBService } from '../../core/localDBService.ts'
import { notyHelper } from '../../core/notices.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'

/** A page that a mailed link leads to, where the user chooses a password. */
export abstract class NewPasswordScreen extends Screen {
  /** 1 asks for the password. */
  currentTab = 1
  fields = { password: '', passwordConfirm: '' }

  /** True when the password was typed alike twice; else a notice says so. */
  protected isRepeated(): boolean {
    const { password, passwordConfirm } = this.fields
    if (password !== passwordConfirm) notyHelper.notify(t('Password Not Match!'), 'error')
    return password === passwordConfirm
  }

  /** Lets the sign-in page offer the company of the link, on this device perhaps for the first time. */
  protected async keepCompany({ custId, id, text }: LinkedCompany): Promise<void> {
    await localDBService.saveCompanies(custId, [{ id, text }])
    await localDBService.saveLastLoginCompany(id)
  }

  /** The same for a link that has done its work: many come back by it, and go on to the sign-in. */
  protected async keepCompanyOf(failure: unknown): Promise<void> {
    const reply = failure instanceof HttpFailure ? (failure.data as { compInfo?: LinkedCompany }) : undefined
    if (reply?.compInfo) await this.keepCompany(reply.compInfo)
  }
}

export type LinkFault = 'user_auth_token_expire' | 'user_auth_key_used' | 'user_auth_key_not_found'

/** Why the service refuses a mailed link; nothing for failures of another kind. */
export function findLinkFault(failure: unknown): LinkFault | undefined {
  const code = failure instanceof HttpFailure ? failure.data?.error : undefined
  return code?.startsWith('user_auth_') ? (code as LinkFault) : undefined
}
