import { addDays, firstOfMonth, mondayBefore, mondayOf, weekOf } from '../../../common/rules/businessDays.ts'
import type { ReportSubject } from '../../../common/actions/periodreports/periodReports.ts'
import { badRequest } from '../../core/appError.ts'
import type { ReportInput, Span } from './reportInput.ts'

/**
 * The days that a report is about. Its rows, its drills and the documents behind them all ask here, so they agree.
 * Weeks and months are the last 53 and 12, so that January has something to be compared with, and all that lie ahead:
 * in December most orders may be January's. A week belongs to the year that most of its days lie in.
 */
export function spanOf({ period }: Pick<ReportSubject, 'period'>, input: ReportInput, today: string): Span {
  const {
    hd_trandate: day,
    week = input.week_number,
    month_number: month,
    year = input.year_number ?? Number((day ?? today).slice(0, 4)),
  } = input
  if (year < 1900 || year > 9000) throw badRequest('There is no such year.', ['year'])
  if (day || period === 'Today') return [day ?? today, addDays(day ?? today, 1)]
  if (week !== undefined) {
    // Only some years have 53 weeks; 28 December lies in the last one.
    if (week < 1 || week > weekOf(`${year}-12-28`).week) throw badRequest('There is no such week.', ['week'])
    const monday = mondayOf({ week, year })
    return [monday, addDays(monday, 7)]
  }
  if (month !== undefined) {
    if (month < 1 || month > 12) throw badRequest('There is no such month.', ['month_number'])
    return [startOf(year, month), month === 12 ? startOf(year + 1, 1) : startOf(year, month + 1)]
  }
  const firsts = {
    Weekly: addDays(mondayBefore(today), -52 * 7),
    Monthly: firstOfMonth(today, -11),
    Yearly: '0001-01-01',
  }
  return [firsts[period], '9999-12-31']
}

const startOf = (year: number, month: number) => `${year}-${String(month).padStart(2, '0')}-01`
