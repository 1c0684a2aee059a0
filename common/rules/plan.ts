/** What kind of day a plan is. */
export const dayTypes = { work: 93, holiday: 98, dayOff: 254, leave: 258 } as const

/** Leave that older plans name by a day type of its own; since then the request tells what kind of leave it is. */
export const formerLeaves: Readonly<Record<number, string>> = {
  94: 'Annual Leave',
  95: 'Emergency Leave',
  96: 'Medical Leave',
}

/** The fields that hold start and end of each range of the first shift. */
const first = {
  regular: ['ws_normal_start1', 'ws_normal_end1'],
  rest: ['ws_rest_start', 'ws_rest_end'],
  early: ['ws_ot_early_start', 'ws_ot_early_end'],
  ot: ['ws_ot_start1', 'ws_ot_end1'],
  otRest: ['ws_ot_rest_start', 'ws_ot_rest_end'],
  restBeforeLunch: ['ws_restbeforelunch_start', 'ws_restbeforelunch_end'],
  restAfterLunch: ['ws_restafterlunch_start', 'ws_restafterlunch_end'],
} as const

const second = {
  regular: ['ws_normal_start2', 'ws_normal_end2'],
  rest: ['ws_rest_start2', 'ws_rest_end2'],
  early: ['ws_ot_early_start2', 'ws_ot_early_end2'],
  ot: ['ws_ot_start2', 'ws_ot_end2'],
} as const

export type RangeName = keyof typeof first
export type TimeField = (typeof first)[RangeName][number] | (typeof second)[keyof typeof second][number]
export type RangeFields = readonly [start: TimeField, end: TimeField]

/** Where a plan keeps one shift. */
export interface ShiftFields {
  pattern: 'ws_timepattern_regular' | 'ws_timepattern_double'
  ranges: Record<keyof typeof second, RangeFields> & Partial<Record<RangeName, RangeFields>>
}

/** The regular shift and the double shift. */
export const shiftFields: readonly [ShiftFields, ShiftFields] = [
  { pattern: 'ws_timepattern_regular', ranges: first },
  { pattern: 'ws_timepattern_double', ranges: second },
]

/** All fields that hold a time of a shift. */
export const timeFieldsOf = ({ ranges }: ShiftFields): TimeField[] => Object.values(ranges).flat()

/** Times on the wall, "HH:mm" or "HH:mm:ss". */
export type PlanTimes = Partial<Record<TimeField, string | null>>

/** The plan of one employee for one day: a record of `WorkSchedule`. */
export interface Plan extends PlanTimes {
  ws_employee: number
  ws_date: string
  ws_day_type1?: number | null
  ws_timepattern_regular?: number | null
  ws_timepattern_double?: number | null
  [field: string]: unknown
}

const seenFields = ['ws_day_type1', ...shiftFields.flatMap(timeFieldsOf)]

/** The kind of a day with its times, by which a save tells whether somebody has changed the plan since it was read. */
export const seenOf = (plan: Partial<Plan> = {}): Partial<Plan> =>
  Object.fromEntries(seenFields.map((field) => [field, plan[field]]))

/** Each range with the beginning of its fields in a time pattern. */
export const patternFields = [
  ['regular', 'wpt_start_time'],
  ['rest', 'wpt_rest_time'],
  ['early', 'wpt_early_time'],
  ['ot', 'wpt_ot_time'],
] as const

/** The fields that a shift takes from a record of `TimePattern`. A range with only one of its times stays empty. */
export function shiftFromPattern(shift: ShiftFields, pattern: Readonly<Record<string, unknown>>): Partial<Plan> {
  const taken: Partial<Plan> = { [shift.pattern]: pattern.wpt_id }
  for (const [range, field] of patternFields) {
    const [start, end] = [pattern[`${field}_start`], pattern[`${field}_end`]] as (string | null)[]
    taken[shift.ranges[range][0]] = (end && start) || null
    taken[shift.ranges[range][1]] = (start && end) || null
  }
  return taken
}
