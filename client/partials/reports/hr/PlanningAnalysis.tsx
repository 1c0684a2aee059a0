/*
 * Shows planned days as a table by date or by employee, with search fields, a list of employees to
 * tick and a legend at the side. The grouping in the search values decides both the layout and the
 * table's id. A search goes to the screen, and its work schedules come back through the chart
 * component as a report table.
 */
import { IconCalendarCheck, IconCalendarX } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import type { PlanningRow } from '../../../../common/actions/hranalytics/reportRows.ts'
import { CopyMenu } from '../../../components/grid/CopyMenu.tsx'
import { KvSearchBox } from '../../../components/KvSearchBox.tsx'
import { PanelPage } from '../../../components/PanelPage.tsx'
import type PlanningAnalysisCtrl from '../../../screens/hranalytics/PlanningAnalysisCtrl.ts'
import { planningTable } from '../../../screens/hranalytics/planningTable.ts'
import { CheckLine, EmployeeList, Legend, type MarkProps } from '../../hr/schedules/EmployeeList.tsx'
import { ReportTableView } from './parts/ReportTableView.tsx'

/**
 * Two marks share an icon, so tone and text must tell them apart.
 */
const marks: MarkProps[] = [
  { icon: IconCalendarCheck, text: 'WorkDay', tone: 'success' },
  { icon: IconCalendarCheck, text: 'Leave', tone: 'warning' },
  { icon: IconCalendarX, text: 'DayOff', tone: 'info' },
]

/**
 * The copy menu and the table both take their id from here with the same flag, so the menu names
 * the table that is drawn.
 */
const idOf = (isByDate: boolean) => (isByDate ? 'planningAnalysisDate' : 'planningAnalysisEmp')

export default observer(function PlanningAnalysis({ screen }: { screen: PlanningAnalysisCtrl }) {
  // Anything but "Employee" means by date, an unset grouping included.
  const isByDate = screen.searches.groupBy !== 'Employee'
  return (
    <PanelPage
      title="PlanningAnalysis"
      tools={<CopyMenu text="Planning Analysis Report" id={idOf(isByDate)} />}
      result={screen.found}
      side={
        <>
          <KvSearchBox
            columns={screen.fields}
            values={screen.searches}
            inert={!screen.isGranted}
            search={() => void screen.getPlanningAnalysis()}
          >
            <EmployeeList>
              {screen.employees.map((employee) => (
                <CheckLine
                  key={employee.emp_id}
                  employee={employee}
                  toggle={() => screen.clickEmployeeItem(employee)}
                />
              ))}
            </EmployeeList>
          </KvSearchBox>
          <Legend marks={marks} />
        </>
      }
    >
      <KvPlanningAnalysisChart workschedules={screen.workschedules} isByDate={isByDate} />
    </PanelPage>
  )
})

/**
 * Undefined work schedules mean that nothing was asked for yet; an empty array is an answer
 * without rows.
 */
interface ChartProps {
  workschedules: readonly PlanningRow[] | undefined
  isByDate: boolean
}

const KvPlanningAnalysisChart = observer(function KvPlanningAnalysisChart({ workschedules, isByDate }: ChartProps) {
  // Built in this observer rather than in the page, so observable values that planningTable reads
  // are tracked here.
  const table = planningTable(workschedules ?? [], isByDate)
  return <ReportTableView id={idOf(isByDate)} table={table} isUnasked={!workschedules} />
})
