import { type KeyboardEvent, useEffect, useRef } from 'react'
import { t } from '../../core/translations.ts'
import styles from './ClockLists.module.css'

interface Props {
  /** "HH:mm:ss", nothing when no time is chosen yet. */
  time: string | undefined
  /** Gets the new time; `isDone` once the minutes are chosen. */
  pick: (time: string, isDone: boolean) => void
}

/** Hours and minutes in two lists that scroll. */
export function ClockLists({ time, pick }: Props) {
  const [hour, minute = '00'] = time?.split(':') ?? []
  return (
    <div className={styles.clock}>
      <NumberList
        label={t('Hour')}
        length={24}
        chosen={hour}
        first="08"
        choose={(next) => pick(`${next}:${minute}:00`, false)}
      />
      <NumberList
        label={t('Minute')}
        length={60}
        chosen={hour && minute}
        first="00"
        choose={(next) => pick(`${hour ?? '00'}:${next}:00`, true)}
      />
    </div>
  )
}

function NumberList({
  label,
  length,
  chosen,
  first,
  choose,
}: {
  label: string
  length: number
  chosen: string | undefined
  /** Where the list begins while nothing is chosen. */
  first: string
  choose: (value: string) => void
}) {
  const list = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const option = list.current?.querySelector<HTMLElement>('[tabindex="0"]')
    const isChosen = option?.ariaSelected === 'true'
    if (option && list.current)
      list.current.scrollTop = option.offsetTop - (isChosen ? (list.current.clientHeight - option.offsetHeight) / 2 : 0)
  }, [])
  const move = (event: KeyboardEvent<HTMLElement>) => {
    const step = { ArrowDown: 1, ArrowUp: -1 }[event.key]
    if (!step) return
    event.preventDefault()
    event.stopPropagation()
    const options = [...event.currentTarget.children] as HTMLElement[]
    options[options.indexOf(event.target as HTMLElement) + step]?.focus()
  }
  return (
    <div className={styles.part}>
      <span className={styles.label} aria-hidden>
        {label}
      </span>
      <div ref={list} role="listbox" aria-label={label} tabIndex={-1} className={styles.list} onKeyDown={move}>
        {Array.from({ length }, (_, at) => String(at).padStart(2, '0')).map((value) => (
          <button
            key={value}
            type="button"
            role="option"
            aria-selected={value === chosen}
            tabIndex={value === (chosen ?? first) ? 0 : -1}
            className={styles.option}
            onClick={() => choose(value)}
          >
            {value}
          </button>
        ))}
      </div>
    </div>
  )
}
