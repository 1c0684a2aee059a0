/*
 * Edits one decimal value through two number boxes. Each render turns the value into whole minutes
 * and splits them into hours and minutes; typing in one box joins its number with the other part
 * and writes the decimal text back. The only state kept here is which box was just emptied.
 */
import { Input } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { t } from '../../core/translations.ts'
import { isBlank } from '../../forms/checkText.ts'
import type { FieldProps } from '../fieldProps.ts'
import { keepOnWheel } from '../keepOnWheel.ts'
import { selectAtFirst } from '../selectClicked.ts'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvTimeTextBox.module.css'
import { useControl } from './useControl.ts'

const parts = [
  { name: 'hour', label: 'Hr(s)', placeholder: 'hh', max: 23 },
  { name: 'minute', label: 'Min(s)', placeholder: 'mm', max: 59 },
] as const

/** A duration in hours and minutes, kept as decimal hours with two decimals: 1 hour 30 minutes is "1.50". */
export const KvTimeTextBox = observer(function KvTimeTextBox(
  props: FieldProps<{ align?: 'left' | 'center' | 'right' }>,
) {
  const control = useControl(props)
  const { value, readOnly, change, attributes } = control
  // An emptied part stays empty while it is being typed, though it counts as 0.
  const [emptied, setEmptied] = useState<string>()
  // Rounding to whole minutes makes up for the two decimals: 20 minutes are kept as "0.33", and
  // 0.33 * 60 = 19.8 becomes 20 again.
  const total = Math.round(Number(value ?? 0) * 60)
  const duration = { hour: Math.trunc(total / 60), minute: total % 60 }
  // A blank value or the number 0 leaves both boxes empty, so their placeholders show.
  const isUnset = isBlank(value) || value === 0

  // Joins the typed part with the other one: 45 typed beside 1 hour gives 1 + 45 / 60, written as
  // "1.75". Empty text counts as 0, and decimals are cut off.
  const write = (part: 'hour' | 'minute', max: number, text: string) => {
    const number = Math.trunc(Number(text))
    // A number out of range is dropped whole: 75 minutes change nothing, and the box keeps showing
    // the earlier value.
    if (number < 0 || number > max) return
    setEmptied(text === '' ? part : undefined)
    const next = { ...duration, [part]: number }
    change((next.hour + next.minute / 60).toFixed(2))
  }
  return (
    <ControlFrame control={control} align={props.options?.align}>
      <div className={styles.duration}>
        {parts.map(({ name, label, placeholder, max }) => (
          <label key={name}>
            <Input
              {...(name === 'hour' && attributes)}
              withAria={false}
              type="number"
              onWheel={keepOnWheel}
              // Nobody sees that a key which is meant to scroll the page changes paid hours.
              onKeyDown={(event) => /^Arrow(Up|Down)$/.test(event.key) && event.preventDefault()}
              inputMode="numeric"
              name={`${props.name}_${name}`}
              aria-label={`${props.label ?? ''} ${t(label)}`.trim()}
              placeholder={placeholder}
              max={max}
              readOnly={readOnly}
              error={Boolean(control.message)}
              value={isUnset || emptied === name ? '' : duration[name]}
              onChange={(event) => write(name, max, event.currentTarget.value)}
              onBlur={() => {
                // From here on the emptied box shows the 0 that was written for it.
                setEmptied(undefined)
                attributes.onBlur()
              }}
              // Typed beside the 1, a 2 would be twelve hours.
              onClick={(event) => selectAtFirst(event.currentTarget)}
              onPaste={(event) => event.preventDefault()}
            />
            {t(label)}
          </label>
        ))}
      </div>
    </ControlFrame>
  )
})
