import { type RangeFields, type RangeName, shiftFields } from './plan.ts'

/** The three pairs of times of a shift, as they begin the names of a time sheet's columns. */
const beginnings = { early: 'time_ot_early_', regular: 'time_', ot: 'time_ot_' } as const
type Beginning = (typeof beginnings)[keyof typeof beginnings]

/** Ends the names of the first shift's columns and of the second's. */
export const shiftEndings = ['', '2'] as const
type Ending = (typeof shiftEndings)[number]

/** One of the twelve times of a sheet. */
export type CheckField = `${Beginning}check${'in' | 'out'}${Ending}`
/** Out and back of the main rest, where it was clocked. */
export const restFields = ['time_rest_checkin', 'time_rest_checkout'] as const
export type RestField = (typeof restFields)[number]
export type HoursField = `${Beginning}${'raw' | 'rounded'}time${Ending}`
export type RoundedField = `${Beginning}roundedtime${Ending}`

export type PairKind = keyof typeof beginnings & RangeName

/** A check-in and its check-out. */
export interface Pair {
  kind: PairKind
  /** 1 or 2. */
  shift: number
  ending: Ending
  start: CheckField
  end: CheckField
  raw: HoursField
  rounded: RoundedField
  planned: RangeFields
}

/** The six pairs in the order of a day. */
export const pairs: readonly Pair[] = shiftEndings.flatMap((ending, place) =>
  (Object.entries(beginnings) as [PairKind, Beginning][]).map(([kind, name]) => ({
    kind,
    shift: place + 1,
    ending,
    start: `${name}checkin${ending}` as const,
    end: `${name}checkout${ending}` as const,
    raw: `${name}rawtime${ending}` as const,
    rounded: `${name}roundedtime${ending}` as const,
    planned: shiftFields[place]!.ranges[kind],
  })),
)

export const checkFields: readonly CheckField[] = pairs.flatMap(({ start, end }) => [start, end])
