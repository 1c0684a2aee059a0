import { config, countryOf, hasOwnServer, servers } from '../../core/config.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { mark, markRefused, noRules } from '../../forms/validation.ts'
import type LoginCtrl from './LoginCtrl.ts'

type Country = keyof typeof servers

const rules = { ...noRules(), require: ['compCustId'] }

/** Adds the companies of a typed customer id to the choice of the login page. */
export default class AddCompanyModalCtrl extends Screen {
  /** A business's own server is offered too, unless it is the one of a country. */
  readonly countries: readonly Country[] =
    hasOwnServer() && !countryOf(location.origin) ? ['local', 'th', 'my'] : ['th', 'my']
  fields = {
    country: countryOf(config.apiHost) ?? this.countries.find((country) => servers[country] === config.apiHost),
    compCustId: '',
  }

  /** The login page closes this one once it knows the companies, and asks their server from then on. */
  async addCompany(): Promise<void> {
    const { country, compCustId } = this.fields
    if (!country) return notyHelper.notify(t('Please select country'), 'warning')
    if (mark(this.fields, rules)) return
    const companies = await (this.context.opener as LoginCtrl).loadCompanies(compCustId.trim(), servers[country])
    if (companies?.length === 0)
      markRefused(this.fields, { error_description: 'No company has this id.', fields: ['compCustId'] })
  }

  closeAddCompanyModal(): void {
    modalHelper.close(this.context.modalName)
  }
}
