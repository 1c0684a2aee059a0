import DailyPunctualityReportCtrl from './DailyPunctualityReportCtrl.ts'

/** The punctuality of the branches that the user manages. */
export default class DailyPunctualityReportByBranchCtrl extends DailyPunctualityReportCtrl {
  override readonly pageTitle = 'Daily Punctuality Report By Branch'
  protected override readonly isByBranch = true
}
