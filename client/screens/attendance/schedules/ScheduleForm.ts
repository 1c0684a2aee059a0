import { makeObservable, observable } from 'mobx'
import { dayTypes, formerLeaves, type Plan, seenOf, shiftFields, timeFieldsOf } from '../../../../common/rules/plan.ts'
import { noteLength } from '../../../../common/rules/usualLength.ts'
import type { Row } from '../../../core/resource.ts'
import { requestedDay } from '../../../forms/dateValue.ts'
import type { ColumnDefinition } from '../../../forms/definitions.ts'
import { allRanges, fillShift, rangesOf, valuesOf } from './formRanges.ts'
import { columnOf } from './lookUps.ts'
import type { CalendarDay, CalendarEmployee, ShownPlan } from './weekCalendar.ts'

/** The form's record: a plan with the flags and marks of its ranges, and a leave. */
export interface DataSet extends Plan {
  workDayToggle: boolean
  aprq_emp_request: number
  aprdt_objective: number | null
  aprdt_start_date: string
  aprdt_end_date: string
  aprdt_time_options: number | null
  aprdt_description: string | null
  /** False while the form shows a leave that is stored. */
  leaveIsNew: boolean
}

const leaveFields = [
  columnOf('aprdt_start_date', 'aprdt_start_date', 'date', { dfFormat: 'DD/MM/YYYY', ...requestedDay }, true),
  columnOf(
    'aprdt_end_date',
    'aprdt_end_date',
    'date',
    { dfFormat: 'DD/MM/YYYY', notBefore: 'aprdt_start_date', ...requestedDay },
    true,
  ),
  columnOf('aprdt_description', 'aprdt_description', 'text', { maxLength: noteLength }, true),
]

const halfDayOptions = {
  data: [
    { id: 1, text: '1st half' },
    { id: 2, text: '2nd half' },
  ],
  placeholder: 'Leave Half Day',
}
const halfDay = columnOf('aprdt_time_options', 'aprdt_time_options', 'select', halfDayOptions)

/** One employee's day, opened in the week calendar. */
export class ScheduleForm {
  readonly employee: CalendarEmployee
  readonly day: CalendarDay
  readonly dataSet: DataSet
  readonly #opened: string
  /** The day's plan when the form was opened, or as it stood in the way of a save. */
  #seen: Partial<Plan> | undefined
  /** The leave's name, or the translation key of a plain day off. */
  dayOffTitle: string
  /** Whether the sections of the regular and the double shift are open. */
  isOpen: [boolean, boolean]
  /** The shifts whose pattern was given up for times of their own. */
  isCustom = [false, false]
  /** Leave for half a day is offered; no screen does so. */
  displayFeatures = false

  /** The sections stay as the form before left them, unless the day has a plan that says otherwise. */
  constructor(employee: CalendarEmployee, day: CalendarDay, before?: ScheduleForm) {
    this.employee = employee
    this.day = day
    const plan = this.stored
    const ws_day_type1 = plan?.ws_day_type1 ?? dayTypes.work
    const leave = ws_day_type1 === dayTypes.leave ? plan?.wsLeave : undefined
    this.#seen = plan
    this.dayOffTitle = leave?.Approval.approval_name1 ?? formerLeaves[ws_day_type1] ?? 'Day Off'
    this.isOpen = [before?.isOpen[0] ?? true, Boolean(plan ? plan.ws_normal_start2 : before?.isOpen[1])]
    this.dataSet = observable({
      ws_employee: employee.empId,
      ws_date: day.date,
      ws_pattern: 'd',
      ws_day_type1,
      workDayToggle: ws_day_type1 === dayTypes.work,
      ws_location1: employee.empBranch ?? 0,
      ws_schedule: employee.empWorkPatternDay ?? 0,
      ws_timepattern_regular: plan?.ws_timepattern_regular ?? null,
      ws_timepattern_double: plan?.ws_timepattern_double ?? null,
      ...valuesOf(plan ?? {}, allRanges),
      aprq_emp_request: employee.empId,
      aprdt_objective: leave?.aprdt_objective ?? null,
      aprdt_start_date: leave?.aprdt_start_date ?? day.date,
      aprdt_end_date: leave?.aprdt_end_date ?? day.date,
      aprdt_time_options: leave?.aprdt_time_options ?? null,
      aprdt_description: leave?.aprdt_description ?? null,
      leaveIsNew: !leave,
    })
    this.#opened = textOf(this.dataSet)
    makeObservable(this, { dayOffTitle: observable, isOpen: observable, isCustom: observable })
  }

