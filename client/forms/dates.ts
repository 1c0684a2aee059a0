import dayjs from 'dayjs'
import { todayIn } from '../../common/rules/businessDays.ts'
import { companyTime } from '../device/companyTime.ts'

/** The date that it is at the company, wherever this device is. */
export const today = (): string => todayIn(companyTime.zone)

/** A date field keeps what was typed into it, also when that is no date. */
export const isDate = (value: unknown): value is string =>
  typeof value === 'string' && dayjs(value).format('YYYY-MM-DD') === value && dayjs(value).isValid()
