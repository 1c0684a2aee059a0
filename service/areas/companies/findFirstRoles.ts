/*
 * Works out, for a company with no stored account of its grants, what `giveRoles` needs as its
 * starting point: the number of each early role and the routes it opened. `grantsOf` matches the
 * paths in `firstRoles` against the company's own `routemst` rather than the current tree. That is
 * why `equipCompany` calls this before `storeRoutes`.
 */
import type { RouteTreeRow } from '../../../common/routes/routeTree.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { grantsOf, type StandardRole } from '../access/standardRoles.ts'
import { findRole, type GivenRoles } from './giveRoles.ts'

/**
 * What a company was given whose version kept no account of that: the roles of that time, among the routes that it
 * knows. Without this, a grant that the company withdrew could not be told from a new one.
 */
export async function findFirstRoles(db: Db): Promise<GivenRoles> {
  const tree = await db.rows<RouteTreeRow>(sql`select * from routemst`)
  const given: GivenRoles = {}
  // Without routes the answer is empty, and `giveRoles` then adds each standard role whose name
  // isn't taken yet.
  for (const role of tree.length ? firstRoles : []) {
    const routes = grantsOf({ ...role, note: '' }, tree).map(({ route_no }) => route_no)
    // A role that isn't found still gets an entry, with `no` undefined. `giveRoles` adds only
    // roles without an entry, so one that the company has removed or renamed doesn't come back.
    given[role.name] = { no: await findRole(db, role.name), routes }
  }
  return given
}

/**
 * An empty menu gives paths at the top: `under('', 'MyProfile')` makes `/MyProfile`.
 */
const under = (menu: string, screens: string) => screens.split(' ').map((screen) => `${menu}/${screen}`)
/**
 * `/Inventory/Master/Product` becomes itself and `/Inventory/Master/ProductListing`.
 */
const withListings = (paths: string[]) => paths.flatMap((path) => [path, `${path}Listing`])

const everyone = [
  ...under('', 'MyProfile SelectCompany Reports/BroadCastMsg Reports/HumanResource/MyTimeClockHistory'),
  ...under('/HumanResource/Transaction', 'TimeAttendance TimeAttendanceQR FaceRegistrationMobile'),
  ...withListings(under('/Approval/Transaction', 'Leave ChangeDate TimeAttendanceRequest')),
]
const sellers = [...everyone, '/SetupUtilities/Printer', ...withListings(['/Inventory/Master/Product'])]

/** History: this list never changes. */
const firstRoles: readonly Omit<StandardRole, 'note'>[] = [
  { name: 'Administrator', full: ['/'] },
  {
    name: 'Sales',
    full: [
      ...sellers,
      '/Inventory/Transaction',
      ...withListings(['/Accounting/Master/Debtor', '/Inventory/Master/DeliveryAddress']),
      ...under('/Reports', 'Sales Order Product DebtorReports'),
    ],
  },
  { name: 'Cashier', full: [...sellers, '/MobilePOS', '/Reports/POSSalesReport'] },
  {
    name: 'Accounts',
    full: [
      ...sellers,
      ...under('', 'Accounting Inventory/Transaction Inventory/Master'),
      ...under(
        '/Reports',
        'DebtorReports CreditorReports Sales Order Purchase Product POSSalesReport TourSalesReports',
      ),
    ],
  },
  {
    name: 'Human Resource',
    full: [
      ...everyone,
      ...under('', 'HumanResource Approval Reports/HumanResource Reports/Approval'),
      ...under('/SetupUtilities', 'UserSetup/ImportEmployee OneTimePasswordServiceCenter'),
    ],
  },
  { name: 'Staff', full: everyone },
  { name: 'Reader', full: ['/'] },
]
