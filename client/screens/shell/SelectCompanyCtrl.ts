import type { PublicCompany } from '../../../common/actions/companies/companyRegistration.ts'
import { changeServer } from '../../core/changeServer.ts'
import { servers } from '../../core/config.ts'
import { loginService } from '../../core/loginService.ts'
import { forgetUser } from '../../core/logout.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { redirect } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { whileLoading } from '../../core/whileLoading.ts'

/** Leads to the sign-in of a company that everybody may choose, at the server of its country. */
export default class SelectCompanyCtrl extends Screen {
  static refs = ['companies']
  country: keyof typeof servers | undefined = undefined
  /** Nothing until a country's server has answered. */
  companies: PublicCompany[] | undefined = undefined

  override async open(): Promise<void> {
    await openScreen(this, { right: false })
  }

  /** Address of the chosen country's server. */
  get host(): string {
    return servers[this.country ?? 'local']
  }

  /** Shows a country's companies. Everything else goes on with the server in use. */
  async chooseCountry(country: keyof typeof servers): Promise<void> {
    this.country = country
    this.companies = undefined
    try {
      const companies = await whileLoading(() => loginService.getPublicCompanies(servers[country]))
      if (this.country === country) this.companies = companies
    } catch (failure) {
      if (this.country === country) notyHelper.displayError(failure, t)
    }
  }

  /** Ends the present sign-in, for the next one is at another company. An app stays open, whatever server it asks. */
  async chooseCompany({ comp_custid }: PublicCompany): Promise<void> {
    const { host } = this
    const path = `/Login/${encodeURIComponent(comp_custid)}`
    if (!root.isDeviceShell && host !== location.origin) {
      location.href = `${host}/#${path}`
      return
    }
    await tryCall(async () => {
      await forgetUser()
      await changeServer(host)
      redirect(path)
    })
  }
}
