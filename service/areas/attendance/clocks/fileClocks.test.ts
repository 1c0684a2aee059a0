/*
 * Checks how fileClocks sorts loose clock times into attendance sheets by date, with the planned
 * shifts as its guide. Each case gives plans and clocks as short texts; the runner parses them,
 * passes them in three orders and tells each returned sheet as one line, which must equal the
 * expected one. The hours in that line come from sheetHours, fed with the times that fileClocks
 * chose, so a wrong choice of clock usually shows twice. Plans go through timedShifts first, and a
 * last test looks at that step alone, on a night when the clocks change.
 */
import { expect, it } from 'vitest'
import { sheetHours } from '../../../../common/rules/sheetHours.ts'
import { type HoursField } from '../../../../common/rules/sheetPairs.ts'
import { type DayPlan, timedShifts } from '../../../../common/rules/timedShifts.ts'
import { wallAt } from '../../../../common/rules/wallClock.ts'
import { fileClocks } from './fileClocks.ts'

/**
 * Must agree with the +08:00 that is written into the parsed clocks below. This zone keeps that
 * offset all year, so the cases in March have days of 24 hours, and a difference between two
 * clocks is the same on the wall and in elapsed time. The change of the clocks is tested apart,
 * with another zone.
 */
const zone = 'Asia/Kuala_Lumpur'

/**
 * Maps the words used in plan texts to the fields of a day plan. The start field has to come first
 * in each pair, because plan fills the pair by position. A 2 in the word leads to the fields of
 * the second shift of a day. A word that is not a key here makes plan throw while the test module
 * loads, before a single case has run, so a typing error can't pass as a day without that range.
 */
const ranges: Record<string, [string, string]> = {
  work: ['ws_normal_start1', 'ws_normal_end1'],
  rest: ['ws_rest_start', 'ws_rest_end'],
  early: ['ws_ot_early_start', 'ws_ot_early_end'],
  ot: ['ws_ot_start1', 'ws_ot_end1'],
  otRest: ['ws_ot_rest_start', 'ws_ot_rest_end'],
  work2: ['ws_normal_start2', 'ws_normal_end2'],
  rest2: ['ws_rest_start2', 'ws_rest_end2'],
  ot2: ['ws_ot_start2', 'ws_ot_end2'],
}

/** "work 09:00-18:00, rest 13:00-14:00" on a day of March. */
const plan = (day: number, text: string): DayPlan => ({
  ws_date: `2026-03-0${day}`,
  ...Object.fromEntries(
    text.split(', ').flatMap((part) => {
      // Splitting at a blank or a hyphen leaves the times whole: "rest 13:00-14:00" becomes
      // "rest", "13:00" and "14:00". The ranges themselves must be parted by a comma and exactly
      // one blank; with two, the word would come out empty and have no entry in ranges.
      const [range, ...times] = part.split(/[ -]/)
      // Position 0 takes the start and position 1 the end, so the rest above gives
      // ["ws_rest_start", "13:00"] and ["ws_rest_end", "14:00"]. flatMap removes one level of
      // nesting only, which leaves these pairs intact for Object.fromEntries. If a text names the
      // same range twice, the later times win. Fields of ranges that are not named stay absent
      // from the plan.
      return ranges[range!]!.map((field, place) => [field, times[place]])
    }),
  ),
})

/**
 * Overtime starts half an hour after the shift ends, and that gap is paid to neither. In 08:52 and
 * out 20:10 give 08:52 to 18:00, 9.13 raw, and 18:30 to 20:10, 1.67 raw. The raw figure still
 * contains the rest; the rounded one is 9.13 less the hour, 8.13, taken to the nearest quarter,
 * 8.25. An out at 18:29 comes before the overtime, so the whole time until then counts as the
 * shift: 9.62, less 1, rounded to 8.5.
 */
const office = plan(2, 'work 09:00-18:00, rest 13:00-14:00, ot 18:30-21:30')
/**
 * The same day without planned overtime, so hours after 18:00 are told apart by the clocks alone.
 * After 09:00 and 18:00, one more clock at 21:00 moves the out there, 12/11, while a pair at 21:00
 * and 23:00 becomes ot_in and ot_out with 2/2. An out at 00:30 the next day still belongs to the
 * sheet, but 02:01, more than 17 hours after the in, opens a sheet of its own. Other dates are
 * made by spreading this plan and replacing ws_date.
 */
const plain = plan(2, 'work 09:00-18:00, rest 13:00-14:00')
/**
 * Has a gap on both sides of the shift, and a rest within the late overtime. With 05:55 and 20:00
 * only, the time is cut at the planned limits: 05:55 to 07:30 is 1.58, the shift 9, and 17:30 to
 * 20:00 is 2.5, of which 2 remain after the rest. A lone in at 07:45 counts from 08:00, 9/9, yet
 * an in at 07:55 that follows a clocked early pair counts from 07:55, 9.08/9.
 */
const early = plan(2, 'early 06:00-07:30, work 08:00-17:00, ot 17:30-21:00, otRest 19:00-19:30')
/**
 * The overtime of the first shift, 16:00 to 18:00, overlaps the second shift, which starts at
 * 16:30. That makes the clocks around 16:30 ambiguous: 08:00 and 16:30 alone are the first shift
 * with half an hour of overtime, 8/8 and 0.5/0.5. With 16:05, 16:10 and 22:00 instead, the first
 * two are the change, giving 0.08/0 of overtime and a second shift of 5.83, less half an hour of
 * rest2, rounded to 5.25.
 */
const double = plan(2, 'work 08:00-16:00, ot 16:00-18:00, work2 16:30-22:00, rest2 19:00-19:30')
/**
 * Two shifts without a gap, so one moment is both the end of the first and the start of the
 * second. One touch at 14:05 fills out and in2 alike. If nobody touches at all between 06:00 and
 * 22:00, the planned 14:00 is filled in for both, and each shift has 8/8. Clocks at 05:55 and
 * 14:06 must stay with the first shift only, and 13:55 and 22:04 with the second only.
 */
const straight = plan(2, 'work 06:00-14:00, work2 14:00-22:00')
/**
 * A gap of two hours, which lateness or a long first shift can nearly fill. An out at 13:40 is far
 * closer to the second start than to the first end, but with 14:05 after it it still closes the
 * first shift: 08:00 to 13:40 is 5.67/5.75, and 14:05 to 18:00 is 3.92/4. The touch at 10:00 in
 * that case lies inside the first shift and appears nowhere on the sheet.
 */
const short = plan(2, 'work 08:00-12:00, work2 14:00-18:00')
/**
 * Here the gap of five hours has room for work that nobody planned. Between 12:10 and 16:45 the
 * pair 13:30 and 15:00 becomes overtime of 1.5/1.5, and both shifts keep their own ends. A single
 * 15:14 instead is the out of the first shift, although 17:00 is nearer to it than 12:00:
 * 7.23/7.25, whether or not clocks of the second shift follow.
 */
const split = plan(2, 'work 08:00-12:00, work2 17:00-21:00')
/**
 * Only the second shift has overtime, and hours apart from it: four lie between 14:00 and 18:00.
 * These clocks are filed as ot_in2 and ot_out2, even when the second shift itself was not worked.
 * Unplanned hours from 15:01 to 16:33 join the planned ones from 17:56 to 21:03 with the gap as a
 * rest: 6.03 raw, less 1.38, rounded to 4.75. A mere errand, 14:20 to 14:40, is left out.
 */
const lessons = plan(2, 'work 09:00-10:30, work2 13:00-14:00, ot2 18:00-21:00')
/**
 * Overtime follows the shift at once, so an out after 17:00 is divided there. With 07:58, 18:30,
 * 19:05 and 21:02 the shift has 9.03, or 8 without its rest, and the overtime is 17:00 to 18:30
 * plus 19:05 to 21:02, 1.5 and 1.95, told as 3.45/3.5. The day has to be a single digit, as plan
 * puts a 0 before it; the same holds for the helpers below.
 */
const concrete = (day: number) => plan(day, 'work 08:00-17:00, rest 12:00-13:00, ot 17:00-21:00')
/**
 * Used where somebody stays on, swaps or comes at another time. After 05:58 and 14:01, a touch at
 * 14:03 takes its meaning from what follows: with 22:04 it opens overtime of 8.02/8, but with
 * nothing more that day it is a second touch on the way out and becomes the out itself. Clocks at
 * 13:57 and 22:11 still fill this plan's sheet, 8.23/8.25, though they lie almost wholly outside
 * its hours.
 */
const morning = (day: number) => plan(day, 'work 06:00-14:00')
/**
 * The end is earlier on the wall than the start, so it falls on the next day, as does the rest,
 * while the sheet keeps the date of the start. In 21:50 and out 06:04 on the 3rd give sheet 2 with
 * 8.23, less half an hour, 7.75. Also passed straight to map, which hands over the index as a
 * second argument: a further parameter here would silently receive it.
 */
const night = (day: number) => plan(day, 'work 22:00-06:00, rest 02:00-02:30')

