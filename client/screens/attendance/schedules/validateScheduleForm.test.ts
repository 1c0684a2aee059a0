/*
 * Checks which mark and message `validateScheduleForm` answers for a plan. Each case names only
 * the ranges that matter, and `dayOf` writes them into a work day's fields through `formRanges`.
 * The first table covers half-filled ranges, the second complete ranges at and across their
 * limits, and the last test a day that isn't worked.
 */
import { expect, it } from 'vitest'
import type { Plan } from '../../../../common/rules/plan.ts'
import { formRanges } from './formRanges.ts'
import { validateScheduleForm } from './validateScheduleForm.ts'

/**
 * Keyed by the names in `formRanges`, so a misspelt range in a case fails the type check.
 */
type Times = Partial<Record<keyof typeof formRanges, string>>

/** A work day of 08:00 to 17:00 unless it says otherwise; a range is written "from-to". */
function dayOf(times: Times): Plan {
  // The day type must be the one for work, or the validation would return before it looks at a
  // time.
  const plan: Plan = { ws_employee: 1, ws_date: '2031-03-02', ws_day_type1: 93 }
  // The case is spread last so that its own `regular` replaces the default hours.
  for (const [name, written] of Object.entries({ regular: '08:00-17:00', ...times })) {
    const { fields, flag = 'isOn' } = formRanges[name as keyof Times]
    const [from, to] = written.split('-')
    // An empty half becomes null: "12:00-" has a start and no end, while "-" leaves both out and
    // so counts as an unused range, not an incomplete one.
    Object.assign(plan, { [fields[0]]: from || null, [fields[1]]: to || null, [flag]: true })
  }
  return plan
}

/**
 * Ends on the next day, so the cases built on it test times on both sides of midnight.
 */
const night = '22:00-06:00'
const evening = '19:00-23:00'

// The first three cases hold two faults each and fix which one is told: regular before rest, rest
// before overtime, and a missing overtime start before a rest that lies outside the shift.
it.each<[Times, string, string]>([
  [{ regular: '08:00-', rest: '12:00-' }, 'reghasError', 'Regular shift cannot be blank'],
  [{ rest: '12:00-', ot: '17:00-' }, 'regReshasError', 'Rest Time'],
  [{ ot: '-19:00', rest: '07:00-07:30' }, 'regOthasError', 'Regular OT'],
  [{ ot: '17:00-20:00', otRest: '18:00-' }, 'regOtReshasError', 'Regular Rest OT'],
  [{ early: '06:00-' }, 'regEarlyhasError', 'Regular early OT'],
  [{ double: '19:00-' }, 'douhasError', 'Double shift'],
  [{ double: evening, doubleRest: '-20:00' }, 'douReshasError', 'Double Rest Time'],
  [{ double: evening, doubleOt: '23:00-' }, 'douOthasError', 'Double OT'],
  [{ double: evening, doubleEarly: '18:00-' }, 'douEarlyhasError', 'Double early OT'],
])('misses a time in %o', (times, mark, words) => {
  const wrong = validateScheduleForm(dayOf(times))
  // Only the words before the first comma are compared, so the rest of the message may change
  // freely.
  expect([wrong?.mark, wrong?.message.split(',')[0]]).toEqual([mark, words])
})

// Ranges may touch but not overlap: overtime from 17:00 passes after a shift that ends then, and
// from 16:30 it fails. A rest is stricter and must leave work on both sides, so 08:00-09:00 and
// 16:00-17:00 both fail in a shift of 08:00-17:00.
it.each<[Times, string | undefined]>([
  [{ regular: '08:00-08:00' }, 'reghasError'],
  [{ regular: night }, undefined],

  [{ rest: '12:00-13:00', ot: '-' }, undefined],
  [{ rest: '08:00-09:00' }, 'regReshasError'],
  [{ rest: '16:00-17:00' }, 'regReshasError'],
  [{ rest: '07:00-07:30' }, 'regReshasError'],
  [{ rest: '12:00-12:00' }, 'regReshasError'],
  [{ regular: night, rest: '02:00-02:30' }, undefined],
  [{ regular: night, rest: '23:45-00:15' }, undefined],
  [{ regular: night, rest: '06:30-07:00' }, 'regReshasError'],

  [{ ot: '17:00-19:00' }, undefined],
  [{ ot: '16:30-19:00' }, 'regOthasError'],
  [{ ot: '18:00-18:00' }, 'regOthasError'],
  [{ ot: '07:00-09:00' }, 'regOthasError'],
  [{ regular: night, ot: '06:00-08:00' }, undefined],
  [{ regular: night, ot: '05:00-08:00' }, 'regOthasError'],

  [{ ot: '22:00-02:00', otRest: '00:00-00:30' }, undefined],
  [{ ot: '17:00-20:00', otRest: '17:00-17:30' }, 'regOtReshasError'],
  [{ ot: '17:00-20:00', otRest: '19:30-20:00' }, 'regOtReshasError'],

  [{ early: '06:00-08:00' }, undefined],
  [{ early: '06:00-08:30' }, 'regEarlyhasError'],
  [{ early: '09:00-10:00' }, 'regEarlyhasError'],
  [{ early: '07:00-07:00' }, 'regEarlyhasError'],
  [{ regular: '00:30-08:00', early: '23:00-00:30' }, undefined],

  [{ double: '17:00-01:00' }, undefined],
  [{ double: '13:00-20:00' }, 'douhasError'],
  [{ double: '19:00-19:00' }, 'douhasError'],
  [{ regular: night, double: '08:00-12:00' }, 'douhasError'],

  [{ double: night, doubleRest: '01:00-01:30' }, undefined],
  [{ double: evening, doubleRest: '22:30-23:00' }, 'douReshasError'],

  [{ double: evening, doubleOt: '23:00-01:00' }, undefined],
  [{ double: evening, doubleOt: '22:00-01:00' }, 'douOthasError'],

  [{ double: evening, doubleEarly: '17:00-19:00' }, undefined],
  [{ double: evening, doubleEarly: '16:30-19:00' }, 'douEarlyhasError'],
  [{ double: evening, doubleEarly: '18:00-19:30' }, 'douEarlyhasError'],
])('finds the order of %o wrong at %s', (times, mark) => {
  // Without a mark the expectation itself becomes undefined, which is the answer for a valid day.
  expect(validateScheduleForm(dayOf(times))).toEqual(mark && { mark, message: 'Invalid data.' })
})

it('lets a day off pass whatever its times are', () => {
  // The same half-filled shift gives 'reghasError' on a work day, so only the changed day type can
  // let it pass.
  expect(validateScheduleForm({ ...dayOf({ regular: '08:00-' }), ws_day_type1: 254 })).toBeUndefined()
})
