import { observer } from 'mobx-react-lite'
import { KvField } from '../../components/controls/KvField.tsx'
import { PanelPage } from '../../components/PanelPage.tsx'
import { departmentOptions } from '../../forms/personnelOptions.ts'
import { columnOf } from '../../screens/attendance/schedules/lookUps.ts'
import type WorkScheduleCalendarAdminCtrl from '../../screens/attendance/schedules/WorkScheduleCalendarAdminCtrl.ts'
import { CalendarEmployees, MonthCalendar, ShortButton } from '../hr/schedules/MonthCalendar.tsx'

const department = columnOf('deptId', 'Department', 'select', departmentOptions)

/** The month calendar of any department. */
export default observer(function WorkScheduleCalendarView({ screen }: { screen: WorkScheduleCalendarAdminCtrl }) {
  return (
    <PanelPage
      title="Work Schedule Calendar (All Departments)"
      side={
        <>
          <KvField above column={department} record={screen.choice} changed={() => void screen.chooseDepartment()} />
          <CalendarEmployees screen={screen} />
        </>
      }
    >
      <MonthCalendar screen={screen} isPlain>
        {screen.canWrite && <ShortButton text="New" press={() => screen.newWorkSchedule()} />}
      </MonthCalendar>
    </PanelPage>
  )
})
