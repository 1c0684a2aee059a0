/*
 * Configures the inherited listing to show the roles and to lead from each row to its
 * authorization screen.
 */
import type { ScreenContext } from '../../core/screen.ts'
import { TableListing } from './TableListing.ts'

/** The roles, each leading to its tree of routes. */
export default class RoleAuthorizationListingCtrl extends TableListing {
  constructor(context: ScreenContext) {
    // The target is this screen's own path without "Listing" at its end. Name and number both go
    // along, because the authorization screen turns back to the list if either is missing.
    super(context, {
      tName: 'role_listing',
      table: 'rolemst',
      opening: { part: ['Role', 'RoleRouteMap'] },
      api: { model: 'Role', method: 'search' },
      colTools: true,
      colToolOptions: {
        url: context.path.replace(/Listing$/, ''),
        urlParam: [{ index: 'role_name1' }, { index: 'role_no' }],
      },
    })
  }
}
