import dayjs from 'dayjs'
import { dateField } from './fields.ts'

/** The two dates of a search, neither of which can pass the other. */
export const rangeFields = [
  dateField('date_from', 'Date From', 'YYYY-MM-DD', { dfSyncDateStart: '#date_to', isPast: true }),
  dateField('date_to', 'Date To', 'YYYY-MM-DD', { dfSyncDateEnd: '#date_from', isPast: true }),
]

/** Their values for the present month. */
export const monthRange = () => ({
  date_from: dayjs().startOf('month').format('YYYY-MM-DD'),
  date_to: dayjs().endOf('month').format('YYYY-MM-DD'),
})
