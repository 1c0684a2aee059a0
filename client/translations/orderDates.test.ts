/*
 * Formats one Sunday morning through the plugin in English, Thai and Chinese: formats with a
 * month's name are reordered for the latter two, while a purely numeric one stays as it is.
 */
import dayjs from 'dayjs'
import 'dayjs/locale/th'
import 'dayjs/locale/zh-cn'
import { expect, it } from 'vitest'
import { orderDates } from './orderDates.ts'

dayjs.extend(orderDates)

it.each([
  ['MMM DD, YYYY HH:mm', 'Jan 04, 2026 09:05', '04 ม.ค. 2026 09:05', '2026年1月4日 09:05'],
  ['HH:mm, ddd, D MMM YYYY', '09:05, Sun, 4 Jan 2026', '09:05, อาทิตย์ 4 ม.ค. 2026', '09:05, 2026年1月4日 周日'],
  ['MMMM, YYYY', 'January, 2026', 'มกราคม 2026', '2026年1月'],
  ['DD/MM/YYYY', '04/01/2026', '04/01/2026', '04/01/2026'],
])('writes %s in the order of each language', (format, ...written) => {
  // A one-digit day and month show where Chinese drops the padding zero.
  const time = dayjs('2026-01-04 09:05')
  expect(['en', 'th', 'zh-cn'].map((locale) => time.locale(locale).format(format))).toEqual(written)
})
