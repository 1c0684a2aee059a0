import { tableOf } from '../dictionary/dictionary.ts'
import { titleOf } from '../dictionary/labels.ts'

export interface NamedRoute {
  name: string
  /** Shows the routes below it and nothing else. */
  isMenu: boolean
}

/**
 * English name of a route, which menus translate. Its ending steers them: " Entry" is offered nowhere, " Listing"
 * becomes one line with "NEW" and "LIST", " Master" and " Transaction" show as that word alone.
 */
export function nameRoute(path: string, above: NamedRoute, hasListing: boolean): string {
  if (names[path]) return names[path]
  const [, module = '', ...levels] = path.split('/')
  const last = levels.at(-1)
  if (!last) return module // the keys that module icons hang on
  // A screen below a screen is reached from there; a record is reached from its listing.
  if (!above.isMenu || hasListing) return `${wordsOf(last)} Entry`
  if (last.endsWith('Listing')) return `${wordsOf(last.replace(/Listing$/, ''))} Listing`
  if (last === 'Master' || last === 'Transaction') return `${wordsOf(module)} ${last}`
  if (module !== 'Reports') return wordsOf(last)
  // Reports are told apart wherever they are shown: among the favourites there is no menu around them.
  if (last in periods) return `${periods[last]} ${above.name}`
  if (last.startsWith('TransactionBy')) return `${wordsOf(last)} Entry`
  if (levels.length === 2 && levels[0]! in kinds) return `${kinds[levels[0]!]} By ${last}`
  return levels.length === 1 && !last.endsWith('Reports') ? `${wordsOf(last)} Reports` : wordsOf(last)
}

const periods: Record<string, string> = { Today: "Today's", Weekly: 'Weekly', Monthly: 'Monthly', Yearly: 'Yearly' }
const kinds: Record<string, string> = { Sales: 'Sales', Order: 'Orders', Purchase: 'Purchases' }

const wordsOf = (segment: string) => titleOf(tableOf(segment) ?? { entity: segment })

/** Names that don't follow from the path. */
const names: Record<string, string> = {
  '/': 'Main',
  // Opened from the top bar, a form or by address.
  '/MyProfile': 'My Profile Entry',
  '/SelectCompany': 'Select Company Entry',
  '/Sample': 'Sample Entry',
  '/HumanResource/Master/EmployeeByBranchList': 'Employee By Branch',
  '/HumanResource/Transaction/TimeAttendance': 'Clock-In Anywhere',
  '/HumanResource/Transaction/TimeAttendanceQR': 'Time Clock',
  '/HumanResource/Transaction/TimeAttendanceQRStation': 'Time Clock Station',
  // The desktop screens hand over to these on phones and tablets.
  '/HumanResource/Transaction/TimeAttendanceQRStationMobile': 'Time Clock Station Mobile Entry',
  '/HumanResource/Transaction/FaceRegistrationMobile': 'Face Registration Mobile Entry',
  '/Approval/Transaction/ApproverLeaveListing': 'Leave By Approver Listing',
  '/Approval/Transaction/ApproverChangeDateListing': 'Change Date By Approver Listing',
  '/Approval/Transaction/TimeAttendanceApproverRequestListing': 'Time Attendance Request By Approver Listing',
  '/Approval/Master/ApprovalBudgetGenerate': 'Approval Adjustment Generation',
  '/HumanResource/Transaction/WorkScheduleGenerate': 'Work Schedule Generation',
  '/Inventory/Transaction/SalesOrderBackorderList': 'Order Listing (Imported)',
  '/Inventory/Transaction/ApprovalRequestList': 'Approval Request',
  '/MobilePOS/MobilePOS': 'POS Counter',
  '/MobilePOS/MobilePOSCashRegisterMaster': 'POS Counter Registration',
  // The counter opens the one of these that is due.
  '/MobilePOS/MobilePosCashRegStart': 'POS Counter Opening Entry',
  '/MobilePOS/MobilePosEntry': 'POS Bill Entry',
  '/MobilePOS/MobilePOSList': 'POS Bills',
  '/Reports/BroadCastMsg': 'Broadcast Message Entry',
  '/Reports/Approval/Leave': 'Leave Report',
  '/Reports/Approval/ChangeDate': 'Change Date Report',
  '/Reports/HumanResource/Whereabouts': 'Employee Whereabouts',
  '/Reports/Product/Catalog': 'Product Catalog',
  '/Reports/POSSalesReport': 'POS Sales Reports',
  '/Reports/POSSalesReport/ClosingReport': 'POS Closing Report',
  '/SetupUtilities/ExportTemplate/ListHeader': 'Template List Entry',
  '/SetupUtilities/ExportTemplate/HeaderEntry': 'Template Entry',
  '/SetupUtilities/KestrovaApiSetup': 'Report Server',
  '/SetupUtilities/OneTimePasswordServiceCenter': 'One-Time Password Service Center',
  '/SetupUtilities/UserSetup/WorkScheduleCalendar': 'Work Schedule Calendar (All Departments)',
  '/SetupUtilities/UserSetup/Authorization/RoleAuthorizationListing': 'Role Authorization',
  '/Billing/Dashboard': 'Billing Dashboard',
}