  /** Something was typed or chosen that is not stored yet. */
  get isTouched(): boolean {
    return textOf(this.dataSet) !== this.#opened
  }

  /** A stored leave is changed where it is approved, not here. */
  get canSave(): boolean {
    return this.dataSet.workDayToggle || this.dataSet.leaveIsNew
  }

  /** Saving asks for leave in place of storing a plan. */
  get isNewLeave(): boolean {
    const { workDayToggle, aprdt_objective, leaveIsNew } = this.dataSet
    return !workDayToggle && Boolean(aprdt_objective) && leaveIsNew
  }

  /** The fields under the leave type, once one is chosen. */
  get leaveColumns(): ColumnDefinition[] {
    return this.dataSet.aprdt_objective ? [...leaveFields, ...(this.displayFeatures ? [halfDay] : [])] : []
  }

  /**
   * What a save sends: of a stored plan only what was touched, since somebody else may have changed the rest, and what
   * the planner has seen of it. A shift that was touched names its time pattern too, which would be lost otherwise.
   */
  get changes(): { data: Row; seen: Row } {
    const { dataSet } = this
    const plan = this.#seen ?? {}
    const seen = seenOf(plan)
    if (!this.#seen) return { data: dataSet, seen }
    const isTouched = (field: string) => field in dataSet && dataSet[field] !== (shorten(plan[field]) ?? null)
    const touched = shiftFields.flatMap((shift) => {
      const fields = [shift.pattern, ...timeFieldsOf(shift)].filter(isTouched)
      return fields.length ? [shift.pattern, ...fields] : []
    })
    const changed = ['ws_day_type1'].filter(isTouched)
    return { data: pick(dataSet, ['ws_employee', 'ws_date', 'ws_pattern', ...changed, ...touched]), seen }
  }

  /** The day's plan as the calendar now holds it. */
  get stored(): ShownPlan | undefined {
    return this.employee.shift.find(({ ws_date }) => ws_date === this.day.date)
  }

  /** Takes the day as it now stands, which the next save then replaces. */
  seeAgain(): void {
    this.#seen = this.stored
  }

  toggleDayType(isWorkDay: boolean): void {
    this.dataSet.workDayToggle = isWorkDay
    this.dataSet.ws_day_type1 = isWorkDay ? dayTypes.work : dayTypes.dayOff
  }

  /** Half a day exists only for a leave of one day. */
  changeLeave(): void {
    const { dataSet } = this
    if (dataSet.aprdt_start_date !== dataSet.aprdt_end_date) dataSet.aprdt_time_options = null
  }

  /**
   * A time was chosen by hand, so the shift no longer follows its pattern. Its ranges lose their marks, since one that
   * was out of order may be mended by moving another.
   */
  changeTime(shift: 0 | 1): void {
    const { pattern } = shiftFields[shift]
    if (this.dataSet[pattern]) this.isCustom[shift] = true
    this.dataSet[pattern] = null
    for (const { fields, mark } of rangesOf(shift))
      if (fields.some((field) => this.dataSet[field])) this.dataSet[mark] = false
  }

  doubleShiftClear(): void {
    fillShift(this.dataSet, 1)
  }

  doubleShiftMoveUp(): void {
    const { dataSet } = this
    for (const { name, fields, flag } of rangesOf(1)) {
      const target = rangesOf(0).find((range) => range.name === name)!
      for (const end of [0, 1] as const) dataSet[target.fields[end]] = dataSet[fields[end]]
      if (flag) dataSet[target.flag!] = dataSet[flag]
    }
    dataSet.ws_timepattern_regular = dataSet.ws_timepattern_double
    this.doubleShiftClear()
  }
}

const marks: readonly string[] = allRanges.map(({ mark }) => mark)

/** All that its user can change, without the marks of what a save has found wrong. */
const textOf = (dataSet: DataSet) =>
  JSON.stringify(dataSet, (field, value: unknown) => (marks.includes(field) ? undefined : value))

const pick = (record: Row, fields: readonly string[]): Row =>
  Object.fromEntries(fields.map((field) => [field, record[field]]))

/** Forms hold times without seconds. */
const shorten = (value: unknown) => (typeof value === 'string' ? value.slice(0, 5) : value)
