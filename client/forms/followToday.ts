import type { Screen } from '../core/screen.ts'
import { today } from './dates.ts'
import { isTouched } from './edits.ts'

/**
 * Keeps dates of a new document those of the day until its user touches them. Every save leaves an empty form behind,
 * which may be filled in the next morning.
 */
export function followToday(screen: Screen, record: Record<string, unknown>, ...fields: string[]): void {
  const timer = setInterval(() => {
    if (screen.closed) return clearInterval(timer)
    for (const field of fields) if (!isTouched(screen, record, field)) record[field] = today()
  }, 1000)
}
