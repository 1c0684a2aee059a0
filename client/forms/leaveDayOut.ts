import type { Screen } from '../core/screen.ts'
import { isTouched } from './edits.ts'

/** A list that opens with the documents of today, and the field that names whose they are. */
export interface DailyList {
  day: string
  party: string
}

/**
 * Before a search: whoever asks about a party asks about all of his documents. Found among today's alone, a bill or a
 * payment of last week would pass for one that nobody has entered. A day that was chosen stays.
 */
export function leaveDayOut(
  screen: Screen | undefined,
  values: Record<string, unknown>,
  { day, party }: DailyList,
): void {
  if (values[party] && !(screen && isTouched(screen, values, day))) values[day] = null
}
