import { declared } from '../common/actions/declared.ts'
import { roleHandlers } from './access/roleHandlers.ts'
import { roleRule } from './access/roleRule.ts'
import { activationHandlers, forgottenPasswordHandlers, resetPasswordHandlers } from './accounts/activationHandlers.ts'
import { companyHandlers } from './accounts/companyHandlers.ts'
import { deviceHandlers, oneTimePasswordHandlers } from './accounts/deviceHandlers.ts'
import { registrationHandlers } from './accounts/registrationHandlers.ts'
import { supportHandlers } from './accounts/supportHandlers.ts'
import { userRule } from './accounts/userRule.ts'
import type { Handlers } from './core/call.ts'
import { favoriteHandlers } from './dashboard/favoriteHandlers.ts'
import { userWidgetHandlers, widgetHandlers } from './dashboard/widgetHandlers.ts'
import type { SavingRule } from './entities/rules.ts'
import { fileHandlers } from './files/fileHandlers.ts'
import { broadcastHandlers } from './notifications/broadcastHandlers.ts'
import { notificationHandlers, notificationTargetHandlers } from './notifications/notificationHandlers.ts'
import { debtorLookUp, productLookUp, storeLookUp } from './reports/codeLookUps.ts'
import { reportOrderHandlers, reportSalesHandlers } from './reports/periodReportHandlers.ts'
import { dashboardHandlers } from './reportServer/dashboardHandlers.ts'
import { departmentHandlers, employeeHandlers } from './people/employeeHandlers.ts'
import { printerHandlers } from './reportServer/printerHandlers.ts'
import { approvalHandlers } from './sales/approvalHandlers.ts'
import { billControlRule } from './sales/billControlRule.ts'
import { checkHandlers } from './sales/checkHandlers.ts'
import { orderHeaderHandlers, repackHandlers, taxGroupHandlers } from './sales/orderLookUps.ts'
import { salesManHandlers } from './sales/salesManHandlers.ts'
import { salesOrderHandlers } from './sales/salesOrderHandlers.ts'
import type { Served } from './wire/createServer.ts'

/** Every declared call has its handler here; the compiler names the missing ones. */
const handlers: { [Name in keyof typeof declared]: Handlers<(typeof declared)[Name]> } = {
  ApprovalList: approvalHandlers,
  ExtendedDepartment: departmentHandlers,
  ExtendedEmployee: employeeHandlers,
  ExtendedNotificationTarget: notificationTargetHandlers,
  ExtendedOrderHeader: orderHeaderHandlers,
  ExtendedQelFavoriteMenu: favoriteHandlers,
  ExtendedQelWidget: widgetHandlers,
  ExtendedRepack: repackHandlers,
  ExtendedTaxGroup: taxGroupHandlers,
  ExtendedUserWidgetMap: userWidgetHandlers,
  ExtNotificationEvent: notificationHandlers,
  FileUpload: fileHandlers,
  InventSalesOrder: salesOrderHandlers,
  KestrovaAPIChecking: checkHandlers,
  PrinterSetup: printerHandlers,
  ReportDebtor: debtorLookUp,
  ReportOrder: reportOrderHandlers,
  ReportProduct: productLookUp,
  ReportSales: reportSalesHandlers,
  ReportStore: storeLookUp,
  ReportSalesMan: salesManHandlers,
  CompanyRegistration: registrationHandlers,
  Dashboard: dashboardHandlers,
  ExtendedBroadCastMsg: broadcastHandlers,
  ExtendedCompany: companyHandlers,
  ExtendedOneTimePwd: oneTimePasswordHandlers,
  ExtendedUser: deviceHandlers,
  ResetPassword: resetPasswordHandlers,
  RoleControl: roleHandlers,
  SupportResource: supportHandlers,
  UserActivation: activationHandlers,
  UserResetPassword: forgottenPasswordHandlers,
}

export const served: Served[] = Object.entries(handlers).map(([name, found]) => ({ resource: declared[name as keyof typeof declared], handlers: found }))

/** What tables do beyond the common order of saving, by entity. */
export const rules: Readonly<Record<string, SavingRule>> = {
  BillControl: billControlRule,
  Role: roleRule,
  User: userRule,
}
