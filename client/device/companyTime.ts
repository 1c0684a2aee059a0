import dayjs, { type Dayjs } from 'dayjs'
import utc from 'dayjs/plugin/utc.js'
import { wallAt } from '../../common/rules/wallClock.ts'
import { rightTime } from './rightTime.ts'

dayjs.extend(utc)

const record = 'companyTimeZone'

/** The device's own. A browser that can't tell its name makes one up, and then refuses that: its present offset holds. */
function deviceZone(): string {
  const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
  return timeZone && timeZone !== 'Etc/Unknown' ? timeZone : dayjs().format('Z')
}

/**
 * Days and times are those of the company, wherever its people are: who travels reads and enters what his colleagues at
 * home do.
 */
export const companyTime = {
  /** The time zone of the company that was last signed in to on this device; the device's own until one is known. */
  get zone(): string {
    return globalThis.localStorage?.getItem(record) ?? deviceZone()
  },

  /**
   * Takes the zone that comes with a sign-in. In place of one that this browser doesn't know the device's own holds, not
   * that of the company before.
   */
  learn(zone: string | undefined): void {
    if (!zone) return
    try {
      Intl.DateTimeFormat('en', { timeZone: zone })
      localStorage.setItem(record, zone)
    } catch {
      localStorage.removeItem(record)
    }
  },

  /** A moment as the company's clocks show it, to be written; a text without a zone stays as it is. Now when left out. */
  show(moment: string | number | Date = rightTime.now()): Dayjs {
    if (typeof moment === 'string' && !/:\d\d.*(Z|[+-]\d\d(:?\d\d)?)$/.test(moment)) return dayjs.utc(moment)
    const instant = new Date(moment).getTime()
    if (Number.isNaN(instant)) return dayjs.utc(Number.NaN)
    const { date, time } = wallAt(companyTime.zone, instant)
    return dayjs.utc(`${date}T${time}Z`)
  },
}
