import { when } from 'mobx'
import { askServerOfPage, changeServer } from '../../core/changeServer.ts'
import { config, countryOf, isSafeAddress } from '../../core/config.ts'
import { events } from '../../core/events.ts'
import { HttpFailure } from '../../core/http.ts'
import { type Company, loginService } from '../../core/loginService.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { redirect, replace } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { checkSession, signedOut } from '../../core/session.ts'
import { forgetStation } from '../../core/station.ts'
import { localDBService } from '../../core/localDBService.ts'
import type { StoredCompany } from '../../core/store/companyRecords.ts'
import { commonParts, loadParts, t } from '../../core/translations.ts'
import { deviceShell } from '../../device/deviceShell.ts'
import { enterMainPage, prepareMainPage } from './enterMainPage.ts'
import { readLoginCode } from './loginCode.ts'
import { mayPhoneSignIn } from './phoneCheck.ts'

/** Signs a user in to one company of a customer. */
export default class LoginCtrl extends Screen {
  static refs = ['companies']
  user = { company: undefined as number | undefined, username: '', password: '' }
  companies: StoredCompany[] = []
  compCustId = this.context.params.compCustId ?? ''
  /** Fields that were empty at the last try. */
  missing: string[] = []
  isBusy = false
  /** Clocks of a station that only this device holds. Whoever gives it away would take them along. */
  keptClocks = 0
  /** Nobody is signed in, so the form shows. */
  isReady = signedOut.isCertain
  /** Only the device shell reads login codes. */
  showScanButton = root.isDeviceShell
  devCount = 0
  /** The server address shows in the footer. */
  devMode = false
  #offering = Promise.resolve()
  /** The company in the form is the one that the user means: no list that comes later changes it. */
  #isPicked = false

  override async open(): Promise<void> {
    events.emit('kvNotification.toggleNotification', true)
    when(() => Boolean(this.user.username || this.user.password), prepareMainPage)
    this.#offering = this.#offerCompanies()
    await openScreen(this, { part: 'Login', session: false, requireUI: false, preventInjector: true })
    const isSignedIn = !signedOut.isCertain && (await checkSession().catch(() => false))
    if (this.closed) return
    if (isSignedIn && (await this.goToMainPage())) return
    this.isReady = true
    void this.#lookForClocks().catch(() => undefined)
    void loadParts(...commonParts)
    await this.#offering
    // Nothing can be chosen: the field says where companies come from.
    if (!this.companies.length) this.missing = ['company']
  }

