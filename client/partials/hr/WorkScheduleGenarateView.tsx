/*
 * Collects a period, a department and a choice of employees, starts the generating of their work
 * schedules and reports the outcome. The fields share `screen.values`; a change of department
 * calls `chooseDepartment`, a change of employee calls `loadEmployees`, and the list below is
 * drawn from `screen.employees`. The results are three independent panels: employees planned,
 * employees without a weekly pattern, and a period that gave nothing.
 */
import { Button } from '@mantine/core'
import { IconCheck, IconX } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { KvField } from '../../components/controls/KvField.tsx'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { PanelPage } from '../../components/PanelPage.tsx'
import { t } from '../../core/translations.ts'
import { departmentOptions } from '../../forms/personnelOptions.ts'
import { columnOf, periodColumns } from '../../screens/attendance/schedules/lookUps.ts'
import type WorkScheduleGenarateCtrl from '../../screens/attendance/schedules/WorkScheduleGenarateCtrl.ts'
import { periods } from '../../screens/attendance/schedules/WorkScheduleGenarateCtrl.ts'
import { CheckLine, EmployeeList, Legend, Mark } from './schedules/EmployeeList.tsx'
import { ResultPanel } from './schedules/ResultPanel.tsx'

/**
 * `periods` comes from the controller's module, and the view compares the chosen id with '5' to
 * show the date fields, so a change of ids there must be matched here.
 */
const periodOptions = { data: periods, allowClear: false, placeholder: 'Select Period' }
const period = columnOf('periodId', 'Period', 'select', periodOptions, true)
/**
 * Shown only for period '5'; any other choice leaves the period field alone at the top.
 */
const dates = periodColumns('Date From', 'Date To')
/**
 * This column can be built once, unlike the employee column, which is made at each render because
 * its options come from the screen.
 */
const department = columnOf('deptId', 'Department', 'select', departmentOptions)
/**
 * `as const` keeps `tone` a literal type instead of a plain string. The list and the legend use
 * the same two objects, so a sign and its explanation cannot drift apart.
 */
const active = { icon: IconCheck, text: 'Activated employee', tone: 'success' } as const
/**
 * Given to a marked employee who is not active; an unmarked one gets no sign at all.
 */
const inactive = { icon: IconX, text: 'Deactivated employee', tone: 'error' } as const

/** The period and the people to plan, and what became of them. */
export default observer(function WorkScheduleGenarateView({ screen }: { screen: WorkScheduleGenarateCtrl }) {
  // `result` takes the first planned employee, else the first without a pattern, else
  // `emptyPeriod`. An empty list has undefined at place 0, so `??` moves on to the next: with
  // nobody planned and two lacking a pattern, the first of those two is passed. Ticking a line
  // flips `isChecked` on the employee object itself, so the choice lives in `screen.employees`.
  const { values, rowAffected, emptyPeriod } = screen
  return (
    <PanelPage
      title="WorkScheduleGenerate"
      result={screen.empGenerated[0] ?? screen.empNoPattern[0] ?? emptyPeriod}
      side={
        <>
          {[period, ...(values.periodId === '5' ? dates : [])].map((column) => (
            <KvField key={column.id} above column={column} record={values} />
          ))}
          <KvField above column={department} record={values} changed={() => void screen.chooseDepartment()} />
          <KvField
            above
            column={columnOf('empId', 'Employee', 'select', screen.employeeOptions)}
            record={values}
            changed={() => void screen.loadEmployees()}
          />
          <EmployeeList>
            {screen.employees.map((employee) => (
              <CheckLine
                key={employee.emp_id}
                employee={employee}
                toggle={() => (employee.isChecked = !employee.isChecked)}
              >
                {employee.isMarked && <Mark {...(employee.isActive ? active : inactive)} />}
              </CheckLine>
            ))}
          </EmployeeList>
          {screen.canWrite && <Button onClick={() => void screen.genarateWorkSchedule()}>{t('GENERATE')}</Button>}
          <Legend marks={[active, inactive]} />
        </>
      }
    >
      {screen.empGenerated.length > 0 && (
        <ResultPanel
          tone="success"
          title={t('Successful generated Work Schedule for {{rowAffected}} employees', { rowAffected })}
        >
          <KvGridTable tableConfig={screen.tableEmpGeneratedConfig} />
        </ResultPanel>
      )}
      {screen.empNoPattern.length > 0 && (
        <ResultPanel
          tone="error"
          title={t('Failed to generate Work Schedule for these employee. (Cannot find Weekly Pattern)')}
        >
          <KvGridTable tableConfig={screen.tableEmpNoPatternConfig} />
        </ResultPanel>
      )}
      {emptyPeriod && (
        <ResultPanel title={t('RESULT')}>
          <p>{t('Period condition : ') + t(emptyPeriod)}</p>
          <p>{t('Generated {{rowAffected}} row. No result for this conditions.', { rowAffected })}</p>
        </ResultPanel>
      )}
    </PanelPage>
  )
})
