import { SupportResource } from '../../../common/actions/companies/companyRegistration.ts'
import { describeRefusal } from '../../core/describeRefusal.ts'
import { HttpFailure } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { resource, type Row } from '../../core/resource.ts'
import { redirect } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { localDBService } from '../../core/localDBService.ts'
import { t } from '../../core/translations.ts'
import { defineColumn } from '../../forms/defineColumn.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { check, noRules } from '../../forms/validation.ts'

export interface LogLine {
  kind: 'begin' | 'success' | 'error'
  text: string
}

const support = resource(SupportResource)
/** Milliseconds that the database gets for its users' work before each upgrade. */
const pause = 1000

/** Lets support staff bring the databases of clients up to date, one after the other. */
export default class UpgradeDatabaseCtrl extends Screen {
  static refs = ['columns']
  /** None until the sign-in is checked. */
  columns: ColumnDefinition[] = []
  /** A run is going on. */
  prosessing = false
  /** 0 to 100. */
  progress = 0
  log: LogLine[] = []
  /** The last run reached its end. */
  isComplete = false

  override async open(): Promise<void> {
    const part = ['SystemMessages', 'HTTPStatusCode', 'Entry', 'UpgradeDatabase']
    if (!(await openScreen(this, { part, session: false, requireUI: false }))) return
    const access = await this.#checkSession()
    if (!access) return
    const { data } = await support.getClientSelectOptions({ access })
    const clients = data.map(({ comp_custid, comp_name }) => ({
      id: comp_custid,
      text: `${comp_name} (${comp_custid})`,
    }))
    const options = { data: clients, multiple: true, allowClear: true, placeholder: 'Select Clients' }
    this.columns = [defineColumn({ id: 'clients', title: 'Clients', type: 'select', options })]
  }

  async beginUpgrate(values: Row): Promise<void> {
    if (this.prosessing || !check(values, { ...noRules(), require: ['clients'] })) return
    this.prosessing = true
    const access = await this.#checkSession()
    if (access) {
      Object.assign(this, { log: [], isComplete: false })
      this.isComplete = await this.#upgradeAll(String(values.clients).split(','), access)
    }
    Object.assign(this, { prosessing: false, progress: 0 })
  }

  /** Stops at the first client that fails, and when the screen is left. */
  async #upgradeAll(clients: readonly string[], access: string): Promise<boolean> {
    const progressAdded = Math.floor(100 / clients.length / 2)
    for (const custId of clients) {
      await new Promise((resolve) => setTimeout(resolve, pause))
      if (this.closed) return false
      this.progress += progressAdded
      this.log.push({ kind: 'begin', text: custId })
      const fault = await support.upgrade({ custId, access }).then(
        ({ result }) => (result ? undefined : custId),
        (failure: unknown) => `${custId} (${describe(failure)})`,
      )
      this.log.push({ kind: fault ? 'error' : 'success', text: fault ?? custId })
      if (fault) return false
      this.progress += progressAdded
    }
    return true
  }

  /** The access value while it holds; else the way leads to the sign-in. */
  async #checkSession(): Promise<string | undefined> {
    try {
      const access = (await localDBService.getSupportAccesss<string>()) ?? ''
      await support.construct({ access })
      return access
    } catch (failure) {
      if (!this.closed) redirect('/SupportLogin')
      notyHelper.displayError(failure, t)
      return undefined
    }
  }
}

function describe(failure: unknown): string {
  const lost = 'Cannot connect to server. Please check internet connection and try again.'
  const refusal = failure instanceof HttpFailure && failure.data?.error_description ? failure.data : undefined
  return describeRefusal(refusal ?? { error_description: lost }, t).replace(/[.。]$/, '')
}
