import dayjs from 'dayjs'
import { todayIn } from '../../common/rules/businessDays.ts'
import { companyTime } from '../device/companyTime.ts'
import { rightTime } from '../device/rightTime.ts'

/** The date that it is at the company, wherever this device is, and whatever its clock says. */
export const today = (timeZone = companyTime.zone): string => todayIn(timeZone, new Date(rightTime.now()))

/** A date field keeps what was typed into it, also when that is no date. */
export const isDate = (value: unknown): value is string =>
  typeof value === 'string' && dayjs(value).format('YYYY-MM-DD') === value && dayjs(value).isValid()
