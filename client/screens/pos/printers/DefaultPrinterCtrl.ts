/*
 * Lets the user pick a printer with its language, port and baud rate, try it and store the choice.
 * Opening fills the record from the stored settings; after that the test print and the saving both
 * take the record's current values through one trimmed list, where a value is known by its place.
 * The test print accepts unsaved and incomplete values, while saving refuses an incomplete choice
 * before it sends anything.
 */
import { Dashboard } from '../../../../common/actions/dashboard/dashboard.ts'
import { notyHelper } from '../../../core/notices.ts'
import { readPrinterSettings } from '../../../core/readPrinterSettings.ts'
import { resource } from '../../../core/resource.ts'
import { root } from '../../../core/root.ts'
import { redirect } from '../../../core/router.ts'
import { t } from '../../../core/translations.ts'
import { whileLoading } from '../../../core/whileLoading.ts'
import { whileSaving } from '../../../core/whileSaving.ts'
import { printers } from '../../../device/printers/printers.ts'
import { Unsupported } from '../../../device/Unsupported.ts'
import type { ColumnDefinition } from '../../../forms/definitions.ts'
import { forgetEdits, isEdited } from '../../../forms/edits.ts'
import { TillForm } from '../TillForm.ts'
import { tellSaved } from '../tillNotices.ts'

const choice = (id: string, title: string, texts: Record<string, string>): ColumnDefinition => ({
  id,
  title,
  type: 'select',
  options: { placeholder: `Select ${title}`, data: Object.entries(texts).map(([key, text]) => ({ id: key, text })) },
})

/** The printer that receipts go to while no Bluetooth printer is connected. */
export default class DefaultPrinterCtrl extends TillForm {
  readonly title = 'Default Printer'
  override button = 'SAVE'
  /**
   * Their order is a contract: #values answers in it, and actionButton and store both take model,
   * language, port and baud rate apart by place. A field put in between would shift those behind
   * it.
   */
  readonly fields: ColumnDefinition[] = [
    choice('kv_qel_default_printer', 'Default Printer', {
      HPM200: 'Codesoft HP M200 Bluetooth Printer',
      SANLAN: 'Sanlan Mobile POS Printer',
      z90: 'Codesoft Z90 Mobile Pos Printer',
    }),
    choice('kv_qel_printer_lang', 'Printer Language', {
      'utf-8': 'Unicode',
      'en-us': 'English',
      'zh-cn': 'Chinese Simplified',
      'zh-tw': 'Chinese Tranditional',
    }),
    { id: 'kv_qel_printer_port', title: 'Printer Port', type: 'text', options: {} },
    { id: 'kv_qel_printer_baud_rate', title: 'Printer Baud Rate', type: 'text', options: {} },
  ]
  /** The stored settings name a printer. */
  canTest = false

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  override async open(): Promise<void> {
    await super.open()
    if (!this.isOpen) return
    Object.assign(this.record, await whileLoading(readPrinterSettings))
    this.canTest = Boolean(this.record.kv_qel_default_printer)
  }

  /** Prints a page of letters with the values on the screen, saved or not. */
  async actionButton(): Promise<void> {
    const [model, language = '', port = '', baudRate] = this.#values()
    // The Bluetooth printer leads to its device list before the device shell is asked for, so this
    // works in a plain browser too.
    if (model === 'HPM200') return redirect('/SetupUtilities/Printer/BluetoothDeviceList')
    if (model !== 'SANLAN' && model !== 'z90') return
    if (!root.isDeviceShell) return notyHelper.displayError(new Unsupported(), t)
    // An empty baud rate arrives here as 0, which is what Number('') gives.
    const isDone = await printers[model].testPrint(port, Number(baudRate), language)
    if (!isDone) notyHelper.notify(t('The receipt could not be printed completely.'), 'error')
  }

  closeSetup(): void {
    history.back()
  }

  protected async store(): Promise<void> {
    const values = this.#values()
    const [model, language, port, baudRate] = values
    // Each text waits for what it builds on: without a model just the first is told, while a
    // SANLAN without language and port gets two, joined by a blank.
    const faults = [
      !model && 'You need to select default printer to proceed!',
      model && !language && 'You need to select printer language to proceed!',
      model === 'SANLAN' && !port && 'You need to enter printer port to proceed!',
      model === 'SANLAN' && port && !baudRate && 'You need to enter printer baud rate to proceed!',
    ].flatMap((fault) => (fault ? t(fault) : []))
    if (faults.length) return notyHelper.notify(faults.join(' '), 'error')
    const apiSetting = this.fields.map(({ id }, place) => ({
      qelt_name: id,
      qelt_action_field: 'kv_qel_printer',
      qelt_action_value: values[place]!,
      qelt_define1: '99',
      qelt_flag: '1',
    }))
    // The steps below wait for this, so a rejected request leaves the edits and canTest as they
    // were.
    await whileSaving(() => resource(Dashboard).updateApiSetting({ apiSetting }))
    forgetEdits(this)
    this.canTest = true
    tellSaved()
  }

  /**
   * Null and absent values become empty texts and outer blanks go, so a field of mere blanks
   * counts as empty in store.
   */
  #values() {
    return this.fields.map(({ id }) => ((this.record[id] as string | null) ?? '').trim())
  }
}
