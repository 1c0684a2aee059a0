import { sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'

/**
 * Documents are numbered all the time, also while somebody has the form of their type open: saving it must not set the
 * counter back.
 */
export const billControlRule: SavingRule = {
  async prepare({ db }, values, before) {
    if (!before) return
    const counter = await db.row<{ last: number }>(sql`select bilctrl_cur_no as last from bill_control
      where bilctrl_doc = ${before.bilctrl_doc} and bilctrl_type = ${before.bilctrl_type}
        and bilctrl_name = ${before.bilctrl_name} for update`)
    if (Number(values.bilctrl_cur_no) < counter!.last) delete values.bilctrl_cur_no
  },
}
