import { codeList } from '../codeList.ts'
import type { Table } from '../table.ts'
import { companyPaymentHistories, companyPayments } from './billing.ts'
import { clientApps } from './clientApps.ts'
import { component, componentGroup, componentGroupMap } from './components.ts'
import { document, documentsManagement, qelBillControl } from './documents.ts'
import { templateReportDetails, templateReportHeader, templateReportModules } from './exportTemplates.ts'
import { language } from './language.ts'
import { listItem } from './listItem.ts'
import { searchLog } from './searchLog.ts'
import { notesTables } from './notes.ts'
import { broadCastMsg, notificationEvent, notificationTarget } from './notifications.ts'
import { oneTimePwd } from './oneTimePwd.ts'
import { role } from './role.ts'
import { roleComponentMap, roleRouteMap, roleUserMap } from './roleMaps.ts'
import { route } from './route.ts'
import { globalSetting, qelSetting } from './settings.ts'
import { tokens } from './tokens.ts'
import { user } from './user.ts'
import { graphPreference, qelFavoriteMenu, qelWidget, userWidgetMap } from './widgets.ts'

export const systemTables: readonly Table[] = [
  broadCastMsg,
  clientApps,
  companyPaymentHistories,
  companyPayments,
  component,
  componentGroup,
  componentGroupMap,
  document,
  documentsManagement,
  globalSetting,
  graphPreference,
  language,
  listItem,
  ...notesTables,
  notificationEvent,
  notificationTarget,
  oneTimePwd,
  qelBillControl,
  qelFavoriteMenu,
  qelSetting,
  qelWidget,
  role,
  roleComponentMap,
  roleRouteMap,
  roleUserMap,
  route,
  searchLog,
  templateReportDetails,
  templateReportHeader,
  templateReportModules,
  tokens,
  user,
  userWidgetMap,
  codeList({ entity: 'Alertmsg', title: 'Alert Message', table: 'alertmsg', prefix: 'altmsg_' }),
  codeList({ entity: 'OneTimePwdType', title: 'One-Time Password Type', table: 'one_time_pwd_type', prefix: 'otp_type_' }),
  codeList({ entity: 'Semester', table: 'semestermst', prefix: 'semester_' }),
]
