/*
 * Lists work schedules through a search by role, and has the employee filter take its options by
 * role too.
 */
import type { ScreenContext } from '../../../core/screen.ts'
import { loadParts } from '../../../core/translations.ts'
import { employeeOptions } from '../../../forms/personnelOptions.ts'
import type { TableConfig } from '../../../forms/tableConfig.ts'
import MasterListingCtrl from '../../masterdata/MasterListingCtrl.ts'
import { columnOf } from './lookUps.ts'

/**
 * Later keys win: the model and method named here replace those that `employeeOptions` may bring.
 */
const employee = columnOf('ws_employee', 'ws_employee', 'select', {
  ...employeeOptions,
  model: 'ExtendedEmployee',
  modelMethod: 'getSelectOptionsByRole',
})

/** The plans of the employees whom the user reaches. */
export default class WorkScheduleListingCtrl extends MasterListingCtrl {
  constructor(context: ScreenContext) {
    super(context, 'WorkSchedule', { api: { model: 'ExtendedWorkSchedule', method: 'searchByRole' } })
  }

  override async fetchListing(): Promise<TableConfig> {
    const [listing] = await Promise.all([super.fetchListing(), loadParts('Schedules')])
    // The filter is swapped where it stands, so the order of the search fields stays; a listing
    // without that field gets none added.
    return { ...listing, tSearches: listing.tSearches.map((field) => (field.id === employee.id ? employee : field)) }
  }
}
