/*
 * Holds workOutSheets to its main promise: the sheets depend on the clocks, not on the order in
 * which they came, and working them out again changes nothing. The first test draws 400 rounds of
 * plans and clocks and puts each through late clocks, corrections, decisions and new plans. The
 * others trace single days with fixed times. `store` writes each result back into the stretch, so
 * the next call starts from it as from a database, and `told` reduces the sheets to what is
 * compared.
 */
import { expect, it } from 'vitest'
import { checkFields } from '../../../../common/rules/sheetPairs.ts'
import type { DayPlan } from '../../../../common/rules/timedShifts.ts'
import { columnsOf, type Sheet, type StoredClock } from './sheetRecords.ts'
import { type Stretch, workOutSheets } from './workOutSheets.ts'

/**
 * A day with a rest, two shifts that meet at 14:00, and a night over midnight with overtime right
 * after it.
 */
const shifts: Partial<DayPlan>[] = [
  { ws_normal_start1: '09:00', ws_normal_end1: '18:00', ws_rest_start: '13:00', ws_rest_end: '14:00' },
  { ws_normal_start1: '06:00', ws_normal_end1: '14:00', ws_normal_start2: '14:00', ws_normal_end2: '22:00' },
  { ws_normal_start1: '22:00', ws_normal_end1: '06:00', ws_ot_start1: '06:00', ws_ot_end1: '08:00' },
]

/** Stores what was worked out, as the service does. */
function store(stretch: Stretch): boolean {
  const worked = workOutSheets(stretch, 'Asia/Kuala_Lumpur')
  const isChanged = worked.some((day) => day.isChanged)
  // The day of the month serves as the id: 2026-03-05 gets 5. That is unique as long as a test
  // stays within one month.
  stretch.sheets = worked.map(({ sheet }) => ({ ...sheet, time_id: Number(sheet.time_checkdate.slice(8)) }))
  const homes = new Map(
    worked.flatMap(({ sheet, clocks }) =>
      clocks.map(({ clock_no }) => [clock_no, Number(sheet.time_checkdate.slice(8))]),
    ),
  )
  // This changes the clock objects themselves, so a test that wants unfiled clocks must copy them.
  for (const clock of stretch.clocks) clock.clock_id = homes.get(clock.clock_no)!
  return isChanged
}

/**
 * Keyed by date and without ids, approvals or hours, so two stretches compare equal when the same
 * times stand in the same fields.
 */
const told = ({ sheets }: Stretch) =>
  Object.fromEntries(
    sheets.map((sheet) => [
      sheet.time_checkdate,
      checkFields.flatMap((field) => (sheet[field] ? `${field} ${sheet[field]}` : [])).join(),
    ]),
  )

const clockAt = (clock_no: number, at: number): StoredClock => ({
  clock_no,
  clock_empid: 1,
  clock_id: null,
  clock_is_moved: 0,
  clock_pict: null,
  clock_location: null,
  clock_latitude: null,
  clock_longitude: null,
  at,
})

/** What the sheets tell once a time has been corrected or taken away, with the clock's in its place. */
function moveOne({ clocks, sheets, ...known }: Stretch, draw: (below: number) => number) {
  const shown = sheets.flatMap((sheet) =>
    checkFields.flatMap((field) => {
      // An empty field parses to NaN, which equals no instant, and so drops out.
      const clock = clocks.find(({ at }) => at === Date.parse(sheet[field] ?? ''))
      return clock ? { date: sheet.time_checkdate, field, clock } : []
    }),
  )
  // With nothing shown, draw(0) is NaN and finds no entry; the sheets are then told as they are.
  const one = shown[draw(shown.length)]
  if (!one) return told({ clocks, sheets, ...known })
  const { date, field, clock } = one
  // About half the times are taken away; the others move by -50 to 49 minutes.
  const moved = draw(2) ? new Date(clock.at + (draw(100) - 50) * 60_000).toISOString() : null
  // A time set by hand carries who set it and the number of the clock that it stands for, even
  // when the time itself is null.
  const set = { [field]: moved, [columnsOf[field].setBy]: 1, [columnsOf[field].clock]: clock.clock_no }
  const corrected: Stretch = {
    ...known,
    clocks: clocks.map((other) => ({ ...other, clock_is_moved: Number(other === clock) })),
    sheets: sheets.map((sheet) => (sheet.time_checkdate === date ? { ...sheet, ...set, time_set_after: 99 } : sheet)),
  }
  store(corrected)
  const sheet = corrected.sheets.find(({ time_checkdate }) => time_checkdate === date)
  // Where the correction still stands, the clock's own time is put back. What is told can then be
  // compared with the first filing, and a change to another time shows up.
  if (sheet?.[field] === moved) sheet[field] = new Date(clock.at).toISOString()
  return told(corrected)
}

