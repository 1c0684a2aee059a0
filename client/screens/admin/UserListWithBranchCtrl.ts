import type { ScreenContext } from '../../core/screen.ts'
import MasterListingCtrl from '../masterdata/MasterListingCtrl.ts'

/** The accounts of the branches that the user manages. */
export default class UserListWithBranchCtrl extends MasterListingCtrl {
  constructor(context: ScreenContext) {
    super(context, 'User', {
      suffix: 'ByBranchListing',
      api: { model: 'ExtendedUser', method: 'searchWithBranch' },
      exportApi: { model: 'ExtendedUser', method: 'exportWithBranch' },
    })
  }
}
