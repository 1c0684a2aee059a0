import type { Noticed } from '../../../../common/actions/replies.ts'
import { dayTypes, type Plan, type PlanTimes, shiftFields } from '../../../../common/rules/plan.ts'
import { HttpFailure } from '../../../core/http.ts'
import { modalHelper } from '../../../core/modals.ts'
import { notyHelper } from '../../../core/notices.ts'
import type { Row } from '../../../core/resource.ts'
import { Screen } from '../../../core/screen.ts'
import { tellNotice } from '../../../core/tellNotice.ts'
import { t } from '../../../core/translations.ts'
import { whileLoading } from '../../../core/whileLoading.ts'
import { whileSaving } from '../../../core/whileSaving.ts'
import { isEdited } from '../../../forms/edits.ts'
import { mark, noRules } from '../../../forms/validation.ts'
import { staysLeave } from './PlanningScreen.ts'
import type WorkScheduleCalendarCtrl from './WorkScheduleCalendarCtrl.ts'

/** What is typed into the two forms of the month calendars. */
export interface DayValues extends PlanTimes {
  dayType: number
  subEmpId?: number | null
  restDate?: string | null
  regularShiftDate?: string | null
  doubleShiftDate?: string | null
  [field: string]: unknown
}

/** What the forms that create and change a day share. */
export abstract class DayModal extends Screen {
  values: DayValues = { dayType: dayTypes.work }
  /** The overtime sections that are ticked, by the field of their start. */
  ticked: Record<string, boolean> = {}

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  get calendar(): WorkScheduleCalendarCtrl {
    return this.context.opener as WorkScheduleCalendarCtrl
  }

  /** The times of one shift under the fields of another, e.g. the second as the first of its own date. */
  protected timesOf(shift: 0 | 1, as: 0 | 1 = shift): Row {
    const entries = (['regular', 'early', 'ot'] as const).flatMap((range) => {
      const fields = shiftFields[shift].ranges[range]
      const isOn = range === 'regular' || this.ticked[fields[0]]
      return fields.map((field, end) => [shiftFields[as].ranges[range][end], isOn ? toTime(this.values[field]) : null])
    })
    return Object.fromEntries(entries) as Row
  }

  /**
   * Runs the requests of one save, which answer the stored days. After a failure the form stays as it is, and the
   * calendar shows what was stored.
   */
  protected async save(send: () => Promise<readonly (Plan & Noticed)[]>): Promise<void> {
    if (mark(this.values, noRules())) return
    try {
      const days = await whileLoading(() => whileSaving(send))
      modalHelper.close(this.context.modalName)
      const isLeave = this.values.dayType === dayTypes.work && days.some((day) => day.ws_day_type1 === dayTypes.leave)
      notyHelper.notify(t(isLeave ? staysLeave : 'Record saved.'), isLeave ? 'warning' : 'success')
      tellNotice(...days)
    } catch (failure) {
      this.tell(failure)
    }
    await this.calendar.updateEmployeeWorkSchedule()
  }

  protected tell(failure: unknown): void {
    if (failure instanceof HttpFailure && failure.status === 409)
      notyHelper.notify(t('Employee already have Work Schedule on this day'), 'error')
    else notyHelper.displayError(failure, t)
  }
}

/** What is no time goes as it was typed, and is refused. */
const toTime = (typed: string | null | undefined) => typed?.replace(/^(\d\d:\d\d)(:\d\d)?$/, '$1:00') || null
