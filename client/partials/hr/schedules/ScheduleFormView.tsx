/*
 * Shows the form for the day that is open in the week table, either as two folding shifts or as a
 * day off with its leave fields. The switch at the top chooses between them through
 * `workDayToggle`. What is entered goes into the form's `dataSet`, and the form is told of each
 * changed time or leave field so that it can follow up. Saving and closing are left to the screen.
 */
import { Button, Switch } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { useEffect, useRef } from 'react'
import { KvField } from '../../../components/controls/KvField.tsx'
import { FoldingPanel } from '../../../components/entry/FoldingPanel.tsx'
import type { SelectListOptions } from '../../../components/selects/choiceProps.ts'
import { t } from '../../../core/translations.ts'
import { leaveTypeOptions } from '../../../forms/personnelOptions.ts'
import type FlexibleWorkScheduleCalendarCtrl from '../../../screens/attendance/schedules/FlexibleWorkScheduleCalendarCtrl.ts'
import { fillShift, rangesOf } from '../../../screens/attendance/schedules/formRanges.ts'
import { columnOf } from '../../../screens/attendance/schedules/lookUps.ts'
import type { ScheduleForm } from '../../../screens/attendance/schedules/ScheduleForm.ts'
import styles from './ScheduleFormView.module.css'
import { PatternSelect, TimeRange } from './TimeRange.tsx'
import ranges from './TimeRange.module.css'

interface Props {
  screen: FlexibleWorkScheduleCalendarCtrl
  form: ScheduleForm
}

/** The open day of the week calendar. It takes the focus, and gives it back to its cell. */
export const ScheduleFormView = observer(function ScheduleFormView({ screen, form }: Props) {
  const { dataSet, day, employee } = form
  const frame = useRef<HTMLDivElement>(null)
  // Runs when the form appears, not at each redraw. The week table keys this component by date, so
  // opening another day of the same employee mounts it anew and the focus is handled for that
  // day's cell.
  useEffect(() => {
    // Has to be read before the focus moves, or the cleanup would hold an input of this form
    // instead of the cell that was pressed.
    const cell = document.activeElement as HTMLElement | null
    // Scrolling is held back here because the next line brings the whole form into view, moving
    // the page no further than needed.
    frame.current?.querySelector('input')?.focus({ preventScroll: true })
    frame.current?.scrollIntoView({ block: 'nearest' })
    return () => {
      // Removing a focused input drops the focus to the body, and only then is it given back. If
      // the planner has already moved on to another cell, the focus stays there.
      if (document.activeElement === document.body) cell?.focus()
    }
  }, [])
  // "SAVE" is left out, not disabled, unless the user may write and the form can be saved; "CLOSE"
  // is there in either case.
  return (
    <div
      ref={frame}
      className={styles.form}
      role="form"
      aria-label={`${employee.empTitle}, ${day.text}`}
      onKeyDown={({ key, target }) => {
        // Escape pressed in a select or another control with a list of its own is meant for that
        // list. Without this test the same key would also close the form.
        const isInList = (target as HTMLElement).matches('[role="combobox"], [data-mantine-stop-propagation="true"]')
        if (key === 'Escape' && !isInList) screen.closeForm()
      }}
    >
      <header>
        <h2>{day.text}</h2>
        <Switch
          label={t('WorkDay')}
          withThumbIndicator={false}
          checked={dataSet.workDayToggle}
          disabled={!screen.canWrite}
          onChange={(event) => form.toggleDayType(event.currentTarget.checked)}
        />
      </header>
      {dataSet.workDayToggle ? (
        <div className={ranges.shifts}>
          <Shift screen={screen} form={form} shift={0} />
          <Shift screen={screen} form={form} shift={1} />
        </div>
      ) : (
        <DayOff form={form} canWrite={screen.canWrite} />
      )}
      <footer>
        <Button variant="default" onClick={() => screen.closeForm()}>
          {t('CLOSE')}
        </Button>
        {screen.canWrite && form.canSave && <Button onClick={() => void screen.save()}>{t('SAVE')}</Button>}
      </footer>
    </div>
  )
})

