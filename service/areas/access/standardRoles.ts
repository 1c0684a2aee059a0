import type { RouteTreeRow } from '../../../common/routes/routeTree.ts'

/** A role of every new company. A path stands for itself and all routes below it. */
export interface StandardRole {
  name: string
  note: string
  full: readonly string[]
  /** Open, but read-only. */
  read?: readonly string[]
  /** Stays closed, though it lies below one of the others. */
  but?: readonly string[]
}

/** What everyone who works here needs: his own page, his clock, his requests, messages. */
const everyone = [
  '/MyProfile',
  '/SelectCompany',
  '/Reports/BroadCastMsg',
  '/HumanResource/Transaction/TimeAttendance',
  '/HumanResource/Transaction/TimeAttendanceQR',
  '/HumanResource/Transaction/FaceRegistrationMobile',
  '/Reports/HumanResource/MyTimeClockHistory',
  // Anybody can be a supervisor, and so an approver.
  '/Approval/Transaction',
]

export const standardRoles: readonly StandardRole[] = [
  { name: 'Administrator', note: 'Every screen', full: ['/'] },
  {
    name: 'Sales',
    note: 'Orders, invoices, customers and their figures',
    full: [
      ...everyone,
      '/Inventory/Transaction',
      '/Accounting/Master/Debtor',
      '/Accounting/Master/DebtorListing',
      '/Inventory/Master/DeliveryAddress',
      '/Inventory/Master/DeliveryAddressListing',
      '/SetupUtilities/Printer',
    ],
    read: [
      '/Inventory/Master/Product',
      '/Inventory/Master/ProductListing',
      '/Reports/Sales',
      '/Reports/Order',
      '/Reports/Product',
      '/Reports/DebtorReports',
    ],
    // Nobody decides on his own requests.
    but: ['/Inventory/Transaction/ApprovalRequestList'],
  },
  {
    name: 'Cashier',
    note: 'The till',
    full: [...everyone, '/MobilePOS', '/SetupUtilities/Printer'],
    read: ['/Inventory/Master/Product', '/Inventory/Master/ProductListing', '/Reports/POSSalesReport'],
    // It names the account that takes the money.
    but: ['/MobilePOS/MobilePOSStoreMapping', '/MobilePOS/MobilePOSStoreMappingListing'],
  },
  {
    name: 'Accounts',
    note: 'Books, debtors, creditors and every figure',
    full: [
      ...everyone,
      '/Accounting',
      '/Inventory/Transaction',
      '/Reports/DebtorReports',
      '/Reports/CreditorReports',
      '/SetupUtilities/Printer',
    ],
    read: [
      '/Inventory/Master',
      '/Reports/Sales',
      '/Reports/Order',
      '/Reports/Purchase',
      '/Reports/Product',
      '/Reports/POSSalesReport',
      '/Reports/TourSalesReports',
    ],
  },
  {
    name: 'Human Resource',
    note: 'Employees, schedules, leave and attendance',
    full: [
      ...everyone,
      '/HumanResource',
      '/Approval',
      '/Reports/HumanResource',
      '/Reports/Approval',
      '/SetupUtilities/UserSetup/ImportEmployee',
      '/SetupUtilities/OneTimePasswordServiceCenter',
    ],
  },
  { name: 'Staff', note: 'Clock and own requests', full: everyone },
  { name: 'Reader', note: 'Every screen, read-only', full: [], read: ['/'] },
]

/**
 * The routes that a role opens, each with "1" for read-only or "2" for full rights; the menus above them come along.
 */
export function grantsOf(
  role: StandardRole,
  tree: readonly RouteTreeRow[],
): { route_no: number; role_permission: string }[] {
  const byNumber = new Map(tree.map((route) => [route.route_no, route]))
  const grants = new Map<number, string>()
  const grant = (paths: readonly string[], permission: string) => {
    for (const route of tree) {
      if (!isAmong(route, paths) || isAmong(route, role.but ?? [])) continue
      grants.set(route.route_no, permission)
      for (
        let above = byNumber.get(route.route_parent);
        above && !grants.has(above.route_no);
        above = byNumber.get(above.route_parent)
      )
        grants.set(above.route_no, permission)
    }
  }
  grant(role.read ?? [], '1')
  grant(role.full, '2')
  return [...grants].map(([route_no, role_permission]) => ({ route_no, role_permission }))
}

const isAmong = ({ route_path }: RouteTreeRow, paths: readonly string[]) =>
  paths.some((path) => path === '/' || route_path === path || route_path.startsWith(`${path}/`))
