/*
 * Puts an employee's plans into a plain text mail in his language: a heading, a line for each day
 * and the company's name. Each plan goes through `describe`, which names a free day by a word and
 * leaves worked hours to `describeShifts`; for leave it first asks `findHalf` whether half the day
 * is still worked. Nothing is read or sent here, so the caller must bring the plans in the order
 * in which they shall stand.
 */
import { showDay } from '../../../../common/rules/businessDays.ts'
import type { Leave } from '../../../../common/actions/attendance/schedules/scheduleRows.ts'
import { isMisplaced } from '../../../../common/rules/findMisplacedRange.ts'
import { dayTypes, type Plan, type RangeFields, shiftFields } from '../../../../common/rules/plan.ts'
import { addCompany, type Language, type MailText } from '../../../core/mailTexts.ts'
import type { Period } from './periods.ts'
import { origins } from './settlePlans.ts'

/**
 * The order within `halves` matters: `describe` picks by the number of the half, less one.
 */
const texts = {
  en: {
    title: 'Your work schedule',
    dayOff: 'Day off',
    holiday: 'Holiday',
    leave: 'Leave',
    halves: ['Leave (1st half of the day)', 'Leave (2nd half of the day)'],
    rest: 'rest',
    ot: 'OT',
    none: 'Your earlier schedule no longer applies: nothing is planned for you on these days.',
  },
  th: {
    title: 'ตารางงานของคุณ',
    dayOff: 'วันหยุด',
    holiday: 'วันหยุดนักขัตฤกษ์',
    leave: 'ลา',
    halves: ['ลาครึ่งวันแรก', 'ลาครึ่งวันหลัง'],
    rest: 'พัก',
    ot: 'โอที',
    none: 'ตารางงานเดิมถูกยกเลิกแล้ว คุณไม่มีตารางงานในช่วงวันที่ดังกล่าว',
  },
  zh: {
    title: '您的排班',
    dayOff: '休息日',
    holiday: '节假日',
    leave: '请假',
    halves: ['请假（上半天）', '请假（下半天）'],
    rest: '休息',
    ot: '加班',
    none: '原来的排班已取消，您在这些日期没有排班。',
  },
}
type Words = (typeof texts)['en']

/**
 * Tells an employee his days of a period, or that he has none any more. `leaves` are his approved requests. His name
 * stands in the subject: a family may share one mailbox.
 */
export function writePlanMail(
  language: Language,
  name: string,
  period: Period,
  plans: readonly Plan[],
  leaves: readonly Leave[],
  company: string,
): MailText {
  const words = texts[language]
  // A bare date is parsed as midnight UTC. Formatted in a zone behind UTC, a Monday would be
  // called Sunday.
  const weekday = new Intl.DateTimeFormat(language, { weekday: 'short', timeZone: 'UTC' })
  const heading = `${words.title} ${period.map(showDay).join(' - ')} · ${name}`
  const days = plans.map(
    (plan) => `${weekday.format(new Date(plan.ws_date))} ${showDay(plan.ws_date)}: ${describe(plan, leaves, words)}`,
  )
  // The heading opens the text as well as the subject. Without plans the sentence `none` takes the
  // place of the days.
  return {
    subject: addCompany(heading, company),
    text: [heading, '', ...(days.length ? days : [words.none]), '', company].join('\n'),
  }
}

function describe(plan: Plan, leaves: readonly Leave[], words: Words): string {
  if (plan.ws_day_type1 === dayTypes.dayOff) return words.dayOff
  if (plan.ws_day_type1 === dayTypes.holiday) return words.holiday
  if (plan.ws_day_type1 === dayTypes.work) return describeShifts(plan, words)
  // Whatever is no day off, holiday or work is treated as leave. A half of 2 gives 'Leave (2nd
  // half of the day)' followed by the hours; no half gives 'Leave' alone.
  const half = findHalf(plan, leaves)
  // The other half is still to be worked.
  return half ? `${words.halves[half - 1]}, ${describeShifts(plan, words)}` : words.leave
}

/** Which half of a day somebody has asked for; nothing where both are free. */
function findHalf({ ws_date, ws_pattern }: Plan, leaves: readonly Leave[]) {
  // The first and the last day of a request both count.
  const halves = leaves.flatMap(({ ApprovalRequestDetails }) =>
    ApprovalRequestDetails.filter((days) => days.aprdt_start_date <= ws_date && ws_date <= days.aprdt_end_date),
  )
  // Two requests on one day, such as one for each half, make it a whole day of leave, and so does
  // leave entered by hand, whatever was requested.
  return ws_pattern !== origins.leaveByHand && halves.length === 1 ? halves[0]!.aprdt_time_options : null
}

function describeShifts(plan: Plan, words: Words): string {
  // A range without a start yields nothing and is filtered out below; one with a start must have
  // an end. '13:00:00' to '14:00:00' becomes 'rest 13:00-14:00'.
  const show = (word: string, [start, end]: RangeFields) =>
    plan[start] && `${word} ${plan[start].slice(0, 5)}-${plan[end]!.slice(0, 5)}`.trim()
  return shiftFields
    .map(({ ranges: { regular, rest, early, ot } }, place) => {
      // `place` serves as the number of the shift, so `shiftFields` must keep its order. A
      // misplaced rest is left out of the mail.
      const isKept = !isMisplaced(plan, { shift: place as 0 | 1, name: 'rest' })
      return [show('', regular), isKept && show(words.rest, rest), show(words.ot, early), show(words.ot, ot)]
        .filter(Boolean)
        .join(', ')
    })
    .filter(Boolean)
    .join(' / ')
}
