/*
 * Holds the two inputs that the flexible row and the form of the week calendar share: a time range
 * and the choice of a time pattern. Both work on the plan they are given, under field names taken
 * from the range or from `shiftFields`. The caller decides what follows from a change, such as
 * clearing a mark or filling in the times of a pattern.
 */
import { Checkbox } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { type Plan, shiftFields } from '../../../../common/rules/plan.ts'
import { KvTimeSelect } from '../../../components/controls/KvTimeSelect.tsx'
import { KvSelectList } from '../../../components/selects/KvSelectList.tsx'
import type { Row } from '../../../core/resource.ts'
import { t } from '../../../core/translations.ts'
import { type FormRange, isIncomplete, isShow } from '../../../screens/attendance/schedules/formRanges.ts'
import styles from './TimeRange.module.css'

interface Props {
  values: Plan
  range: FormRange
  /** Translation key. */
  title: string
  /** The times can't be changed; with "all" the range can't be switched either. */
  locked?: 'times' | 'all'
  /**
   * Called when one of the two times changes, but not when the check box is pressed; that goes
   * straight to `isShow`.
   */
  changed: (range: FormRange) => void
}

/** From and to of one range, behind its check box if it has one. */
export const TimeRange = observer(function TimeRange({ values, range, title, locked, changed }: Props) {
  // These are names of fields in `values`, except `message`, which is a translation key. A range
  // without `flag` has no check box and always shows its times. `mark` names the field that says
  // the range is wrong.
  const { fields, flag, mark, message } = range
  const isWrong = Boolean(values[mark])
  // End 0 is "from" and 1 is "to". The employee is part of the name because several rows on one
  // page can hold the same field.
  const time = (end: 0 | 1) => (
    <KvTimeSelect
      name={`${fields[end]}_${values.ws_employee}`}
      record={values}
      field={fields[end]}
      label={`${t(title)}, ${t(end ? 'to time' : 'from time')}`}
      readOnly={Boolean(locked)}
      isWrong={isWrong}
      changed={() => changed(range)}
    />
  )
  // An unticked range hides its times but not its message, which depends on the mark alone. An
  // incomplete range shows its own message, and a marked range that is complete shows "Invalid
  // data."
  return (
    <div className={styles.range}>
      {flag ? (
        <Checkbox
          size="xs"
          label={t(title)}
          checked={Boolean(values[flag])}
          disabled={locked === 'all'}
          onChange={() => isShow(values, range)}
        />
      ) : (
        <span>{t(title)}</span>
      )}
      {Boolean(!flag || values[flag]) && (
        <div className={styles.times}>
          {time(0)}
          <span aria-hidden>{t('ShiftOut')}</span>
          {time(1)}
        </div>
      )}
      {isWrong && <p>{t(isIncomplete(values, range) ? message : 'Invalid data.')}</p>}
    </div>
  )
})

interface PatternProps {
  values: Plan
  shift: 0 | 1
  patterns: readonly Row[]
  /**
   * When left out, the field asks the user to select a pattern; the week form passes its own text
   * for times that were customised.
   */
  placeholder?: string
  readOnly?: boolean
  /** Gets the record of the chosen pattern, nothing when the choice was cleared. */
  chosen: (pattern?: Row) => void
}

/** The time pattern of one shift. */
export const PatternSelect = ({ values, shift, patterns, placeholder, readOnly, chosen }: PatternProps) => (
  <KvSelectList
    name={`${shiftFields[shift].pattern}_${values.ws_employee}`}
    record={values}
    field={shiftFields[shift].pattern}
    label={t('Time Pattern')}
    readOnly={readOnly}
    options={{
      data: patterns,
      optId: 'wpt_id',
      optText: ['wpt_code', 'wpt_name1'],
      placeholder: placeholder ?? 'Select Time Pattern',
      afterSelected: ({ added }) => chosen(added?.row),
    }}
  />
)
