/*
 * Draws a department's planned days as tabs beside a panel with search fields and a list of
 * employees. The view keeps no state of its own: fields are given `screen.searches` as their
 * record, buttons call the screen, and the tabs and rows are read back from it, so the observers
 * redraw when the screen's observable state changes. Rows for a date are added from the employee
 * list and saved from the footer, which needs both a shown day and the right to write.
 */
import { Button, Tabs } from '@mantine/core'
import { IconCheck, IconPlus } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { KvField } from '../../components/controls/KvField.tsx'
import tabStyles from '../../components/controls/KvTabGroup.module.css'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { Hint } from '../../components/Hint.tsx'
import { PanelPage } from '../../components/PanelPage.tsx'
import { t } from '../../core/translations.ts'
import { departmentOptions } from '../../forms/personnelOptions.ts'
import type FlexibleWorkScheduleCtrl from '../../screens/attendance/schedules/FlexibleWorkScheduleCtrl.ts'
import { hasRow } from '../../screens/attendance/schedules/FlexibleWorkScheduleCtrl.ts'
import { columnOf, periodColumns } from '../../screens/attendance/schedules/lookUps.ts'
import { EmployeeList, Legend } from './schedules/EmployeeList.tsx'
import { FlexibleRow, rowMarks } from './schedules/FlexibleRow.tsx'

/**
 * Built once when the module loads, so each render hands the same column objects to the fields.
 */
const columns = [
  ...periodColumns('dateFrom', 'dateTo'),
  columnOf('department', 'Department', 'select', departmentOptions, true),
]

interface Props {
  screen: FlexibleWorkScheduleCtrl
}

/** A department's days, one tab for each date. */
export default observer(function FlexibleWorkScheduleView({ screen }: Props) {
  // With no `tab`, neither the strip nor the footer is drawn. The strip is controlled: a press
  // only writes the date to `screen.selected`, and the shown tab follows from `tab.wsDate`.
  // Mantine passes null to `onChange` only where tabs may be deactivated, which is not turned on
  // here, hence the `!`. One panel is drawn, keyed by its date, so a switch mounts new rows and no
  // row carries local state over to another day.
  const { tabs, tab } = screen
  return (
    <PanelPage
      title="FlexibleWorkSchedule"
      result={tabs[0]}
      side={
        <>
          {columns.map((column) => (
            <KvField key={column.id} above column={column} record={screen.searches} />
          ))}
          <Button onClick={() => screen.searchForUser()}>{t('SEARCH')}</Button>
          <Employees screen={screen} />
          <Legend marks={rowMarks} />
        </>
      }
      footer={
        tab &&
        screen.canWrite && (
          <ButtonBar
            fills
            start={
              <Button variant="default" onClick={() => void screen.dayOffGenerate()}>
                {t('DayOffGenerator')}
              </Button>
            }
          >
            <Button onClick={() => void screen.validation()}>{t('SAVE')}</Button>
            <Button variant="default" onClick={() => void screen.validation(true)}>
              {t('SAVEANDSEND')}
            </Button>
          </ButtonBar>
        )
      }
    >
      {tab && (
        // The tabs go by their dates: in a long range titles repeat.
        <Tabs value={tab.wsDate} onChange={(date) => (screen.selected = date!)}>
          <Tabs.List className={tabStyles.strip}>
            {tabs.map(({ wsDate, title }) => (
              <Tabs.Tab key={wsDate} value={wsDate}>
                {title}
              </Tabs.Tab>
            ))}
          </Tabs.List>
          <Tabs.Panel key={tab.wsDate} value={tab.wsDate}>
            {tab.rows.map((row) => (
              <FlexibleRow key={row.ws_employee} screen={screen} row={row} />
            ))}
            {!tab.rows.length && <Hint text="Nobody is planned on this day. Add employees from the list." />}
          </Tabs.Panel>
        </Tabs>
      )}
    </PanelPage>
  )
})

/** A press adds an employee to the shown date; who is on it already has a tick. */
const Employees = observer(({ screen }: Props) => (
  <EmployeeList>
    {screen.employees.map((employee) => {
      const name = screen.nameOf(employee)
      // Without a shown tab nobody counts as planned, and the plus sign stays. `aria-disabled`
      // keeps the button focusable and does not stop a click, so the handler tests `canWrite`
      // itself; the other two cases are passed on to `addEmptotab`.
      const isPlanned = Boolean(screen.tab && hasRow(screen.tab, employee))
      const Sign = isPlanned ? IconCheck : IconPlus
      return (
        <li key={employee.emp_id}>
          <button
            type="button"
            aria-label={`${t('Add')}: ${name}`}
            aria-disabled={isPlanned || !screen.tab || !screen.canWrite}
            onClick={() => screen.canWrite && screen.addEmptotab(employee)}
          >
            <span>{name}</span>
            <Sign size={18} stroke={1.6} aria-hidden />
          </button>
        </li>
      )
    })}
  </EmployeeList>
))
