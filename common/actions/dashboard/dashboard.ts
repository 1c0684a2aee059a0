import { action, type } from '../action.ts'
import type { DataReply } from '../replies.ts'

export interface SettingRow {
  qelt_name: string
  qelt_action_field: string
  qelt_action_value: string
  qelt_define1: string
  qelt_flag: string
}

/** A graph that the company's report server draws, or the service itself where there is none. */
export interface ReportGraph {
  graph_no: number
  /**
   * Path of the drawn picture after the server address. It opens without a session header, for this user and a short
   * time only.
   */
  picture: string
}

/** Whoever has full rights on this route may set the report server up. */
export const reportServerSetup = '/SetupUtilities/KestrovaApiSetup'
const setting = {
  qelt_name: 'text',
  qelt_action_field: 'text',
  /** A password among them, or a printer as its device calls it. */
  qelt_action_value: 'exact',
  qelt_define1: 'text',
  qelt_flag: 'text',
} as const

export const Dashboard = {
  /** Graphs offered to the user. `user` is his login name on the company's report server. */
  getGraphPreference: action({
    method: 'GET',
    path: '/api/GraphPreference',
    right: 'signedIn',
    reply: type<DataReply<ReportGraph> & { user: string }>(),
  }),
  /**
   * Settings of the report server, always all of them. The password's value is never answered: who may change it finds
   * its row, empty, once one is stored.
   */
  getApiInfo: action({
    method: 'GET',
    path: '/api/getKVDashboardApiInfo',
    right: { routes: [reportServerSetup] },
    input: { qelt_action_field: 'text?' },
    reply: type<DataReply<Pick<SettingRow, 'qelt_action_field' | 'qelt_action_value'>>>(),
  }),
  /** Stores report-server or receipt-printer settings, one row per `qelt_name`. */
  updateApiSetting: action({
    method: 'PUT',
    path: '/api/BulkCreate/QelSetting/KvApiSetup',
    list: true,
    right: { routes: [reportServerSetup, '/SetupUtilities/Printer/DefaultPrinter'], write: true },
    input: { apiSetting: [setting] },
    reply: type<SettingRow[]>(),
  }),
  /** Keeps the graphs the user has chosen: their numbers joined by commas, in the order shown. */
  UpdateDashboardSelection: action({
    method: 'PUT',
    path: '/api/UpdateDashboardSelection',
    list: true,
    right: 'signedIn',
    input: { uwm_widget_no: 'integer', uwm_config: 'text' },
    reply: type<number[]>(),
  }),
  /** The user's choice, as stored in `rows` and as drawn in `graphs`, both in the order chosen. */
  getDashboardSelection: action({
    method: 'POST',
    path: '/api/getUserDashboardSelection',
    right: 'signedIn',
    input: { uwm_widget_no: 'integer' },
    reply: type<{
      data: { rows: { uwm_config: string | null }[]; graphs: ReportGraph[]; user_no: number }
      user_no: number
    }>(),
  }),
  getQelWidgetInfoByTag: action({
    method: 'GET',
    path: '/api/QelWidget/getByWidgetTag/:widget_component_tag',
    right: 'signedIn',
    input: { widget_component_tag: 'text' },
    reply: type<{ widget_no: number; widget_name: string; widget_component_tag: string }>(),
  }),
}
