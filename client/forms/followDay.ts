import dayjs from 'dayjs'
import type { Screen } from '../core/screen.ts'
import { today } from './dates.ts'
import { isTouched } from './edits.ts'

/**
 * Before a search: its dates that nobody has touched since the day `since` become those of today, be it that day or both
 * ends of its month. A list that was left open overnight would go on searching yesterday. The month's end moves on also
 * where its start was typed, or the list would stop there for good. Answers today.
 */
export function followDay(
  screen: Screen | undefined,
  values: Record<string, unknown>,
  fields: readonly string[],
  since: string,
): string {
  const day = today()
  const untouched = fields.filter((field) => !screen || !isTouched(screen, values, field))
  const former = endsOfMonth(since)
  const isMonth = former.every((end) => untouched.some((field) => values[field] === end))
  const present = endsOfMonth(day)
  const before = [isMonth ? former[0] : since, former[1]]
  const now = [isMonth ? present[0] : day, present[1]]
  for (const field of day === since ? [] : untouched) {
    const place = before.indexOf(values[field] as string)
    if (place >= 0) values[field] = now[place]
  }
  return day
}

const endsOfMonth = (day: string) => [
  dayjs(day).startOf('month').format('YYYY-MM-DD'),
  dayjs(day).endOf('month').format('YYYY-MM-DD'),
]
