import type { Screen } from '../core/screen.ts'
import { today } from './dates.ts'
import { isTouched } from './edits.ts'

/**
 * Keeps dates of a new document those of the day until its user touches them. Every save leaves an empty form behind,
 * which may be filled in the next morning. What the form itself sets later stays, such as the end of a leave that
 * follows its start, and so does a day ahead, which is none of yesterday's.
 */
export function followToday(screen: Screen, record: Record<string, unknown>, ...fields: string[]): void {
  const followed = new Map(fields.map((field) => [field, record[field]]))
  const timer = setInterval(() => {
    if (screen.closed) return clearInterval(timer)
    const day = today()
    for (const [field, former] of followed) {
      const isAhead = typeof former === 'string' && former > day
      if (record[field] !== former || isAhead || isTouched(screen, record, field)) continue
      record[field] = day
      followed.set(field, day)
    }
  }, 1000)
}
