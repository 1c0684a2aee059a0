import { notyHelper } from '../../core/notices.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'

/** What the screens of approvals share: one call at a time, and the words around it. */
export abstract class ApprovalScreen extends Screen {
  /** Right on the route; "1" means read only. */
  permission = ''
  #isBusy = false

  /** Runs work under the loading overlay and shows its failure. A second tap meanwhile does nothing. */
  protected async attempt(work: () => Promise<unknown>): Promise<void> {
    if (this.#isBusy) return
    this.#isBusy = true
    try {
      await whileLoading(work)
    } catch (failure) {
      if (!this.closed) notyHelper.displayError(failure, t)
    } finally {
      this.#isBusy = false
    }
  }

  /** Says that something has worked, without holding the user up. */
  protected tell(text: string): void {
    notyHelper.notify(t(text), 'success', { modal: false })
  }

  /** Does work that the user may regret only after he has said yes. */
  protected askFirst(work: () => Promise<unknown>, question = 'Do you want to delete this document?'): void {
    notyHelper.notify(t(question), 'alert', {
      buttons: [
        { text: t('Yes'), danger: true, press: () => void this.attempt(work) },
        { text: t('No'), press: () => undefined },
      ],
    })
  }

  protected warnOfNoRows(): void {
    this.warn(t('You need to have at least 1 rows to proceed!'))
  }

  /** Shows a warning until its user has read it. */
  protected warn(text: string): void {
    notyHelper.notify(text, 'warning', { buttons: [{ text: t('Ok'), press: () => undefined }] })
  }
}
