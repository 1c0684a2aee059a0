import type { Dayjs } from 'dayjs'
import type { ClockRecord, RawClock } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { clockFrom } from '../../../../common/actions/attendance/clocks/timeSheet.ts'
import { decodeSegment } from '../../../../common/rules/clockCodes.ts'
import { companyTime } from '../../../device/companyTime.ts'
import { rightTime } from '../../../device/rightTime.ts'

export interface Position {
  latitude: number
  longitude: number
}

/** A clock record from what its road knows; the rest is as for a station without a position. */
export const clockRecord = (known: Partial<ClockRecord> & Pick<ClockRecord, 'clockfrom'>): ClockRecord => ({
  emp_code: 0,
  datetime: null,
  is_sync: '0',
  location_id: '0',
  ip_address: '',
  mac_address: '00-00-00-00-00-00',
  latitude: 0,
  longitude: 0,
  ...known,
})

/** The clock that the segments of a phone's code stand for; none when they can't be read. */
export function readPhoneCode([location_id, time, token, latitude = '0', longitude = '0']: readonly string[]) {
  const [datetime, userBearer] = [decodeSegment(time), decodeSegment(token)]
  if (!datetime || !userBearer) return undefined
  return clockRecord({ clockfrom: clockFrom.phoneCode, location_id, datetime, userBearer, latitude, longitude })
}

/** The present as records and the device's stores write it. */
export const utcNow = (): string => new Date(rightTime.now()).toISOString().slice(0, 19).replace('T', ' ')

/** The same read again, as the company's clocks showed it. Older versions ended it with a Z. */
export const showKept = (datetime?: string | null): Dayjs =>
  companyTime.show(datetime?.replace(' ', 'T').replace(/Z?$/, 'Z'))

/** When a raw clock was made, as ISO text. */
export const instantOf = ({ clock_date, clock_time }: Omit<RawClock, 'clock_empid'>): string =>
  `${clock_date.slice(0, 10)}T${clock_time}Z`
