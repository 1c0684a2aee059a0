import dayjs from 'dayjs'
import { today } from '../../forms/dates.ts'
import { dateField } from './fields.ts'

/** The two dates of a search, neither of which can pass the other. */
export const rangeFields = [
  dateField('date_from', 'Date From', 'YYYY-MM-DD', { dfSyncDateStart: '#date_to', isPast: true }),
  dateField('date_to', 'Date To', 'YYYY-MM-DD', { dfSyncDateEnd: '#date_from', isPast: true }),
]

/** Their values for the present month. */
export const monthRange = () => ({
  date_from: dayjs(today()).startOf('month').format('YYYY-MM-DD'),
  date_to: dayjs(today()).endOf('month').format('YYYY-MM-DD'),
})
