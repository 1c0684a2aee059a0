import dayjs from 'dayjs'
import { language } from '../core/translations.ts'
import { companyTime } from '../device/companyTime.ts'

/**
 * A time or its label, and whose time that is where this device shows another: "09:02 (Malaysia Time)". Whoever works
 * abroad would else enter what his watch says.
 */
export function nameZone(text: string): string {
  const now = new Date()
  if (dayjs(now).format('HH:mm') === companyTime.show(now).format('HH:mm')) return text
  const names = new Intl.DateTimeFormat(language.current, { timeZone: companyTime.zone, timeZoneName: 'shortGeneric' })
  return `${text} (${names.formatToParts(now).find(({ type }) => type === 'timeZoneName')!.value})`
}
