import { ExtendedBroadCastMsg } from './broadCastMsg.ts'
import { Dashboard } from './dashboard.ts'
import { Export } from './export.ts'
import { FileUpload } from './fileUpload.ts'
import { ExtendedMappingValue } from './mappingValue.ts'
import { ExtNotificationEvent } from './notificationEvent.ts'
import { ExtendedNotificationTarget } from './notificationTarget.ts'
import { PrinterSetup } from './printerSetup.ts'
import { ExtendedQelFavoriteMenu } from './qelFavoriteMenu.ts'
import { ExtendedQelWidget } from './qelWidget.ts'
import { RoleControl } from './roleControl.ts'
import { ExtendedTemplateHeader } from './templateReportHeader.ts'
import { ExtendedUserWidgetMap } from './userWidgetMap.ts'

/** Every special call by its resource's name. Only the service and the look-up by name import it; screens import their resource itself. */
export const declared = {
  Dashboard,
  Export,
  ExtendedBroadCastMsg,
  ExtendedMappingValue,
  ExtendedNotificationTarget,
  ExtendedQelFavoriteMenu,
  ExtendedQelWidget,
  ExtendedTemplateHeader,
  ExtendedUserWidgetMap,
  ExtNotificationEvent,
  FileUpload,
  PrinterSetup,
  RoleControl,
}
