import type { PeriodRow, ReportSubject } from '../../../common/actions/periodreports/periodReports.ts'
import { addDays, mondayOf, weekOf } from '../../../common/rules/businessDays.ts'
import type { Language } from '../../core/mailTexts.ts'

/** Locales by language; years are counted as on documents. */
const locales: Readonly<Record<Language, string>> = { en: 'en-GB', th: 'th-u-ca-gregory', zh: 'zh' }

/** A report of the last weeks may hold the same one of two years. */
const weekNames: Readonly<Record<Language, (week: number, year: number) => string>> = {
  en: (week, year) => `W${week} ${year}, `,
  th: (week, year) => `สัปดาห์ ${week}/${year}, `,
  zh: (week, year) => `${year}年第${week}周 `,
}

const writerOf = (language: Language, options: Intl.DateTimeFormatOptions) =>
  new Intl.DateTimeFormat(locales[language], { timeZone: 'UTC', ...options })

/**
 * Tells of a period by its first day, or hour, what a row shows in the reader's words and what the next level asks by.
 */
export function describePeriods(
  { level, period }: ReportSubject,
  language: Language,
): (start: string, addHour?: string) => Partial<PeriodRow> {
  // Such writers take long to make and serve all rows.
  const day = writerOf(language, { weekday: 'short', day: 'numeric', month: 'short' })
  const dates = writerOf(language, { day: 'numeric', month: 'short' })
  const month = writerOf(language, { month: 'long', year: 'numeric' })
  return (start, addHour) => {
    if (period === 'Today') return { hour: start, add_hour: addHour }
    const date = new Date(start)
    const { week, year } = weekOf(start)
    const monday = mondayOf({ week, year })
    const sunday = addDays(monday, 6)
    if (level === 'weekdays')
      return { hd_trandate: start, week_day: day.format(date), start_week: monday, end_week: sunday }
    if (period === 'Weekly')
      return {
        week_number: week,
        year_number: year,
        week_display: weekNames[language](week, year) + writeRange(dates, date, new Date(sunday), language),
      }
    const year_number = date.getUTCFullYear()
    return period === 'Monthly'
      ? { month_number: date.getUTCMonth() + 1, year_number, month_name: month.format(date) }
      : { year_number }
  }
}

/** Kept on one line, and without the years that a writer adds at their turn. */
function writeRange(dates: Intl.DateTimeFormat, from: Date, to: Date, language: Language): string {
  // The writer's Chinese range is "1/5 – 1/11", which reads as May and November beside day-first dates.
  if (language === 'zh') {
    const start = `${dates.format(from)}–`
    // Two whole dates are too wide for a phone's column.
    return from.getUTCMonth() === to.getUTCMonth()
      ? unbroken(`${start}${to.getUTCDate()}日`)
      : unbroken(start) + unbroken(dates.format(to))
  }
  const isOneYear = from.getUTCFullYear() === to.getUTCFullYear()
  const range = isOneYear ? dates.formatRange(from, to) : `${dates.format(from)} – ${dates.format(to)}`
  return range.replace(/\s/g, '\u00a0').replace('–', '\u2060–\u2060')
}

/** A line may end after any Chinese character, unless it is joined to the next. */
const unbroken = (text: string) => text.split('').join('\u2060')

/** First and last day of the week that begins on a Monday. */
export function describeWeek(monday: string, language: Language): { fromdate: string; todate: string } {
  const writer = writerOf(language, { dateStyle: 'medium' })
  return { fromdate: writer.format(new Date(monday)), todate: writer.format(new Date(addDays(monday, 6))) }
}
