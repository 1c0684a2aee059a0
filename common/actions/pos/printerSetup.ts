/*
 * Declares a GET action without input that asks only for a signed-in user; its reply type keeps
 * just name and value of each setting row.
 */
import { action, type } from '../action.ts'
import type { SettingRow } from '../dashboard/dashboard.ts'
import type { DataReply } from '../replies.ts'

export const PrinterSetup = {
  /**
   * The company's receipt printer: "kv_qel_default_printer", "kv_qel_printer_lang", "kv_qel_printer_port",
   * "kv_qel_printer_baud_rate".
   */
  getPrinterSetup: action({
    method: 'GET',
    path: '/api/QelSetting/getPrinterSetup',
    right: 'signedIn',
    reply: type<DataReply<Pick<SettingRow, 'qelt_name' | 'qelt_action_value'>>>(),
  }),
}
