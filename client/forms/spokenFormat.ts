import { spoken } from '../core/texts.ts'

/** Puts the parts of an English date format that names its month in the order of the display language. */
export function spokenFormat(format: string): string {
  if (spoken() === 'en' || !format.includes('MMM')) return format
  const [weekday, day, month, year, time] = [/d+/, /D+/, /M+/, /Y+/, /H[Hms:]+/].map((part) => part.exec(format)?.[0])
  const parts =
    spoken() === 'zh'
      ? [`${year ? 'YYYY年' : ''}M月${day ? 'D日' : ''}`, weekday, time]
      : [weekday, day, month, year, time]
  return parts.filter(Boolean).join(' ')
}
