import { config, servers } from '../../core/config.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import type LoginCtrl from './LoginCtrl.ts'

/** Adds the companies of a typed customer id to the choice of the login page. */
export default class AddCompanyModalCtrl extends Screen {
  fields = { country: undefined as keyof typeof servers | undefined, compCustId: '' }

  /** The country's server is asked from now on; the login page closes this one once it knows the companies. */
  async addCompany(): Promise<void> {
    const { country, compCustId } = this.fields
    if (!country) return notyHelper.notify(t('Please select country'), 'warning')
    config.apiHost = servers[country]
    await (this.context.opener as LoginCtrl).loadCompanies(compCustId.trim())
  }

  closeAddCompanyModal(): void {
    modalHelper.close(this.context.modalName)
  }
}
