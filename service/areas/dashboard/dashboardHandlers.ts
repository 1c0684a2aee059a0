/*
 * Answers the main page's requests for report graphs and widget choices, and lets the report
 * server and printers be set up. What a user may see comes from one list of offered graph numbers,
 * which both the overall list and a widget's stored choice go through before a number becomes a
 * signed picture address. Settings are checked and stored one by one, then audited together; the
 * report server's password goes in encrypted and does not come back in an answer.
 */
import {
  type Dashboard,
  type ReportGraph,
  reportServerSetup,
  type SettingRow,
} from '../../../common/actions/dashboard/dashboard.ts'
import { badRequest, forbidden, notFound } from '../../core/appError.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { signPicture } from '../../core/signedPicture.ts'
import { sql } from '../../database/sql.ts'
import { audit } from '../../entities/audit.ts'
import { isSoundSetting, passwordName, readReportServer } from '../../entities/readReportServer.ts'
import { readableGraphs } from './reportGraphs.ts'
import { knownSettings } from './reportServerSettings.ts'
import { configureWidget } from './widgetHandlers.ts'

/** Numbers of the graphs that the user is offered: those that the report server has for him, else the service's own. */
async function offeredGraphs({ service, db, session }: Call): Promise<number[]> {
  // Without a report server the user's rights decide; with one, only the rows kept for this user
  // count, and having none means no graphs.
  if (!(await readReportServer(service, db))) return readableGraphs(session.rights)
  const rows = await db.rows<{ graph_no: number }>(
    sql`select graph_no from graph_preference where graph_userno = ${session.userNo} order by graph_no`,
  )
  return rows.map(({ graph_no }) => graph_no)
}

/**
 * Takes the call first, so that toGraph(call) can be handed straight to map.
 */
const toGraph =
  ({ service, session, language }: Call) =>
  (graph_no: number): ReportGraph => ({
    graph_no,
    // Whoever asks again wants today's figures, not the picture that his browser keeps.
    picture: `${signPicture(service, session, 'graph', String(graph_no))}?lang=${language}&at=${Date.now()}`,
  })

/** Report graphs on the main page, and the set-up of the server that draws them. */
export const dashboardHandlers: Handlers<typeof Dashboard> = {
  getGraphPreference: async (call) => ({
    data: (await offeredGraphs(call)).map(toGraph(call)),
    user: call.session.login,
  }),

  async getApiInfo({ db, session }) {
    // The encrypted password lies in qelt_secret, which is not selected; its qelt_action_value is
    // stored empty.
    const rows = await db.rows<{ qelt_action_field: string; qelt_action_value: string | null }>(sql`
      select qelt_action_field, qelt_action_value from qel_setting
      where qelt_name like 'kv_api_%' and ${knownSettings(session)}
      order by qelt_no`)
    return { data: rows.map((row) => ({ ...row, qelt_action_value: row.qelt_action_value ?? '' })) }
  },

  async updateApiSetting(call, { apiSetting }) {
    // Must be read before the loop stores anything, or each setting would be compared with itself.
    const before = await call.db.rows<SettingRow>(sql`select qelt_name, qelt_action_value from qel_setting`)
    for (const setting of apiSetting) await storeSetting(call, setting)
    // A stored null equals an empty text, so sending '' for it is no change. A password is stored
    // as '', so any that is typed counts as changed and an empty one does not.
    const isChanged = ({ qelt_name, qelt_action_value }: SettingRow) =>
      qelt_action_value !== (before.find((old) => old.qelt_name === qelt_name)?.qelt_action_value ?? '')
    // The first setting names the whole batch; an empty batch is called Report Server.
    const text = apiSetting[0]?.qelt_action_field === 'kv_qel_printer' ? 'Default Printer' : 'Report Server'
    const fields = apiSetting.filter(isChanged).map(({ qelt_name }) => qelt_name)
    // Only the names of the changed settings are recorded, not their values.
    audit(call, 'QelSetting', 'Modify', [{ key: '', text, fields }])
    return apiSetting.map((setting) =>
      setting.qelt_name === passwordName ? { ...setting, qelt_action_value: '' } : setting,
    )
  },

  async UpdateDashboardSelection(call, { uwm_widget_no, uwm_config }) {
    await configureWidget(call, uwm_widget_no, uwm_config)
    return [1]
  },

  async getDashboardSelection(call, { uwm_widget_no }) {
    const { db, session } = call
    const rows = await db.rows<{ uwm_config: string | null }>(
      sql`select uwm_config from userwidgetmap
        where uwm_user_no = ${session.userNo} and uwm_widget_no = ${uwm_widget_no}`,
    )
    const offered = await offeredGraphs(call)
    // Keeps the stored order but drops what is no longer offered. With 5 and 7 offered, '5,,9'
    // becomes 5, 0 and 9, and only 5 is left; without a stored choice the single 0 falls away
    // likewise.
    const chosen = (rows[0]?.uwm_config ?? '')
      .split(',')
      .map(Number)
      .filter((number) => offered.includes(number))
    return { data: { rows, graphs: chosen.map(toGraph(call)), user_no: session.userNo }, user_no: session.userNo }
  },

  async getQelWidgetInfoByTag({ db }, { widget_component_tag }) {
    const widget = await db.row<{ widget_no: number; widget_name: string; widget_component_tag: string }>(
      sql`select widget_no, widget_name, widget_component_tag from qel_widget
        where widget_component_tag = ${widget_component_tag}`,
    )
    if (!widget) throw notFound()
    return widget
  },
}

async function storeSetting({ db, service, session }: Call, setting: SettingRow) {
  const { qelt_name, qelt_action_field, qelt_action_value, qelt_define1, qelt_flag } = setting
  // Whoever chooses printers may not point the report server elsewhere, and nobody changes other settings here.
  const isPrinter = qelt_action_field === 'kv_qel_printer'
  // Anything but a printer needs both full rights to the set-up and a name that starts with
  // kv_api_.
  const maySetUp = session.rights.get(reportServerSetup) === 'full'
  if (!isPrinter && !(maySetUp && qelt_name.startsWith('kv_api_'))) throw forbidden()
  if (!isSoundSetting(qelt_name, qelt_action_value))
    throw badRequest('Give the report server as a host and a port, without a path.', [qelt_name])
  const isPassword = qelt_name === passwordName
  // An empty password leaves the stored one.
  const secret = isPassword && qelt_action_value ? service.secretKey.encrypt(qelt_action_value) : null
  // Name and field must both match the row. Whoever sends a server setting's name with the printer
  // field passes the check above, but finds no row here. For a password the readable column is
  // emptied, and a null secret lets coalesce keep the old one.
  const changed = await db.run(sql`
    update qel_setting set
      qelt_action_value = ${isPassword ? '' : qelt_action_value}, qelt_secret = coalesce(${secret}, qelt_secret),
      qelt_define1 = ${qelt_define1}, qelt_flag = ${qelt_flag.slice(0, 1)},
      qelt_sys_last_mod_date = now(), qelt_sys_last_mod_user = ${session.userNo}
    where qelt_name = ${qelt_name} and qelt_action_field = ${qelt_action_field}`)
  if (!changed) throw notFound()
}
