/*
 * Draws the plans of a work schedule calendar by month, by week and by day. The views share the
 * screen's `events`, looked up by date string, and send presses back to the screen. The month
 * marks plans as dots and opens a list under the pressed day's week, the week stacks them in
 * columns, and the day lays them out as bars along 24 hours. Plans that are not worked are marked
 * apart in all three.
 */
import { VisuallyHidden } from '@mantine/core'
import dayjs from 'dayjs'
import { observer } from 'mobx-react-lite'
import { Fragment } from 'react'
import { addDays } from '../../../../common/rules/businessDays.ts'
import { minutesOfDay } from '../../../../common/rules/placeShifts.ts'
import { Hint } from '../../../components/Hint.tsx'
import { t } from '../../../core/translations.ts'
import { today } from '../../../forms/dates.ts'
import { spokenFormat } from '../../../forms/spokenFormat.ts'
import { eventColors } from '../../../screens/attendance/schedules/eventColors.ts'
import styles from './CalendarViews.module.css'
import { describe, Dot, EditButton, EventLine, type EventProps, isWorked, paint } from './EventLine.tsx'
import { moveByArrows } from './moveByArrows.ts'

/**
 * Each view finds its events itself, so the caller passes everything but the event.
 */
type Props = Omit<EventProps, 'event'>

/** Beyond this the colours repeat, and more dots tell no more than their number does. */
const mostDots = eventColors.length

/** Each day with a dot for every plan, hollow for who doesn't work; a pressed day lists them under its week. */
export const MonthView = observer(function MonthView({ screen, isPlain }: Props) {
  // `dates` has to come in whole weeks: the first seven give the headings, and a list can open
  // only after each seventh day. The key builds the grid anew whenever `calendarDate` changes.
  const { dates, events, openDate, calendarDate } = screen
  // With no open day the lookup uses '', which matches no date, so no list is drawn either.
  const opened = events.get(openDate ?? '') ?? []
  return (
    <div key={calendarDate} className={styles.month} {...moveByArrows}>
      {dates.slice(0, 7).map((date) => (
        <b key={date} aria-hidden>
          {dayjs(date).format('ddd')}
        </b>
      ))}
      {dates.map((date, place) => {
        // Only `calendarDate` can be reached with Tab, which makes the grid a single stop. The
        // first seven characters are year and month, so 2024-02-29 is outside in a March grid. The
        // number gives the full count even where the dots end in "…". What is seen in the button
        // is hidden from screen readers, which get the full date and count instead. After place 13
        // the slice takes places 7 to 13, the second week, and the list opens there if the open
        // day is among them.
        const planned = events.get(date) ?? []
        return (
          <Fragment key={date}>
            <button
              type="button"
              className={styles.date}
              data-day={date}
              data-outside={date.slice(0, 7) !== calendarDate.slice(0, 7) || undefined}
              tabIndex={date === calendarDate ? 0 : -1}
              aria-current={date === today() && 'date'}
              aria-expanded={date === openDate}
              onClick={() => screen.clickDay(date)}
            >
              <VisuallyHidden>
                {dayjs(date).format(spokenFormat('D MMMM YYYY'))}, {t('{{count}} schedules', { count: planned.length })}
              </VisuallyHidden>
              <time aria-hidden>{Number(date.slice(8))}</time>
              {planned.length > 0 && <small aria-hidden>{planned.length}</small>}
              <span aria-hidden>
                {planned.slice(0, mostDots).map((event) => (
                  <Dot key={event.empId} color={event.color} isFree={!isWorked(event)} />
                ))}
                {planned.length > mostDots && '…'}
              </span>
            </button>
            {place % 7 === 6 && dates.slice(place - 6, place + 1).includes(openDate ?? '') && (
              <ul
                ref={showFirst}
                className={styles.list}
                aria-label={dayjs(openDate).format(spokenFormat('D MMMM YYYY'))}
              >
                {opened.map((event) => (
                  <EventLine key={event.empId} screen={screen} event={event} isPlain={isPlain} />
                ))}
                {!opened.length && <li className={styles.none}>{t('No schedules on this day')}</li>}
              </ul>
            )}
          </Fragment>
        )
      })}
    </div>
  )
})

