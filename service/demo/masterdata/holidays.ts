/*
 * Produces the holiday rows of two schemes, MY and TH, for a given year and the one after it. Days
 * with a fixed date repeat every year, while the moving ones are looked up by year and join the MY
 * scheme only. A year that `moving` doesn't list gets just its fixed days, so `holidays(2027)`
 * returns 2028 without them.
 */
import type { Row } from '../../core/call.ts'

/**
 * Dates are month and day as `MM-DD`, since `holiday` puts the year in front. `lastDay` gets the
 * same year as `date`, so a holiday can't run past 31 December.
 */
type Day = readonly [date: string, code: string, name: string, lastDay?: string]

/**
 * Both schemes share dates such as 01-01, and the `TH-` in the Thai codes keeps `hol_code` apart:
 * NEWYEAR-2026 and TH-NEWYEAR-2026.
 */
const fixed: Readonly<Record<string, readonly Day[]>> = {
  MY: [
    ['01-01', 'NEWYEAR', "New Year's Day"],
    ['05-01', 'LABOUR', 'Labour Day'],
    ['08-31', 'NATIONAL', 'National Day'],
    ['09-16', 'MALAYSIA', 'Malaysia Day'],
    ['12-25', 'CHRISTMAS', 'Christmas Day'],
  ],
  TH: [
    ['01-01', 'TH-NEWYEAR', 'วันขึ้นปีใหม่'],
    ['04-06', 'TH-CHAKRI', 'วันจักรี'],
    ['04-13', 'TH-SONGKRAN', 'วันสงกรานต์', '04-15'],
    ['05-01', 'TH-LABOUR', 'วันแรงงานแห่งชาติ'],
    ['10-23', 'TH-CHULA', 'วันปิยมหาราช'],
    ['12-05', 'TH-FATHER', 'วันพ่อแห่งชาติ'],
    ['12-10', 'TH-CONST', 'วันรัฐธรรมนูญ'],
  ],
}

/** Those that follow the moon, as far as they are known. */
const moving: Readonly<Record<number, readonly Day[]>> = {
  2026: [
    ['02-01', 'THAIPUSAM', 'Thaipusam'],
    ['02-17', 'CNY', 'Chinese New Year', '02-18'],
    ['03-21', 'AIDILFITRI', 'Hari Raya Aidilfitri', '03-22'],
    ['05-27', 'AIDILADHA', 'Hari Raya Haji'],
    ['05-31', 'WESAK', 'Wesak Day'],
    ['06-01', 'AGONG', "King's Birthday"],
    ['06-17', 'MUHARRAM', 'Awal Muharram'],
    ['08-25', 'MAULID', "Prophet Muhammad's Birthday"],
    ['11-08', 'DEEPAVALI', 'Deepavali'],
  ],
  2027: [
    ['01-22', 'THAIPUSAM', 'Thaipusam'],
    ['02-06', 'CNY', 'Chinese New Year', '02-07'],
    ['03-10', 'AIDILFITRI', 'Hari Raya Aidilfitri', '03-11'],
    ['05-17', 'AIDILADHA', 'Hari Raya Haji'],
    ['05-20', 'WESAK', 'Wesak Day'],
    ['06-06', 'MUHARRAM', 'Awal Muharram'],
    ['06-07', 'AGONG', "King's Birthday"],
    ['08-15', 'MAULID', "Prophet Muhammad's Birthday"],
    ['10-28', 'DEEPAVALI', 'Deepavali'],
  ],
}

/** Holidays of a year and the next. */
export const holidays = (first: number): Row[] =>
  [first, first + 1].flatMap((year) => [
    ...[...fixed.MY!, ...(moving[year] ?? [])].map((day) => holiday(year, 'MY', day)),
    ...fixed.TH!.map((day) => holiday(year, 'TH', day)),
  ])

/**
 * Without a last day the holiday ends on the day it starts. For 2026, TH-SONGKRAN becomes
 * TH-SONGKRAN-2026, from 2026-04-13 to 2026-04-15. The year in the code keeps the two years of one
 * call distinct.
 */
const holiday = (year: number, scheme: string, [date, code, name, lastDay = date]: Day): Row => ({
  hol_code: `${code}-${year}`,
  hol_name: name,
  hol_scheme_id: scheme,
  hol_datehols: `${year}-${date}`,
  hol_datehols_to: `${year}-${lastDay}`,
})