/** Clocks are times of 2 March, "3/06:04" one of the 3rd. A sheet is told as its times, then raw/rounded hours. */
const cases: [name: string, plans: DayPlan[], clocks: string, sheets: Record<number, string>][] = [
  [
    'overtime that was not clocked by itself',
    [office],
    '08:52 20:10',
    { 2: 'in 08:52, out 20:10, 9.13/8.25, ot_ 1.67/1.75' },
  ],
  ['an out before the overtime starts', [office], '08:52:59 18:29:01', { 2: 'in 08:52, out 18:29, 9.62/8.5' }],
  ['a chain of repeats', [office], '08:59 08:59:50 09:00:40 18:00 18:00:59', { 2: 'in 08:59, out 18:00, 9.02/8' }],
  ['a single clock in the very middle', [office], '13:30', { 2: 'in 13:30' }],
  ['a single clock nearer the end', [office], '13:31', { 2: 'out 13:31' }],
  ['half of the rest worked through', [office], '09:00 13:30', { 2: 'in 09:00, out 13:30, 4.5/4' }],
  [
    'a lone clock in a break, and two far from any',
    [office],
    '09:00 11:00 11:20 13:05 18:00',
    { 2: 'in 09:00, out 18:00, 9/8' },
  ],
  [
    'rest and overtime clocked',
    [office],
    '09:00 12:30 13:10 14:30 18:02 18:28 21:00',
    { 2: 'in 09:00, out 18:02, ot_in 18:28, ot_out 21:00, rest_in 12:30, rest_out 14:30, 9.03/8, ot_ 2.53/2.5' },
  ],
  [
    'overtime clocked but for its end, and a late end long before overtime',
    [office, plan(3, 'work 09:00-18:00, ot 21:00-23:00')],
    '09:00 18:02 18:28 3/09:00 3/18:03 3/20:00',
    { 2: 'in 09:00, out 18:02, ot_in 18:28, 9.03/8', 3: 'in 09:00, out 20:00, 11/11' },
  ],
  [
    'clocks beyond the reach of the shift',
    [office],
    '04:14 09:00 3/03:30 3/03:32',
    { 2: 'in 09:00, out 03:30, 9/8, ot_ 9/9', 3: 'in 03:32' },
  ],
  [
    'early overtime unclocked',
    [early],
    '05:55 20:00',
    { 2: 'in 05:55, out 20:00, ot_early_ 1.58/1.5, 9/9, ot_ 2.5/2' },
  ],
  ['early overtime left before its end', [early], '06:00 06:50', { 2: 'in 06:00, out 06:50, ot_early_ 0.83/0.75' }],
  ['early overtime missed', [early], '07:45 17:00', { 2: 'in 07:45, out 17:00, 9/9' }],
  [
    'early overtime clocked',
    [early],
    '06:00 07:31 07:55 17:00',
    { 2: 'in 07:55, out 17:00, ot_early_in 06:00, ot_early_out 07:31, ot_early_ 1.52/1.5, 9.08/9' },
  ],
  [
    'early overtime with breakfast at home, of who forgot to clock out in the evening, or in before it',
    [early, plan(3, 'early 06:00-07:30, work 08:00-17:00')],
    '06:00 07:31 07:55 3/07:31 3/07:55 3/17:00',
    {
      2: 'in 07:55, ot_early_in 06:00, ot_early_out 07:31, ot_early_ 1.52/1.5',
      3: 'in 07:55, out 17:00, ot_early_out 07:31, 9/9',
    },
  ],
  [
    'early overtime that meets its shift, of who clocked between them and forgot to clock out in the evening',
    [2, 3].map((day) => plan(day, 'early 05:30-07:30, work 07:30-16:30')),
    '05:28 07:30 07:32 3/05:28 3/07:29',
    { 2: 'in 07:32, ot_early_in 05:28, ot_early_out 07:30, ot_early_ 2.03/2', 3: 'in 05:28' },
  ],
  [
    'an early shift, and a night, in place of a later one with planned overtime before it',
    [plan(2, 'early 10:00-14:00, work 14:00-22:00'), plan(5, 'early 02:00-06:00, work 06:00-14:00')],
    '05:51 14:09 4/21:55 5/06:11',
    { 2: 'in 05:51, out 14:09, 8.3/8.25', 5: 'in 21:55, out 06:11, 8.27/8.25' },
  ],
  [
    'bakers who come the evening before, as in the nights before a feast, and one who only prepared the dough then',
    [2, 3, 4, 5].map((day) => plan(day, 'work 03:00-11:00')),
    '02:55 11:00 22:00 3/11:06 3/21:30 4/10:57 4/20:10 4/22:28 5/10:57',
    {
      2: 'in 02:55, out 11:00, 8.08/8',
      3: 'in 22:00, out 11:06, 13.1/13',
      4: 'in 21:30, out 10:57, ot_in 20:10, ot_out 22:28, 13.45/13.5, ot_ 2.3/2.25',
      5: 'out 10:57',
    },
  ],
  [
    'the afternoon of a free day, after a night with planned overtime, and that overtime',
    [plan(2, 'work 22:00-06:00, ot 06:00-10:00'), plan(5, 'work 22:00-06:00, ot 06:00-10:00')],
    '21:50 3/06:03 3/13:57 3/22:04 5/21:52 6/10:04',
    {
      2: 'in 21:50, out 06:03, 8.17/8.25, ot_ 0.05/0',
      3: 'in 13:57, out 22:04, 8.12/8',
      5: 'in 21:52, out 10:04, 8.13/8.25, ot_ 4.07/4',
    },
  ],
  [
    'a double shift changed early',
    [double],
    '07:58 16:05 16:10 19:00 19:30 22:00',
    { 2: 'in 07:58, in2 16:10, out 16:05, out2 22:00, 8.03/8, ot_ 0.08/0, 5.83/5.25' },
  ],
  [
    'back shortly before the second shift, without its out, and a second touch of who leaves after the first',
    [2, 3].map((day) => plan(day, 'work 09:00-18:30, work2 19:00-21:30')),
    '08:56 18:32 18:55 3/08:56 3/18:25 3/18:41',
    { 2: 'in 08:56, in2 18:55, out 18:32, 9.6/9.5', 3: 'in 08:56, out 18:41, 9.75/9.75' },
  ],
  [
    'out of one shift and into the next within a minute, touched once too often',
    [plan(2, 'work 08:00-16:00, work2 16:30-22:00')],
    '08:00 16:10:05 16:10:25 16:10:40 22:00',
    { 2: 'in 08:00, in2 16:10, out 16:10, out2 22:00, 8.17/8.25, 5.83/5.75' },
  ],
  [
    'a double touch of who comes back for the next shift',
    [double],
    '08:00 16:01 16:01:20 16:25 22:00',
    { 2: 'in 08:00, in2 16:25, out 16:01, out2 22:00, 8/8, ot_ 0.02/0, 5.58/5' },
  ],
  [
    'a double touch of who comes for the next shift only',
    [plan(2, 'work 08:00-16:00, work2 16:30-22:00')],
    '16:20 16:20:20 22:00',
    { 2: 'in2 16:20, out2 22:00, 5.67/5.75' },
  ],
  [
    'a night that ends as the next day begins',
    [night(2), plan(3, 'work 06:30-12:00')],
    '21:58 3/06:15:10 3/06:15:30 3/12:00',
    { 2: 'in 21:58, out 06:15, 8.28/7.75', 3: 'in 06:15, out 12:00, 5.75/5.75' },
  ],
  ['the first only of two shifts, left late', [straight], '05:55 14:06', { 2: 'in 05:55, out 14:06, 8.18/8.25' }],
  [
    'the second only of two shifts, reached early',
    [straight],
    '13:55 22:04',
    { 2: 'in2 13:55, out2 22:04, 8.15/8.25' },
  ],
  [
    'a night left late, as the overtime before the next day begins',
    [plan(2, 'work 19:00-07:00'), plan(3, 'early 07:00-08:30, work 09:00-18:00')],
    '18:58 3/07:04 3/08:55 3/18:00',
    { 2: 'in 18:58, out 07:04, 12.1/12', 3: 'in 08:55, out 18:00, 9/9' },
  ],
  ['one clock where two shifts meet', [double], '08:00 16:30', { 2: 'in 08:00, out 16:30, 8/8, ot_ 0.5/0.5' }],
  [
    'two nights, the second without its in',
    [night(2), night(3)],
    '21:50 3/06:04 4/06:00',
    { 2: 'in 21:50, out 06:04, 8.23/7.75', 3: 'out 06:00' },
  ],
  [
    'a tie between two shifts',
    [night(2), plan(3, 'work 12:00-20:00')],
    '22:00 3/09:00',
    { 2: 'in 22:00, out 09:00, 11/10.5' },
  ],
  [
    'free days with a break, with a short one too, with two touches at each end, and of who came twice',
    [],
    '08:00 12:02 12:58 17:00 3/08:00 3/10:00 3/10:20 3/12:00 3/13:00 3/17:00 4/07:45 4/08:05 4/17:00 4/17:20 5/08:00 5/10:00 5/20:00 5/22:00',
    {
      2: 'in 08:00, out 17:00, rest_in 12:02, rest_out 12:58, 9/8',
      3: 'in 08:00, out 17:00, rest_in 12:00, rest_out 13:00, 9/8',
      4: 'in 07:45, out 17:20, 9.58/9.5',
      5: 'in 08:00, out 22:00, rest_in 10:00, rest_out 20:00, 14/4',
    },
  ],
  [
    'free days on which somebody went out for some minutes, before a long break and without another, and of who touched twice before his break and has no out yet',
    [],
    '08:28 12:28 14:40 15:11 15:19 17:38 3/08:38 3/09:57 3/10:06 3/20:11 5/08:00 5/12:00 5/12:02 5/13:00',
    {
      2: 'in 08:28, out 17:38, rest_in 12:28, rest_out 14:40, 9.17/7',
      3: 'in 08:38, out 20:11, 11.55/11.5',
      5: 'in 08:00, rest_in 12:02, rest_out 13:00',
    },
  ],
  [
    'called in on a free morning, and again over its midnight, before a shift',
    [plan(3, 'work 08:00-17:00')],
    '09:30 10:32 23:15 3/00:47 3/08:00 3/17:00',
    { 2: 'in 09:30, out 00:47, rest_in 10:32, rest_out 23:15, 15.28/2.5', 3: 'in 08:00, out 17:00, 9/9' },
  ],
  [
    'a doctor who is called twice on a free day, and twice in the night after his shift',
    [plan(3, 'work 06:30-14:30')],
    '10:00 10:40 21:00 22:30 3/06:20 3/14:35 3/20:00 3/20:40 4/01:00 4/02:00',
    {
      2: 'in 10:00, out 22:30, rest_in 10:40, rest_out 21:00, 12.5/2.25',
      3: 'in 06:20, out 14:35, ot_in 20:00, ot_out 02:00, rest_in 20:40, rest_out 01:00, 8.25/8.25, ot_ 6/1.75',
    },
  ],
  [
    'a night from shortly after midnight and the next from shortly before it, of who is never planned',
    [],
    '00:10 08:00 23:59:30 3/00:00:10 3/09:00',
    { 2: 'in 00:10, out 09:00, rest_in 08:00, rest_out 23:59, 32.83/16.75' },
  ],
  [
    'evenings until after midnight of who is never planned, the first without its in',
    [],
    '3/00:33 3/17:08 4/01:03 4/14:00 5/01:30',
    { 2: 'in 00:33', 3: 'in 17:08, out 01:03, 7.92/8', 4: 'in 14:00, out 01:30, 11.5/11.5' },
  ],
  [
    'a waiter whom nobody plans, at two places a day until the next morning, and then for an evening',
    [],
    '10:25 13:35 13:55 3/01:40 3/14:00 4/01:30 5/06:41 5/09:46 5/13:40 6/00:50 6/13:53 7/01:12',
    {
      2: 'in 10:25, out 01:40, rest_in 13:35, rest_out 13:55, 15.25/15',
      3: 'in 14:00, out 01:30, 11.5/11.5',
      5: 'in 06:41, out 00:50, rest_in 09:46, rest_out 13:40, 18.15/14.25',
      6: 'in 13:53, out 01:12, 11.32/11.25',
    },
  ],
  [
    'a cleaner whom nobody plans, at two places a day, without an out on the first day and on the third',
    [],
    '05:05 17:57 20:55 3/05:02 3/06:52 3/17:48 3/20:57 4/04:54 4/06:58 4/17:53 5/05:14 5/07:10',
    {
      2: 'in 05:05, out 20:55, 15.83/15.75',
      3: 'in 05:02, out 20:57, rest_in 06:52, rest_out 17:48, 15.92/5',
      4: 'in 04:54, out 17:53, 12.98/13',
      5: 'in 05:14, out 07:10, 1.93/2',
    },
  ],
  [
    'a waiter whom nobody plans, at two places a day, without the second in on the first day',
    [],
    '10:02 13:55 3/01:55 3/10:01 3/14:11 3/17:11 4/02:13',
    {
      2: 'in 10:02, out 13:55, 3.88/4',
      3: 'in 10:01, out 02:13, rest_in 14:11, rest_out 17:11, 16.2/13.25',
    },
  ],
  [
    'called back in the evening, planned or not',
    [office, { ...plain, ws_date: '2026-03-03' }],
    '09:00 18:00 21:00 23:00 3/09:00 3/13:00 3/14:00 3/18:20 3/21:00 3/23:00',
    {
      2: 'in 09:00, out 18:00, ot_in 21:00, ot_out 23:00, 9/8, ot_ 2/2',
      3: 'in 09:00, out 18:20, ot_in 21:00, ot_out 23:00, rest_in 13:00, rest_out 14:00, 9.33/8.25, ot_ 2/2',
    },
  ],
  [
    'left long before the end and back in the evening, once until after midnight, and a day in three parts',
    [2, 3, 4, 5].map((day) => ({ ...plain, ws_date: `2026-03-0${day}` })),
    '09:00 15:10 21:00 21:55 3/09:00 3/15:10 3/21:00 4/00:40 4/07:00 4/10:00 4/14:00 4/19:00 4/22:00 4/23:00 5/09:00 5/18:00',
    {
      2: 'in 09:00, out 15:10, ot_in 21:00, ot_out 21:55, 6.17/5.25, ot_ 0.92/1',
      3: 'in 09:00, out 15:10, ot_in 21:00, ot_out 00:40, 6.17/5.25, ot_ 3.67/3.75',
      4: 'in 07:00, out 19:00, ot_in 22:00, ot_out 23:00, 12/11, ot_ 1/1',
      5: 'in 09:00, out 18:00, 9/8',
    },
  ],
  [
    'a late shift with its break in place of an early one, which is no return',
    [morning(2), morning(3)],
    '13:56 18:00 18:35 22:05 3/05:58 3/14:02',
    { 2: 'in 13:56, out 22:05, 8.15/8.25', 3: 'in 05:58, out 14:02, 8.07/8' },
  ],
  [
    'two touches as somebody comes, and two as he leaves late',
    [plain],
    '08:40 09:00 19:00 19:20',
    { 2: 'in 08:40, out 19:20, 10.67/9.75' },
  ],
  [
    'never planned, and back in the evening: for less than an hour, then until after midnight',
    [],
    '09:00 17:30 21:00 21:40 3/09:00 3/17:30 3/22:30 4/00:50 4/09:00 4/18:00',
    {
      2: 'in 09:00, out 21:40, rest_in 17:30, rest_out 21:00, 12.67/9.25',
      3: 'in 09:00, out 00:50, rest_in 17:30, rest_out 22:30, 15.83/10.75',
      4: 'in 09:00, out 18:00, 9/9',
    },
  ],
  [
    'sent home by rain, and back for planned overtime until its end',
    [concrete(2)],
    '07:50 10:32 18:00 21:05',
    { 2: 'in 07:50, out 10:32, ot_in 18:00, ot_out 21:05, 2.7/2.75, ot_ 3.08/3' },
  ],
  [
    'a break or hours at home between shift and evening of who forgot to clock in, with planned overtime and without',
    [
      concrete(2),
      { ...plain, ws_date: '2026-03-03' },
      plan(4, 'work 07:00-08:00, ot 18:30-21:00'),
      { ...plain, ws_date: '2026-03-05' },
    ],
    '17:01 17:36 20:49 3/18:05 3/18:30 3/21:00 4/08:01 4/18:22 4/21:05 5/18:07 5/20:21 5/22:51',
    {
      2: 'out 17:01, ot_in 17:36, ot_out 20:49, ot_ 3.22/3.25',
      3: 'out 18:05, ot_in 18:30, ot_out 21:00, ot_ 2.5/2.5',
      4: 'out 08:01, ot_in 18:22, ot_out 21:05, ot_ 2.72/2.75',
      5: 'out 18:07, ot_in 20:21, ot_out 22:51, ot_ 2.5/2.5',
    },
  ],
  ['a single later clock', [plain], '09:00 18:00 21:00', { 2: 'in 09:00, out 21:00, 12/11' }],
  [
    'called back until after midnight',
    [plain],
    '09:00 18:00 21:00 3/00:45',
    { 2: 'in 09:00, out 18:00, ot_in 21:00, ot_out 00:45, 9/8, ot_ 3.75/3.75' },
  ],
  [
    'called back in the night before the next shift',
    [plain, { ...plain, ws_date: '2026-03-03' }],
    '09:00 18:00 3/00:30 3/02:00 3/09:00 3/18:00',
    { 2: 'in 09:00, out 18:00, ot_in 00:30, ot_out 02:00, 9/8, ot_ 1.5/1.5', 3: 'in 09:00, out 18:00, 9/8' },
  ],
  [
    'called back in the evening until shortly before the next shift, and in the night',
    [plain, { ...plain, ws_date: '2026-03-03' }, { ...plain, ws_date: '2026-03-04' }],
    '09:00 18:00 23:30 3/05:20 3/09:00 3/18:00 4/03:00 4/05:30 4/08:55 4/18:00',
    {
      2: 'in 09:00, out 18:00, ot_in 23:30, ot_out 05:20, 9/8, ot_ 5.83/5.75',
      3: 'in 09:00, out 18:00, ot_in 03:00, ot_out 05:30, 9/8, ot_ 2.5/2.5',
      4: 'in 08:55, out 18:00, 9.08/8',
    },
  ],
  [
    'called back over midnight, long after the end',
    [plan(2, 'work 06:00-14:00')],
    '06:00 14:00 22:00 3/00:30',
    { 2: 'in 06:00, out 14:00, ot_in 22:00, ot_out 00:30, 8/8, ot_ 2.5/2.5' },
  ],
  [
    'a lone clock before a shift, and one after another',
    [plain, plan(3, 'work 10:00-12:00'), plan(4, 'work 10:00-12:00')],
    '09:00 18:00 3/05:30 3/10:00 3/12:00 4/10:00 4/12:00 4/18:30',
    { 2: 'in 09:00, out 18:00, 9/8', 3: 'in 10:00, out 12:00, 2/2', 4: 'in 10:00, out 12:00, 2/2' },
  ],
  [
    'afternoons, and days on which somebody stood in for the colleague of the morning too, with a break or a clock between',
    [2, 3, 4, 5, 6, 7].map((day) => plan(day, 'work 12:00-17:00')),
    '11:57 17:02 3/07:00 3/17:00 4/06:55 4/17:05 5/07:00 5/12:00 5/12:30 5/17:00 6/07:00 6/12:00 6/12:01 6/17:00 7/06:56 7/12:06 7/12:09 7/17:05 7/17:09',
    {
      2: 'in 11:57, out 17:02, 5.08/5',
      3: 'in 07:00, out 17:00, 10/10',
      4: 'in 06:55, out 17:05, 10.17/10.25',
      5: 'in 12:30, out 17:00, ot_early_in 07:00, ot_early_out 12:00, ot_early_ 5/5, 4.5/4.5',
      6: 'in 07:00, out 17:00, 10/10',
      7: 'in 06:56, out 17:09, 10.22/10.25',
    },
  ],
  [
    'a meal on long evenings, planned and not, and lunch of who stays on his half day: nobody is paid for it',
    [plain, concrete(3), plan(4, 'work 07:30-11:30')],
    '08:58 13:02 13:58 18:50 19:35 21:32 3/07:58 3/18:30 3/19:05 3/21:02 4/07:28 4/12:03 4/13:01 4/16:02',
    {
      2: 'in 08:58, out 18:50, ot_in 19:35, ot_out 21:32, rest_in 13:02, rest_out 13:58, 9.87/8.75, ot_ 1.95/2',
      3: 'in 07:58, out 18:30, ot_in 19:05, ot_out 21:02, 9.03/8, ot_ 3.45/3.5',
      4: 'in 07:28, out 12:03, ot_in 13:01, ot_out 16:02, 4.58/4.5, ot_ 3.02/3',
    },
  ],
  [
    'half days on which somebody stands in for a colleague, and has lunch as on whole days',
    [plan(2, 'work 09:00-13:00'), plan(3, 'work 14:00-18:00'), plan(4, 'work 14:00-18:00')],
    '08:57 13:02 13:58 18:03 3/08:57 3/13:02 3/13:58 3/18:03 4/08:57 4/14:03 4/14:58 4/18:03',
    {
      2: 'in 08:57, out 13:02, ot_in 13:58, ot_out 18:03, 4.08/4, ot_ 4.08/4',
      3: 'in 13:58, out 18:03, ot_early_in 08:57, ot_early_out 13:02, ot_early_ 4.08/4, 4.08/4',
      4: 'in 14:58, out 18:03, ot_early_in 08:57, ot_early_out 14:03, ot_early_ 5.1/5, 3.08/3',
    },
  ],
  [
    'an early arrival, with a second touch after breakfast',
    [plain, { ...plain, ws_date: '2026-03-03' }],
    '09:00 18:00 3/07:30 3/08:20 3/18:00',
    { 2: 'in 09:00, out 18:00, 9/8', 3: 'in 07:30, out 18:00, 10.5/9.5' },
  ],
  [
    'a long break that was planned, and then no out, or no in before it',
    [2, 3].map((day) => plan(day, 'work 08:00-19:00, rest 12:00-14:00')),
    '07:55 11:57 14:02 3/11:57 3/14:02 3/19:05',
    { 2: 'in 07:55, rest_in 11:57, rest_out 14:02', 3: 'out 19:05, rest_in 11:57, rest_out 14:02' },
  ],
  [
    'soon called away from the second of two shifts, once after the first was left late',
    [2, 3].map((day) => plan(day, 'work 08:00-12:00, work2 14:00-19:00')),
    '07:55 12:05 13:55 13:57 15:10 3/07:55 3/13:35 3/13:40 3/14:05 3/15:05',
    {
      2: 'in 07:55, in2 13:55, out 12:05, out2 15:10, 4.17/4.25, 1.25/1.25',
      3: 'in 07:55, in2 14:05, out 13:40, out2 15:05, 5.75/5.75, 1/1',
    },
  ],
  [
    'the first of two shifts, left shortly before the second and with a touch too many',
    [short],
    '08:00 10:00 13:40 14:05 18:00',
    { 2: 'in 08:00, in2 14:05, out 13:40, out2 18:00, 5.67/5.75, 3.92/4' },
  ],
  [
    'the first of two shifts, left closer to the second',
    [split],
    '08:00 15:14 16:45 21:10',
    { 2: 'in 08:00, in2 16:45, out 15:14, out2 21:10, 7.23/7.25, 4.42/4.5' },
  ],
  ['the same before the second has begun', [split], '08:00 15:14', { 2: 'in 08:00, out 15:14, 7.23/7.25' }],
  [
    'called back between two shifts',
    [split],
    '08:00 12:10 13:30 15:00 16:45 21:00',
    { 2: 'in 08:00, in2 16:45, out 12:10, out2 21:00, ot_in 13:30, ot_out 15:00, 4.17/4.25, ot_ 1.5/1.5, 4.25/4.25' },
  ],
  [
    'two shifts that meet, changed early',
    [straight],
    '06:00 13:20 13:21 22:00',
    { 2: 'in 06:00, in2 13:21, out 13:20, out2 22:00, 7.33/7.25, 8.65/8.75' },
  ],
  [
    'two shifts that meet, changed late',
    [straight],
    '06:00 14:35 14:36 22:00',
    { 2: 'in 06:00, in2 14:36, out 14:35, out2 22:00, 8.58/8.5, 7.4/7.5' },
  ],
  [
    'two shifts that meet, changed with one touch',
    [straight],
    '06:00 14:05 22:00',
    { 2: 'in 06:00, in2 14:05, out 14:05, out2 22:00, 8.08/8, 7.92/8' },
  ],
  [
    'two shifts that meet, worked through',
    [straight],
    '06:00 22:00',
    { 2: 'in 06:00, in2 14:00, out 14:00, out2 22:00, 8/8, 8/8' },
  ],
  [
    'two shifts that meet, worked through but for an errand and a rest',
    [plan(2, 'work 06:00-14:00, rest 10:00-10:30, work2 14:00-22:00')],
    '06:00 10:00 10:31 12:30 22:00',
    { 2: 'in 06:00, in2 14:00, out 14:00, out2 22:00, rest_in 10:00, rest_out 10:31, 8/7.5, 8/8' },
  ],
  [
    'two shifts that meet, away between them',
    [straight],
    '06:00 12:00 15:00 22:00',
    { 2: 'in 06:00, in2 15:00, out 12:00, out2 22:00, 6/6, 7/7' },
  ],
  ...(
    [
      ['12:01', 'out 12:01', 'in2 13:00', '4.02/4, 4/4'],
      ['12:58', 'out 12:00', 'in2 12:58', '4/4, 4.03/4'],
      ['12:35', 'out 12:00', 'in2 12:35', '4/4, 4.42/4.5'],
      ['13:20', 'out 12:00', 'in2 13:20', '4/4, 3.67/3.75'],
    ] as const
  ).map(([touch, out, back, hours]): (typeof cases)[number] => [
    `two shifts around a lunch of which only ${touch} was clocked`,
    [plan(2, 'work 08:00-12:00, work2 13:00-17:00')],
    `08:00 ${touch} 17:00`,
    { 2: `in 08:00, ${back}, ${out}, out2 17:00, ${hours}` },
  ]),
  [
    'the second of two shifts, with an errand soon after its start',
    [plan(2, 'work 08:00-12:00, work2 13:00-17:00')],
    '13:00 13:30 13:50 17:00',
    { 2: 'in2 13:00, out2 17:00, 4/4' },
  ],
  [
    'two short shifts that meet, changed late',
    [plan(2, 'work 09:00-09:45, work2 09:45-10:30')],
    '08:58 10:00 10:01 10:46',
    { 2: 'in 08:58, in2 10:01, out 10:00, out2 10:46, 1.03/1, 0.75/0.75' },
  ],
  [
    'two short shifts with half an hour between them, worked through',
    [plan(2, 'work 09:00-10:00, work2 10:30-11:30')],
    '09:01 11:29',
    { 2: 'in 09:01, in2 10:30, out 10:00, out2 11:29, 0.98/1, 0.98/1' },
  ],
  [
    'two short shifts that meet, changed with one touch',
    [plan(2, 'work 09:00-09:45, work2 09:45-10:30')],
    '08:58 09:46 10:31',
    { 2: 'in 08:58, in2 09:46, out 09:46, out2 10:31, 0.8/0.75, 0.75/0.75' },
  ],
  [
    'called in four hours ahead on two mornings in a row, once with breakfast at home',
    [2, 3].map((day) => plan(day, 'work 07:00-16:00, rest 12:00-13:00')),
    '02:56 16:02 3/02:54 3/06:28 3/07:01 3/16:05',
    {
      2: 'in 02:56, out 16:02, 13.1/12',
      3: 'in 07:01, out 16:05, ot_early_in 02:54, ot_early_out 06:28, ot_early_ 3.57/3.5, 9.07/8',
    },
  ],
  [
    'only the overtime hours after a shift',
    [lessons],
    '08:57 10:31 17:56 21:03',
    { 2: 'in 08:57, out 10:31, ot_in2 17:56, ot_out2 21:03, 1.57/1.5, ot_ 3.12/3' },
  ],
  [
    'overtime hours, and others between the shift and these that nobody planned; then only an errand there',
    [lessons, { ...lessons, ws_date: '2026-03-03' }],
    '12:58 14:02 15:01 16:33 17:56 21:03 3/12:58 3/14:02 3/14:20 3/14:40 3/17:56 3/21:03',
    {
      2: 'in2 12:58, out2 14:02, ot_in2 15:01, ot_out2 21:03, rest_in 16:33, rest_out 17:56, 1.07/1, ot_ 6.03/4.75',
      3: 'in2 12:58, out2 14:02, ot_in2 17:56, ot_out2 21:03, 1.07/1, ot_ 3.12/3',
    },
  ],
  [
    'overtime hours after a short shift, without its out',
    [lessons],
    '08:57 10:31 12:58 14:02 17:56',
    { 2: 'in 08:57, in2 12:58, out 10:31, out2 14:02, ot_in2 17:56, 1.57/1.5, 1.07/1' },
  ],
  [
    'three short shifts with one touch each, on the way in',
    [lessons],
    '08:57 12:58 17:56',
    { 2: 'in 08:57, in2 12:58, ot_in2 17:56' },
  ],
  [
    'two short shifts with one touch each, on the way in',
    [plan(2, 'work 09:00-10:30, work2 13:00-14:00')],
    '08:47 12:47',
    { 2: 'in 08:47, in2 12:47' },
  ],
  [
    'left late, shortly before overtime or another shift that then fell out',
    [plan(2, 'work 09:00-18:00, ot 21:00-23:00'), plan(3, 'work 09:00-10:30, work2 12:00-13:00')],
    '09:00 20:40 3/08:57 3/11:35',
    { 2: 'in 09:00, out 20:40, 11.67/11.75', 3: 'in 08:57, out 11:35, 2.63/2.75' },
  ],
  [
    'a short shift that was left late, and another one that nobody planned',
    [plan(2, 'work 09:00-10:30, work2 18:00-21:00')],
    '08:57 11:31 12:58 14:02 17:56 21:03',
    {
      2: 'in 08:57, in2 17:56, out 11:31, out2 21:03, ot_in 12:58, ot_out 14:02, 2.57/2.5, ot_ 1.07/1, 3.12/3',
    },
  ],
  [
    'a short shift, and two others that nobody planned',
    [plan(2, 'work 09:00-10:30')],
    '08:57 10:31 12:58 14:02 17:56 21:03',
    {
      2: 'in 08:57, out 10:31, ot_in 12:58, ot_out 21:03, rest_in 14:02, rest_out 17:56, 1.57/1.5, ot_ 8.08/4.25',
    },
  ],
  [
    'a night and the next morning, changed with one touch',
    [night(2), plan(3, 'work 06:00-12:00')],
    '21:58 3/06:05 3/12:00',
    { 2: 'in 21:58, out 06:05, 8.12/7.5', 3: 'in 06:05, out 12:00, 5.92/6' },
  ],
  ['an out long after midnight', [plain], '09:00 3/00:30', { 2: 'in 09:00, out 00:30, 15.5/14.5' }],
  [
    'an out long after midnight, with the rest clocked and another shift to come',
    [plain, { ...plain, ws_date: '2026-03-03' }],
    '09:00 13:00 14:00 3/00:30 3/09:00 3/18:00',
    { 2: 'in 09:00, out 00:30, rest_in 13:00, rest_out 14:00, 15.5/14.5', 3: 'in 09:00, out 18:00, 9/8' },
  ],
  ['a clock more than 17 hours after the in', [plain], '09:00 3/02:01', { 2: 'in 09:00', 3: 'in 02:01' }],
  [
    'two shifts in a row, as nobody came for the second',
    [morning(2), morning(3)],
    '05:46 22:04 3/05:55 3/14:02',
    { 2: 'in 05:46, out 22:04, 16.3/16.25', 3: 'in 05:55, out 14:02, 8.12/8' },
  ],
  [
    'two shifts in a row, clocked out of the first, and then at once or soon in again, also for a longer one',
    [...[2, 4, 6].map((day) => plan(day, 'work 06:00-14:00')), plan(8, 'work 11:00-17:00')],
    '05:58 14:01 22:04 4/05:58 4/14:01 4/14:03 4/22:04 6/05:58 6/14:01 6/14:20 6/22:04 8/10:58 8/17:02 8/17:04 9/01:03',
    {
      2: 'in 05:58, out 22:04, 16.1/16',
      4: 'in 05:58, out 14:01, ot_in 14:03, ot_out 22:04, 8.05/8, ot_ 8.02/8',
      6: 'in 05:58, out 14:01, ot_in 14:20, ot_out 22:04, 8.05/8, ot_ 7.73/7.75',
      8: 'in 10:58, out 17:02, ot_in 17:04, ot_out 01:03, 6.07/6, ot_ 7.98/8',
    },
  ],
  [
    'an afternoon in place of a night, between a night and a morning, and an extra morning whose out is missing',
    [night(2), night(3), morning(4), plan(6, 'work 14:00-22:00')],
    '21:56 3/06:03 3/14:02 3/22:03 4/05:56 4/14:03 6/13:56 6/22:03 7/05:56',
    {
      2: 'in 21:56, out 06:03, 8.12/7.5',
      3: 'in 14:02, out 22:03, 8.02/8',
      4: 'in 05:56, out 14:03, 8.12/8',
      6: 'in 13:56, out 22:03, 8.12/8',
      7: 'in 05:56',
    },
  ],
  [
    'a night after a long day, and a day after a long night, each clocked by itself',
    [plan(2, 'work 07:00-19:00'), plan(5, 'work 19:00-07:00')],
    '06:55 19:01 19:03 3/07:05 5/18:55 6/07:01 6/07:20 6/19:05',
    {
      2: 'in 06:55, out 19:01, ot_in 19:03, ot_out 07:05, 12.1/12, ot_ 12.03/12',
      5: 'in 18:55, out 07:01, ot_in 07:20, ot_out 19:05, 12.1/12, ot_ 11.75/11.75',
    },
  ],
  [
    'the same with planned overtime, and a day after a night that another one was to follow',
    [
      plan(2, 'work 07:00-16:00, rest 12:00-13:00, ot 16:00-19:00'),
      ...[3, 4].map((day) => plan(day, 'work 19:00-04:00, rest 00:00-01:00, ot 04:00-07:00')),
    ],
    '06:55 19:02 19:04 3/07:05 3/18:55 4/07:02 4/07:20 4/19:05',
    {
      2: 'in 06:55, out 19:02, ot_in 19:04, ot_out 07:05, 9.08/8, ot_ 15.05/15',
      3: 'in 18:55, out 07:02, 9.08/8, ot_ 3.03/3',
      4: 'in 07:20, out 19:05, 11.75/11.75',
    },
  ],
  [
    'two touches on the way out, and an extra day after them whose out is missing',
    [morning(2)],
    '05:58 14:01 14:03 3/05:57',
    { 2: 'in 05:58, out 14:03, 8.08/8', 3: 'in 05:57' },
  ],
  [
    'one more touch in the evening, long after the end',
    [morning(2), morning(3)],
    '06:00 14:00 20:30 3/06:00 3/14:00',
    { 2: 'in 06:00, out 14:00, 8/8', 3: 'in 06:00, out 14:00, 8/8' },
  ],
  [
    'shifts that were swapped without a change of the plans',
    [morning(2), morning(4), night(7)],
    '13:57 22:11 4/21:54 5/06:08 7/05:58 7/14:07',
    { 2: 'in 13:57, out 22:11, 8.23/8.25', 4: 'in 21:54, out 06:08, 8.23/8.25', 7: 'in 05:58, out 14:07, 8.15/8.25' },
  ],
  [
    'days that were worked in place of evenings, one after the other, and then an evening',
    [2, 3, 4, 5].map((day) => plan(day, 'work 16:00-00:30, rest 20:00-20:30')),
    '07:55 17:01 3/07:52 3/17:10 4/07:58 4/12:01 4/12:55 4/16:40 5/15:55 6/00:31',
    {
      2: 'in 07:55, out 17:01, 9.1/9',
      3: 'in 07:52, out 17:10, 9.3/9.25',
      4: 'in 07:58, out 16:40, 8.7/8.75',
      5: 'in 15:55, out 00:31, 8.6/8',
    },
  ],
  [
    'mornings that were worked in place of afternoons',
    [2, 3, 4].map((day) => plan(day, 'work 13:00-21:00')),
    '05:03 13:03 3/04:53 3/13:01 4/04:31 4/13:05',
    {
      2: 'in 05:03, out 13:03, 8/8',
      3: 'in 04:53, out 13:01, 8.13/8.25',
      4: 'in 04:31, out 13:05, 8.57/8.5',
    },
  ],
  [
    'stayed for the next shift, with all breaks clocked, and one touch between the two, or two before the first has ended',
    [2, 3].map((day) => plan(day, 'work 05:00-13:00, rest 09:00-09:30')),
    '04:53 09:04 09:34 13:05 17:05 17:34 21:03 3/04:55 3/09:02 3/09:31 3/12:56 3/12:58 3/17:02 3/17:33 3/21:04',
    {
      2: 'in 04:53, out 21:03, rest_in 09:04, rest_out 09:34, 16.17/15.75',
      3: 'in 04:55, out 12:56, ot_in 12:58, ot_out 21:04, rest_in 17:02, rest_out 17:33, 8.02/7.5, ot_ 8.1/7.5',
    },
  ],
  [
    "evenings, one of them after a colleague has typed this one's code in the morning",
    [2, 3].map((day) => plan(day, 'work 16:00-00:30, rest 20:00-20:30')),
    '07:55 15:55 3/00:31 3/15:55 4/00:31',
    { 2: 'in 15:55, out 00:31, 8.6/8', 3: 'in 15:55, out 00:31, 8.6/8' },
  ],
  [
    'long nights without the first in, while the third is worked',
    [2, 3, 4].map((day) => plan(day, 'work 19:00-07:00')),
    '3/07:04 3/18:55 4/07:02 4/18:57',
    { 2: 'out 07:04', 3: 'in 18:55, out 07:02, 12.12/12', 4: 'in 18:57' },
  ],
  [
    'a pair of its own on a free day',
    [plain],
    '09:00 3/00:30 3/00:50',
    { 2: 'in 09:00', 3: 'in 00:30, out 00:50, 0.33/0.25' },
  ],
  [
    'a second touch on the way out, and an early arrival the day after',
    [plain, { ...plain, ws_date: '2026-03-03' }],
    '09:00 18:01 18:03 3/07:30 3/08:20 3/18:00',
    { 2: 'in 09:00, out 18:03, 9.05/8', 3: 'in 07:30, out 18:00, 10.5/9.5' },
  ],
  [
    'two touches on the way in and two on the way out, or one in the break and one more in the evening, before shifts',
    [2, 3, 4].map((day) => ({ ...plain, ws_date: `2026-03-0${day}` })),
    '08:40 08:58 18:15 18:35 3/08:50 3/13:05 3/18:05 3/21:00 4/08:51 4/18:06',
    {
      2: 'in 08:40, out 18:35, 9.92/9',
      3: 'in 08:50, out 21:00, 12.17/11.25',
      4: 'in 08:51, out 18:06, 9.25/8.25',
    },
  ],
  [
    'who clocks at his customers and at home, about the planned end or long before it, and is called out by night',
    [2, 3].map((day) => ({ ...plain, ws_date: `2026-03-0${day}` })),
    '08:50 09:30 12:00 12:40 17:45 18:20 22:30 3/00:30 3/08:55 3/09:15 3/13:30 3/13:50 3/16:20 3/16:45 3/22:30 4/00:30',
    {
      2: 'in 08:50, out 18:20, ot_in 22:30, ot_out 00:30, 9.5/8.5, ot_ 2/2',
      3: 'in 08:55, out 16:45, ot_in 22:30, ot_out 00:30, rest_in 13:30, rest_out 13:50, 7.83/6.75, ot_ 2/2',
    },
  ],
  [
    'two touches on the way in and two as he leaves late, before another shift',
    [2, 3].map((day) => ({ ...plain, ws_date: `2026-03-0${day}` })),
    '08:40 08:58 19:10 19:32 3/08:51 3/18:06',
    { 2: 'in 08:40, out 19:32, 10.87/9.75', 3: 'in 08:51, out 18:06, 9.25/8.25' },
  ],
  [
    'for a colleague who fell ill in the night, after a free day and before his own afternoon or night',
    [plan(3, 'work 14:00-22:00'), plan(6, 'work 21:45-06:45')],
    '3/02:10 3/06:50 3/13:50 3/22:05 6/02:10 6/06:50 6/21:30 7/06:50',
    {
      3: 'in 13:50, out 22:05, ot_early_in 02:10, ot_early_out 06:50, ot_early_ 4.67/4.75, 8.25/8.25',
      6: 'in 21:30, out 06:50, ot_early_in 02:10, ot_early_out 06:50, ot_early_ 4.67/4.75, 9.33/9.25',
    },
  ],
  [
    'a second touch in each of two shifts',
    [short],
    '07:56 08:01 12:00 13:50 18:02 18:05',
    { 2: 'in 07:56, in2 13:50, out 12:00, out2 18:05, 4.07/4, 4.25/4.25' },
  ],
  [
    'two touches as the first of two shifts ends, without the out of the second, or the in',
    [split, { ...short, ws_date: '2026-03-03' }],
    '08:00 12:02 12:04 16:50 3/08:00 3/12:02 3/12:04 3/18:05',
    { 2: 'in 08:00, in2 16:50, out 12:04, 4.07/4', 3: 'in 08:00, out 12:04, out2 18:05, 4.07/4' },
  ],
  [
    'two shifts without the in of the first, whose out was touched once or twice',
    [short, { ...split, ws_date: '2026-03-03' }],
    '12:09 13:51 18:04 3/13:05 3/13:07 3/16:50 3/21:02',
    {
      2: 'in2 13:51, out 12:09, out2 18:04, 4.22/4.25',
      3: 'in2 16:50, out 13:07, out2 21:02, 4.2/4.25',
    },
  ],
  [
    'the second of two shifts alone, with a touch on the way home',
    [short],
    '13:55 18:04 18:40',
    { 2: 'in2 13:55, out2 18:40, 4.75/4.75' },
  ],
  [
    'a break between two shifts that was taken late',
    [short],
    '08:00 13:05 13:55 18:00',
    { 2: 'in 08:00, in2 13:55, out 13:05, out2 18:00, 5.08/5, 4.08/4' },
  ],
  [
    'called back shortly before the next shift, and before the first of a week',
    [plain, { ...plain, ws_date: '2026-03-03' }, { ...plain, ws_date: '2026-03-06' }],
    '09:00 18:00 3/05:10 3/06:40 3/09:00 3/18:00 6/05:10 6/06:40 6/09:00 6/18:00',
    {
      2: 'in 09:00, out 18:00, 9/8',
      3: 'in 09:00, out 18:00, ot_early_in 05:10, ot_early_out 06:40, ot_early_ 1.5/1.5, 9/8',
      6: 'in 09:00, out 18:00, ot_early_in 05:10, ot_early_out 06:40, ot_early_ 1.5/1.5, 9/8',
    },
  ],
  [
    'evenings, with a morning or an afternoon before one of them, and in place of another',
    [2, 3, 4, 5].map((day) => plan(day, 'work 18:30-23:00')),
    '18:21 23:10 3/07:25 3/09:38 3/18:25 4/01:33 4/13:51 4/17:00 4/18:26 4/23:08 5/09:23 5/12:38',
    {
      2: 'in 18:21, out 23:10, 4.82/4.75',
      3: 'in 18:25, out 01:33, ot_early_in 07:25, ot_early_out 09:38, ot_early_ 2.22/2.25, 7.13/7.25',
      4: 'in 18:26, out 23:08, ot_early_in 13:51, ot_early_out 17:00, ot_early_ 3.15/3.25, 4.7/4.75',
      5: 'in 09:23, out 12:38, 3.25/3.25',
    },
  ],
  [
    'the late out of a driver who clocks at each customer, one of them as his shift ended',
    [2, 3].map((day) => plan(day, 'work 07:00-16:00, rest 12:00-13:00')),
    '06:50 09:10 13:25 15:40 17:20 3/07:06 3/07:59 3/12:10 3/16:00',
    { 2: 'in 06:50, out 17:20, 10.5/9.5', 3: 'in 07:06, out 16:00, 8.9/8' },
  ],
  [
    'movers who clock at the yard and at a house: until the evening, with a second house, and only as they come until midnight',
    [2, 3, 4, 5].map((day) => plan(day, 'work 08:00-17:00, rest 12:00-13:00')),
    '07:45 08:20 20:50 21:30 3/07:48 3/08:25 3/13:10 3/13:50 3/20:00 3/20:40 4/07:50 4/08:27 5/00:10 5/07:53 5/08:24 5/17:07',
    {
      2: 'in 07:45, out 21:30, 13.75/12.75',
      3: 'in 07:48, out 20:40, 12.87/11.75',
      4: 'in 07:50, out 00:10, 16.33/15.25',
      5: 'in 07:53, out 17:07, 9.23/8.25',
    },
  ],
  [
    'a musician on tour who clocks at the coach, at the hall, as he leaves it late, and at home',
    [plan(2, 'work 19:00-23:00')],
    '14:22 18:42 23:34 3/01:29',
    { 2: 'in 14:22, out 01:29, 11.12/11' },
  ],
  [
    'a cleaner who is done early with a short shift and comes back for an hour in the evening',
    [plan(2, 'work 06:00-07:30')],
    '05:57 06:53 17:58 19:01',
    { 2: 'in 05:57, out 06:53, ot_in 17:58, ot_out 19:01, 0.93/1, ot_ 1.05/1' },
  ],
  [
    'a day whose out is missing after two breaks, the first of them short',
    [plan(2, 'work 07:00-16:00, rest 12:00-12:45')],
    '07:05 09:34 09:46 12:01 12:45',
    { 2: 'in 07:05, rest_in 12:01, rest_out 12:45' },
  ],
  [
    'short shifts with a break, each without its in or its out',
    [plan(2, 'work 17:00-22:00, rest 19:30-20:00'), ...[3, 4].map((day) => plan(day, 'work 14:00-18:00'))],
    '16:58 19:33 20:05 3/13:52 3/16:01 3/16:14 4/15:47 4/16:02 4/18:03',
    {
      2: 'in 16:58, rest_in 19:33, rest_out 20:05',
      3: 'in 13:52',
      4: 'out 18:03',
    },
  ],
  [
    'evenings after mornings, the second one without its out',
    [2, 3].map((day) => plan(day, 'work 18:30-23:00')),
    '09:23 13:42 18:21 23:07 3/09:45 3/12:20 3/18:21',
    {
      2: 'in 18:21, out 23:07, ot_early_in 09:23, ot_early_out 13:42, ot_early_ 4.32/4.25, 4.77/4.75',
      3: 'in 18:21, ot_early_in 09:45, ot_early_out 12:20, ot_early_ 2.58/2.5',
    },
  ],
  [
    'evenings until the last guest has gone, with a lunch on the next day before another, and on a free day',
    [plan(2, 'work 20:00-03:00'), plan(3, 'work 20:00-05:00')],
    '20:02 3/04:54 3/11:02 3/15:17 3/19:49 4/05:05 4/11:03 4/15:10',
    {
      2: 'in 20:02, out 04:54, 8.87/8.75',
      3: 'in 19:49, out 05:05, ot_early_in 11:02, ot_early_out 15:17, ot_early_ 4.25/4.25, 9.27/9.25',
      4: 'in 11:03, out 15:10, 4.12/4',
    },
  ],
  [
    'evenings, with all of the day before each of them and no clock between',
    [2, 3, 4].map((day) => plan(day, 'work 17:00-23:30')),
    '12:05 23:35 3/09:02 3/23:38 4/11:58 4/23:41',
    {
      2: 'in 12:05, out 23:35, 11.5/11.5',
      3: 'in 09:02, out 23:38, 14.6/14.5',
      4: 'in 11:58, out 23:41, 11.72/11.75',
    },
  ],
  [
    'an evening to which nobody came, before a day with a morning too',
    [2, 3].map((day) => plan(day, 'work 17:00-23:30')),
    '3/08:20 3/12:13 3/16:54 3/23:32',
    { 3: 'in 16:54, out 23:32, ot_early_in 08:20, ot_early_out 12:13, ot_early_ 3.88/4, 6.63/6.75' },
  ],
  [
    'nights with a late break, before another and before a free day',
    [night(2), night(3)],
    '21:58 3/04:10 3/04:40 3/06:02 3/21:56 4/04:12 4/04:45 4/06:05',
    { 2: 'in 21:58, out 06:02, 8.07/7.5', 3: 'in 21:56, out 06:05, 8.15/7.75' },
  ],
  [
    'late shifts, before which somebody helps at two other places, or is called to one between two nights',
    [2, 3].map((day) => plan(day, 'work 14:00-21:00')).concat([6, 7].map(night)),
    '13:55 21:10 3/06:00 3/07:00 3/10:30 3/12:30 3/13:50 3/21:05 6/22:00 7/06:00 7/10:00 7/12:00 7/22:00 8/06:00',
    {
      2: 'in 13:55, out 21:10, 7.25/7.25',
      3: 'in 13:50, out 21:05, ot_early_in 06:00, ot_early_out 12:30, rest_in 07:00, rest_out 10:30, ot_early_ 6.5/3, 7.25/7.25',
      6: 'in 22:00, out 06:00, ot_in 10:00, ot_out 12:00, 8/7.5, ot_ 2/2',
      7: 'in 22:00, out 06:00, 8/7.5',
    },
  ],
  [
    'called in early, and home for half an hour before a shift with a planned rest',
    [plain],
    '06:10 08:20 08:55 18:02',
    { 2: 'in 08:55, out 18:02, ot_early_in 06:10, ot_early_out 08:20, ot_early_ 2.17/2.25, 9.12/8' },
  ],
  [
    'worked late, and called back in the night after it',
    [plain, { ...plain, ws_date: '2026-03-03' }],
    '09:00 20:30 3/02:00 3/04:00 3/09:00 3/18:00',
    { 2: 'in 09:00, out 20:30, ot_in 02:00, ot_out 04:00, 11.5/10.5, ot_ 2/2', 3: 'in 09:00, out 18:00, 9/8' },
  ],
  [
    'called back in the night, before a pair of his own on the free day',
    [plain],
    '09:00 18:00 3/00:30 3/02:00 3/10:00 3/12:00',
    { 2: 'in 09:00, out 18:00, ot_in 00:30, ot_out 02:00, 9/8, ot_ 1.5/1.5', 3: 'in 10:00, out 12:00, 2/2' },
  ],
  [
    'an out after midnight, before a pair on the free day',
    [plain],
    '09:00 3/00:30 3/10:00 3/12:00',
    { 2: 'in 09:00, out 00:30, 15.5/14.5', 3: 'in 10:00, out 12:00, 2/2' },
  ],
  [
    'an early job on a free day after an evening, and a call-back by night before another',
    [plan(2, 'work 18:00-21:00'), plan(5, 'work 18:00-21:00')],
    '17:55 21:03 3/04:52 3/08:02 5/17:55 5/21:03 6/03:30 6/05:00',
    {
      2: 'in 17:55, out 21:03, 3.13/3.25',
      3: 'in 04:52, out 08:02, 3.17/3.25',
      5: 'in 17:55, out 21:03, ot_in 03:30, ot_out 05:00, 3.13/3.25, ot_ 1.5/1.5',
    },
  ],
  [
    "a colleague's early shift on a free day, after a late one with overtime planned until two, and without any",
    [plan(2, 'work 13:30-22:30, ot 22:30-02:00'), plan(5, 'work 15:00-00:00')],
    '13:25 22:35 3/05:55 3/14:05 5/14:55 6/00:05 6/05:25 6/13:30',
    {
      2: 'in 13:25, out 22:35, 9.08/9, ot_ 0.08/0',
      3: 'in 05:55, out 14:05, 8.17/8.25',
      5: 'in 14:55, out 00:05, 9.17/9.25',
      6: 'in 05:25, out 13:30, 8.08/8',
    },
  ],
  [
    'a lone clock on a free morning, after prayers that ended as the shift did, and some work after them',
    [plan(2, 'work 05:30-14:30, rest 10:00-11:00')],
    '05:10 12:55 14:10 15:31 3/05:35',
    { 2: 'in 05:10, out 15:31, 10.35/9.25', 3: 'in 05:35' },
  ],
  [
    'a long evening until the morning of a free day, and another of which only the out was clocked',
    [plan(2, 'work 15:00-00:00'), plan(5, 'work 20:00-05:00')],
    '14:55 3/06:10 6/05:10',
    { 2: 'in 14:55, out 06:10, 15.25/15.25', 5: 'out 05:10' },
  ],
  [
    'a driver on standby, who is called in the night to his free day half a day after a short shift',
    [plan(2, 'work 06:00-12:00')],
    '05:59 12:09 3/00:23 3/02:15',
    { 2: 'in 05:59, out 12:09, 6.17/6.25', 3: 'in 00:23, out 02:15, 1.87/1.75' },
  ],
  [
    'a standby planned as overtime until the next morning, with a rest after one call, and a shift right after another',
    [2, 3, 4, 5].map((day) => plan(day, 'work 07:00-15:30, rest 12:00-12:30, ot 15:30-07:00')),
    '06:56 15:32 22:24 3/02:30 3/11:30 3/15:31 4/06:59 4/15:32 5/04:02 5/15:31',
    {
      2: 'in 06:56, out 15:32, ot_in 22:24, ot_out 02:30, 8.57/8, ot_ 4.13/4.25',
      3: 'in 11:30, out 15:31, 4/3.5, ot_ 0.02/0',
      4: 'in 06:59, out 15:32, 8.52/8, ot_ 0.03/0',
      5: 'in 04:02, out 15:31, 11.47/11, ot_ 0.02/0',
    },
  ],
  [
    'a standby planned up to midnight and from then on, with one call over it and the next day free',
    [2, 3, 4, 5].map((day) => plan(day, 'early 00:00-07:00, work 07:00-15:30, rest 12:00-12:30, ot 15:30-00:00')),
    '06:53 15:32 3/06:59 3/15:32 3/23:50 4/04:30 5/07:00 5/15:31',
    {
      2: 'in 06:53, out 15:32, ot_early_ 0.12/0, 8.5/8, ot_ 0.03/0',
      3: 'in 06:59, out 15:32, ot_in 23:50, ot_out 04:30, ot_early_ 0.02/0, 8.5/8, ot_ 4.7/4.75',
      5: 'in 07:00, out 15:31, 8.5/8, ot_ 0.02/0',
    },
  ],
  [
    'breaks that were clocked, without the out after one or the in before the other, planned or not',
    [2, 3].map((day) => ({ ...plain, ws_date: `2026-03-0${day}` })),
    '08:53 12:54 13:59 3/13:01 3/13:27 3/18:04 4/08:45 4/12:42 4/13:26 5/12:31 5/13:30 5/17:45',
    {
      2: 'in 08:53, rest_in 12:54, rest_out 13:59',
      3: 'out 18:04, rest_in 13:01, rest_out 13:27',
      4: 'in 08:45, rest_in 12:42, rest_out 13:26',
      5: 'out 17:45, rest_in 12:31, rest_out 13:30',
    },
  ],
  [
    'a short break, or one end of one, of who left early or came late, and of who worked only for some hours unplanned',
    [2, 3, 4].map((day) => ({ ...plain, ws_date: `2026-03-0${day}` })),
    '08:55 11:20 11:32 13:02 3/08:53 3/12:31 3/15:04 4/12:58 4/15:32 4/15:40 4/18:01 7/08:00 7/10:03 7/10:14 7/12:01',
    {
      2: 'in 08:55, out 13:02, 4.12/4',
      3: 'in 08:53, out 15:04, 6.18/5.25',
      4: 'in 12:58, out 18:01, 5.05/4',
      7: 'in 08:00, out 12:01, 4.02/4',
    },
  ],
  [
    'a meal between two short breaks, with the in or the out forgotten on planned days, and whole on a free one',
    [2, 3].map((day) => ({ ...plan(day, 'work 07:00-15:30'), ws_rest_start: '11:00', ws_rest_end: '11:30' })),
    '08:55 09:07 11:02 11:30 13:33 13:46 15:32 3/06:55 3/08:50 3/09:02 3/11:01 3/11:33 3/13:34 3/13:46 ' +
      '7/08:56 7/10:33 7/10:44 7/13:03 7/13:33 7/15:27 7/15:43 7/17:31',
    {
      2: 'out 15:32, rest_in 11:02, rest_out 11:30',
      3: 'in 06:55, rest_in 11:01, rest_out 11:33',
      7: 'in 08:56, out 17:31, rest_in 13:03, rest_out 13:33, 8.58/8',
    },
  ],
  [
    'one end of a break only, planned or not',
    [plain],
    '08:53 13:02 18:04 3/08:45 3/12:58 3/17:45',
    { 2: 'in 08:53, out 18:04, 9.18/8.25', 3: 'in 08:45, out 17:45, 9/9' },
  ],
  [
    'two touches on the way in or out and none at the other end, planned or not',
    [2, 3].map((day) => ({ ...plain, ws_date: `2026-03-0${day}` })),
    '08:52 08:54 3/18:01 3/18:04 6/08:52 6/08:54',
    { 2: 'in 08:52', 3: 'out 18:04', 6: 'in 08:52' },
  ],
  [
    'nights on two free days between others',
    [night(2), night(5)],
    '21:58 3/06:02 3/21:56 4/06:05 4/22:01 5/06:04 5/21:59 6/06:01',
    {
      2: 'in 21:58, out 06:02, 8.07/7.5',
      3: 'in 21:56, out 06:05, 8.15/8.25',
      4: 'in 22:01, out 06:04, 8.05/8',
      5: 'in 21:59, out 06:01, 8.03/7.5',
    },
  ],
  [
    'a dairyman whom nobody plans, back each evening, without the last out on the third day, and then with one end of a break',
    [],
    '04:22 12:35 18:30 19:10 3/04:19 3/12:36 3/18:25 3/19:10 4/04:24 4/12:30 4/18:31 5/04:21 5/12:31 6/04:25 6/08:03 6/12:40',
    {
      2: 'in 04:22, out 19:10, rest_in 12:35, rest_out 18:30, 14.8/9',
      3: 'in 04:19, out 19:10, rest_in 12:36, rest_out 18:25, 14.85/9',
      4: 'in 04:24, out 18:31, 14.12/14',
      5: 'in 04:21, out 12:31, 8.17/8.25',
      6: 'in 04:25, out 12:40, 8.25/8.25',
    },
  ],
  [
    'evenings and nights of who is never planned',
    [],
    '17:00 3/01:30 3/17:05 4/01:35 4/22:00 5/02:00 5/02:30 5/06:00',
    {
      2: 'in 17:00, out 01:30, 8.5/8.5',
      3: 'in 17:05, out 01:35, 8.5/8.5',
      4: 'in 22:00, out 06:00, rest_in 02:00, rest_out 02:30, 8/7.5',
    },
  ],
  [
    'long nights of who is never planned, one of them relieved late',
    [],
    '19:00 3/07:05 3/18:55 4/08:15 4/19:02 5/07:00',
    {
      2: 'in 19:00, out 07:05, 12.08/12',
      3: 'in 18:55, out 08:15, 13.33/13.25',
      4: 'in 19:02, out 07:00, 11.97/12',
    },
  ],
  [
    'an out without its in, and the next day an in without its out, of who is never planned',
    [],
    '18:02 3/08:57 4/22:03 5/06:04 5/14:09',
    { 2: 'in 18:02', 3: 'in 08:57', 4: 'in 22:03', 5: 'in 06:04, out 14:09, 8.08/8' },
  ],
  [
    'evenings on free days without their out, before days that were clocked whole',
    [plan(5, 'work 09:00-18:00')],
    '18:00 3/08:00 3/17:00 4/20:00 5/07:30 5/18:00',
    { 2: 'in 18:00', 3: 'in 08:00, out 17:00, 9/9', 4: 'in 20:00', 5: 'in 07:30, out 18:00, 10.5/10.5' },
  ],
]

