import { analyses } from './AnalysisScreen.ts'
import OTAnalysisCtrl from './OTAnalysisCtrl.ts'
import { keysOf } from './searchFields.ts'

/** The overtime of the user himself and of the departments that he manages. Its page has the department's selector. */
export default class OTAnalysisEssCtrl extends OTAnalysisCtrl {
  protected override get placeFields() {
    return []
  }

  protected override fetch(period: { dateFrom: string; dateTo: string }) {
    return analyses.getOTAnalysisEss({ ...period, deptId: keysOf(this.searches.departmentId) })
  }
}
