/*
 * Fills the form from the calendar event that was picked and sends the changed day back as one
 * request, with a second record when the double shift goes to another date. The stored times serve
 * twice: they refill sections that are ticked again, and with the day type they form the state
 * that the request names as seen. A failure that brings the stored day along replaces that state,
 * so the next save refers to the newer one.
 */
import { monthRowTimes } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { dayTypes, type PlanTimes, type RangeFields, shiftFields } from '../../../../common/rules/plan.ts'
import { HttpFailure } from '../../../core/http.ts'
import { closeModalPage } from '../../../core/leaving.ts'
import { notyHelper } from '../../../core/notices.ts'
import type { Row } from '../../../core/resource.ts'
import { root } from '../../../core/root.ts'
import type { ScreenContext } from '../../../core/screen.ts'
import { t } from '../../../core/translations.ts'
import { isDate } from '../../../forms/dates.ts'
import { refuse } from '../../../forms/validation.ts'
import { DayModal } from './DayModal.ts'
import { workSchedules } from './PlanningScreen.ts'
import type { ScheduleCalendarEvent } from './scheduleEvent.ts'

/** Changes, or moves, the day that was picked in a month calendar. */
export default class EmployeeWorkScheduleModalCtrl extends DayModal {
  static refs = ['event']
  readonly event = root.viewParams as unknown as ScheduleCalendarEvent
  readonly workDate = this.event.workDate
  readonly #stored: PlanTimes
  /** The day as it was opened, or as it stood in the way of the last save, which the next one then replaces. */
  #seen: Row

  constructor(context: ScreenContext) {
    super(context)
    const { data, workDate } = this.event
    // Pairs each plan field with the time that the calendar row shows under its own name; the cast
    // merely picks one key for the type.
    const times = Object.entries(monthRowTimes).map(([shown, field]) => [field, data[shown as 'start_time1']] as const)
    this.#stored = Object.fromEntries(times)
    this.#seen = { ...this.#stored, ws_day_type1: data.work_day_type }
    // A section opens ticked when its start has a stored time; timesOf looks at the start alone.
    this.ticked = Object.fromEntries(times.map(([field, time]) => [field, Boolean(time)]))
    this.values = {
      ...this.#stored,
      dayType: data.work_day_type,
      regularShiftDate: workDate,
      doubleShiftDate: workDate,
    }
  }

  toggleEnableEarlyOT1(): void {
    this.#toggleSection(shiftFields[0].ranges.early)
  }

  toggleEnableOT1(): void {
    this.#toggleSection(shiftFields[0].ranges.ot)
  }

  toggleEnableEarlyOT2(): void {
    this.#toggleSection(shiftFields[1].ranges.early)
  }

  toggleEnableOT2(): void {
    this.#toggleSection(shiftFields[1].ranges.ot)
  }

  closeModalEmployeeWorkSchedule(): void {
    closeModalPage(this.context.modalName!)
  }

  async updateEmployeeWorkSchedule(): Promise<void> {
    const { dayType, regularShiftDate, doubleShiftDate } = this.values
    const [first, second] = [this.timesOf(0), this.timesOf(1)]
    // A day off sends null for all times of both shifts and no ws_date, so the date fields are not
    // checked.
    if (dayType === dayTypes.dayOff)
      return this.save(() => this.#update({ ws_day_type1: dayType, ...emptied({ ...first, ...second }) }))
    // Another date counts only if the second shift has some time; without one the date is ignored
    // and needs no check.
    const isApart = Object.values(second).some(Boolean) && doubleShiftDate !== regularShiftDate
    const undated = !isDate(regularShiftDate)
      ? 'regularShiftDate'
      : isApart && !isDate(doubleShiftDate) && 'doubleShiftDate'
    if (undated) return refuse(this.values, undated, t('Select date'), 'error')
    const ws_day_type1 = dayTypes.work
    // If the second shift of 3 March, 18:00 to 22:00, goes to 4 March, its fields here become null
    // and the other record carries 18:00:00 and 22:00:00 as a first shift. The workDate in the
    // request still names the day that was opened.
    const day = { ws_day_type1, ws_date: regularShiftDate, ...first, ...(isApart ? emptied(second) : second) }
    const apart = isApart ? { ws_day_type1, ws_date: doubleShiftDate, ...this.timesOf(1, 0) } : undefined
    await this.save(() => this.#update(day, apart))
  }

  protected override tell(failure: unknown): void {
    // Failures without data yield an empty object here, so they fall through to the branches
    // below.
    const { stored } = ((failure instanceof HttpFailure && failure.data) || {}) as { stored?: Row }
    if (stored) {
      this.#seen = stored
      notyHelper.displayError(failure, t)
    } else if (failure instanceof HttpFailure && failure.data && this.values.dayType === dayTypes.dayOff)
      notyHelper.displayError(failure, t, { before: t('Error occur: '), type: 'error' })
    else super.tell(failure)
  }

  /** A section that is ticked gets its stored times back. */
  #toggleSection(range: RangeFields): void {
    const isOn = !this.ticked[range[0]]
    this.ticked[range[0]] = isOn
    // With 06:00 to 07:00 stored, unticking sets both to null and ticking again restores them;
    // anything typed in between is lost.
    for (const field of range) this.values[field] = isOn ? this.#stored[field] : null
  }

  /** Both records travel together: the first takes the double shift away, which a refused second would lose. */
  async #update(data: Row, second?: Row) {
    const { workDate, event } = this
    // One answer is wrapped in an array because save expects a list of days.
    return [await workSchedules.updateWorkSchedule({ empId: event.empId, workDate, data, second, seen: this.#seen })]
  }
}

/**
 * Keeps the field names with null as their value, so that the request names the times to be
 * cleared instead of leaving them out.
 */
const emptied = (times: Row): Row => Object.fromEntries(Object.keys(times).map((field) => [field, null]))
