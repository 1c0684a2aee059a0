/*
 * Lays out the punctuality page: search box with filter and employee list at the side, two legends
 * below it, and the table in the page. The search goes to the screen, which yields timesheets for
 * the table and a status per employee for the list. The same status marks serve the list and the
 * first legend, so both show the same icon and text. A given selector adds a choice to the search
 * box and takes one mark out of the legend.
 */
import {
  IconAlarm,
  IconAlarmOff,
  IconAlarmPlus,
  IconCalendarEvent,
  IconDoorExit,
  IconSquareFilled,
  IconUser,
} from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { KvField } from '../../../components/controls/KvField.tsx'
import { KvSearchBox } from '../../../components/KvSearchBox.tsx'
import { PanelPage } from '../../../components/PanelPage.tsx'
import { t } from '../../../core/translations.ts'
import {
  type EmployeeClockStatus,
  filterField,
  periodFields,
  type PunctualityTableScreen,
} from '../../../screens/hranalytics/PunctualityTableScreen.ts'
import { CheckLine, EmployeeList, Legend, Mark, type MarkProps } from '../../hr/schedules/EmployeeList.tsx'
import { KvDailyPunctualTable } from './parts/KvDailyPunctualTable.tsx'

/**
 * The Record type demands an entry for each clock status, so a new status does not compile until
 * it has a mark. A missing pattern has advice but no href, because its link needs the employee's
 * id and is made in PunctualityStatusIcon.
 */
const statuses: Record<EmployeeClockStatus, MarkProps> = {
  clocked: { icon: IconAlarm, text: 'Clock-in', tone: 'success' },
  clockedUnplanned: { icon: IconAlarmPlus, text: 'Clock-in but no have Work Schedule', tone: 'warning' },
  forgot: { icon: IconAlarmOff, text: 'Forgot to clock', tone: 'error' },
  noSchedule: {
    icon: IconCalendarEvent,
    text: 'Work Schedule not found',
    tone: 'warning',
    advice: 'go to Human Resource->Transaction->Work Schedule->Generate',
    href: '#/HumanResource/Transaction/WorkScheduleGenerate',
  },
  noPattern: {
    icon: IconUser,
    text: 'Work Pattern not found',
    tone: 'warning',
    advice: 'go to Employee Listing for define his Work Pattern',
  },
}

/**
 * Explains the colours of the table. Two entries share the error tone and are told apart by their
 * icon alone.
 */
const colours: MarkProps[] = [
  { icon: IconSquareFilled, text: 'Normal', tone: 'success' },
  { icon: IconSquareFilled, text: 'Late clock-in', tone: 'warning' },
  { icon: IconSquareFilled, text: 'Not enough working hours', tone: 'error' },
  { icon: IconSquareFilled, text: 'Forgot to clock-out', tone: 'muted' },
  { icon: IconDoorExit, text: 'Leave before Planing', tone: 'error' },
]

interface Props {
  screen: PunctualityTableScreen
  /** In self-service: the selector of the user's departments. */
  selector?: ReactNode
}

/** The punctuality table beside the employees whom it shows. */
export default observer(function WorkScheduleDailyPunctualityChart({ screen, selector }: Props) {
  const { searches } = screen
  // Compares by object identity, so the marks must be the very objects of statuses. With a
  // selector five marks become four; this touches the legend and not the marks beside the
  // employees.
  const marks = Object.values(statuses).filter((mark) => !selector || mark !== statuses.clockedUnplanned)
  // Whether there is a result is judged by the first of tmpTimesheets, which is undefined for an
  // empty list, while the table draws from timesheets.
  return (
    <PanelPage
      title={screen.pageTitle}
      result={screen.tmpTimesheets[0]}
      side={
        <>
          <KvSearchBox
            columns={[...periodFields, ...screen.placeFields]}
            values={screen.searches}
            inert={!screen.isGranted}
            search={() => void screen.getDailyPunctual()}
          >
            {selector}
            <KvField above column={filterField} record={searches} />
            <EmployeeList>
              {screen.employees.map((employee) => (
                <CheckLine key={employee.emp_id} employee={employee} toggle={() => screen.clickEmployeeItem(employee)}>
                  <PunctualityStatusIcon empId={employee.emp_id} status={screen.statuses.get(employee.emp_id)} />
                </CheckLine>
              ))}
            </EmployeeList>
          </KvSearchBox>
          <Legend marks={marks} />
          <Legend marks={colours} />
        </>
      }
    >
      <KvDailyPunctualTable timesheets={screen.timesheets} groupBy={searches.groupBy} filterBy={searches.filterBy} />
    </PanelPage>
  )
})

/** Whoever has no week pattern leads to his own form. */
function PunctualityStatusIcon({ empId, status }: { empId: number; status?: EmployeeClockStatus }) {
  // An employee without a status gets no mark. The page reads the status during its own render, so
  // this plain function needs no observer.
  if (status !== 'noPattern') return status && <Mark {...statuses[status]} />
  // The link carries the employee's id: 12 leads to #/HumanResource/Master/Employee/12.
  return (
    <a href={`#/HumanResource/Master/Employee/${empId}`} title={t(statuses.noPattern.text)}>
      <Mark {...statuses.noPattern} />
    </a>
  )
}
