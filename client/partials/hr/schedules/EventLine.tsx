/*
 * Draws the pieces that calendar entries are made of: a coloured dot, an edit button and a whole
 * line of a day's list. The wording hangs on one question, whether the entry is a work day: if so
 * its times are told, otherwise the name of its kind of day. Pressing a line or its pencil only
 * hands the event to the screen, which does the rest.
 */
import { IconCalendarCheck, IconCalendarX, IconPencil } from '@tabler/icons-react'
import type { CSSProperties } from 'react'
import { dayTypes, formerLeaves } from '../../../../common/rules/plan.ts'
import { ControlButton } from '../../../components/controls/ControlButton.tsx'
import { t } from '../../../core/translations.ts'
import type { EventColor } from '../../../screens/attendance/schedules/eventColors.ts'
import { type ScheduleCalendarEvent, showShifts } from '../../../screens/attendance/schedules/scheduleEvent.ts'
import type WorkScheduleCalendarCtrl from '../../../screens/attendance/schedules/WorkScheduleCalendarCtrl.ts'
import styles from './CalendarViews.module.css'

export interface EventProps {
  screen: WorkScheduleCalendarCtrl
  event: ScheduleCalendarEvent
  /**
   * Leaves out the signs, always puts the description in brackets, and narrows which free days are
   * described.
   */
  isPlain?: boolean
}

/** Hands an employee's colour to the style sheet. */
export const paint = (color?: EventColor) => ({ '--base': color?.base, '--border': color?.border }) as CSSProperties

export const isWorked = ({ data }: ScheduleCalendarEvent): boolean => data.work_day_type === dayTypes.work

/** The times of a work day, else what kind of day it is. */
export const describe = (event: ScheduleCalendarEvent): string =>
  isWorked(event) ? showShifts(event.data) : t(freeDays[event.data.work_day_type] ?? 'Leave')

/**
 * The later entries win if `formerLeaves` has the same key. `describe` calls a type that is
 * missing here "Leave", while the full list in `EventLine` uses the same table to decide whether
 * to describe a free day at all.
 */
const freeDays: Readonly<Record<number, string>> = {
  ...formerLeaves,
  [dayTypes.holiday]: 'Holiday',
  [dayTypes.dayOff]: 'Day off',
}

/**
 * False becomes undefined so that the attribute is left out; React would otherwise write it as the
 * text "false".
 */
export const Dot = ({ color, isFree }: { color?: EventColor; isFree?: boolean }) => (
  <i className={styles.dot} style={paint(color)} data-free={isFree || undefined} />
)

export const EditButton = ({ screen, event }: EventProps) =>
  screen.canWrite && <ControlButton icon={IconPencil} title={t('Edit')} press={() => screen.editSchedule(event)} />

/** One plan in the list under a day of the month. */
export function EventLine({ screen, event, isPlain }: EventProps) {
  const type = event.data.work_day_type
  // In the full list a free day that `freeDays` doesn't know shows its title alone. The plain list
  // asks for a day off or a former leave instead, so being a holiday isn't enough there to be
  // described.
  const isNamed = isWorked(event) || (isPlain ? type === dayTypes.dayOff || type in formerLeaves : type in freeDays)
  const Sign = isWorked(event) ? IconCalendarCheck : IconCalendarX
  return (
    <li>
      <button type="button" onClick={() => void screen.clickSchedule(event)}>
        <Dot color={event.color} />
        {event.title}{' '}
        {isNamed && (
          <small>
            {!isPlain && <Sign size={16} stroke={1.6} aria-hidden />}
            {isWorked(event) || isPlain ? `(${describe(event)})` : describe(event)}
          </small>
        )}
      </button>
      <EditButton screen={screen} event={event} />
    </li>
  )
}
