import {
  ExtendedTimeAttendance,
  type TimeAttendanceAdjustment,
} from '../../../../common/actions/attendance/clocks/timeAttendance.ts'
import { type Adjustment, dateFieldOf, readAdjustedTimes } from '../../../../common/rules/readAdjustedTimes.ts'
import { pairPeriods, sheetHours } from '../../../../common/rules/sheetHours.ts'
import { type CheckField, checkFields, type Pair, pairs } from '../../../../common/rules/sheetPairs.ts'
import { startOfMinute, wallAt } from '../../../../common/rules/wallClock.ts'
import { askOver } from '../../../core/askBetween.ts'
import { HttpFailure } from '../../../core/http.ts'
import { closeModalPage } from '../../../core/leaving.ts'
import { modalHelper } from '../../../core/modals.ts'
import { notyHelper } from '../../../core/notices.ts'
import { resource } from '../../../core/resource.ts'
import { root } from '../../../core/root.ts'
import { Screen } from '../../../core/screen.ts'
import { tellNotice } from '../../../core/tellNotice.ts'
import { t } from '../../../core/translations.ts'
import { whileLoading } from '../../../core/whileLoading.ts'
import { whileSaving } from '../../../core/whileSaving.ts'
import { showHours } from '../../../forms/showHours.ts'
import { markRefused } from '../../../forms/validation.ts'
import { toPictureUrl } from './clockPictures.ts'
import { instantOf } from './clockRecord.ts'
import type TimeAttendanceAdjustmentCtrl from './TimeAttendanceAdjustmentCtrl.ts'

const day = 86_400_000

/** A clock of the day as the company's clocks showed it. */
export interface RawTime {
  date: string
  time: string
  /** Its photo as a data URL. */
  picture?: string
}

/** Corrects the ins and outs of one time sheet, by hand or from the day's clocks. */
export default class TimeAttendanceAdjCardModalCtrl extends Screen {
  static refs = ['row', 'data', 'rawTimes', 'asRead']
  /** The listing's row. */
  readonly row = root.viewParams
  /** Sheet and plan as they were read. */
  data: TimeAttendanceAdjustment['data'] | undefined = undefined
  rawTimes: readonly RawTime[] = []
  /** The times being edited, and what they were. */
  readonly ts: Adjustment = {}
  asRead: Adjustment = {}
  #companyZone = ''
  #clocked: readonly number[] = []

  get isReadOnly(): boolean {
    return Boolean(this.#listing?.isReadOnly)
  }

  get #listing() {
    return this.context.opener as TimeAttendanceAdjustmentCtrl | undefined
  }

  /** Times that were set for a second shift stay when the plan has lost it, and are paid. */
  get hasDoubleShift(): boolean {
    const plan = this.data?.WorkSchedule
    const { time_checkin2, time_checkout2 } = this.asRead
    return Boolean((plan?.ws_normal_start2 && plan.ws_normal_end2) || time_checkin2 || time_checkout2)
  }

  override get hasChanges(): boolean {
    return this.#changed.length > 0
  }

