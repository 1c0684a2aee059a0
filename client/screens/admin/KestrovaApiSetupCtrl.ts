/*
 * Loads the connection settings of the report server as rows, edits them as a map from key to
 * value, and sends them back as rows. One table of settings drives the form's columns, the check
 * for missing values and the rows that are sent, so a new setting is added there. The password is
 * the exception: once one is stored, it may be left empty.
 */
import { Dashboard } from '../../../common/actions/dashboard/dashboard.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { reload } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { defineColumn } from '../../forms/defineColumn.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { forgetEdits, isEdited } from '../../forms/edits.ts'

const passwordKey = 'kv_api_htaccess_password'

/** Key, label, and what the setting is called when it is missing. */
const settings = [
  ['kv_api_host', 'Kestrova URL', 'Host'],
  ['kv_api_port', 'Kestrova Port No', 'Port'],
  ['kv_api_version', 'Kestrova Version', 'Version'],
  ['kv_api_custid', 'Kestrova Api Cust Id', 'Cust ID'],
  ['kv_api_db_port', 'Kestrova Api DB Port', 'DB Port'],
  ['kv_api_htaccess_username', 'Kestrova Api HTaccess UserName', 'HTaccess UserName'],
  [passwordKey, 'Kestrova Api HTaccess Password', 'HTaccess Password'],
] as const

const dashboard = resource(Dashboard)

/** Where the company's report server is, and how the service signs in there. */
export default class KestrovaApiSetupCtrl extends Screen {
  static refs = ['columns']
  /**
   * Keyed by the setting's key, the same as the column's id.
   */
  values: Record<string, string | null> = {}
  /** None until the screen is open. */
  columns: ColumnDefinition[] = []
  isReadOnly = true
  #hasPassword = false

  /** The address leads the password through the net for everyone on the way to read. */
  get isPlain(): boolean {
    const host = this.values.kv_api_host?.trim()
    return Boolean(host) && !/^https:\/\//i.test(host!)
  }

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  override async open(): Promise<void> {
    const coming = askAlongside(() => dashboard.getApiInfo())
    const opened = await openScreen(this, { part: ['KestrovaApiSetup', 'Entry'] })
    if (!opened) return
    const { data } = await coming
    // This must come before the columns are built, since whether the password is mandatory depends
    // on the rows that came.
    this.values = Object.fromEntries(data.map((row) => [row.qelt_action_field, row.qelt_action_value]))
    // A stored password comes back as an empty row.
    this.#hasPassword = passwordKey in this.values
    this.isReadOnly = opened.permission === '1'
    this.columns = settings.map(([id, title]) =>
      defineColumn({
        id,
        title,
        type: id === passwordKey ? 'password' : 'text',
        mandatory: this.#isNeeded(id),
        options: { hightlight: true, ...(!this.#isNeeded(id) && { placeholder: t('Leave it empty to keep it') }) },
      }),
    )
  }

  async onSubmit(): Promise<void> {
    // Spaces around a value are dropped, so a host of blanks counts as missing. In a password they
    // may be meant, so it is taken as typed.
    const valueOf = (key: string) => (key === passwordKey ? this.values[key] : this.values[key]?.trim()) ?? ''
    // Only the first missing setting, in the order of the table, is named in the notice.
    const missing = settings.find(([key]) => this.#isNeeded(key) && !valueOf(key))
    if (missing) {
      this.areFieldsValid()
      return notyHelper.notify(t(`You need to enter Kestrova Api ${missing[2]} to proceed!`), 'error', { modal: false })
    }
    // Every setting is sent, changed or not. A password left empty goes out as an empty value,
    // which the field's placeholder describes as keeping the stored one.
    const apiSetting = settings.map(([key]) => ({
      qelt_name: key,
      qelt_action_field: key,
      qelt_action_value: valueOf(key),
      qelt_define1: '0',
      qelt_flag: '1',
    }))
    await tryCall(async () => {
      await dashboard.updateApiSetting({ apiSetting })
      // Reached only when the update succeeded; after a failure the edits still count as unsaved.
      // They are forgotten before the reload, which would otherwise meet a changed screen.
      forgetEdits(this)
      notyHelper.notify(t('Record saved.'), 'success', { modal: false, layout: 'topCenter' })
      if (!this.closed) reload()
    })
  }

  closeApiSetup(): void {
    history.back()
  }

  #isNeeded(key: string): boolean {
    // Each setting but the password is needed at all times; the password only as long as no row
    // for it has been loaded.
    return key !== passwordKey || !this.#hasPassword
  }
}
