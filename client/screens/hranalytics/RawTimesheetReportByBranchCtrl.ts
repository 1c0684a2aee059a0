import RawTimesheetReportCtrl from './RawTimesheetReportCtrl.ts'

/** The single clocks of the branches that the user manages. */
export default class RawTimesheetReportByBranchCtrl extends RawTimesheetReportCtrl {
  override readonly pageTitle = 'RawTimesheetByBranch'
  protected override readonly isByBranch = true
}
