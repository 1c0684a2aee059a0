import { ApprovalList } from './approvalList.ts'
import { ExtendedBroadCastMsg } from './broadCastMsg.ts'
import { ReportDebtor, ReportProduct, ReportStore } from './codeLookUps.ts'
import { CompanyRegistration, ExtendedCompany, SupportResource } from './companyRegistration.ts'
import { Dashboard } from './dashboard.ts'
import { ExtendedDepartment, ExtendedEmployee } from './employee.ts'
import { FileUpload } from './fileUpload.ts'
import { InventSalesOrder } from './inventSalesOrder.ts'
import { KestrovaAPIChecking } from './kestrovaAPIChecking.ts'
import { ExtNotificationEvent } from './notificationEvent.ts'
import { ExtendedNotificationTarget } from './notificationTarget.ts'
import { ExtendedOrderHeader } from './orderHeader.ts'
import { ReportOrder, ReportSales } from './periodReports.ts'
import { PrinterSetup } from './printerSetup.ts'
import { ExtendedQelFavoriteMenu } from './qelFavoriteMenu.ts'
import { ExtendedQelWidget } from './qelWidget.ts'
import { ExtendedRepack } from './repack.ts'
import { ReportSalesMan } from './reportSalesMan.ts'
import { RoleControl } from './roleControl.ts'
import { ExtendedTaxGroup } from './taxGroup.ts'
import { ExtendedOneTimePwd, ExtendedUser } from './user.ts'
import { ResetPassword, UserActivation, UserResetPassword } from './userActivation.ts'
import { ExtendedUserWidgetMap } from './userWidgetMap.ts'

/** Every special call by its resource's name. Only the service and the look-up by name import it; screens import their resource itself. */
export const declared = {
  ApprovalList,
  CompanyRegistration,
  Dashboard,
  ExtendedBroadCastMsg,
  ExtendedCompany,
  ExtendedDepartment,
  ExtendedEmployee,
  ExtendedNotificationTarget,
  ExtendedOneTimePwd,
  ExtendedOrderHeader,
  ExtendedQelFavoriteMenu,
  ExtendedQelWidget,
  ExtendedRepack,
  ExtendedTaxGroup,
  ExtendedUser,
  ExtendedUserWidgetMap,
  ExtNotificationEvent,
  FileUpload,
  InventSalesOrder,
  KestrovaAPIChecking,
  PrinterSetup,
  ReportDebtor,
  ReportOrder,
  ReportProduct,
  ReportSales,
  ReportSalesMan,
  ReportStore,
  ResetPassword,
  RoleControl,
  SupportResource,
  UserActivation,
  UserResetPassword,
}
