import { Button } from '@mantine/core'
import dayjs, { type Dayjs } from 'dayjs'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { t } from '../../core/translations.ts'
import { today } from '../../forms/dates.ts'
import type { FieldProps } from '../fieldProps.ts'
import { Calendar } from './Calendar.tsx'
import { ControlFrame } from './ControlFrame.tsx'
import styles from './KvCalendarPicker.module.css'
import { useControl, useStartValue } from './useControl.ts'

export interface CalendarOptions {
  /** Shows the button that chooses this week. True when absent. */
  today?: boolean
  /** Day on which the calendar opens; today when absent. */
  default?: string | Date
  /** Earliest day that can be chosen. */
  minDate?: string | Date
}

/** A calendar on which a week is chosen. The value is its Monday and its Sunday, "YYYY-MM-DD". */
export const KvCalendarPicker = observer(function KvCalendarPicker(props: FieldProps<CalendarOptions>) {
  const { options = {} } = props
  const control = useControl(props)
  const [shown, setShown] = useState(() => dayjs(options.default ?? today()).format('YYYY-MM-DD'))
  const [firstWeek] = useState(thisWeek)
  useStartValue(props, firstWeek)
  const [monday = '', sunday = ''] = Array.isArray(control.value) ? (control.value as string[]) : []
  const choose = (date: string | null) => date && !control.readOnly && control.change(weekOf(dayjs(date)))
  return (
    <ControlFrame control={control}>
      <div id={control.element.id} role="group" aria-label={props.label} className={styles.calendar}>
        <Calendar
          withWeekNumbers
          value={null}
          date={shown}
          onDateChange={setShown}
          minDate={options.minDate}
          getDayProps={(date) => ({
            inRange: date >= monday && date <= sunday,
            firstInRange: date === monday,
            lastInRange: date === sunday,
          })}
          onChange={choose}
        />
        {options.today !== false && (
          <Button
            variant="subtle"
            onClick={() => {
              const [monday] = thisWeek()
              choose(monday)
              setShown(monday)
            }}
          >
            {t('Today')}
          </Button>
        )}
      </div>
    </ControlFrame>
  )
})

const thisWeek = () => weekOf(dayjs(today()))

function weekOf(day: Dayjs): [monday: string, sunday: string] {
  const monday = day.subtract((day.day() + 6) % 7, 'day')
  return [monday.format('YYYY-MM-DD'), monday.add(6, 'day').format('YYYY-MM-DD')]
}
