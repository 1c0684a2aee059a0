import type { ScreenContext } from '../../core/screen.ts'
import MasterListingCtrl from './MasterListingCtrl.ts'

/** The employees of the departments that the user heads. */
export default class EmployeeListWithDepartmentCtrl extends MasterListingCtrl {
  constructor(context: ScreenContext) {
    super(context, 'Employee', {
      suffix: 'ByDepartmentListing',
      api: { model: 'ExtendedEmployee', method: 'searchWithDepartment' },
      exportApi: { model: 'ExtendedEmployee', method: 'exportWithDepartment' },
    })
  }
}