  /** The times that no longer stand, by time or date, as they were read. */
  get #changed(): CheckField[] {
    return checkFields.filter((field) =>
      [field, dateFieldOf(field)].some((name) => this.ts[name] !== this.asRead[name]),
    )
  }

  override async open(): Promise<void> {
    if (!this.row.time_id) return this.leave()
    const asked = resource(ExtendedTimeAttendance).getTimeAttendanceAdjustment({ time_id: Number(this.row.time_id) })
    const { raws, data, companyZone } = (await whileLoading(() => asked)) as TimeAttendanceAdjustment
    this.#companyZone = companyZone
    this.#clocked = raws.map((raw) => Date.parse(instantOf(raw)))
    this.rawTimes = raws.map((raw, place) => ({
      ...wallAt(this.#companyZone, this.#clocked[place]!),
      picture: raw.picture ? toPictureUrl(raw.picture) : undefined,
    }))
    for (const field of checkFields) {
      const instant = data.TimeSheet[field]
      this.choose(field, instant ? wallAt(this.#companyZone, Date.parse(instant)) : undefined)
    }
    this.asRead = { ...this.ts }
    this.data = data
  }

  /** Gives a field a clock's date and time, or neither. */
  choose(field: CheckField, clock?: RawTime): void {
    this.ts[field] = clock?.time ?? null
    this.ts[dateFieldOf(field)] = clock?.date ?? null
  }

  /**
   * What was typed over a time keeps its date. Where the field was emptied first, or its pair then runs backwards or lasts a
   * day, somebody came or left on the other side of midnight, and the times are placed as if neither had a date.
   */
  retime(field: CheckField): void {
    if (!this.ts[field]) return this.choose(field)
    const { start, end } = pairs.find((pair) => pair.start === field || pair.end === field)!
    const { [start]: from, [end]: to } = this.instants
    const length = startOfMinute(to) - startOfMinute(from)
    if (length < 0 || length >= day) for (const one of [start, end]) this.ts[dateFieldOf(one)] = null
  }

  /** The times as they would be stored; none while one can't be read. */
  get instants() {
    const isReadable = checkFields.every((field) => /^(\d\d:\d\d:\d\d)?$/.test(this.ts[field] ?? ''))
    if (!this.data || !isReadable) return {}
    const { TimeSheet, WorkSchedule } = this.data
    return readAdjustedTimes(this.ts, TimeSheet, WorkSchedule, this.#companyZone, this.#companyZone, this.#clocked)
  }

  /** The date that a time lies on. */
  dateOf(field: CheckField): string | undefined {
    const instant = this.instants[field]
    return instant ? wallAt(this.#companyZone, Date.parse(instant)).date : undefined
  }

  /** The sheet as it would be stored. Its hours are worked out anew once a time has changed. */
  get #sheet() {
    const { TimeSheet, WorkSchedule } = this.data!
    const sheet = { ...TimeSheet, ...this.instants }
    if (!this.hasChanges) return sheet
    const inOrder = { ...sheet }
    for (const { start, end } of pairs)
      if (sheet[start] && sheet[end]! < sheet[start])
        Object.assign(inOrder, { [start]: sheet[end], [end]: sheet[start] })
    return { ...sheet, ...sheetHours(inOrder, WorkSchedule, this.#companyZone) }
  }

  /** A shift's paid hours as "HH:mm". */
  totalOf(ending: '' | '2'): string {
    return (this.data && showHours(this.#sheet[`time_roundedtime${ending}`] ?? 0)) || '00:00'
  }

  /** The overtime of a shift. Where it was clocked by itself, and not counted within the shift, its times can change. */
  overtimeOf(ending: '' | '2'): { pair: Pair; isClocked: boolean; times: string; total: string }[] {
    if (!this.data) return []
    const sheet = this.#sheet
    const { TimeSheet, WorkSchedule } = this.data
    const periods = pairPeriods(sheet, WorkSchedule, this.#companyZone)
    const show = (at: number) => (Number.isNaN(at) ? '?' : wallAt(this.#companyZone, at).time.slice(0, 5))
    return pairs.flatMap((pair, place) => {
      const { start, end } = periods[place]!
      // One that was taken away can be given again.
      const isClocked = [pair.start, pair.end].some((field) => this.asRead[field] || TimeSheet[`${field}_clock`])
      const isMissing = !isClocked && Number.isNaN(start) && Number.isNaN(end)
      if (pair.ending !== ending || pair.kind === 'regular' || isMissing) return []
      const total = showHours(sheet[pair.rounded] ?? 0) || '00:00'
      return { pair, isClocked, times: `${show(start)} – ${show(end)}`, total }
    })
  }

  async submit(): Promise<void> {
    if (!this.data || !this.areFieldsValid()) return
    // An untouched time isn't sent: a clock may have filled it since the card was read.
    const { TimeSheet, WorkSchedule } = this.data
    const changed = this.#changed
    const sent = changed.flatMap((field) => [field, dateFieldOf(field)]).map((name) => [name, this.ts[name]])
    const ts = { ...Object.fromEntries(sent), time_id: TimeSheet.time_id }
    const seen = Object.fromEntries(changed.map((field) => [field, TimeSheet[field]]))
    const adjustment = { ts, seen, ws: WorkSchedule }
    try {
      const send = (sent: typeof adjustment) => resource(ExtendedTimeAttendance).setTimeAttendanceAdjustment(sent)
      tellNotice(await whileLoading(() => whileSaving(() => askOver(adjustment, send))))
    } catch (failure) {
      notyHelper.displayError(failure, t)
      if (failure instanceof HttpFailure) markRefused(this.ts as never, failure.data ?? {})
      return
    }
    void this.#listing?.grid?.reload()
    modalHelper.close(this.context.modalName)
  }

  leave(): void {
    closeModalPage(this.context.modalName!)
  }
}
