/*
 * Shows the punctuality chart with a mandatory department selector of its own. The selector works
 * on the screen's search values and writes the employees it receives to the screen, from where the
 * chart lists them. Handing over a selector also shortens the chart's legend.
 */
import { observer } from 'mobx-react-lite'
import { FieldLabel } from '../../../../components/controls/FieldLabel.tsx'
import fieldStyles from '../../../../components/controls/KvField.module.css'
import { controlId } from '../../../../components/controls/useControl.ts'
import { KvDepartmentSelectList } from '../../../../components/selects/KvDepartmentSelectList.tsx'
import { t } from '../../../../core/translations.ts'
import type PunctualityChartEssCtrl from '../../../../screens/hranalytics/PunctualityChartEssCtrl.ts'
import WorkScheduleDailyPunctualityChart from '../../hr/WorkScheduleDailyPunctualityChart.tsx'

export default observer(function PunctualityChartEss({ screen }: { screen: PunctualityChartEssCtrl }) {
  const name = 'departmentId'
  // One name serves as control name, as field in the search values and as source of the label's
  // id.
  const selector = (
    <div className={fieldStyles.above}>
      <FieldLabel id={controlId(name, screen)} text={t('Department')} mandatory />
      <KvDepartmentSelectList
        name={name}
        label={t('Department')}
        record={screen.searches}
        field={name}
        searches={screen.searches}
        employees={(items) => (screen.employees = items)}
      />
    </div>
  )
  return <WorkScheduleDailyPunctualityChart screen={screen} selector={selector} />
})