/**
 * Keyed by the name of the range. Each range that gets drawn needs an entry, as there is no
 * fallback title.
 */
const titles: Readonly<Record<string, string>> = {
  regular: 'Normal In',
  rest: 'Rest Time In',
  ot: 'OT In',
  otRest: 'OT Rest Time In',
  early: 'Early OT In',
}

const Shift = observer(function Shift({ screen, form, shift }: Props & { shift: 0 | 1 }) {
  // `isOpen` holds one entry for each shift, 0 for the regular and 1 for the double one, and the
  // panel flips its entry in place.
  const { dataSet, isOpen } = form
  const title = t(shift ? 'Double Shift' : 'Regular Shift')
  // One marked range is enough to keep the panel open whatever `isOpen` says, so that its message
  // can't be folded away.
  const isMarked = rangesOf(shift).some(({ mark }) => dataSet[mark])
  // Choosing a pattern fills the shift in `dataSet`, while editing a time calls `changeTime`. The
  // rest within overtime appears only while `isRegOt` is set. Clearing and moving up are offered
  // for the double shift alone.
  return (
    <div className={styles.shift} role="group" aria-label={title}>
      <FoldingPanel title={title} isOpen={isOpen[shift] || isMarked} toggle={() => (isOpen[shift] = !isOpen[shift])}>
        <div className={ranges.shift}>
          <PatternSelect
            values={dataSet}
            shift={shift}
            patterns={screen.timePatterns}
            placeholder={form.isCustom[shift] ? 'Custom Time Pattern' : undefined}
            readOnly={!screen.canWrite}
            chosen={(pattern) => fillShift(dataSet, shift, pattern)}
          />
          {rangesOf(shift)
            .filter(({ name }) => name !== 'otRest' || dataSet.isRegOt)
            .map((range) => (
              <TimeRange
                key={range.name}
                values={dataSet}
                range={range}
                title={titles[range.name]!}
                locked={screen.canWrite ? undefined : 'all'}
                changed={() => form.changeTime(shift)}
              />
            ))}
          {shift === 1 && screen.canWrite && (
            <footer>
              <Button variant="subtle" onClick={() => form.doubleShiftClear()}>
                {t('Clear')}
              </Button>
              <Button variant="subtle" onClick={() => form.doubleShiftMoveUp()}>
                {t('Move to Regular Shift')}
              </Button>
            </footer>
          )}
        </div>
      </FoldingPanel>
    </div>
  )
})

/** A free day, or the leave that is asked for in its place. */
export const DayOff = observer(function DayOff({ form, canWrite }: { form: ScheduleForm; canWrite: boolean }) {
  // The fields are read-only when the form can't be saved, even for a user who may write.
  const { dataSet } = form
  const leaveOptions = {
    ...leaveTypeOptions,
    placeholder: 'Day Off',
    // Clearing the choice brings no `added`, so the heading falls back to "Day Off". The key is
    // stored untranslated, and the heading translates it when drawn.
    afterSelected: ({ added }) => (form.dayOffTitle = added?.text ?? 'Day Off'),
  } satisfies SelectListOptions
  // The kind of leave comes first, and the form supplies the columns after it. A change in any of
  // them, the kind included, ends in `changeLeave`.
  const columns = [columnOf('aprdt_objective', 'aprdt_objective', 'select', leaveOptions), ...form.leaveColumns]
  return (
    <div className={styles.dayOff}>
      <h3>{t(form.dayOffTitle)}</h3>
      {columns.map((column) => (
        <KvField
          key={column.id}
          above
          column={column}
          record={dataSet}
          readOnly={!canWrite || !form.canSave}
          changed={() => form.changeLeave()}
        />
      ))}
    </div>
  )
})
