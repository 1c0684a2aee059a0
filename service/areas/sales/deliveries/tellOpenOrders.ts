import type { Told } from '../../../../common/actions/replies.ts'
import type { Call, Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import type { SavingRule } from '../../../entities/rules.ts'

/** Invoices no longer offer a product that is switched off: who does it hears what is still ordered of it. */
export async function tellOrdered({ db }: Call, { prdt_no, prdt_unit }: Row): Promise<readonly Told[]> {
  const open = await db.row<{ quantity: number | null }>(sql`select sum(dt_backorder) as quantity from ordered_products
    where dt_prdcode = ${prdt_no} and dt_type1 = 'AR' and dt_active = 1`)
  return open?.quantity ? [{ text: isOrdered, values: { quantity: open.quantity, unit: prdt_unit } }] : []
}

const isOrdered = 'Still ordered: {{quantity}} {{unit}}. No invoice can sell it until the product is active again.'

/**
 * The same of a debtor, who has perhaps got all his goods and only waits for the invoice. Once he buys again, his next
 * invoice would deliver what he had ordered long ago, and leave its own order open.
 */
export const orderingRule: SavingRule = {
  async follow({ db }, after, before) {
    if (!after || !before || after.dbtr_acc_active === before.dbtr_acc_active) return
    const open = await db.row<{ count: number }>(sql`select count(*) as count from ord_header
      where hd_doc = 'AR-ORD' and hd_customer = ${after.dbtr_no} and hd_active = 1 and hd_order_done = 0`)
    return open?.count ? [{ text: after.dbtr_acc_active ? hasStill : hasOrdered, values: { count: open.count } }] : []
  },
}

const hasOrdered = 'Orders that are still open: {{count}}. Nobody can invoice them until the debtor is active again.'

const hasStill = 'Orders that are open again: {{count}}. New invoices deliver them first.'
