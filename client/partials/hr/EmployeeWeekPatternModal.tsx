import { KvField } from '../../components/controls/KvField.tsx'
import type EmployeeWeekPatternModalCtrl from '../../screens/attendance/schedules/EmployeeWeekPatternModalCtrl.ts'
import { columnOf } from '../../screens/attendance/schedules/lookUps.ts'
import { SlideForm } from './schedules/DayFields.tsx'

const patterns = {
  model: 'WeeklyPattern',
  optId: 'wpd_id',
  optText: ['wpd_code', 'wpd_name1'],
  sorting: { column: 'wpd_code' },
  placeholder: 'Select Week Pattern',
}
const pattern = columnOf('emp_workpattern_day', 'WeeklyPattern', 'select', patterns, true)

/** The week pattern of one employee. */
export default function EmployeeWeekPatternModal({ screen }: { screen: EmployeeWeekPatternModalCtrl }) {
  return (
    <SlideForm close={() => screen.closeModalEmployeeWeekPattern()} save={() => screen.updateWeekPattern()}>
      <KvField above column={pattern} record={screen.values} />
    </SlideForm>
  )
}
