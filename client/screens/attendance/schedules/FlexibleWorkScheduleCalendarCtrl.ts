/*
 * Finds a week of plans, opens single days of it in a form, saves them, and copies the whole week
 * to a later one. A search freezes the panel's fields into the searches that saving and copying
 * then work from, so later edits in the panel don't affect the calendar on show. Saving replaces
 * only the shifts of the employee concerned, while copying ends with a new search for the target
 * week. A running turn number makes sure that only the latest search fills the screen.
 */
import dayjs from 'dayjs'
import { ApprovalRequest } from '../../../../common/actions/approval/approvalRequest.ts'
import type { WeekEmployee, WeekPlan } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import type { Noticed } from '../../../../common/actions/replies.ts'
import { addDays, mondayBefore } from '../../../../common/rules/businessDays.ts'
import { dayTypes } from '../../../../common/rules/plan.ts'
import { askOver } from '../../../core/askBetween.ts'
import { HttpFailure } from '../../../core/http.ts'
import { dropTyped } from '../../../core/leaving.ts'
import { notyHelper, type NoticeType } from '../../../core/notices.ts'
import { resource, type Row } from '../../../core/resource.ts'
import { readNotice, tellNotice } from '../../../core/tellNotice.ts'
import { t } from '../../../core/translations.ts'
import { whileSaving } from '../../../core/whileSaving.ts'
import { today } from '../../../forms/dates.ts'
import type { ColumnDefinition } from '../../../forms/definitions.ts'
import { check, noRules, refuse } from '../../../forms/validation.ts'
import { copyPlans, findUnplanned, hasDuplicates } from './copyPlans.ts'
import { readTimePatterns } from './lookUps.ts'
import { PlanningScreen, staysLeave, workSchedules } from './PlanningScreen.ts'
import { ScheduleForm } from './ScheduleForm.ts'
import { validateScheduleForm } from './validateScheduleForm.ts'
import {
  attachLeaveToShifts,
  type CalendarDay,
  type CalendarEmployee,
  groupCalendarByDepartment,
  type Week,
  type WeekCalendar,
} from './weekCalendar.ts'
import { type WeekSearch, weekSearchColumns } from './weekSearch.ts'

const leaveRules = {
  ...noRules(),
  require: ['aprdt_start_date', 'aprdt_end_date', 'aprdt_description'],
  dates: [{ name: 'aprdt_start_date' }, { name: 'aprdt_end_date', notBefore: 'aprdt_start_date' }],
}

/** Plans a week for a branch, some departments or some employees, and copies it to a later one. */
export default class FlexibleWorkScheduleCalendarCtrl extends PlanningScreen {
  static refs = ['calendar', 'timePatterns', 'searches']
  /** What the search panel holds. */
  fields: WeekSearch = { weeks: weekFrom(mondayBefore(today())) }
  /** What the calendar on show was found with. */
  searches: WeekSearch | undefined = undefined
  calendar: WeekCalendar | undefined = undefined
  /** The day that is open. */
  form: ScheduleForm | undefined = undefined
  /** True while the search panel stands, and so can be hidden. */
  hideSearching = true
  timePatterns: readonly Row[] = []
  /** The branches that the screen is limited to; nothing for all. */
  branches: number[] | undefined = undefined
  /**
   * Outlives the closing of a form, so that the next day opened can take over which shift sections
   * were open.
   */
  #lastForm: ScheduleForm | undefined
  #turn = 0

  override get hasChanges(): boolean {
    return Boolean(this.form?.isTouched)
  }

  override async open(): Promise<void> {
    await this.enter('page')
  }

  get columns(): ColumnDefinition[] {
    return weekSearchColumns(this.fields, this.branches)
  }

  /** The week that a copy goes to unless another is picked: the next one, but none that is over. */
  get nextWeek(): Week {
    // Dates compare as text. With today 2026-12-23, a calendar on 2026-12-21 gives the week from
    // 2026-12-28, but one on 2026-12-07 gives 2026-12-14, which has begun already, so the current
    // week from 2026-12-21 is used.
    const next = addDays(this.searches!.weeks[0], 7)
    return weekFrom(next > today() ? next : mondayBefore(today()))
  }

