import type { FocusEvent, KeyboardEvent } from 'react'

const steps: Readonly<Record<string, number>> = { ArrowLeft: -1, ArrowRight: 1, ArrowUp: -7, ArrowDown: 7 }

const daysIn = (frame: Element) => [...frame.querySelectorAll<HTMLElement>('[data-day]')]

/**
 * For an element that holds rows of seven buttons marked `data-day`: the arrow keys move between them, and Tab stops
 * only at the one visited last.
 */
export const moveByArrows = {
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const step = steps[event.key]
    const day = event.target as HTMLElement
    if (!step || !day.matches('[data-day]')) return
    event.preventDefault()
    const days = daysIn(event.currentTarget)
    days[days.indexOf(day) + step]?.focus()
  },
  onFocus({ target, currentTarget }: FocusEvent<HTMLElement>) {
    if (!target.matches('[data-day]')) return
    for (const day of currentTarget.querySelectorAll<HTMLElement>('[data-day][tabindex="0"]')) day.tabIndex = -1
    target.tabIndex = 0
  },
}
