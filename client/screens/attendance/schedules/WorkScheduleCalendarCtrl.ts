import dayjs from 'dayjs'
import type { ScheduleCalendarRow } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { addDays, datesBetween, firstOfMonth, mondayBefore } from '../../../../common/rules/businessDays.ts'
import { modalHelper } from '../../../core/modals.ts'
import { root } from '../../../core/root.ts'
import { spoken } from '../../../core/texts.ts'
import { t } from '../../../core/translations.ts'
import { today } from '../../../forms/dates.ts'
import type { EmployeeItem } from '../../../forms/employeeItem.ts'
import { spokenFormat } from '../../../forms/spokenFormat.ts'
import { refuse } from '../../../forms/validation.ts'
import { type EventColor, eventColors } from './eventColors.ts'
import { PlanningScreen, workSchedules } from './PlanningScreen.ts'
import { type ScheduleCalendarEvent, toEvent } from './scheduleEvent.ts'

export type CalendarView = 'month' | 'week' | 'day'

/** The ids travel in the address, which has room for so many. */
const mostIds = 500

/** The plans of one of the user's departments by month, week or day, one colour for each employee. */
export default class WorkScheduleCalendarCtrl extends PlanningScreen {
  static refs = ['rows', 'colors']
  calendarView: CalendarView = 'month'
  calendarDate = today()
  /** The day of the month whose list is open. */
  openDate: string | undefined = undefined
  choice: { deptId: number | null } = { deptId: null }
  employees: EmployeeItem[] = []
  /** What has been loaded, by employee and month. */
  rows: ReadonlyMap<string, readonly ScheduleCalendarRow[]> = new Map()
  /** By `emp_id`; an employee gets his with his first plan on show. */
  colors: ReadonlyMap<number, EventColor> = new Map()
  /** Employees' months that have been asked for since the last reload. */
  #asked = new Set<string>()

  /** Titles of the pages that create and change a day. */
  protected readonly modalTitles = { create: 'NewWorkSchedule', edit: 'Work Schedule Edit' }

  override async open(): Promise<void> {
    await this.enter('page')
  }

  /** The dates in view; a month is filled up to whole weeks. */
  get dates(): string[] {
    const date = this.calendarDate
    if (this.calendarView === 'day') return [date]
    const [first, last] =
      this.calendarView === 'week' ? [date, date] : [firstOfMonth(date), addDays(firstOfMonth(date, 1), -1)]
    return datesBetween(mondayBefore(first), addDays(mondayBefore(last), 6))
  }

  get calendarTitle(): string {
    const { calendarView, dates } = this
    // A week's year is told once, beside the day that it stands next to.
    const [from, to] = spoken() === 'zh' ? ['YYYY年M月D日', 'M月D日'] : ['D MMM', 'D MMM YYYY']
    if (calendarView === 'week') return `${dayjs(dates[0]).format(from)} – ${dayjs(dates[6]).format(to)}`
    return dayjs(this.calendarDate).format(spokenFormat(calendarView === 'day' ? 'ddd D MMM YYYY' : 'MMMM YYYY'))
  }

  /** The events of the ticked employees by date, each day's by their start. */
  get events(): Map<string, ScheduleCalendarEvent[]> {
    const events = new Map<string, ScheduleCalendarEvent[]>()
    const months = this.#monthsInView()
    for (const { emp_id, text } of this.employees.filter(({ isChecked }) => isChecked)) {
      for (const row of months.flatMap((month) => this.rows.get(keyOf(emp_id, month)) ?? [])) {
        if (!events.has(row.work_date)) events.set(row.work_date, [])
        events.get(row.work_date)!.push(toEvent(row, text, this.colors.get(emp_id)!))
      }
    }
    for (const day of events.values()) day.sort((one, other) => one.span.start - other.span.start)
    return events
  }

  /** Takes the employees of another department. */
  showEmployees(employees: EmployeeItem[]): Promise<void> {
    this.employees = employees
    this.rows = new Map()
    return this.updateEmployeeWorkSchedule()
  }

