import type { ScreenContext } from '../../core/screen.ts'
import MasterListingCtrl from '../masterdata/MasterListingCtrl.ts'

/** The accounts of the departments that the user manages. */
export default class UserListWithDepartmentCtrl extends MasterListingCtrl {
  constructor(context: ScreenContext) {
    super(context, 'User', {
      suffix: 'ByDepartmentListing',
      api: { model: 'ExtendedUser', method: 'searchWithDepartment' },
      exportApi: { model: 'ExtendedUser', method: 'exportWithDepartment' },
    })
  }
}
