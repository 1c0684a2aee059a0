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
      <NumberList label={t('Hour')} length={24} chosen={hour} choose={(next) => pick(`${next}:${minute}:00`, false)} />
      <NumberList
        label={t('Minute')}
        length={60}
        chosen={hour && minute}
        choose={(next) => pick(`${hour ?? '00'}:${next}:00`, true)}
      />
    </div>
  )
}

function NumberList({
  label,
  length,
  chosen,
  choose,
}: {
  label: string
  length: number
  chosen: string | undefined
  choose: (value: string) => void
}) {
  const list = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const option = list.current?.querySelector<HTMLElement>('[aria-selected="true"]')
    if (option && list.current)
      list.current.scrollTop = option.offsetTop - list.current.clientHeight / 2 + option.offsetHeight / 2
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
    <div ref={list} role="listbox" aria-label={label} tabIndex={-1} className={styles.list} onKeyDown={move}>
      {Array.from({ length }, (_, at) => String(at).padStart(2, '0')).map((value) => (
        <button
          key={value}
          type="button"
          role="option"
          aria-selected={value === chosen}
          tabIndex={value === (chosen ?? '00') ? 0 : -1}
          className={styles.option}
          onClick={() => choose(value)}
        >
          {value}
        </button>
      ))}
    </div>
  )
}
