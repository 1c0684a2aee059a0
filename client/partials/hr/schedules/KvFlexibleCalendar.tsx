import dayjs from 'dayjs'
import { computed } from 'mobx'
import { observer } from 'mobx-react-lite'
import { startTransition, useEffect, useMemo, useState } from 'react'
import { t } from '../../../core/translations.ts'
import { today } from '../../../forms/dates.ts'
import { spokenFormat } from '../../../forms/spokenFormat.ts'
import type FlexibleWorkScheduleCalendarCtrl from '../../../screens/attendance/schedules/FlexibleWorkScheduleCalendarCtrl.ts'
import { type ShiftLabel, shiftLabels } from '../../../screens/attendance/schedules/shiftLabels.ts'
import type { CalendarEmployee, WeekCalendar } from '../../../screens/attendance/schedules/weekCalendar.ts'
import styles from './KvFlexibleCalendar.module.css'
import { moveByArrows } from './moveByArrows.ts'
import { ScheduleFormView } from './ScheduleFormView.tsx'

export const tableId = 'flexibleWorkScheduleCalendarTable'

/** More than fit on a large screen. */
const firstRows = 30

interface Props {
  screen: FlexibleWorkScheduleCalendarCtrl
  calendar: WeekCalendar
}

/** A week as a table: a row for each employee under his department, and under his row the day that is open. */
export function KvFlexibleCalendar({ screen, calendar }: Props) {
  // The rows that can be seen are drawn first; the others follow before anyone has scrolled to them.
  const [whole, setWhole] = useState<WeekCalendar>()
  useEffect(() => startTransition(() => setWhole(calendar)), [calendar])
  const everyone = calendar.department.flatMap(({ employees }) => employees)
  const drawn = new Set(whole === calendar ? everyone : everyone.slice(0, firstRows))
  return (
    <div className={styles.frame} {...moveByArrows}>
      <table id={tableId} className={styles.table}>
        {/* "Mon 1" is a Monday of February as of March 2027, and another week may be chosen already. */}
        <caption>
          <span>{tellWeek(calendar)}</span>
        </caption>
        <thead>
          <tr>
            <td />
            {calendar.days.map(({ date, text }) => (
              <th key={date} scope="col" aria-current={date === today() && 'date'}>
                {text}
              </th>
            ))}
          </tr>
        </thead>
        {calendar.department.map(({ id, name, employees }) => (
          <tbody key={id}>
            <tr>
              <th colSpan={8} scope="rowgroup">
                <span>{name || t('No department')}</span>
              </th>
            </tr>
            {employees
              .filter((employee) => drawn.has(employee))
              .map((employee) => (
                <EmployeeRow key={employee.empId} screen={screen} calendar={calendar} employee={employee} />
              ))}
          </tbody>
        ))}
      </table>
    </div>
  )
}

const tellWeek = ({ days }: WeekCalendar) =>
  [days[0]!, days.at(-1)!].map(({ date }) => dayjs(date).format(spokenFormat('D MMM YYYY'))).join(' – ')

/** The labels of a day's cell, never broken inside their times. The blank keeps them apart in a spreadsheet. */
const displayShiftLabel = (labels: readonly ShiftLabel[]) =>
  labels.map(({ text, tone }) => (
    <span key={text} data-tone={tone}>
      {text.match(/.+?: |.+/g)?.map((part) => (
        <span key={part}>{part}</span>
      ))}{' '}
    </span>
  ))

const EmployeeRow = observer(function EmployeeRow({
  screen,
  calendar,
  employee,
}: Props & { employee: CalendarEmployee }) {
  // Opening a day draws its own row again, not two hundred.
  const form = useMemo(
    () => computed(() => (screen.form?.employee === employee ? screen.form : undefined)),
    [screen, employee],
  ).get()
  const isFirst = employee === calendar.department[0]!.employees[0]
  return (
    <>
      <tr>
        <th scope="row">{employee.empTitle}</th>
        {calendar.days.map((day, place) => {
          const labels = employee.shift.filter(({ ws_date }) => ws_date === day.date).flatMap(shiftLabels)
          return (
            // The whole cell can be pressed, however high its neighbours make it.
            <td
              key={day.date}
              className={styles.day}
              data-open={form?.day === day || undefined}
              onClick={() => (form?.day === day ? screen.closeForm() : screen.openScheduleForm(employee, day))}
            >
              <button
                type="button"
                data-day={day.date}
                tabIndex={isFirst && !place ? 0 : -1}
                aria-label={[employee.empTitle, day.text, ...labels.map(({ text }) => text)].join(', ')}
                aria-expanded={form?.day === day}
              >
                {displayShiftLabel(labels)}
              </button>
            </td>
          )
        })}
      </tr>
      {form && (
        <tr print-hidden="">
          <td colSpan={8}>
            <ScheduleFormView key={form.day.date} screen={screen} form={form} />
          </td>
        </tr>
      )}
    </>
  )
})