it('files any clocks in one way, and again without a change, and keeps what was decided when the plans change', () => {
  let seed = 11
  // A fixed seed gives the same rounds on each run, so a failure can be repeated. The products
  // stay below 2^53 and are exact. From 11 the first draw(4) is 530981 % 4 = 1, so 2 March has a
  // plan in round 0.
  const draw = (below: number) => (seed = (seed * 48_271) % 2_147_483_647) % below
  for (let round = 0; round < 400; round++) {
    const plans = [2, 3, 4, 5].flatMap((day): DayPlan[] =>
      draw(4) ? [{ ws_date: `2026-03-0${day}`, ...shifts[draw(3)] }] : [],
    )
    // Two to ten clocks at random minutes within three days, not sorted by time.
    const clocks = Array.from({ length: 2 + draw(9) }, (_, place) =>
      clockAt(place + 1, Date.parse('2026-03-02T05:00+08:00') + draw(3 * 1440) * 60_000),
    )
    const stretch: Stretch = { employee: 1, clocks, plans, sheets: [] }
    // Adding 28,800,000 ms, eight hours, makes the ISO texts of a failure read as local time.
    const shown = () => JSON.stringify({ round, plans, clocks: clocks.map(({ at }) => new Date(at + 28_800_000)) })
    store(stretch)
    const first = told(stretch)
    const late: Stretch = { employee: 1, plans, sheets: [], clocks: [] }
    // The clocks come one by one, last drawn first, with everything filed anew after each. The end
    // must equal filing them all at once.
    for (const clock of clocks.toReversed()) {
      late.clocks.push({ ...clock, clock_id: null })
      store(late)
    }
    expect(told(late), shown()).toEqual(first)
    expect(store(stretch), shown()).toBe(false)
    expect(moveOne(stretch, draw), shown()).toEqual(first)
    for (const sheet of stretch.sheets) sheet.time_approval_status = draw(2) || null
    // The array is built from left to right, so `told` sees the sheets after they were stored
    // again.
    expect([store(stretch), told(stretch)], shown()).toEqual([false, first])
    const [sheet] = stretch.sheets as [Sheet]
    const [field] = checkFields.filter((one) => sheet[one])
    // A mark of who set a time, with the time itself unchanged, must change nothing either.
    if (field) sheet[columnsOf[field].setBy] = 1
    expect([store(stretch), told(stretch)], shown()).toEqual([false, first])

    // These objects are kept from before the new plans. `store` puts new ones into the stretch, so
    // the check below compares old with new.
    const decided = stretch.sheets.filter((one) => one.time_approval_status)
    stretch.plans = plans.map(({ ws_date }) => ({ ws_date, ...shifts[draw(3)] }))
    store(stretch)
    // Undecided sheets may change with the plans; each decided one must still be there as it was.
    expect(stretch.sheets, shown()).toEqual(expect.arrayContaining(decided))
    expect(store(stretch), shown()).toBe(false)
  }
})

// Nobody clocks during the normal hours from 08:00 to 13:00. The clocks are 16:00 and 19:05, and
// one of them is corrected to 15:45 or 19:00. Either way the overtime from 16:00 to 19:00 is paid
// as 3 hours, without the minutes before or after it.
it.each([
  ['time_checkin', 1, '15:45'],
  ['time_checkout', 2, '19:00'],
] as const)('pays who came only for late overtime, also where his %s was corrected by hand', (field, clock, time) => {
  const at = (text: string) => Date.parse(`2026-03-07T${text}+08:00`)
  const plan = { ws_normal_start1: '08:00', ws_normal_end1: '13:00', ws_ot_start1: '16:00', ws_ot_end1: '19:00' }
  const set = {
    [field]: new Date(at(time)).toISOString(),
    [columnsOf[field].setBy]: 1,
    [columnsOf[field].clock]: clock,
  }
  const stretch: Stretch = {
    employee: 1,
    clocks: [clockAt(1, at('16:00')), clockAt(2, at('19:05'))],
    plans: [{ ws_date: '2026-03-07', ...plan }],
    sheets: [{ time_id: 7, time_empid: 1, time_checkdate: '2026-03-07', ...set }],
  }
  store(stretch)
  expect(stretch.sheets).toMatchObject([{ time_ot_roundedtime: 3 }])
})

// The out of 5 March is set to the next morning, and 6 March must then begin at 12:58.
it.each([
  ['chosen from the clocks', '07:02', 4],
  ['typed', '07:10', null],
  ['typed, and lies after the day had begun', '09:30', null],
] as const)('begins no day with the out of a night before it that was %s', (_, out, clock) => {
  const at = (text: string) => Date.parse(`2026-03-${text}+08:00`)
  const plan = { ws_normal_start1: '08:00', ws_normal_end1: '17:00', ws_rest_start: '12:00', ws_rest_end: '13:00' }
  // The chosen out is the fourth touch, hence clock number 4. A typed one has no clock, so that
  // touch is left out.
  const touches = ['05T07:55', '05T17:00', '05T22:30', ...(clock ? ['06T07:02'] : []), '06T12:58', '06T17:00']
  const stretch: Stretch = {
    employee: 1,
    clocks: touches.map((text, place) => clockAt(place + 1, at(text))),
    plans: ['2026-03-05', '2026-03-06'].map((ws_date) => ({ ws_date, ...plan })),
    sheets: [],
  }
  store(stretch)
  Object.assign(stretch.sheets[0]!, {
    time_checkout: new Date(at(`06T${out}`)).toISOString(),
    [columnsOf.time_checkout.setBy]: 1,
    [columnsOf.time_checkout.clock]: clock,
  })
  store(stretch)
  // The result must hold before and after the decision. `store` has replaced the sheets, so the
  // first is looked up anew.
  stretch.sheets[0]!.time_approval_status = 1
  store(stretch)
  expect(stretch.sheets).toMatchObject([
    // He was there from the morning before: no call-back that lacks its out is left of the evening.
    { time_checkout: new Date(at(`06T${out}`)).toISOString(), time_ot_checkin: null },
    { time_checkin: new Date(at('06T12:58')).toISOString(), time_checkout: new Date(at('06T17:00')).toISOString() },
  ])
})
