import { join, names, sql } from '../../database/sql.ts'
import type { SavingRule } from '../../entities/rules.ts'

/**
 * What was paid at a price for a time is nobody's last price once that has ended. The office may write the next month's
 * into the same record, so each form that it has had stays as a deleted one.
 */
export const agreedPriceRule: SavingRule = {
  isHeld: true,
  async follow({ db }, after, before) {
    if (!after || !before || terms.every((field) => after[field] === before[field])) return
    const values = join(terms.map((field) => sql`${before[field]}`))
    await db.run(sql`insert into cust_preplanmst (${names(terms)}, pre_sys_delete_flag, pre_sys_last_mod_date)
      values (${values}, 1, now())`)
  },
}

const terms = ['pre_debtor_no', 'pre_product_no', 'pre_price', 'pre_start_date', 'pre_end_date', 'pre_qty']
