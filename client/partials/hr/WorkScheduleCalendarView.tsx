/*
 * Lays out a month calendar with the choice of department and its employees at the side. The
 * select list keeps its value in `screen.choice` under `deptId` and hands the employees it reports
 * to `showEmployees`. The employee list and the calendar get nothing but the same screen, so that
 * object is what keeps them in step. The button for a new work schedule appears only for those who
 * may write.
 */
import { Button, Input } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { PanelPage } from '../../components/PanelPage.tsx'
import { KvDepartmentSelectList } from '../../components/selects/KvDepartmentSelectList.tsx'
import { t } from '../../core/translations.ts'
import type WorkScheduleCalendarCtrl from '../../screens/attendance/schedules/WorkScheduleCalendarCtrl.ts'
import { CalendarEmployees, MonthCalendar } from './schedules/MonthCalendar.tsx'

/** The month calendar of one of the user's departments. */
export default observer(function WorkScheduleCalendarView({ screen }: { screen: WorkScheduleCalendarCtrl }) {
  return (
    <PanelPage
      title="WorkScheduleCalendar"
      side={
        <>
          <div>
            <Input.Label htmlFor="dept" fz="xs" fw={600} c="var(--kv-ink2)" mb={4}>
              {t('Department')}
            </Input.Label>
            <KvDepartmentSelectList
              name="dept"
              record={screen.choice}
              field="deptId"
              employees={(employees) => void screen.showEmployees(employees)}
            />
          </div>
          <CalendarEmployees screen={screen} />
          {screen.canWrite && <Button onClick={() => screen.newWorkSchedule()}>{t('NEW WORK SCHEDULE')}</Button>}
        </>
      }
    >
      <MonthCalendar screen={screen} />
    </PanelPage>
  )
})