  /** Shows a date, in another view if one is named. */
  show(date: string, view = this.calendarView): Promise<void> {
    this.calendarDate = date
    this.calendarView = view
    this.openDate = undefined
    return this.checkSchedules()
  }

  /** Goes back or on by the days, weeks or months of the view. */
  move(steps: number): Promise<void> {
    return this.show(dayjs(this.calendarDate).add(steps, this.calendarView).format('YYYY-MM-DD'))
  }

  clickDay(date: string): void {
    this.openDate = this.openDate === date ? undefined : date
  }

  clickEmployeeItem(employee: EmployeeItem): Promise<void> {
    employee.isChecked = !employee.isChecked
    return this.checkSchedules()
  }

  clickSchedule({ workDate }: ScheduleCalendarEvent): Promise<void> {
    return this.show(workDate, this.calendarView === 'month' ? 'week' : 'day')
  }

  editSchedule(event: ScheduleCalendarEvent): void {
    root.viewParams = { ...event }
    this.#showModal('EmployeeWorkScheduleModal', this.modalTitles.edit)
  }

  newWorkSchedule(): void {
    if (this.choice.deptId) this.#showModal('EmployeeCreateWorkScheduleModal', this.modalTitles.create)
    else refuse(this.choice, 'deptId', t('Please select department before countinue'), 'error')
  }

  /** Loads everything anew; what is on show stays until then. */
  updateEmployeeWorkSchedule(): Promise<void> {
    this.#asked = new Set()
    return this.checkSchedules()
  }

  /** Loads what the view lacks, and shows it at one go. */
  async checkSchedules(): Promise<void> {
    const asked = this.#asked
    const checked = this.employees.filter(({ isChecked }) => isChecked).map(({ emp_id }) => emp_id)
    const loads = this.#monthsInView().flatMap((month) => {
      const ids = checked.filter((id) => !asked.has(keyOf(id, month)))
      return Array.from({ length: Math.ceil(ids.length / mostIds) }, (_, part) =>
        this.#loadDataByMonth(month, ids.slice(part * mostIds, (part + 1) * mostIds)),
      )
    })
    const loaded = (await Promise.all(loads)).flatMap((months) => [...months])
    if (!loaded.length || asked !== this.#asked) return
    const colors = new Map(this.colors)
    for (const [, [row]] of loaded)
      if (row && !colors.has(row.emp_id)) colors.set(row.emp_id, eventColors[(colors.size + 1) % eventColors.length]!)
    this.colors = colors
    this.rows = new Map([...this.rows, ...loaded])
  }

  /** A month that can't be loaded is empty, and is asked for again. */
  async #loadDataByMonth(month: string, ids: number[]): Promise<Map<string, ScheduleCalendarRow[]>> {
    const asked = this.#asked
    const loaded = new Map<string, ScheduleCalendarRow[]>(ids.map((id) => [keyOf(id, month), []]))
    for (const key of loaded.keys()) asked.add(key)
    try {
      const [year, number] = month.split('-').map(Number) as [number, number]
      const { data } = await workSchedules.getWorkScheduleByYearMonth({ year, month: number, ids })
      for (const row of data) if (row.planned) loaded.get(keyOf(row.emp_id, month))?.push(row)
    } catch (failure) {
      for (const key of loaded.keys()) asked.delete(key)
      this.tell(failure)
    }
    return loaded
  }

  /** The shown date's month first; a day also shows the end of the night before. */
  #monthsInView(): string[] {
    const before = this.calendarView === 'day' ? [addDays(this.calendarDate, -1)] : []
    return [...new Set([this.calendarDate, ...before, ...this.dates].map((date) => date.slice(0, 7)))]
  }

  #showModal(id: string, title: string) {
    modalHelper.showModal({ id, title, templateUrl: `hr/${id}`, opener: this })
  }
}

const keyOf = (employee: number, month: string) => `${employee} ${month}`
