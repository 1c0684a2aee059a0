import { Input, Switch } from '@mantine/core'
import { useCallbackRef } from '@mantine/hooks'
import { IconCalendar, IconClock } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { type FocusEvent, type KeyboardEvent, type MouseEvent, useRef, useState } from 'react'
import { t } from '../../core/translations.ts'
import type { WallTime } from '../../forms/dateValue.ts'
import type { FieldProps } from '../fieldProps.ts'
import { selectAtFirst } from '../selectClicked.ts'
import { isEntered } from '../useKeptSelection.ts'
import { useLayer } from '../useLayer.ts'
import { useScreenKeyboard } from '../useScreenKeyboard.ts'
import { ControlButton } from './ControlButton.tsx'
import { ControlFrame } from './ControlFrame.tsx'
import { DateCalendar, DateDropdown } from './DateCalendar.tsx'
import styles from './KvDatePicker.module.css'
import { type DatePickerOptions, useDateValue } from './useDateValue.ts'
import { useTypedDate } from './useTypedDate.ts'

/** A date, a time of day, or both: typed, or picked from a calendar. */
export const KvDatePicker = observer(function KvDatePicker(props: FieldProps<DatePickerOptions>) {
  const { label, options = {} } = props
  const [isUnlocked, unlock] = useState(false)
  const date = useDateValue({ ...props, readOnly: options.dfEnabled ? !isUnlocked : props.readOnly })
  const { control, kind, wall, min, max } = date
  const { readOnly, handle, attributes } = control
  const typed = useTypedDate(date)

  const [open, setOpen] = useState<'byMouse' | 'byKey'>()
  const panel = useRef<HTMLDivElement>(null)
  const keyboard = useScreenKeyboard(open !== undefined)
  useLayer(open && (() => setOpen(undefined)))
  const close = () => {
    setOpen(undefined)
    handle.element?.focus()
  }
  const pick = useCallbackRef((next: WallTime | undefined, isDone: boolean) => {
    typed.drop()
    date.choose(next)
    if (isDone && !options.inline) close()
  })
  const calendar = (
    <DateCalendar
      kind={kind}
      wall={wall}
      min={min}
      max={max}
      pick={pick}
      takesFocus={open === 'byKey'}
      isTyping={typed.text !== undefined && open === 'byMouse'}
    />
  )
  if (options.inline) return <ControlFrame control={control}>{calendar}</ControlFrame>

  const click = ({ currentTarget: input }: MouseEvent<HTMLInputElement>) => {
    if (readOnly) return
    setOpen('byMouse')
    // What is typed next replaces the date, as after Tab; the next click places the cursor.
    const isForTyping = open ? keyboard.inputMode === 'search' : keyboard.inputMode !== 'none'
    const isPart = input.selectionStart !== input.selectionEnd && !isEntered(input)
    if (isForTyping && typed.text === undefined && !isPart) selectAtFirst(input)
  }
  const press = (event: KeyboardEvent) => {
    if (event.key === 'Enter') {
      typed.settle()
      handle.tell()
    }
    // A tablet may have a real keyboard: its first key replaces the date, which a finger doesn't mark.
    const { key, target } = event
    const isFirst = open && keyboard.inputMode === 'none' && typed.text === undefined && key.length === 1
    if (isFirst && target === handle.element && target instanceof HTMLInputElement) target.select()
    if (event.key === 'ArrowDown' && event.target === handle.element && !readOnly) setOpen('byKey')
    else if (event.key === 'Escape' && open) close()
    else return
    event.preventDefault()
    event.stopPropagation()
  }
  const leave = (event: FocusEvent) => {
    if (panel.current?.contains(event.relatedTarget)) return
    setOpen(undefined)
    typed.settle()
    attributes.onBlur()
  }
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
          placeholder={readOnly ? undefined : date.format}
          autoComplete="off"
          // The keyboard of a phone or tablet would cover the calendar, so it takes the calendar's place.
          inputMode={keyboard.inputMode === 'none' ? 'none' : 'numeric'}
          onPointerDown={keyboard.onPointerDown}
          readOnly={readOnly}
          error={Boolean(control.message)}
          value={typed.text ?? date.text}
          onChange={(event) => typed.type(event.currentTarget, (event.nativeEvent as InputEvent).isComposing)}
          onCompositionEnd={(event) => typed.type(event.currentTarget)}
          onClick={click}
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
          <DateDropdown ref={panel} field={handle.element} label={label}>
            {calendar}
          </DateDropdown>
        )}
      </div>
    </ControlFrame>
  )
})
