import WorkScheduleDailyPunctualityChartCtrl from './WorkScheduleDailyPunctualityChartCtrl.ts'

/** The punctuality table of the branches that the user manages. */
export default class WorkScheduleDailyPunctualityChartByBranchCtrl extends WorkScheduleDailyPunctualityChartCtrl {
  override readonly pageTitle = 'Daily Punctuality Report By Branch'
  protected override readonly isByBranch = true
}
