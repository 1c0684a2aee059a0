import { ActionIcon, Button } from '@mantine/core'
import { IconChevronLeft, IconChevronRight } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { t } from '../../../core/translations.ts'
import { today } from '../../../forms/dates.ts'
import type WorkScheduleCalendarCtrl from '../../../screens/attendance/schedules/WorkScheduleCalendarCtrl.ts'
import { DayView, MonthView, WeekView } from './CalendarViews.tsx'
import { CheckLine, EmployeeList } from './EmployeeList.tsx'
import { Dot } from './EventLine.tsx'
import styles from './MonthCalendar.module.css'

interface Props {
  screen: WorkScheduleCalendarCtrl
  /** A button before "Today". */
  children?: ReactNode
  /** The day list names only days off, and without signs. */
  isPlain?: boolean
}

const views = [
  ['day', 'Day', DayView],
  ['week', 'Week', WeekView],
  ['month', 'Month', MonthView],
] as const

/** The plans of a department by month, week or day, under the buttons that move through them. */
export const MonthCalendar = observer(function MonthCalendar({ screen, children, isPlain }: Props) {
  const [, , View] = views.find(([view]) => view === screen.calendarView)!
  return (
    <>
      <div className={styles.controls}>
        <ActionIcon
          variant="default"
          aria-label={t('Previous')}
          title={t('Previous')}
          onClick={() => void screen.move(-1)}
        >
          <IconChevronLeft size={18} stroke={1.6} aria-hidden />
        </ActionIcon>
        <h2 aria-live="polite">{screen.calendarTitle}</h2>
        <ActionIcon variant="default" aria-label={t('Next')} title={t('Next')} onClick={() => void screen.move(1)}>
          <IconChevronRight size={18} stroke={1.6} aria-hidden />
        </ActionIcon>
        <div className={styles.buttons}>
          {children}
          <ShortButton text="Today" press={() => void screen.show(today())} />
          <Button.Group>
            {views.map(([view, text]) => (
              <ShortButton
                key={view}
                text={text}
                isChosen={view === screen.calendarView}
                press={() => void screen.show(screen.openDate ?? screen.calendarDate, view)}
              />
            ))}
          </Button.Group>
        </div>
      </div>
      <View screen={screen} isPlain={isPlain} />
    </>
  )
})

/** A button that shows a single letter on phones. The chosen one keeps the focus, so it isn't really disabled. */
export const ShortButton = ({ text, press, isChosen }: { text: string; press: () => void; isChosen?: boolean }) => (
  <Button variant="default" className={styles.short} aria-label={t(text)} aria-disabled={isChosen} onClick={press}>
    <span>{t(text)}</span>
    <span>{t(`${text}Short`)}</span>
  </Button>
)

/** The department's employees with their colours; who is unticked is hidden. */
export const CalendarEmployees = observer(({ screen }: Pick<Props, 'screen'>) => (
  <EmployeeList>
    {screen.employees.map((employee) => (
      <CheckLine key={employee.emp_id} employee={employee} toggle={() => void screen.clickEmployeeItem(employee)}>
        <Dot color={screen.colors.get(employee.emp_id)} />
      </CheckLine>
    ))}
  </EmployeeList>
))
