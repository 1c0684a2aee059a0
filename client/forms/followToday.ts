import type { Screen } from '../core/screen.ts'
import { today } from './dates.ts'
import { isTouched } from './edits.ts'

/**
 * Keeps dates of a new document those of the day until its user touches them. Every save leaves an empty form behind,
 * which may be filled in the next morning. A day ahead is none of yesterday's: the end of a leave follows its start.
 */
export function followToday(screen: Screen, record: Record<string, unknown>, ...fields: string[]): void {
  const timer = setInterval(() => {
    if (screen.closed) return clearInterval(timer)
    const day = today()
    for (const field of fields) {
      const shown = record[field]
      const isAhead = typeof shown === 'string' && shown > day
      if (!isAhead && !isTouched(screen, record, field)) record[field] = day
    }
  }, 1000)
}
