/*
 * Builds the form for one day's plan in parts: a frame with its buttons, a choice of day type, and
 * a block of fields for each shift. The fields read and write the `values` of the shown `DayModal`
 * directly, so no copy has to be merged back before saving. The tick boxes work differently: they
 * only report a press, and `ticked` on the screen decides which overtime times can be edited.
 */
import { Button, Checkbox } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { dayTypes, type RangeFields, shiftFields } from '../../../../common/rules/plan.ts'
import { KvField } from '../../../components/controls/KvField.tsx'
import { ButtonBar } from '../../../components/entry/ButtonBar.tsx'
import { t } from '../../../core/translations.ts'
import type { DayModal } from '../../../screens/attendance/schedules/DayModal.ts'
import { columnOf } from '../../../screens/attendance/schedules/lookUps.ts'
import styles from './DayFields.module.css'

interface FormProps {
  close: () => void
  /** Without it there is no such button. */
  save?: () => Promise<void>
  /**
   * Counts as true when left out; false keeps "Save" in view but disabled.
   */
  canSave?: boolean
  children: ReactNode
}

/** The fields of a page that slides over a planner's screen, above "Close" and "Save". */
export const SlideForm = ({ close, save, canSave = true, children }: FormProps) => (
  <div className={styles.form}>
    {children}
    <ButtonBar
      isModal
      start={
        <Button variant="default" onClick={close}>
          {t('Close')}
        </Button>
      }
    >
      {save && (
        <Button disabled={!canSave} onClick={() => void save()}>
          {t('Save')}
        </Button>
      )}
    </ButtonBar>
  </div>
)

/**
 * Serves both as the choices of the list and as the test in `DayTypeField` of whether the present
 * type is one of them.
 */
const offered = [
  { id: dayTypes.work, text: 'WorkDay' },
  { id: dayTypes.dayOff, text: 'DayOff' },
]

/** Work day or day off. A holiday or leave shows as what it is until one of them is chosen. */
export const DayTypeField = observer(function DayTypeField({ screen: { values } }: { screen: DayModal }) {
  // A holiday, for example, isn't in `offered`, so the field gets an empty record, shows the
  // placeholder and isn't mandatory. The type in `values` stays untouched until a choice is made,
  // which `changed` then writes there.
  const isOffered = offered.some(({ id }) => id === values.dayType)
  const placeholder = values.dayType === dayTypes.holiday ? 'Holiday' : 'Leave'
  return (
    <KvField
      above
      column={columnOf('dayType', 'Day Type', 'select', { data: offered, allowClear: false, placeholder }, isOffered)}
      record={isOffered ? values : {}}
      changed={(dayType) => Object.assign(values, { dayType })}
    />
  )
})

/**
 * The date is kept as year, month and day. `ShiftFields` passes false for the double shift, whose
 * date may stay empty.
 */
export const dateColumn = (id: string, mandatory = true) =>
  columnOf(id, 'Date', 'date', { dfFormat: 'YYYY-MM-DD' }, mandatory)

interface ShiftProps {
  screen: DayModal
  shift: 0 | 1
  /**
   * The box is drawn from `ticked`, so it moves only once the caller's function has changed the
   * entry there.
   */
  toggleEarly: () => void
  toggleOt: () => void
  /** For a shift that can be switched off, which then shows its heading alone. */
  switched?: { isOn: boolean; toggle: () => void }
}

/** Date, early overtime, hours and overtime of one shift. */
export const ShiftFields = observer(function ShiftFields({
  screen,
  shift,
  toggleEarly,
  toggleOt,
  switched,
}: ShiftProps) {
  const { values, ticked } = screen
  // Each range is a list of field names, start before end, and the name of its first field is also
  // its key in `ticked`. A range with a section title can be edited only while that entry is set.
  // Only the plain hours of shift 0 are mandatory: the overtime ranges have a section, and for
  // shift 1 `!shift` is false.
  const { early, regular, ot } = shiftFields[shift].ranges
  const title = t(shift ? 'Double Shift' : 'Regular Shift')
  const times = (range: RangeFields, titles: readonly string[], section?: string, toggle?: () => void) => (
    <div className={styles.times}>
      {section && <Checkbox aria-label={t(section)} checked={Boolean(ticked[range[0]])} onChange={toggle} />}
      {range.map((field, end) => (
        <KvField
          key={field}
          above
          column={columnOf(field, titles[end]!, 'time', { dfFormat: 'HH:mm' }, !section && !shift)}
          record={values}
          readOnly={Boolean(section) && !ticked[range[0]]}
        />
      ))}
    </div>
  )
  // Without `switched` the test gives undefined, which isn't false, so a shift that can't be
  // switched off keeps its fields in view.
  return (
    <div className={styles.shift} role="group" aria-label={title}>
      <h3>{switched ? <Checkbox label={title} checked={switched.isOn} onChange={switched.toggle} /> : title}</h3>
      {switched?.isOn !== false && (
        <>
          <KvField above column={dateColumn(shift ? 'doubleShiftDate' : 'regularShiftDate', !shift)} record={values} />
          {times(early, ['Start Early OT', 'End Early OT'], 'Early OT', toggleEarly)}
          {times(regular, ['Start Time', 'End Time'])}
          {times(ot, ['Start OT', 'End OT'], 'OT', toggleOt)}
        </>
      )}
    </div>
  )
})
