import dayjs from 'dayjs'
import { plannedEmployees } from '../../../../common/actions/attendance/schedules/plannedEmployees.ts'
import type { PlannedEmployee, RefusedDay } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { datesBetween } from '../../../../common/rules/businessDays.ts'
import { hasLeft, isEmployed, isExpected } from '../../../../common/rules/isEmployed.ts'
import { dayTypes } from '../../../../common/rules/plan.ts'
import { HttpFailure } from '../../../core/http.ts'
import { dropTyped } from '../../../core/leaving.ts'
import { notyHelper } from '../../../core/notices.ts'
import { resource, type Row } from '../../../core/resource.ts'
import { readNotice, tellNotice } from '../../../core/tellNotice.ts'
import { t } from '../../../core/translations.ts'
import { whileSaving } from '../../../core/whileSaving.ts'
import { isDate, today } from '../../../forms/dates.ts'
import { followDay } from '../../../forms/followDay.ts'
import { titlesOf } from '../../../forms/employeeTitles.ts'
import { spokenFormat } from '../../../forms/spokenFormat.ts'
import { check, noRules, refuse } from '../../../forms/validation.ts'
import { describeMailing } from './describeMailing.ts'
import { type FlexibleScheduleRow, isTouched, toRecord, toRow, validateShiftTimes } from './flexibleRow.ts'
import { fillShift } from './formRanges.ts'
import { readTimePatterns } from './lookUps.ts'
import { PlanningScreen, staysLeave, workSchedules } from './PlanningScreen.ts'

export interface FlexibleDateTab {
  title: string
  wsDate: string
  rows: FlexibleScheduleRow[]
}

interface Searches {
  dateFrom: string
  dateTo: string
  department: number | null
  [field: string]: unknown
}

type NameOf = (employee: PlannedEmployee) => string

const rules = { ...noRules(), require: ['dateFrom', 'dateTo', 'department'] }

/** Plans a department day by day, each date on a tab of its own. */
export default class FlexibleWorkScheduleCtrl extends PlanningScreen {
  static refs = ['employees', 'nameOf', 'timePatterns']
  searches: Searches = { dateFrom: today(), dateTo: today(), department: null }
  tabs: FlexibleDateTab[] = []
  /** Date of the tab that shows. */
  selected = ''
  employees: readonly PlannedEmployee[] = []
  /** Names the people of the department so that nobody is taken for another. */
  nameOf = titlesOf<PlannedEmployee>([])
  timePatterns: readonly Row[] = []
  /** What the tabs were found with; the panel may have changed since. */
  #searched = this.searches
  #datedOn = today()

  /** Something stands in the tabs that the next save would store. */
  override get hasChanges(): boolean {
    return this.tabs.some(({ rows }) => rows.some((row) => row.ws_day_type1 === dayTypes.work && isTouched(row)))
  }

  override async open(): Promise<void> {
    await this.enter('path')
  }

  get tab(): FlexibleDateTab | undefined {
    return this.tabs.find(({ wsDate }) => wsDate === this.selected)
  }

  /** Whoever only looks another department up would lose what he has typed for this one. */
  searchForUser(): void {
    void dropTyped(this, () => this.search())
  }

