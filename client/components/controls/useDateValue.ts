import { runInAction } from 'mobx'
import {
  kindOfFormat,
  readStored,
  showWallTime,
  toStored,
  wallNow,
  type WallTime,
  type YearHints,
} from '../../forms/dateValue.ts'
import { checkDate } from '../../forms/validation.ts'
import type { FieldProps } from '../fieldProps.ts'
import { usePageScreen } from '../pageScreen.ts'
import type { ControlHandle } from './ControlHandle.ts'
import { useControl, useStartValue } from './useControl.ts'

export interface DatePickerOptions extends Omit<YearHints, 'start'> {
  /** Display format; it decides whether the field holds a date, a time or both. "DD/MM/YYYY HH:mm" when absent. */
  dfFormat?: string
  /** "YYYY-MM-DD": value of a record that has none yet. */
  dfDate?: string
  /** The calendar always shows, without a text field. */
  inline?: boolean
  /** Nothing before now can be chosen. */
  setMinDate?: boolean
  /** Nothing after now can be chosen. */
  setMaxDate?: boolean
  /** The field starts locked, with a switch that unlocks it. */
  dfEnabled?: boolean
  /** "#dateTo": the picker that can't be earlier than this one. */
  dfSyncDateStart?: string
  /** "#dateFrom": the picker that can't be later than this one. */
  dfSyncDateEnd?: string
  /** Field of the same record whose date this one can't lie before. */
  notBefore?: string
  /** While locked, a point in time stands in local time, as in listings. */
  isLocal?: boolean
  /** Translation key shown when a mandatory date is missing. */
  mandatoryMessage?: string
}

/** What a date field holds, and which dates it takes. */
export function useDateValue(props: FieldProps<DatePickerOptions>) {
  const { record, field, options = {} } = props
  const format = options.dfFormat ?? 'DD/MM/YYYY HH:mm'
  const kind = kindOfFormat(format)
  const screen = usePageScreen()
  useStartValue(props, options.dfDate === 'today' ? undefined : options.dfDate)

  const limitsOf = ({ limits }: ControlHandle) => ({
    min: inOrder(limits.min?.(), options.setMinDate ? wallNow(kind) : undefined).at(-1),
    max: inOrder(limits.max?.(), options.setMaxDate ? wallNow(kind) : undefined).at(0),
  })
  // Dates compare by their day, times and points in time by the second.
  const cut = (at: WallTime) => (kind === 'date' ? at.slice(0, 10) : at)
  const findProblem = (value: unknown, handle: ControlHandle) => {
    const wall = readStored(value, kind)
    const fault = checkDate(value, options.notBefore && record[options.notBefore], kind)
    if (fault || !wall) return fault
    const { min, max } = limitsOf(handle)
    if (min && cut(wall) < cut(min)) return { text: 'Not before {{limit}}.', limit: showWallTime(min, format) }
    if (max && cut(wall) > cut(max)) return { text: 'Not after {{limit}}.', limit: showWallTime(max, format) }
    return undefined
  }
  const control = useControl(props, findProblem, options.mandatoryMessage ?? 'Data can not be blank')
  const { value, readOnly, handle } = control
  const wall = readStored(value, readOnly && options.isLocal ? 'time' : kind)

  /** A form may move this date itself, such as an end that follows its start; the other one then follows it, too. */
  const limit = (picker: string | undefined, end: 'min' | 'max') => {
    if (picker) screen?.find<ControlHandle>(picker.replace('#', ''))?.limit(end, () => readStored(record[field], kind))
  }
  const startField = options.notBefore ?? options.dfSyncDateEnd?.replace('#', '')
  return {
    control,
    format,
    hints: { ...options, start: startField && record[startField] } satisfies YearHints,
    kind,
    wall,
    /** The value as it reads in the field. */
    text: wall ? showWallTime(wall, format) : String((value as string | null | undefined) ?? ''),
    ...limitsOf(handle),
    choose: (next: WallTime | undefined) => {
      control.change(next ? toStored(next, kind) : null)
      limit(options.dfSyncDateStart, 'min')
      limit(options.dfSyncDateEnd, 'max')
    },
    /** Keeps a text that is no date, so that nobody saves another date than he sees. */
    keepText: (typed: string) => {
      control.touch()
      runInAction(() => (record[field] = typed))
    },
  }
}

/** The earliest first, without those that are missing. */
const inOrder = (...dates: (WallTime | undefined)[]) => dates.filter((date) => date !== undefined).toSorted()
