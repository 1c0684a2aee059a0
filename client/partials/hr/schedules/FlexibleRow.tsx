/*
 * Draws an employee's plan for one date as a row that can be edited in place. The day type picks
 * the sign at the head and decides whether anything is drawn and whether shifts follow. Switching
 * the day, removing the employee, doubling the shift and filling in a pattern go through the
 * screen, while the time fields work on the row itself. Both are observed, so a change redraws
 * what depends on it.
 */
import { Checkbox } from '@mantine/core'
import { IconArrowsExchange, IconBeach, IconBriefcase, IconFlag, IconTrash } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { dayTypes, shiftFields } from '../../../../common/rules/plan.ts'
import { ControlButton } from '../../../components/controls/ControlButton.tsx'
import { t } from '../../../core/translations.ts'
import type { FlexibleScheduleRow } from '../../../screens/attendance/schedules/flexibleRow.ts'
import type FlexibleWorkScheduleCtrl from '../../../screens/attendance/schedules/FlexibleWorkScheduleCtrl.ts'
import { rangesOf } from '../../../screens/attendance/schedules/formRanges.ts'
import { Mark, type MarkProps } from './EmployeeList.tsx'
import { shiftLabels } from '../../../screens/attendance/schedules/shiftLabels.ts'
import styles from './FlexibleRow.module.css'
import { PatternSelect, TimeRange } from './TimeRange.tsx'
import ranges from './TimeRange.module.css'

interface Props {
  screen: FlexibleWorkScheduleCtrl
  row: FlexibleScheduleRow
}

/**
 * Decides which day types have a row at all, and feeds the legend in this same order. A `Map`
 * compares keys without converting them, so a day type held as text wouldn't find its number.
 */
const dayMarks = new Map<unknown, MarkProps>([
  [dayTypes.work, { icon: IconBriefcase, text: 'WorkDay', tone: 'success' }],
  [dayTypes.dayOff, { icon: IconBeach, text: 'DayOff' }],
  [dayTypes.holiday, { icon: IconFlag, text: 'Holiday', tone: 'error' }],
])

/** Every sign of a row, for the legend. */
export const rowMarks: readonly MarkProps[] = [
  ...dayMarks.values(),
  { icon: IconArrowsExchange, text: 'SwitchWorkDay' },
  { icon: IconTrash, text: 'RemoveEmployee' },
]

/** One employee on the shown date: a work day with its shifts, or a single line. Leave isn't shown. */
export const FlexibleRow = observer(function FlexibleRow({ screen, row }: Props) {
  const mark = dayMarks.get(row.ws_day_type1)
  if (!mark) return null
  // With `onCreate` set, the sign is muted and the button that switches the day is left out, but
  // the employee can still be removed. A refusal is shown with the shift labels of `row.seen`, not
  // of the row as edited, and without labels if `seen` is a leave.
  return (
    <section className={styles.row} aria-label={row.empTitle} data-refused={Boolean(row.refusal) || undefined}>
      <header>
        <Mark {...mark} tone={row.onCreate ? 'muted' : mark.tone} />
        <h2>{row.empTitle}</h2>
        {screen.canWrite && !row.onCreate && (
          <ControlButton
            icon={IconArrowsExchange}
            title={t('SwitchWorkDay')}
            disabled={row.ws_day_type1 === dayTypes.holiday}
            press={() => screen.switchWorkDay(row)}
          />
        )}
        {screen.canWrite && (
          <ControlButton
            icon={IconTrash}
            title={t('RemoveEmployee')}
            press={() => screen.removeTag(row, screen.tab!)}
          />
        )}
      </header>
      {row.refusal && (
        <p role="alert">
          {t(row.refusal)}
          {row.seen.ws_day_type1 !== dayTypes.leave &&
            shiftLabels(row.seen).map(({ text }) => <b key={text}>{text}</b>)}
        </p>
      )}
      {row.ws_day_type1 === dayTypes.work && (
        <div className={ranges.shifts}>
          <Shift screen={screen} row={row} shift={0} />
          <Shift screen={screen} row={row} shift={1} />
        </div>
      )}
    </section>
  )
})

/**
 * The names must be among those `rangesOf` gives for both shifts, since the lookup below has no
 * fallback. The order here is the order on the page, and a range not listed, such as `otRest`,
 * isn't drawn in this row.
 */
const titles = [
  ['regular', 'Normal In'],
  ['rest', 'Rest Time'],
  ['early', 'EarlyOT'],
  ['ot', 'OT'],
] as const

/**
 * The regular shift always shows its fields; the double shift shows them only while `isDouble` is
 * set, with its heading as the check box for that.
 */
const Shift = observer(function Shift({ screen, row, shift }: Props & { shift: 0 | 1 }) {
  const title = t(shift ? 'Double Shift' : 'Regular Shift')
  const { canWrite, timePatterns } = screen
  // A chosen pattern fixes the times, yet ranges with a check box can still be switched on and
  // off. With no pattern everything is open, and without the right to write everything is locked,
  // whether or not there is a pattern.
  const locked = canWrite ? (row[shiftFields[shift].pattern] ? 'times' : undefined) : 'all'
  // Changing a time clears the mark of that range alone, so its message goes while those of other
  // ranges stay until they are changed too.
  return (
    <div className={ranges.shift} role="group" aria-label={title}>
      <h3>
        {shift ? (
          <Checkbox
            size="xs"
            label={title}
            checked={row.isDouble}
            disabled={!canWrite}
            onChange={() => screen.toggleDouble(row)}
          />
        ) : (
          title
        )}
      </h3>
      {(!shift || row.isDouble) && (
        <>
          <PatternSelect
            values={row}
            shift={shift}
            patterns={timePatterns}
            readOnly={!canWrite}
            chosen={(pattern) => screen.onFillTimePattern(row, shift, pattern)}
          />
          {titles.map(([name, text]) => (
            <TimeRange
              key={name}
              values={row}
              range={rangesOf(shift).find((range) => range.name === name)!}
              title={text}
              locked={locked}
              changed={({ mark }) => Object.assign(row, { [mark]: false })}
            />
          ))}
        </>
      )}
    </div>
  )
})
