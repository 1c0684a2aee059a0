import { HttpFailure } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { markRefused } from '../../forms/validation.ts'

/** A few fields and one button: what has to be set up before a counter can sell. */
export abstract class TillForm extends Screen {
  abstract readonly title: string
  abstract readonly fields: readonly ColumnDefinition[]
  /** Stands under the fields, with the way to what it speaks of. */
  hint = ''
  link: { to: string; title: string } | undefined = undefined
  button = 'Next'
  /** Said of a refusal that gives no reason. */
  protected refusal = 'Error: Record not saved'
  record: Record<string, unknown> = {}
  isOpen = false
  isReadOnly = false
  #isSaving = false

  override async open(): Promise<void> {
    const opened = await openScreen(this, { part: 'Till', denied: 'page' })
    Object.assign(this, { isOpen: Boolean(opened), isReadOnly: opened?.permission === '1' })
  }

  /** Tells what is missing or was refused; what was typed stays. */
  async save(): Promise<void> {
    if (this.areFieldsValid()) await this.run(() => this.store())
  }

  /** Does one thing at a time, and tells why one failed. */
  protected async run(work: () => Promise<void>): Promise<void> {
    if (this.#isSaving || this.isReadOnly) return
    this.#isSaving = true
    await whileLoading(work).catch((failure: unknown) => {
      const isMute = failure instanceof HttpFailure && failure.status > 0 && !failure.data?.error_description
      if (isMute) return notyHelper.notify(t(this.refusal), 'error')
      notyHelper.displayError(failure, t)
      if (failure instanceof HttpFailure) markRefused(this.record, failure.data ?? {})
    })
    this.#isSaving = false
  }

  protected abstract store(): Promise<void>
}
