import '@mantine/dates/styles.css'
import { DatePicker, type DatePickerProps } from '@mantine/dates'
import dayjs from 'dayjs'
import { t } from '../../core/translations.ts'
import { today } from '../../forms/dates.ts'
import { spokenFormat } from '../../forms/spokenFormat.ts'
import styles from './Calendar.module.css'

/** The calendar of all date controls: weeks from Monday, months and days in the display language. */
export const Calendar = ({ getDayProps, ...props }: DatePickerProps) => (
  <DatePicker
    classNames={{
      day: styles.day,
      weekday: styles.small,
      weekNumber: styles.small,
      calendarHeaderControl: styles.turn,
      calendarHeaderLevel: styles.month,
    }}
    locale={dayjs.locale()}
    monthLabelFormat={spokenFormat('MMMM YYYY')}
    firstDayOfWeek={1}
    highlightToday
    // Abroad, this device's day may be another than the company's. Only null takes the control's own mark away.
    getDayProps={(date) => ({ ...getDayProps?.(date), 'data-today': (date === today() || null) as true })}
    ariaLabels={{
      nextMonth: t('Next'),
      previousMonth: t('Previous'),
      nextYear: t('Next'),
      previousYear: t('Previous'),
      nextDecade: t('Next'),
      previousDecade: t('Previous'),
    }}
    {...props}
  />
)
