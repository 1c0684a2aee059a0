/*
 * Lets the user pick a time from an hour list and a minute list that share one text value. Each
 * render splits the value into its two parts, and a choice in either list joins them again and
 * passes the whole to `change`. An effect brings a stored time with more parts into the short
 * form, and a read-only time is one plain box.
 */
import { Input } from '@mantine/core'
import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { t } from '../../core/translations.ts'
import type { FieldProps } from '../fieldProps.ts'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvTimeSelect.module.css'
import { useControl } from './useControl.ts'

/**
 * The lists are sorted as text, which gives the order of numbers only because each entry has two
 * digits.
 */
const hours = Array.from({ length: 24 }, (_, hour) => String(hour).padStart(2, '0'))
const minutes = ['00', '10', '15', '20', '30', '40', '45', '50']

/**
 * A time of day from two lists, kept as "HH:mm". Choosing one part fills the other with 00; emptying one empties both.
 * `isWrong` marks it where the page tells itself what is wrong.
 */
export const KvTimeSelect = observer(function KvTimeSelect(props: FieldProps & { isWrong?: boolean }) {
  const { name, record, field, label = '' } = props
  const control = useControl(props)
  const { value, readOnly, change, attributes } = control
  // "07:30:00" gives "07" and "30", the rest is dropped; a missing value gives two empty parts.
  const [hour = '', minute = ''] = typeof value === 'string' ? value.split(':') : []
  const settled = hour && `${hour}:${minute}`
  // Rewrites "07:30:00" as "07:30", directly in the record and not through `change`. Value and
  // `settled` are then equal, so it doesn't write again.
  useEffect(() => {
    if (settled && value !== settled) runInAction(() => (record[field] = settled))
  }, [settled, value, record, field])

  // The hour list carries the control's attributes; the minute list shares just `onBlur`, so they
  // aren't given to two elements.
  const list = (
    part: 'hour' | 'minute',
    entries: readonly string[],
    chosen: string,
    write: (entry: string) => string,
  ) => (
    <Input
      {...(part === 'hour' ? attributes : { onBlur: attributes.onBlur })}
      withAria={false}
      component="select"
      name={`${name}_${part}`}
      aria-label={`${label} ${t(part === 'hour' ? 'Hour' : 'Minute')}`.trim()}
      error={Boolean(control.message || props.isWrong)}
      value={chosen}
      onChange={(event) => change(event.currentTarget.value ? write(event.currentTarget.value) : null)}
    >
      <option value="">--</option>
      {/* A stored time may lie between the steps of the list. */}
      {[...new Set([...entries, chosen])]
        .filter(Boolean)
        .sort()
        .map((entry) => (
          <option key={entry}>{entry}</option>
        ))}
    </Input>
  )
  return (
    <ControlFrame control={control}>
      <div className={styles.time}>
        {readOnly ? (
          <Input {...attributes} withAria={false} readOnly value={settled} />
        ) : (
          <>
            {list('hour', hours, hour, (entry) => `${entry}:${minute || '00'}`)}
            <span aria-hidden>:</span>
            {list('minute', minutes, minute, (entry) => `${hour || '00'}:${entry}`)}
          </>
        )}
      </div>
    </ControlFrame>
  )
})
