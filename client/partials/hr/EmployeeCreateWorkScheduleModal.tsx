import { observer } from 'mobx-react-lite'
import { dayTypes } from '../../../common/rules/plan.ts'
import { KvField } from '../../components/controls/KvField.tsx'
import type EmployeeCreateWorkScheduleModalCtrl from '../../screens/attendance/schedules/EmployeeCreateWorkScheduleModalCtrl.ts'
import { columnOf } from '../../screens/attendance/schedules/lookUps.ts'
import { dateColumn, DayTypeField, ShiftFields, SlideForm } from './schedules/DayFields.tsx'

/** A new day for one employee. */
export default observer(function EmployeeCreateWorkScheduleModal({
  screen,
}: {
  screen: EmployeeCreateWorkScheduleModalCtrl
}) {
  const { values, isDouble } = screen
  return (
    <SlideForm
      close={() => screen.closeModalCreateWorkSchedule()}
      save={() => screen.createEmployeeWorkSchedule()}
      canSave={screen.canSave}
    >
      <KvField
        above
        column={columnOf('subEmpId', 'Employee', 'select', screen.employeeOptions, true)}
        record={values}
      />
      <DayTypeField screen={screen} />
      {values.dayType === dayTypes.dayOff ? (
        <KvField above column={dateColumn('restDate')} record={values} />
      ) : (
        <>
          <ShiftFields
            screen={screen}
            shift={0}
            toggleEarly={() => screen.disableEarlyOT1()}
            toggleOt={() => screen.disableOT1()}
          />
          <ShiftFields
            screen={screen}
            shift={1}
            toggleEarly={() => screen.disableEarlyOT2()}
            toggleOt={() => screen.disableOT2()}
            switched={{ isOn: isDouble, toggle: () => screen.disableDoubleShift() }}
          />
        </>
      )}
    </SlideForm>
  )
})
