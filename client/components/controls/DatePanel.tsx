import { Button } from '@mantine/core'
import { useEffect, useRef, useState } from 'react'
import { t } from '../../core/translations.ts'
import { type DateKind, wallNow, type WallTime } from '../../forms/dateValue.ts'
import { Calendar } from './Calendar.tsx'
import { ClockLists } from './ClockLists.tsx'
import styles from './DatePanel.module.css'

interface Props {
  kind: DateKind
  /** Chosen date and time. */
  wall: WallTime | undefined
  min: WallTime | undefined
  max: WallTime | undefined
  /** Gets the new choice, nothing when cleared; `isDone` once everything is chosen. */
  pick: (wall: WallTime | undefined, isDone: boolean) => void
  /** Takes the focus when it appears. */
  takesFocus: boolean
}

/** The calendar and the clock of a date field. */
export default function DatePanel({ kind, wall, min, max, pick, takesFocus }: Props) {
  const root = useRef<HTMLDivElement>(null)
  useEffect(() => {
    if (!takesFocus) return
    const chosen = root.current?.querySelector<HTMLElement>('[data-selected], [data-today], [aria-selected="true"]')
    const first = root.current?.querySelector<HTMLElement>(
      'td button:not([data-outside]), [role="option"][tabindex="0"]',
    )
    ;(chosen ?? first)?.focus()
  }, [takesFocus])
  const [date, time = '00:00:00'] = wall?.split(' ') ?? []
  const today = wallNow(kind)
  // The user turns the months; a date that he types or picks turns them back to itself.
  const [turned, setTurned] = useState<{ to: string; from: string | undefined }>()
  const shown = turned && turned.from === date ? turned.to : (date ?? today.slice(0, 10))
  return (
    <div ref={root} className={styles.panel}>
      <div className={styles.choices}>
        {kind !== 'time' && (
          <Calendar
            value={date ?? null}
            date={shown}
            onDateChange={(to) => setTurned({ to, from: date })}
            minDate={min?.slice(0, 10)}
            maxDate={max?.slice(0, 10)}
            onChange={(next) => next && pick(`${next} ${time}`, kind === 'date')}
          />
        )}
        {kind !== 'date' && (
          <ClockLists
            time={wall && time}
            pick={(next, isDone) => pick(`${date ?? today.slice(0, 10)} ${next}`, isDone)}
          />
        )}
      </div>
      <div className={styles.buttons}>
        {kind !== 'time' && (
          <Button
            variant="subtle"
            disabled={isOutside(today, min, max)}
            onClick={() => pick(kind === 'date' ? `${today.slice(0, 10)} 00:00:00` : today, true)}
          >
            {t('Today')}
          </Button>
        )}
        <Button variant="subtle" color="gray" onClick={() => pick(undefined, true)}>
          {t('Clear')}
        </Button>
      </div>
    </div>
  )
}

const isOutside = (wall: WallTime, min = '', max = '9') =>
  wall.slice(0, 10) < min.slice(0, 10) || wall.slice(0, 10) > max.slice(0, 10)
