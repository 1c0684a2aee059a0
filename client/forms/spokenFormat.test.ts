import 'dayjs/locale/th'
import 'dayjs/locale/zh-cn'
import dayjs from 'dayjs'
import { afterEach, expect, test } from 'vitest'
import { speak } from '../core/texts.ts'
import { spokenFormat } from './spokenFormat.ts'

afterEach(() => speak('en'))

test.each([
  ['en', 'MMM D, YYYY HH:mm', 'Dec 1, 2026 08:05'],
  ['th', 'MMM D, YYYY HH:mm', '1 ธ.ค. 2026 08:05'],
  ['th', 'MMMM, YYYY', 'ธันวาคม 2026'],
  ['zh', 'HH:mm, ddd, D MMM YYYY', '2026年12月1日 周二 08:05'],
  ['zh', 'MMMM YYYY', '2026年12月'],
  ['zh', 'D MMM', '12月1日'],
  ['zh', 'ddd DD/MM/YYYY', '周二 01/12/2026'],
])('in %s a day in "%s" reads "%s"', (language, format, text) => {
  speak(language)
  const day = dayjs('2026-12-01T08:05').locale(language === 'zh' ? 'zh-cn' : language)
  expect(day.format(spokenFormat(format))).toBe(text)
})