/**
 * Cuts the seconds off without rounding, so 08:52:59 is told as 08:52 and 23:59:30 as 23:59. The
 * day is lost too: an out at 00:30 looks the same on either date, and only the hours beside it,
 * such as 15.5 after an in at 09:00, show that it lies after midnight.
 */
const showTime = (at: number) => wallAt(zone, at).time.slice(0, 5)

// Vitest spreads each row of the table over the parameters and puts the first one, the name, in
// place of %s. A row therefore runs as a test of its own, three times over, and stops at the first
// order whose result differs. The four rows about a lunch of which one touch was clocked are made
// by a map inside the table and run like the rest.
it.each(cases)('files %s, in whatever order the clocks come', (_, plans, clocks, sheets) => {
  // The clocks of a case stand in order of time, and exactly one blank parts them. A doubled blank
  // would yield an empty text and from it an invalid date, NaN, so a list that is continued on a
  // second line needs its blank at the end of the first piece.
  const all = clocks.split(' ').map((text) => {
    // Reversing puts the time first, whether a day was given or not: "3/06:04" gives "06:04" and
    // "3", while "08:52" gives one element and leaves day to its default, 2. Without the reversal
    // the first element would be a day in some texts and a time in others.
    const [time, day = 2] = text.split('/').toReversed()
    // The written offset makes the instant independent of the zone of the machine that runs the
    // test. "08:52" becomes 00:52 UTC on 2 March. Times with and without seconds both parse, which
    // the cases on repeated touches rely on. The 0 before the day allows the 1st to the 9th only.
    // An object with nothing but at is enough of a clock for fileClocks here.
    return { at: Date.parse(`2026-03-0${day}T${time}+08:00`) }
  })
  // One plan can give several shifts, hence flatMap. Cases with an empty list of plans end up with
  // no shifts at all, and the sheets then rest on the clocks alone. The list is made anew for each
  // test, which matters because the loop below turns it round in place; the plans themselves are
  // shared between cases.
  const shifts = plans.flatMap((one) => timedShifts(one, zone))
  // A shuffle that comes out the same on every run, so a failure can be repeated. Sorting goes by
  // the remainder of the seconds divided by 7, and equal remainders keep their order of time, as
  // the sort is stable. For 09:00, 11:00, 11:20, 13:05 and 18:00 on 2 March the remainders are 5,
  // 2, 5, 5 and 2, which gives 11:00, 18:00, 09:00, 11:20, 13:05. toSorted leaves the list itself
  // as it was.
  const shuffled = all.toSorted((one, other) => ((one.at / 1000) % 7) - ((other.at / 1000) % 7))
  // The same sheets are expected from each order, so fileClocks may not depend on receiving its
  // clocks sorted. The first two orders would miss a mistake that shows only when neighbours in
  // time are torn apart; the third is there to do that, provided a case has enough clocks.
  for (const order of [all, all.toReversed(), shuffled]) {
    // reverse changes the list in place, so the shifts alternate: the first pass sees them back to
    // front, the second as planned and the third back to front again. Thus the order of the shifts
    // is varied along with that of the clocks, without a loop of its own. Replacing it with
    // toReversed would end that alternation and pass the same reversed list every time. The result
    // is spread into pairs of a date and its sheet.
    const told = [...fileClocks(order, shifts.reverse(), zone)].map(([date, { times }]) => {
      // These entries serve twice, as the input for the hours and as the times that are printed,
      // so both halves of the told line describe the same choice of clocks. Each entry must hold a
      // clock: a field that is present but undefined would throw as its at is read, not pass as
      // empty.
      const filled = Object.entries(times)
      // sheetHours gets bare instants by field name, with the seconds still in them. The case with
      // 08:52:59 and 18:29:01 expects 9.62, the 9 hours and 37 minutes between 08:52 and 18:29;
      // the exact seconds would give 9.60. So the dropping of seconds is part of what is checked,
      // and they must not be removed here.
      const instants = Object.fromEntries(filled.map(([field, { at }]) => [field, at]))
      // The plan is looked up by the date of the sheet, not by the date of a clock: a night of the
      // 2nd that ends on the 3rd is counted by the plan of the 2nd. A free day finds none and
      // passes undefined, so no planned rest is taken off. There only a clocked one counts: 08:00
      // to 17:00 with a break from 12:02 to 12:58 is 9 raw and 8.07 without the break, told as
      // 9/8.
      const hours = sheetHours(
        instants,
        plans.find(({ ws_date }) => ws_date === date),
        zone,
      )
      // Keeps the raw fields that are not zero or empty and finds the rounded partner of each by
      // its name. A rounded zero is still told, as in 0.08/0. The pattern takes a trailing 2 away
      // as well, so the totals of both shifts look alike and differ by position: in "8.03/8, ot_
      // 0.08/0, 5.83/5.25" the last is the second shift. The order is that of the fields
      // sheetHours returns, so a change there alters the expected texts. An incomplete pair, such
      // as a lone in, gives no total.
      const totals = Object.entries(hours)
        .filter(([field, raw]) => raw && field.includes('raw'))
        .map(
          ([field, raw]) =>
            `${field.replace(/time_|rawtime2?/g, '')} ${raw}/${hours[field.replace('raw', 'rounded') as HoursField]}`,
        )
      // Shortens the field names to what the cases write: in, out2, ot_early_in, rest_out. Unlike
      // in the totals, the 2 stays here, and it is what tells a second shift worked alone, "in2
      // 16:20, out2 22:00", from a first one.
      const clocked = filled.map(([field, { at }]) => `${field.replace(/time_|check/g, '')} ${showTime(at)}`)
      // Makes the text independent of the order in which the fields were filed. Names without an
      // underscore come first, then those with one, each group by the alphabet: in, in2, out,
      // out2, then ot_early_in, ot_in, rest_in. This is no order of time, so an expected text has
      // in2 16:10 before out 16:05, and a rest at noon after the overtime of the evening. A new
      // case has to be written in the same order.
      const named = clocked.toSorted(
        (one, other) => Number(one.includes('_')) - Number(other.includes('_')) || one.localeCompare(other),
      )
      // "2026-03-02" ends in "02", and Number turns it into 2, the way the cases write their keys;
      // the bare text would never match. Totals without a label, those of the shifts themselves,
      // begin with the blank that stood after the label, hence the trim. Times come first and
      // totals last, all joined as in the expected line.
      return [Number(date.slice(8)), [...named, ...totals.map((total) => total.trim())].join(', ')]
    })
    // Compares all sheets at once, so a date too many fails just like a missing one. Clocks that
    // fileClocks puts on no sheet are checked by this alone: in the case with 04:14 before a shift
    // at 09:00, that time is simply not in the expected text. The order in which the dates were
    // returned has no influence, as the keys of an object are compared without it.
    expect(Object.fromEntries(told)).toEqual(sheets)
  }
})