  async #lookForClocks(): Promise<void> {
    this.keptClocks = await localDBService.countClockTimes()
  }

  async #offerCompanies(): Promise<void> {
    const { compCustId } = this
    if (compCustId) await askServerOfPage()
    await this.showCompanies()
    if (compCustId) {
      // Whoever follows a customer's link signs in to none of another's companies while the list is on its way, and to
      // none that only came first here.
      const last = Number(await localDBService.getLastLoginCompany().catch(() => 0))
      this.#isPicked ||= this.#picked?.custId === compCustId && this.user.company === last
      if (!this.#isPicked) this.user.company = undefined
    }
    // A browser that knows no company yet asks which ones are open to everybody; a list cleaned up stays empty.
    if (compCustId || !(await localDBService.hasCompanyList())) await this.#lookUp(compCustId)
  }

  /** The user has chosen a company in the list. */
  pickCompany(): void {
    this.#isPicked = true
  }

  get #picked(): StoredCompany | undefined {
    return this.companies.find(({ id }) => Number(id) === this.user.company)
  }

  async login(): Promise<void> {
    if (this.isBusy) return
    this.#begin()
    if (this.user.company) this.#isPicked = true
    else {
      // Some are faster than the list of companies. Whoever hasn't seen several of them chooses first.
      await this.#offering
      if (!this.#isPicked && this.companies.length > 1) this.user.company = undefined
    }
    const { company, username, password } = this.user
    this.missing = Object.entries({ company, username, password }).flatMap(([name, value]) => (value ? [] : [name]))
    if (!company || this.missing.length) return this.#end()
    try {
      await loginService.login(company, username, password)
      await localDBService.saveLastLoginCompany(company)
    } catch (failure) {
      this.#end()
      if (failure instanceof HttpFailure && [400, 401].includes(failure.status))
        return notyHelper.notify(t('Login or Password is incorrect.'), 'warning')
      return notyHelper.displayError(failure, t)
    }
    const isWelcome =
      !root.isDeviceShell ||
      (await mayPhoneSignIn(this, username).catch((failure: unknown) => notyHelper.displayError(failure, t)))
    this.#end()
    if (isWelcome) await this.goToMainPage()
  }

  /** Opens the main page with the user's menu. A failure leaves him here, says why and answers false. */
  async goToMainPage(): Promise<boolean> {
    this.#begin()
    try {
      await enterMainPage()
      return true
    } catch (failure) {
      notyHelper.displayError(failure, t)
      return false
    } finally {
      this.#end()
    }
  }

  /**
   * Looks up the companies of a customer whom the user has named, and offers the first of them. Answers them, or nothing
   * when they could not be had. Their server is asked from then on.
   */
  async loadCompanies(customer: string, host = config.apiHost): Promise<Company[] | undefined> {
    this.#isPicked = false
    const companies = await this.#lookUp(customer, host)
    this.#isPicked = true
    return companies
  }

  async #lookUp(customer: string, host = config.apiHost): Promise<Company[] | undefined> {
    events.emit('beginLoading')
    try {
      // A first try often fails on a phone that has just woken up.
      const ask = () => loginService.getCompanies(customer, host)
      const companies = await ask().catch(ask)
      if (!companies[0]) return companies
      await changeServer(host)
      this.compCustId = customer
      await localDBService.saveCompanies(customer, companies)
      modalHelper.close('addCompanyModal')
      await this.showCompanies(Number(companies[0].id))
      if (root.isDeviceShell) await localDBService.setRealtimeStorage().catch(() => undefined)
      return companies
    } catch (failure) {
      notyHelper.displayError(failure, t)
      return undefined
    } finally {
      if (!this.isBusy && !this.closed) events.emit('endLoading')
    }
  }

  /** Offers the companies of this device, first of all the given one, else the one signed in to last. */
  async showCompanies(first?: number): Promise<void> {
    const companies = await localDBService.getCompanyChoices().catch(() => [])
    const wanted = first ?? Number(await localDBService.getLastLoginCompany().catch(() => 0))
    this.companies = companies
    if (this.#isPicked && this.#picked) return
    const chosen = companies.find(({ id }) => Number(id) === wanted) ?? companies.at(-1)
    this.user.company = chosen && Number(chosen.id)
  }

  /**
   * Forgets the companies of this device, with the clock station that it was last, and opens the login page afresh;
   * without a customer id the user is asked first.
   */
  cleanUpCompanySelection(customer?: string): void {
    const clean = async (next: string) => {
      await localDBService.deleteAllCompanies()
      // Nobody waits for the service, which may be out of reach.
      void forgetStation().catch(() => undefined)
      if (root.isDeviceShell) await localDBService.setRealtimeStorage().catch(() => undefined)
      replace(next ? `/Login/${encodeURIComponent(next)}` : '/Login')
    }
    const start = (next: string) => void clean(next).catch((failure: unknown) => notyHelper.displayError(failure, t))
    if (customer !== undefined) return start(customer)
    const buttons = [
      { text: t('Yes'), press: () => start('') },
      { text: t('No'), press: () => undefined },
    ]
    notyHelper.notify(t('Are you want to clean up company selection?'), 'alert', { timeout: false, buttons })
  }

  async scanQR(): Promise<void> {
    if (!(await deviceShell.isConnected())) {
      return notyHelper.notify(t('No Internet Connection'), 'error', {
        timeout: false,
        buttons: [{ text: t('OK'), press: () => undefined }],
      })
    }
    try {
      const text = await deviceShell.scanCode()
      if (text === undefined) notyHelper.notify(t('Scanning cancelled'), 'warning')
      else await this.#useCode(text)
    } catch (failure) {
      notyHelper.notify(
        `${t('Scanning failed: ')}${failure instanceof Error ? failure.message : String(failure)}`,
        'error',
      )
    }
  }

  async #useCode(text: string): Promise<void> {
    const code = readLoginCode(text)
    if (!code) return notyHelper.notify(`${t('Scanning failed: Not correct QR code. ')}${text}`, 'error')
    const { customer, address } = code
    if (address === undefined || address === config.apiHost) {
      await this.loadCompanies(customer)
      return
    }
    if (!isSafeAddress(address))
      return notyHelper.notify(t('Scanning failed: Not correct API data in QR code. '), 'error')
    // Name and password go to this server next: the user decides whether he knows it.
    const use = () => {
      config.apiHost = address
      this.cleanUpCompanySelection(customer)
    }
    const buttons = [
      { text: t('Yes'), press: use },
      { text: t('No'), press: () => undefined },
    ]
    notyHelper.notify(t('Do you want to sign in at {{host}}?', { host: new URL(address).host }), 'alert', {
      timeout: false,
      buttons,
    })
  }

  openPasswordResetModal(): void {
    modalHelper.showModal({
      id: 'ResetPasswordModal',
      type: 'modal',
      templateUrl: 'ResetPasswordModalView',
      opener: this,
    })
  }

  openAddCompanyModal(): void {
    modalHelper.showModal({
      id: 'addCompanyModal',
      type: 'modal',
      title: 'ADD COMPANY LIST',
      templateUrl: 'AddCompanyModalView',
      opener: this,
    })
  }

  openPrivacyModal(): void {
    modalHelper.showModal({
      id: 'PrivacyPolicyModal',
      type: 'modal',
      title: 'Privacy policy',
      templateUrl: 'PrivacyPolicyView',
      opener: this,
    })
  }

  goToRegisterPage(): void {
    redirect('/CompanyRegistration')
  }

  /** The sixth tap on the version shows the server address. */
  hitDevCount(): void {
    if (this.devCount < 5) this.devCount++
    else this.devMode = true
  }

  get nation(): 'my' | 'th' | 'intranet' {
    return countryOf(config.apiHost) ?? 'intranet'
  }

  #begin() {
    this.isBusy = true
    events.emit('beginLoading', true)
  }

  #end() {
    this.isBusy = false
    if (!this.closed) events.emit('endLoading')
  }
}
