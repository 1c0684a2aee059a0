import { Input, Popover, Switch } from '@mantine/core'
import { useCallbackRef } from '@mantine/hooks'
import { IconCalendar, IconClock } from '@tabler/icons-react'
import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import {
  type ChangeEvent,
  type FocusEvent,
  type KeyboardEvent,
  lazy,
  memo,
  type MouseEvent,
  Suspense,
  useDeferredValue,
  useRef,
  useState,
} from 'react'
import { plainDigits } from '../../core/numbers.ts'
import { t } from '../../core/translations.ts'
import {
  completeTyped,
  type DateKind,
  kindOfFormat,
  maskDate,
  readStored,
  readTyped,
  showWallTime,
  toStored,
  wallNow,
  type WallTime,
} from '../../forms/dateValue.ts'
import { checkDate } from '../../forms/validation.ts'
import type { FieldProps } from '../fieldProps.ts'
import { usePageScreen } from '../pageScreen.ts'
import { useScreenKeyboard } from '../selects/useScreenKeyboard.ts'
import { useLayer } from '../useLayer.ts'
import { ControlButton } from './ControlButton.tsx'
import { ControlFrame } from './ControlFrame.tsx'
import type { ControlHandle } from './ControlHandle.ts'
import styles from './KvDatePicker.module.css'
import { useControl, useStartValue } from './useControl.ts'

/**
 * Drawing a month takes longer than a key press may, so it is drawn for another date only, and after the typed figure
 * shows.
 */
const DatePanel = memo(lazy(() => import('./DatePanel.tsx')))

export interface DatePickerOptions {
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
  /** Holds what has happened: "01/03" typed in December is this year's. */
  isPast?: boolean
  /** Nobody guesses the year of a date that was typed without one. */
  needsYear?: boolean
  /** Field of the same record whose date this one can't lie before. */
  notBefore?: string
  /** While locked, a point in time stands in local time, as in listings. */
  isLocal?: boolean
  /** Translation key shown when a mandatory date is missing. */
  mandatoryMessage?: string
}

