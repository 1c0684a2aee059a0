import { ExtendedWorkSchedule } from '../../../../common/actions/attendance/schedules/workSchedule.ts'
import { notyHelper } from '../../../core/notices.ts'
import { type OpenOptions, openScreen } from '../../../core/openScreen.ts'
import { resource } from '../../../core/resource.ts'
import { Screen } from '../../../core/screen.ts'
import { t } from '../../../core/translations.ts'
import { whileLoading } from '../../../core/whileLoading.ts'

export const workSchedules = resource(ExtendedWorkSchedule)

/** Said of a work day that was saved where an approved request for leave stands. */
export const staysLeave = 'Approved leave covers this day: it stays leave until that is cancelled.'

/** What the screens that plan work days share. */
export abstract class PlanningScreen extends Screen {
  /** The user holds the screen with full rights. */
  canWrite = false

  /** The common opening; false when the screen must not go on. */
  protected async enter(denied: OpenOptions['denied']): Promise<boolean> {
    const opened = await openScreen(this, { part: ['WorkSchedule', 'Schedules'], denied, blocks: true })
    this.canWrite = Boolean(opened) && opened?.permission !== '1'
    return Boolean(opened)
  }

  /** Runs work under the loading overlay and shows its failure in the service's words. False when it failed. */
  protected async attempt(work: () => Promise<unknown>): Promise<boolean> {
    try {
      await whileLoading(work)
      return true
    } catch (failure) {
      this.tell(failure)
      return false
    }
  }

  protected tell(failure: unknown): void {
    if (!this.closed) notyHelper.displayError(failure, t)
  }

  /** Asks before something that can't be taken back. */
  protected confirm(question: string, press: () => Promise<unknown>, yes = 'Ok'): void {
    const buttons = [
      { text: t(yes), press: () => void press() },
      { text: t('Cancel'), danger: true, press: () => undefined },
    ]
    notyHelper.notify(t(question), 'warning', { layout: 'topCenter', buttons })
  }
}