/** A list that opens under the edge of a phone would not be noticed. */
const showFirst = (list: HTMLElement | null) => list?.firstElementChild?.scrollIntoView({ block: 'nearest' })

/** Seven columns of plans. A department works the same hours, so these stand one under the other, not side by side. */
export const WeekView = observer(function WeekView({ screen }: Props) {
  // A date without an entry in `events` keeps its column, with an empty list.
  const { dates, events } = screen
  return (
    <div className={styles.week}>
      {dates.map((date) => (
        <div key={date}>
          <h3 aria-current={date === today() && 'date'}>{dayjs(date).format('ddd D')}</h3>
          <ul aria-label={dayjs(date).format(spokenFormat('D MMMM YYYY'))}>
            {events.get(date)?.map((event) => (
              <li key={event.empId} style={paint(event.color)} data-free={!isWorked(event) || undefined}>
                <button type="button" title={event.title} onClick={() => void screen.clickSchedule(event)}>
                  <span>{event.title}</span> <small>{describe(event).replace('/', ' / ')}</small>
                </button>
                <EditButton screen={screen} event={event} />
              </li>
            ))}
          </ul>
        </div>
      ))}
    </div>
  )
})

/** A bar for each plan along the hours of the day, those of the night before first. */
export const DayView = observer(function DayView({ screen }: Props) {
  const { calendarDate, events } = screen
  // Spans count minutes from the midnight that begins their own work date, so an end beyond
  // `minutesOfDay` runs into the next day. A plan from 22:00 to 06:00 spans 1320 to 1800 and is
  // kept; one ending exactly at midnight is not, as it would have no width here.
  const nights = events.get(addDays(calendarDate, -1))?.filter(({ span }) => span.end > minutesOfDay) ?? []
  // An employee can stand here twice, once for the night before and once for this day, which is
  // why the key below joins the employee with the work date.
  const shown = [...nights, ...(events.get(calendarDate) ?? [])]
  // An empty day gets a hint in place of a bare scale of hours.
  if (!shown.length) return <Hint text="No schedules on this day" />
  return (
    <div className={styles.day}>
      <div className={styles.hours} aria-hidden>
        {[0, 3, 6, 9, 12, 15, 18, 21].map((hour) => (
          <span key={hour}>{String(hour).padStart(2, '0')}</span>
        ))}
      </div>
      <ul>
        {shown.map((event) => {
          // Dates written year first compare correctly as strings. The plans of the night before
          // also get their weekday in front of the hours.
          const isBefore = event.workDate < calendarDate
          // Turns a minute into a percentage of the shown day, first moving the plans of the night
          // before back by one day, then holding the result between 0 and 100. For 1320 to 1800
          // from yesterday the start falls below zero and becomes 0, and the end is 360 of 1440
          // minutes, so 25: the bar covers midnight to 06:00.
          const share = (minute: number) =>
            Math.min(Math.max((minute - (isBefore ? minutesOfDay : 0)) / minutesOfDay, 0), 1) * 100
          // `inset` runs top, right, bottom, left, so the end has to be measured from the right
          // edge. A plan from 08:00 to 17:00 gives about 33.3 on the left and 100 − 70.8 = 29.2 on
          // the right. A shift of this day that passes midnight has its end held at 100, so its
          // bar reaches the right edge.
          const inset = `3px ${100 - share(event.span.end)}% 3px ${share(event.span.start)}%`
          return (
            <li key={`${event.empId} ${event.workDate}`} style={paint(event.color)}>
              <p>
                {event.title}{' '}
                <small>
                  {isBefore && dayjs(event.workDate).format('ddd ')}
                  {describe(event)}
                </small>
              </p>
              <div className={styles.track}>
                <i style={{ inset }} data-free={!isWorked(event) || undefined} />
              </div>
              <EditButton screen={screen} event={event} />
            </li>
          )
        })}
      </ul>
    </div>
  )
})