/** A date, a time of day, or both: typed, or picked from a calendar. */
export const KvDatePicker = observer(function KvDatePicker(props: FieldProps<DatePickerOptions>) {
  const { record, field, options = {} } = props
  const format = options.dfFormat ?? 'DD/MM/YYYY HH:mm'
  const kind = kindOfFormat(format)
  const screen = usePageScreen()
  const panel = useRef<HTMLDivElement>(null)
  const [isUnlocked, unlock] = useState(false)
  const [typed, setTyped] = useState<string>()
  const [open, setOpen] = useState<'byMouse' | 'byKey'>()
  const keyboard = useScreenKeyboard(open !== undefined)
  useStartValue(props, options.dfDate === 'today' ? undefined : options.dfDate)

  const limitsOf = ({ limits }: ControlHandle) => ({
    min: laterOf(limits.min, options.setMinDate ? wallNow(kind) : undefined),
    max: earlierOf(limits.max, options.setMaxDate ? wallNow(kind) : undefined),
  })
  const findProblem = (value: unknown, handle: ControlHandle) => {
    const wall = readStored(value, kind)
    const fault = checkDate(value, options.notBefore && record[options.notBefore])
    if (fault || !wall) return fault
    return isWithin(wall, limitsOf(handle), kind) ? undefined : 'This date can not be chosen.'
  }
  const isLocked = options.dfEnabled ? !isUnlocked : props.readOnly
  const control = useControl(
    { ...props, readOnly: isLocked },
    findProblem,
    options.mandatoryMessage ?? 'Data can not be blank',
  )
  const { value, readOnly, handle, attributes } = control
  const { min, max } = limitsOf(handle)
  const wall = readStored(value, readOnly && options.isLocal ? 'time' : kind)

  const choose = (next: WallTime | undefined) => {
    control.change(next ? toStored(next, kind) : null)
    limit(options.dfSyncDateStart, 'min', next)
    limit(options.dfSyncDateEnd, 'max', next)
  }
  const limit = (target: string | undefined, end: 'min' | 'max', at: WallTime | undefined) => {
    const linked = target && screen?.find<ControlHandle>(target.replace('#', ''))
    if (linked) linked.limit(end, at)
  }
  const type = ({ currentTarget: input }: ChangeEvent<HTMLInputElement>) => {
    // In the middle of the text the user corrects single digits: nothing moves then.
    const text = input.selectionStart === input.value.length ? maskDate(input.value, format) : plainDigits(input.value)
    setTyped(text)
    const next = readTyped(text)
    if (next || !text) choose(next)
  }
  const enter = ({ currentTarget: input }: MouseEvent<HTMLInputElement>) => {
    if (readOnly) return
    setOpen('byMouse')
    if (matchMedia('(max-width: 500px)').matches) input.scrollIntoView({ block: 'start' })
    // What is typed next replaces the date, as after Tab; the next click places the cursor.
    const isForTyping = open ? keyboard.inputMode === 'search' : keyboard.inputMode !== 'none'
    if (isForTyping && typed === undefined && input.selectionStart === input.selectionEnd) input.select()
  }
  // What can't be read stays on screen and in the record, so that nobody saves another date than he sees.
  const settle = () => {
    setTyped(undefined)
    if (!typed || readTyped(typed)) return
    const start = record[options.notBefore ?? options.dfSyncDateEnd?.replace('#', '') ?? '']
    const meant = readTyped(completeTyped(typed, kind, { ...options, start }))
    if (meant) choose(meant)
    else {
      control.touch()
      runInAction(() => (record[field] = typed))
    }
  }
  const leave = (event: FocusEvent) => {
    if (panel.current?.contains(event.relatedTarget)) return
    setOpen(undefined)
    settle()
    attributes.onBlur()
  }
  useLayer(open && (() => setOpen(undefined)))
  const close = () => {
    setOpen(undefined)
    handle.element?.focus()
  }
  const press = (event: KeyboardEvent) => {
    if (event.key === 'Enter') {
      settle()
      handle.tell()
    }
    if (event.key === 'ArrowDown' && event.target === handle.element && !readOnly) setOpen('byKey')
    else if (event.key === 'Escape' && open) close()
    else return
    event.preventDefault()
    event.stopPropagation()
  }
  const pick = useCallbackRef((next: WallTime | undefined, isDone: boolean) => {
    setTyped(undefined)
    choose(next)
    if (isDone && !options.inline) close()
  })
  const lateWall = useDeferredValue(wall)
  const isTyping = typed !== undefined && open === 'byMouse'
  const calendar = (
    <Suspense fallback={<div className={styles.loading} />}>
      <DatePanel
        kind={kind}
        wall={isTyping ? lateWall : wall}
        min={min}
        max={max}
        pick={pick}
        takesFocus={open === 'byKey'}
      />
    </Suspense>
  )

  if (options.inline) return <ControlFrame control={control}>{calendar}</ControlFrame>
  return (
    <ControlFrame control={control}>
      <div className={styles.field} onBlur={leave} onKeyDown={press}>
        {options.dfEnabled && (
          <Switch
            checked={isUnlocked}
            onChange={() => unlock(!isUnlocked)}
            aria-label={t('Enable')}
            withThumbIndicator={false}
          />
        )}
        <Input
          {...attributes}
          onBlur={undefined}
          withAria={false}
          className={styles.input}
          placeholder={readOnly ? undefined : format}
          autoComplete="off"
          // The keyboard of a phone or tablet would cover the calendar, so it takes the calendar's place.
          inputMode={keyboard.inputMode === 'none' ? 'none' : 'numeric'}
          onPointerDown={keyboard.onPointerDown}
          readOnly={readOnly}
          error={Boolean(control.message)}
          value={typed ?? (wall ? showWallTime(wall, format) : String((value as string | null | undefined) ?? ''))}
          onChange={type}
          onClick={enter}
          rightSectionWidth="var(--kv-control)"
          rightSectionPointerEvents="all"
          rightSection={
            !readOnly && (
              <ControlButton
                icon={kind === 'time' ? IconClock : IconCalendar}
                title={t(kind === 'time' ? 'Choose a time' : 'Choose a date')}
                skipsTab
                press={() => {
                  handle.element?.focus()
                  setOpen(open ? undefined : 'byMouse')
                }}
              />
            )
          }
        />
        {open && keyboard.inputMode !== 'search' && (
          <Popover opened position="bottom-start" offset={4} withRoles={false} transitionProps={{ duration: 0 }}>
            <Popover.Target>
              <span className={styles.anchor} />
            </Popover.Target>
            <Popover.Dropdown p={0} className={styles.dropdown}>
              {/* The focus stays in the text, so that leaving the field closes the calendar. */}
              <div ref={panel} role="dialog" aria-label={props.label} onMouseDown={(event) => event.preventDefault()}>
                <p className={styles.title}>{props.label}</p>
                {calendar}
              </div>
            </Popover.Dropdown>
          </Popover>
        )}
      </div>
    </ControlFrame>
  )
})

const laterOf = (one: WallTime | undefined, other: WallTime | undefined) =>
  one && other ? (one > other ? one : other) : (one ?? other)
const earlierOf = (one: WallTime | undefined, other: WallTime | undefined) =>
  one && other ? (one < other ? one : other) : (one ?? other)

/** Dates compare by their day, times and points in time by the second. */
function isWithin(wall: WallTime, { min, max }: { min?: WallTime; max?: WallTime }, kind: DateKind): boolean {
  const cut = (at: WallTime) => (kind === 'date' ? at.slice(0, 10) : at)
  return !(min && cut(wall) < cut(min)) && !(max && cut(wall) > cut(max))
}
