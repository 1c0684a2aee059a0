import ActualAnalysisReportCtrl from './ActualAnalysisReportCtrl.ts'

/** The clocked days of the branches that the user manages. */
export default class ActualAnalysisReportByBranchCtrl extends ActualAnalysisReportCtrl {
  override readonly pageTitle = 'Actual Analysis Report By Branch'
  protected override readonly isByBranch = true
}
