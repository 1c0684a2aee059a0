import { ExtendedCompany, type PublicCompany } from '../../../common/actions/companies/companyRegistration.ts'
import { config, servers } from '../../core/config.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { resource } from '../../core/resource.ts'

/** Leads to the sign-in of a company that everybody may choose, at the server of its country. */
export default class SelectCompanyCtrl extends Screen {
  static refs = ['companies']
  country: keyof typeof servers | undefined = undefined
  /** Nothing until a country's server has answered. */
  companies: PublicCompany[] | undefined = undefined

  override async open(): Promise<void> {
    await openScreen(this, { right: false })
  }

  /** The whole application asks this country's server from now on. */
  async chooseCountry(country: keyof typeof servers): Promise<void> {
    this.country = country
    this.companies = undefined
    config.apiHost = servers[country]
    try {
      const companies = await whileLoading(() => resource(ExtendedCompany).selectCompany({ project: 'qel' }))
      if (this.country === country) this.companies = companies
    } catch (failure) {
      notyHelper.displayError(failure, t)
    }
  }

  chooseCompany({ comp_custid }: PublicCompany): void {
    location.href = `${config.apiHost}/#/Login/${encodeURIComponent(comp_custid)}`
  }
}
