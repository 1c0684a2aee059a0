import { type CheckField, pairs } from './sheetPairs.ts'

const quarter = 15 * 60_000

/**
 * Whether a clock lies in none of a sheet's pairs, such as the only one of who stayed for the next shift: its hours would be
 * lost unseen. Who touches twice as he comes or leaves has missed nothing. All times are milliseconds since 1970.
 */
export const isUncounted = (clock: number, times: Partial<Record<CheckField, number>>): boolean =>
  !pairs.some(({ start, end }) => {
    const clocked = [times[start], times[end]].filter((time) => time !== undefined)
    return Math.min(...clocked) - quarter < clock && clock < Math.max(...clocked) + quarter
  })
