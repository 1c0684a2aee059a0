/*
 * Answers the printer settings kept in qel_setting under kv_qel_printer, in the order of their
 * numbers, with an empty text for a null value.
 */
import type { PrinterSetup } from '../../../common/actions/pos/printerSetup.ts'
import type { Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

export const printerHandlers: Handlers<typeof PrinterSetup> = {
  getPrinterSetup: async ({ db }) => ({
    data: await db.rows(
      sql`select qelt_name, coalesce(qelt_action_value, '') as qelt_action_value from qel_setting
        where qelt_action_field = 'kv_qel_printer' order by qelt_no`,
    ),
  }),
}
