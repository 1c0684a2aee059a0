import dayjs, { type Dayjs } from 'dayjs'
import utc from 'dayjs/plugin/utc.js'
import { wallAt } from '../../common/rules/wallClock.ts'

dayjs.extend(utc)

const record = 'companyTimeZone'

/**
 * Days and times are those of the company, wherever its people are: who travels reads and enters what his colleagues at
 * home do.
 */
export const companyTime = {
  /** The time zone of the company that was last signed in to on this device; the device's own until one is known. */
  get zone(): string {
    return globalThis.localStorage?.getItem(record) ?? Intl.DateTimeFormat().resolvedOptions().timeZone
  },

  /** Takes the zone that comes with a sign-in. One that this browser doesn't know is passed over. */
  learn(zone: string | undefined): void {
    try {
      if (zone) Intl.DateTimeFormat('en', { timeZone: zone })
    } catch {
      return
    }
    if (zone) localStorage.setItem(record, zone)
  },

  /** A moment as the company's clocks show it, to be written; a text without a zone stays as it is. Now when left out. */
  show(moment: string | number | Date = Date.now()): Dayjs {
    if (typeof moment === 'string' && !/:\d\d.*(Z|[+-]\d\d(:?\d\d)?)$/.test(moment)) return dayjs.utc(moment)
    const instant = new Date(moment).getTime()
    if (Number.isNaN(instant)) return dayjs.utc(Number.NaN)
    const { date, time } = wallAt(companyTime.zone, instant)
    return dayjs.utc(`${date}T${time}Z`)
  },
}