  /** Finds the tabs anew and shows the first, or that of another date. */
  async search(again?: Searches, selected?: string): Promise<void> {
    if (!again) this.#datedOn = followDay(this, this.searches, ['dateFrom', 'dateTo'], this.#datedOn)
    const searches = again ?? { ...this.searches }
    const { dateFrom, dateTo, department } = searches
    this.tabs = []
    this.#searched = searches
    // What was searched before has passed; only the panel can show what is wrong.
    const panel = again ?? this.searches
    if (!check(panel, rules)) return
    if (!isDate(dateFrom)) return refuse(panel, 'dateFrom', t('Incorrect date from!'), 'error')
    if (!isDate(dateTo) || dateTo < dateFrom) return refuse(panel, 'dateTo', t('Incorrect date to!'), 'error')
    await this.attempt(async () => {
      const [{ data }, { subordinates }, timePatterns] = await Promise.all([
        readPlans(searches),
        resource(plannedEmployees).getEmployeesByDeptId({ deptId: [department!] }),
        readTimePatterns(),
      ])
      if (this.#searched !== searches) return
      const tabs = datesBetween(dateFrom, dateTo).map(emptyTab)
      this.employees = subordinates
      this.nameOf = titlesOf([...subordinates, ...data.map(({ Employee }) => Employee)])
      addRows(tabs, data, this.nameOf)
      this.timePatterns = timePatterns
      this.selected = selected ?? dateFrom
      this.tabs = tabs
    })
  }

  addEmptotab(employee: PlannedEmployee): void {
    const { tab } = this
    if (!tab || hasRow(tab, employee)) return
    const row = toRow(employee, this.nameOf(employee), tab.wsDate)
    const [reason, date] = findAbsence(employee, tab.wsDate) ?? []
    if (reason)
      notyHelper.notify(`${row.empTitle} ${t(reason)} ${dayjs(date).format(spokenFormat('MMM, D YYYY'))}`, 'warning')
    else tab.rows.push(row)
  }

  /** Clearing the choice leaves the times, which can then be changed by hand. */
  onFillTimePattern(row: FlexibleScheduleRow, shift: 0 | 1, pattern?: Row): void {
    if (pattern) fillShift(row, shift, pattern)
  }

  toggleDouble(row: FlexibleScheduleRow): void {
    row.isDouble = !row.isDouble
    fillShift(row, 1)
  }

  /** A work day is stored as a day off at once; a day off becomes a work day with the next save. */
  switchWorkDay(row: FlexibleScheduleRow): void {
    this.confirm('Switch work day/ day off, Do you want to continue?', () =>
      this.attempt(async () => {
        const { ws_employee, ws_date } = row
        const ws_day_type1 = row.ws_day_type1 === dayTypes.work ? dayTypes.dayOff : dayTypes.work
        if (ws_day_type1 === dayTypes.dayOff) {
          tellNotice(await workSchedules.switchWorkDay({ ws_employee, ws_date, ws_day_type1 }))
          row.seen = { ws_day_type1 }
        }
        Object.assign(row, { ws_day_type1, asRead: '' })
      }),
    )
  }

  removeTag(row: FlexibleScheduleRow, tab: FlexibleDateTab): void {
    const takeOut = () => {
      tab.rows = tab.rows.filter((other) => other !== row)
    }
    if (row.refusal) return void this.#makeWay(takeOut)
    if (row.onCreate) return takeOut()
    this.confirm('Remove this schedule, Do you want to continue?', () =>
      this.attempt(async () => {
        const { ws_employee, ws_date } = row
        tellNotice(await workSchedules.deleteFlexibleWorkSchedule({ ws_employee, ws_date }))
        takeOut()
      }),
    )
  }

  /**
   * Saves the work days of all tabs that were touched, unless one lacks a time: all such are marked, and the last is
   * shown and named.
   */
  async validation(sendMail = false): Promise<void> {
    const rows = this.tabs.flatMap((tab) => tab.rows.filter((row) => row.ws_day_type1 === dayTypes.work))
    const wrong = rows.filter(validateShiftTimes)
    for (const row of wrong) row[validateShiftTimes(row)!.mark] = true
    const last = wrong.at(-1)
    if (last) {
      this.selected = last.ws_date
      return notyHelper.notify(
        `[${this.tab!.title} ${last.empTitle} ]: ${t(validateShiftTimes(last)!.message)}`,
        'warning',
      )
    }
    const creates = rows.filter(({ onCreate }) => onCreate).map(toRecord)
    const changed = rows.filter((row) => !row.onCreate && isTouched(row))
    const [updates, seen] = [changed.map(toRecord), changed.map((row) => row.seen)]
    for (const row of rows) row.refusal = ''
    const searches = this.#searched
    const save = () =>
      whileSaving(() => workSchedules.createFlexibleWorkSchedule({ creates, updates, seen, sendMail, searches }))
    let lacks: string[] = []
    let keeping: string[] = []
    const saveAndMail = async () => {
      const { mailing, ...told } = await save()
      keeping = readNotice(told)
      if (mailing) lacks = await describeMailing(mailing)
    }
    if (!(await this.attempt(saveAndMail)) || this.closed) return
    if (!lacks.length) notyHelper.notify(t(sendMail ? 'Work schedule has been sent.' : 'Save successed.'), 'success')
    await this.search(searches, this.selected)
    const warnings = [...lacks, ...keeping, ...this.#findLeave([...creates, ...updates])]
    if (warnings.length)
      notyHelper.notify(warnings.join('\n'), 'warning', lacks.length || keeping.length ? { timeout: false } : {})
  }

  /** Names those whose work day was saved under approved leave, and so isn't shown. */
  #findLeave(saved: readonly Row[]): string[] {
    const isSaved = (row: FlexibleScheduleRow) =>
      saved.some((one) => one.ws_employee === row.ws_employee && one.ws_date === row.ws_date)
    const names = this.tabs
      .flatMap(({ rows }) => rows.filter((row) => row.ws_day_type1 === dayTypes.leave && isSaved(row)))
      .map(({ empTitle, ws_date }) => `${empTitle} ${dayjs(ws_date).format('DD/MM/YYYY')}`)
    return names.length ? [`${names.join(', ')}: ${t(staysLeave)}`] : []
  }

  /** Marks the days that somebody else has planned since they were read, and shows the first. */
  protected override tell(failure: unknown): void {
    const { days = [] } = ((failure instanceof HttpFailure && failure.data) || {}) as { days?: RefusedDay[] }
    for (const { ws_employee, ws_date, reason, stored } of days) {
      const tab = this.tabs.find(({ wsDate }) => wsDate === ws_date)
      const row = tab?.rows.find((one) => one.ws_employee === ws_employee)
      if (row) Object.assign(row, { refusal: reason, seen: stored })
    }
    if (days[0]) this.selected = days[0].ws_date
    super.tell(failure)
  }

  /** Takes a refused row out and shows what the service holds in its place. */
  #makeWay(takeOut: () => void): Promise<boolean> {
    const { tabs } = this
    return this.attempt(async () => {
      const { data } = await readPlans(this.#searched)
      takeOut()
      addRows(tabs, data, this.nameOf)
    })
  }

  /** Gives everyone a day off on the dates on which he has no row. What is typed in the rows stays. */
  async dayOffGenerate(): Promise<void> {
    const dayOffArray = this.tabs.flatMap((tab) =>
      this.employees
        .filter((employee) => !hasRow(tab, employee) && isExpected(employee, tab.wsDate))
        .map(({ emp_id }) => ({
          ws_employee: emp_id,
          ws_date: tab.wsDate,
          ws_pattern: 'd',
          ws_day_type1: dayTypes.dayOff,
        })),
    )
    const { tabs } = this
    await this.attempt(async () => {
      const told = await workSchedules.generateDayOff({ dayOffArray })
      addRows(tabs, (await readPlans(this.#searched)).data, this.nameOf)
      if (!this.closed) notyHelper.notify(t('Day off generate success.'), 'success')
      tellNotice(told)
    })
  }
}

const readPlans = ({ dateFrom, dateTo, department }: Searches) =>
  workSchedules.getFlexibleWorkSchedule({ dateFrom, dateTo, deptId: department! })

/** Adds the stored plans of those who have no row on their date. */
function addRows(
  tabs: readonly FlexibleDateTab[],
  plans: Awaited<ReturnType<typeof readPlans>>['data'],
  nameOf: NameOf,
) {
  const tabOf = new Map(tabs.map((tab) => [tab.wsDate, tab]))
  for (const plan of plans) {
    const tab = tabOf.get(plan.ws_date)!
    if (!hasRow(tab, plan.Employee)) tab.rows.push(toRow(plan.Employee, nameOf(plan.Employee), plan.ws_date, plan))
  }
}

function emptyTab(wsDate: string): FlexibleDateTab {
  return { wsDate, title: dayjs(wsDate).format(wsDate.endsWith('-01') ? 'dd D(MMM)' : 'dd D'), rows: [] }
}

export const hasRow = (tab: FlexibleDateTab, { emp_id }: PlannedEmployee): boolean =>
  tab.rows.some(({ ws_employee }) => ws_employee === emp_id)

/** Why an employee can't be added on a date, with the date that says so. */
function findAbsence(employee: PlannedEmployee, date: string): [reason: string, date: string] | undefined {
  if (isEmployed(employee, date)) return undefined
  if (!hasLeft(employee, date)) return ['join when', employee.emp_datejoined!]
  return hasLeft({ ...employee, emp_dateretired: null }, date)
    ? ['has resigned/ leaving on', employee.emp_dateresigned!]
    : ['has retired/ leaving on', employee.emp_dateretired!]
}
