import { Text } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { dayTypes } from '../../../common/rules/plan.ts'
import { momentFormat } from '../../forms/momentFormat.ts'
import type EmployeeWorkScheduleModalCtrl from '../../screens/attendance/schedules/EmployeeWorkScheduleModalCtrl.ts'
import { DayTypeField, ShiftFields, SlideForm } from './schedules/DayFields.tsx'

/** The day that was picked in a month calendar. */
export default observer(function EmployeeWorkScheduleModal({ screen }: { screen: EmployeeWorkScheduleModalCtrl }) {
  const isWorkDay = screen.values.dayType === dayTypes.work
  const canSave = isWorkDay || screen.values.dayType === dayTypes.dayOff
  return (
    <SlideForm
      close={() => screen.closeModalEmployeeWorkSchedule()}
      save={canSave ? () => screen.updateEmployeeWorkSchedule() : undefined}
    >
      <Text>
        <b>{momentFormat(screen.workDate, 'DD/MM/YYYY')}</b> · {screen.event.title}
      </Text>
      <DayTypeField screen={screen} />
      {isWorkDay && (
        <ShiftFields
          screen={screen}
          shift={0}
          toggleEarly={() => screen.toggleEnableEarlyOT1()}
          toggleOt={() => screen.toggleEnableOT1()}
        />
      )}
      {isWorkDay && (
        <ShiftFields
          screen={screen}
          shift={1}
          toggleEarly={() => screen.toggleEnableEarlyOT2()}
          toggleOt={() => screen.toggleEnableOT2()}
        />
      )}
    </SlideForm>
  )
})