  async search(): Promise<void> {
    await dropTyped(this, () => this.#find(this.fields))
  }

  async #find(fields: WeekSearch) {
    // A deep copy, since the panel's object stays open to editing while the request runs and after
    // it.
    const searches = JSON.parse(JSON.stringify(fields)) as WeekSearch
    // Counted before the check for missing criteria, so that a refused search also discards the
    // answer of one still running.
    const turn = ++this.#turn
    this.form = undefined
    if (!searches.branch && !searches.depart?.length && !searches.employees?.length) {
      this.calendar = undefined
      return refuse(
        fields,
        ['branch', 'depart', 'employees'],
        t('You must choose less 1 options!, branch, department or employees'),
        'error',
      )
    }
    // Both requests must succeed before anything is assigned; if one fails, the earlier calendar
    // and its searches stay together.
    await this.attempt(async () => {
      const [{ data }, timePatterns] = await Promise.all([
        workSchedules.getFlexibleWorkScheduleCalendar(searches),
        readTimePatterns(),
      ])
      if (turn !== this.#turn) return
      // No branch list lets everybody through, an empty one nobody. An employee without a branch
      // counts as branch 0.
      const isShown = ({ emp_branchid }: WeekEmployee) => this.branches?.includes(emp_branchid ?? 0) ?? true
      this.timePatterns = timePatterns
      this.searches = searches
      this.calendar = groupCalendarByDepartment(data.filter(isShown), searches.weeks)
    })
  }

  hideSearchBtn(): void {
    this.hideSearching = !this.hideSearching
  }

  openScheduleForm(employee: CalendarEmployee, day: CalendarDay): void {
    dropTyped(this, () => {
      this.#lastForm = new ScheduleForm(employee, day, this.#lastForm)
      this.form = this.#lastForm
    })
  }

  closeForm(): void {
    dropTyped(this, () => {
      this.form = undefined
    })
  }

  /** Stores the open day, or the leave that was entered on it. */
  async save(): Promise<void> {
    const form = this.form!
    // The shift times are checked first and marked on the form's record. Such marks are left out
    // when the form decides whether it was touched, so a failed check doesn't count as typing.
    const wrong = validateScheduleForm(form.dataSet)
    if (wrong) {
      form.dataSet[wrong.mark] = true
      return flash(wrong.message, 'warning')
    }
    if (!check(form.dataSet, form.isNewLeave ? leaveRules : noRules())) return
    const { weeks } = this.searches!
    await this.attempt(async () => {
      // Both ways end in one shape: a stored plan gets a status of true and an empty message by
      // default, which the service's own answer overrides if it has them.
      const answer = await whileSaving(async () =>
        form.isNewLeave
          ? askOver({ data: form.dataSet, weeks }, (sent) => resource(ApprovalRequest).createByAdmin(sent as never))
          : { status: true, message: '', ...(await this.#store(form, weeks)) },
      )
      if (!answer.status) return flash(answer.message ?? 'Invalid data.', 'warning', 2000)
      // Must come before the check for leave below, because the form looks its stored plan up in
      // these shifts.
      form.employee.shift = attachLeaveToShifts(answer.data as WeekPlan[])
      // Another day may have been opened during the save, and that form must stay.
      if (this.form === form) this.form = undefined
      if (form.dataSet.workDayToggle && form.stored?.ws_day_type1 === dayTypes.leave)
        notyHelper.notify(t(staysLeave), 'warning')
      else flash('Saved', 'success')
      tellNotice(answer as Noticed)
    })
  }

  /** Saves the open day. What somebody else has stored since is shown, so that it is replaced only knowingly. */
  async #store(form: ScheduleForm, weeks: Week) {
    try {
      return await workSchedules.setFlexibleWorkScheduleCalendar({ ...form.changes, weeks })
    } catch (failure) {
      // On a conflict the employee's week is read again and the form takes the day as it now
      // stands. The failure is still thrown on, so the save counts as failed, the form stays open,
      // and a second save sends the newly seen plan.
      if (failure instanceof HttpFailure && failure.status === 409) {
        const { employee } = form
        const { data } = await workSchedules.getFlexibleWorkScheduleCalendar({ weeks, employees: [employee.empId] })
        for (const { WorkSchedules, ApprovalRequestHeaders } of data)
          employee.shift = attachLeaveToShifts(WorkSchedules, ApprovalRequestHeaders)
        form.seeAgain()
      }
      throw failure
    }
  }

  /** Copies the shifts and days off on show to a later week, shows that, and tells who has a day without a plan there. */
  async copyWeekSelection(picked?: Week): Promise<void> {
    await dropTyped(this, () => this.#copy(picked))
  }

  async #copy(picked?: Week) {
    const { calendar, searches } = this
    if (!calendar || !searches) return
    const [monday] = searches.weeks
    // A picked week counts only if it starts after the one on show. From 2026-12-21, picking
    // 2026-12-14 copies to 2026-12-28 instead.
    const target = { ...searches, weeks: picked && picked[0] > monday ? picked : weekFrom(addDays(monday, 7)) }
    const copies = copyPlans(calendar, target.weeks)
    if (!copies.length) return notyHelper.notify(t('There is nothing to copy in this week.'), 'warning')
    // Handles its own failures, since it may run from the button of the question, long after the
    // attempt around it has ended.
    const copyAndReload = async () => {
      let keeping: string[] = []
      const copy = async () => {
        keeping = readNotice(await workSchedules.copyFlexibleWorkScheduleCalendar({ data: copies }))
      }
      if (!(await this.attempt(copy))) return
      // Moves the panel to the copied week, while the search itself uses the criteria of the
      // calendar that was copied.
      this.fields.weeks = target.weeks
      await this.#find(target)
      if (this.closed) return
      // False when the search failed or a newer one overtook it; the calendar then isn't the
      // target week and can't be compared.
      const isShown = this.searches?.weeks[0] === target.weeks[0]
      const told = [...keeping, ...(isShown ? describeUnplanned(calendar, this.calendar!) : [])]
      if (told.length) notyHelper.notify(told.join('\n'), 'warning', { timeout: false })
    }
    await this.attempt(async () => {
      if (!(await hasDuplicates(copies, target))) await copyAndReload()
      else if (!this.closed) this.confirm('Duplicate data, Do you want to replace?', copyAndReload, 'OK')
    })
  }
}

/** People whom a notice names for each day. */
const mostNamed = 10

function describeUnplanned(copied: WeekCalendar, target: WeekCalendar): string[] {
  const days = [...findUnplanned(copied, target)].map(([date, names]) => {
    // The bracket holds the total, not the rest: of 12 names ten are listed, followed by "… (12)".
    const more = names.length > mostNamed ? [`… (${names.length})`] : []
    return `${dayjs(date).format('DD/MM/YYYY')}: ${[...names.slice(0, mostNamed), ...more].join(', ')}`
  })
  return days.length ? [t('Still without a plan: {{days}}', { days: days.join('; ') })] : []
}

function weekFrom(monday: string): Week {
  // Monday to Sunday, both included: 2026-12-21 gives 2026-12-21 and 2026-12-27.
  return [monday, addDays(monday, 6)]
}

/** A short notice that leaves the page free to be worked on. */
const flash = (text: string, type: NoticeType, timeout = 1000) =>
  notyHelper.notify(t(text), type, { modal: false, timeout })
