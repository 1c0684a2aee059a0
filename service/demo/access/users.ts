import { activationMail } from '../../../common/rules/activationMail.ts'
import type { Row } from '../../core/call.ts'
import { rowsOf } from '../../entities/rowsOf.ts'
import type { Records } from '../../entities/storeRecords.ts'

const users = rowsOf('user_login user_login_name user_emp_id role', [
  ['admin', 'Aminah Rahman', 'E001', 'Administrator'],
  ['sales', 'Wei Jian Tan', 'E005', 'Sales'],
  ['cashier', 'Siti Hajar Ismail', 'E032', 'Cashier'],
  ['accounts', 'Kavitha Raman', 'E013', 'Accounts'],
  ['hr', 'Somchai Boonmee', 'E018', 'Human Resource'],
  ['staff', 'Mei Ling Wong', 'E022', 'Staff'],
  ['reader', 'Daniel Fernandez', 'E004', 'Reader'],
])

/** Menus with a star on the main page. */
const favourites: Readonly<Record<string, readonly string[]>> = {
  admin: [
    '/Accounting/Master/DebtorListing',
    '/Inventory/Master/ProductListing',
    '/Inventory/Transaction/SalesOrderListing',
    '/SetupUtilities/UserSetup/UserListing',
  ],
  sales: ['/Inventory/Transaction/SalesOrderListing', '/Accounting/Master/DebtorListing'],
  accounts: [
    '/Accounting/Transaction/ReceiptAcknowledgeListing',
    '/Accounting/Master/DebtorListing',
    '/Accounting/Master/AccountListing',
  ],
  hr: ['/HumanResource/Master/EmployeeListing', '/Approval/Transaction/ApproverLeaveListing'],
  staff: ['/Approval/Transaction/LeaveListing'],
}

/** The widgets that everyone begins with: those opened often and lately, and the clock. */
const widgets = (login: unknown): Row[] =>
  [
    [1, '{"limit":3}'],
    [2, '{"limit":3}'],
    [5, '{"timeAttendanceQR":true,"timeAttendance":true}'],
  ].map(([widget, config], place) => ({
    uwm_no: place + 1,
    uwm_user_no: login,
    uwm_widget_no: widget,
    uwm_config: config,
  }))

/** Graphs of sales and of stores, for those who answer for the figures. */
const graphs = ['admin', 'sales', 'accounts'].map(
  (login): Row => ({ uwm_no: 4, uwm_user_no: login, uwm_widget_no: 4, uwm_config: '1,3' }),
)

/** The people who can sign in, all with the same password, given as its hash. */
export const userRecords = (password: string): Records => ({
  User: users.map(({ role, ...user }) => ({
    ...user,
    user_roles: user.user_login === 'sales' ? [role, 'Branch Manager'] : [role],
    user_email: `${String(user.user_login)}@kestrova.example`,
    user_email_confirm: 1,
    user_activation_mail: activationMail.sent,
    user_password: password,
  })),
  UserWidgetMap: [...users.flatMap(({ user_login }) => widgets(user_login)), ...graphs],
  QelFavoriteMenu: Object.entries(favourites).flatMap(([login, paths]) =>
    paths.map((path) => ({ user_no: login, route_no: path })),
  ),
  UserSalesmanMap: [{ user_no: 'sales', slmn_no: 'S03' }],
})
