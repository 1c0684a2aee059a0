/*
 * Runs the entry form for a WorkSchedule record and, after creating or updating one, warns the
 * user if a day entered as work was stored as leave.
 */
import { dayTypes } from '../../../../common/rules/plan.ts'
import { notyHelper } from '../../../core/notices.ts'
import type { Row } from '../../../core/resource.ts'
import type { ScreenContext } from '../../../core/screen.ts'
import { loadParts, t } from '../../../core/translations.ts'
import type { EntryDefinition } from '../../../forms/initEntryService.ts'
import MasterEntryCtrl from '../../masterdata/MasterEntryCtrl.ts'
import { staysLeave } from './PlanningScreen.ts'

/** One employee's plan of a day. */
export default class WorkScheduleEntryCtrl extends MasterEntryCtrl {
  constructor(context: ScreenContext) {
    super(context, 'WorkSchedule')
  }

  override async fetchEntry(): Promise<EntryDefinition> {
    // Both load side by side, and the form waits for the two of them; if either fails, so does the
    // opening.
    const [entry] = await Promise.all([super.fetchEntry(), loadParts('Schedules')])
    return entry
  }

  protected override created(saved: Row): void {
    super.created(saved)
    this.#tellLeave(saved)
  }

  protected override updated(saved: Row): void {
    void super.updated(saved)
    this.#tellLeave(saved)
  }

  #tellLeave({ ws_day_type1 }: Row) {
    // The form's record still tells what was asked for, the saved row what was stored: work
    // against leave warns, leave against leave doesn't.
    if (this.record.ws_day_type1 === dayTypes.work && ws_day_type1 === dayTypes.leave)
      notyHelper.notify(t(staysLeave), 'warning', { modal: false })
  }
}
