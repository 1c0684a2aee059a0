import OTAnalysisCtrl from './OTAnalysisCtrl.ts'

/** The overtime of the branches that the user manages. */
export default class OTAnalysisByBranchCtrl extends OTAnalysisCtrl {
  override readonly pageTitle = 'OTAnalysisByBranch'
  protected override readonly isByBranch = true
}
