import type { ScreenContext } from '../../core/screen.ts'
import MasterListingCtrl from './MasterListingCtrl.ts'

/** The employees of the branches that the user manages. */
export default class EmployeeListWithBranchCtrl extends MasterListingCtrl {
  constructor(context: ScreenContext) {
    super(context, 'Employee', {
      suffix: 'ByBranchList',
      api: { model: 'ExtendedEmployee', method: 'searchWithBranches' },
      exportApi: { model: 'ExtendedEmployee', method: 'exportWithBranches' },
    })
  }
}
