/*
 * Adds a department field to the overtime analysis by passing it as a child, bound to the screen's
 * search values.
 */
import { KvField } from '../../../../components/controls/KvField.tsx'
import { columnOf } from '../../../../screens/attendance/schedules/lookUps.ts'
import type OTAnalysisEssCtrl from '../../../../screens/hranalytics/OTAnalysisEssCtrl.ts'
import OTAnalysis from '../../hr/OTAnalysis.tsx'

/**
 * Built once at module level, so renders share one column object.
 */
const department = columnOf('departmentId', 'Department', 'departSelect')

export default function OTAnalysisEss({ screen }: { screen: OTAnalysisEssCtrl }) {
  return (
    <OTAnalysis screen={screen}>
      <KvField above column={department} record={screen.searches} />
    </OTAnalysis>
  )
}
