/*
 * Turns the form for a new day into one or two plan records and stores them one after the other
 * through the inherited save. The employee and the date are checked first, then the employee's
 * branch is looked up as the location of the records. What was stored and which request id belongs
 * to which record is remembered as long as the form lives, so a save that failed halfway can be
 * repeated from where it stopped.
 */
import { dayTypes, type Plan, type RangeFields, shiftFields } from '../../../../common/rules/plan.ts'
import { closeModalPage } from '../../../core/leaving.ts'
import { RequestId } from '../../../core/RequestId.ts'
import { t } from '../../../core/translations.ts'
import { isDate } from '../../../forms/dates.ts'
import { employeeOptions } from '../../../forms/personnelOptions.ts'
import { refuse } from '../../../forms/validation.ts'
import { DayModal } from './DayModal.ts'
import { workSchedules } from './PlanningScreen.ts'

/** Plans one day for an employee of the calendar's department. */
export default class EmployeeCreateWorkScheduleModalCtrl extends DayModal {
  isDouble = false
  /** Records that were stored by a save whose second one failed; the next save leaves them out. */
  readonly #stored = new Set<string>()
  /** The request of each record: one that is saved again after a lost answer is stored once. */
  readonly #requests = new Map<string, RequestId>()

  get employeeOptions() {
    return { ...employeeOptions, where: { emp_deptid: this.calendar.choice.deptId, emp_active: 1 } }
  }

  /**
   * A day off needs no times; otherwise both ends of the first shift must be filled. The second
   * shift is not looked at.
   */
  get canSave(): boolean {
    const { dayType, ws_normal_start1, ws_normal_end1 } = this.values
    return dayType === dayTypes.dayOff || Boolean(ws_normal_start1 && ws_normal_end1)
  }

  disableEarlyOT1(): void {
    this.#toggleSection(shiftFields[0].ranges.early)
  }

  disableOT1(): void {
    this.#toggleSection(shiftFields[0].ranges.ot)
  }

  disableEarlyOT2(): void {
    this.#toggleSection(shiftFields[1].ranges.early)
  }

  disableOT2(): void {
    this.#toggleSection(shiftFields[1].ranges.ot)
  }

  disableDoubleShift(): void {
    this.isDouble = !this.isDouble
  }

  async createEmployeeWorkSchedule(): Promise<void> {
    const { subEmpId, dayType, restDate, regularShiftDate } = this.values
    const isDayOff = dayType === dayTypes.dayOff
    const date = isDayOff ? restDate : regularShiftDate
    if (!subEmpId) return refuse(this.values, 'subEmpId', t('Employee cannot be blank!'), 'error')
    if (!isDate(date)) return refuse(this.values, isDayOff ? 'restDate' : 'regularShiftDate', t('Select date'), 'error')
    await this.save(async () => {
      // The lookup runs inside the callback so that its failure is told like that of a save and
      // leaves the form open.
      const { emp_branchid } = await workSchedules.getEmployee({ empId: subEmpId })
      const days: Plan[] = []
      const day = { ws_employee: subEmpId, ws_date: date, ws_pattern: 'd', ws_day_type1: dayType }
      for (const record of this.#records({ ...day, ws_location1: emp_branchid ?? 0 })) {
        // The whole record is the key: the same values find their earlier request id again, while
        // one changed time makes a new key and a new request.
        const key = JSON.stringify(record)
        const request = this.#requests.get(key) ?? new RequestId()
        // Kept before the request goes out, because a create that throws must leave its id behind
        // for the next attempt.
        this.#requests.set(key, request)
        if (!this.#stored.has(key)) days.push(await workSchedules.createWorkSchedule(record, request))
        this.#stored.add(key)
      }
      return days
    })
  }

  closeModalCreateWorkSchedule(): void {
    closeModalPage(this.context.modalName!)
  }

  /** A section that is ticked starts empty. */
  #toggleSection([start, end]: RangeFields): void {
    this.ticked[start] = !this.ticked[start]
    // Unticking leaves the typed times in place, since timesOf sends null for a section that is
    // not ticked.
    if (this.ticked[start]) Object.assign(this.values, { [start]: null, [end]: null })
  }

  /** A double shift on another date is the first shift of that date. */
  #records(day: Plan): Plan[] {
    if (day.ws_day_type1 === dayTypes.dayOff) return [day]
    const first = { ...day, ...this.timesOf(0) }
    if (!this.isDouble) return [first]
    // With the day on 3 March, a blank second date or 3 March gives one record with both shifts. 4
    // March gives two, the later one built from the bare day so that it doesn't inherit the first
    // shift's times.
    const ws_date = this.values.doubleShiftDate || day.ws_date
    if (ws_date === day.ws_date) return [{ ...first, ...this.timesOf(1) }]
    return [first, { ...day, ws_date, ...this.timesOf(1, 0) }]
  }
}