// Looks at timedShifts by itself, since a fixed offset like that of the cases above could hide an
// error here. In Berlin the clocks go back from 03:00 to 02:00 on 25 October 2026, so a night from
// 22:00 to 06:00 shows 8 hours on the wall but lasts 9.
it('pays the hour that a night gains when the clocks go back', () => {
  // The spread keeps the times of the night and replaces only its date, so that it runs over the
  // change. The zone is given in place of the constant used elsewhere, which has no such change.
  // The plan holds one range of work, and the first shift is the one wanted; were the list empty,
  // reading shift.work would throw and fail the test.
  const [shift] = timedShifts({ ...night(2), ws_date: '2026-10-24' }, 'Europe/Berlin')
  // Summer time still holds in the evening, two hours ahead of UTC, so 22:00 on the wall is 20:00
  // UTC.
  expect(new Date(shift!.work.start).toISOString()).toBe('2026-10-24T20:00:00.000Z')
  // By the morning the offset is one hour, so 06:00 is 05:00 UTC, nine hours after the start. An
  // end worked out as the start plus eight hours would be 04:00 UTC, or 05:00 on the wall, and the
  // night would lose an hour of pay. Each end therefore needs the offset of its own moment.
  expect(new Date(shift!.work.end).toISOString()).toBe('2026-10-25T05:00:00.000Z')
})
