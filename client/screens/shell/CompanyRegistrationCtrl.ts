import { CompanyRegistration } from '../../../common/actions/companies/companyRegistration.ts'
import { servers } from '../../core/config.ts'
import { HttpFailure } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import { redirect } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { mark, markRefused, noRules } from '../../forms/validation.ts'
import { resource } from '../../core/resource.ts'
import { openPublicPage } from './openPublicPage.ts'
import { readTimeZone, guessCountry } from './guessCountry.ts'

/** Where a company's data may live, with the server that keeps it. */
const regions = [
  { id: 'INTRA', text: 'Intranet', server: 'local' },
  { id: 'TH', text: 'Thailand', server: 'th' },
  { id: 'KL', text: 'Malaysia', server: 'my' },
] as const

const steps = [
  { ...noRules(), require: ['txtCompany', 'txtRegion'] },
  { ...noRules(), require: ['txtEmail'], format: [{ name: 'txtEmail', type: 'email' }] },
]

/** What the form calls the fields that the service may refuse. */
const ownNames = { company: 'txtCompany', email: 'txtEmail', region: 'txtRegion' }

/** A business opens its own account: region and name, the administrator's address, then a mail leads on. */
export default class CompanyRegistrationCtrl extends Screen {
  currentTab = 1
  fields = {
    txtRegion: findRegion(),
    txtCompany: '',
    txtEmail: '',
  }

  override async open(): Promise<void> {
    await openPublicPage(this, 'CompanyRegistration')
  }

  get regions(): { id: string; text: string }[] {
    return regions.map(({ id, text }) => ({ id, text: t(text) }))
  }

  async nextTab(): Promise<void> {
    if (mark(this.fields, steps[this.currentTab - 1]!)) return
    if (this.currentTab === 1) this.currentTab = 2
    else await this.#register()
  }

  prevTab(): void {
    if (this.currentTab === 1) this.goToLoginPage()
    else this.currentTab = 1
  }

  /** Another region's companies register at its own server. */
  changeRegion(id: string): void {
    const region = regions.find((one) => one.id === id)
    if (region && !isHere(servers[region.server])) location.href = `${servers[region.server]}/#${this.context.path}`
  }

  async #register(): Promise<void> {
    const { txtCompany, txtEmail, txtRegion } = this.fields
    notyHelper.notify(t('We are creating your account, please wait..'), 'info', { timeout: false })
    try {
      const request = { company: txtCompany, email: txtEmail, region: txtRegion!, timeZone: readTimeZone() }
      const reply = await whileLoading(() => resource(CompanyRegistration).create(request))
      if (!reply.result) throw new Error(reply.error_description)
      this.currentTab = 3
      if (reply.message) notyHelper.notify(t(reply.message), 'warning')
      else notyHelper.notify(t('Your company was successful registered'), 'success', { modal: false, timeout: 1000 })
    } catch (failure) {
      notyHelper.displayError(failure, t)
      if (failure instanceof HttpFailure) markRefused(this.fields, failure.data ?? {}, ownNames)
    }
  }

  goToLoginPage(): void {
    redirect('/Login')
  }
}

const isHere = (address: string) => new URL(address).origin === location.origin

/**
 * The region of this page's server. It counts as the intranet's only where it is no country's; where it is that of
 * several countries, the browser tells which is meant, or else the user.
 */
function findRegion(): string | undefined {
  const countries = regions.filter(({ server }) => server !== 'local' && isHere(servers[server]))
  if (countries.length > 1) return guessCountry()
  return countries[0]?.id ?? 'INTRA'
}
