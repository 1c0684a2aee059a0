import { workSchedule } from '../../../../common/dictionary/people/workSchedule.ts'
import { badRequest } from '../../../core/appError.ts'
import { parse } from '../../../entities/conditions.ts'

/** First and last date, both included. */
export type Period = readonly [from: string, to: string]

/** Two dates that a client sent; 400 when one can't be read or the second lies before the first. */
export function readPeriod([first, last]: readonly unknown[]): Period {
  const [from, to] = [first, last].map((date) => parse(workSchedule, 'ws_date', date ?? '')) as [string, string]
  if (to < from) throw badRequest('The period ends before it starts.')
  return [from, to]
}

/** The first date of a month, counted from 1; 400 when there is no such month. */
export function readMonth(year: number, month: number): string {
  if (year < 1000 || year > 9998 || month < 1 || month > 12) throw badRequest('There is no such period.')
  return `${year}-${String(month).padStart(2, '0')}-01`
}
