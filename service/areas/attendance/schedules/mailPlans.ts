import { dayTypes, type Plan, type RangeFields, shiftFields } from '../../../../common/rules/plan.ts'
import type { Call } from '../../../core/call.ts'
import { logFault } from '../../../core/logFault.ts'
import { sql } from '../../../database/sql.ts'
import type { Period } from './periods.ts'
import { readPlans } from './storedPlans.ts'

const texts = {
  en: { title: 'Your work schedule', dayOff: 'Day off', holiday: 'Holiday', leave: 'Leave', rest: 'rest', ot: 'OT' },
  th: { title: 'ตารางงานของคุณ', dayOff: 'วันหยุด', holiday: 'วันหยุดนักขัตฤกษ์', leave: 'ลา', rest: 'พัก', ot: 'โอที' },
  zh: { title: '您的排班', dayOff: '休息日', holiday: '节假日', leave: '请假', rest: '休息', ot: '加班' },
}
type Words = (typeof texts)['en']

/** Sends each of some employees who has an address and plans his own days of a period, once these are stored. */
export async function mailPlans(call: Call, employeeIds: readonly number[], period: Period): Promise<void> {
  const { db, service, session, language } = call
  const words = texts[language]
  const readers = await db.rows<{ emp_id: number; emp_email: string }>(
    sql`select emp_id, emp_email from thp_employee where emp_id = any(${employeeIds}) and emp_email <> ''`,
  )
  const plans = await readPlans(call, employeeIds, ...period)
  const weekday = new Intl.DateTimeFormat(language, { weekday: 'short', timeZone: 'UTC' })
  const subject = `${words.title} ${period.map(showDate).join(' - ')}`
  const lineOf = (plan: Plan) =>
    `${weekday.format(new Date(plan.ws_date))} ${showDate(plan.ws_date)}: ${describe(plan, words)}`
  for (const { emp_id, emp_email } of readers) {
    const days = plans.filter((plan) => plan.ws_employee === emp_id).map(lineOf)
    if (!days.length) continue
    const text = [subject, '', ...days, '', session.company.name].join('\n')
    db.afterCommit(
      () =>
        void service.messenger
          .sendMail(emp_email, subject, text)
          .catch((error: Error) => logFault('A mail could not be sent', error, session)),
    )
  }
}

const showDate = (date: string) => date.split('-').reverse().join('/')

function describe(plan: Plan, words: Words): string {
  if (plan.ws_day_type1 === dayTypes.dayOff) return words.dayOff
  if (plan.ws_day_type1 === dayTypes.holiday) return words.holiday
  if (plan.ws_day_type1 !== dayTypes.work) return words.leave
  const show = (word: string, [start, end]: RangeFields) =>
    plan[start] && `${word} ${plan[start].slice(0, 5)}-${plan[end]!.slice(0, 5)}`.trim()
  return shiftFields
    .map(({ ranges: { regular, rest, early, ot } }) =>
      [show('', regular), show(words.rest, rest), show(words.ot, early), show(words.ot, ot)].filter(Boolean).join(', '),
    )
    .filter(Boolean)
    .join(' / ')
}
