import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

/**
 * Asks before goods are credited that no invoice has charged for, while their debtor has them on order since an earlier
 * day: what a shop had on trial comes back unsold, and leaves that order instead.
 */
export async function demandCharged(call: Call, debtor: number, product: number, day: string): Promise<void> {
  if (!call.answers) return
  const order = await call.db.row<{ reference: string }>(sql`
    select hd_refno as reference from ord_detail
      join ord_header on (hd_transno, hd_type1, hd_type2) = (dt_transno, dt_type1, dt_type2)
    where dt_type1 = 'AR' and dt_active = 1 and dt_customer = ${debtor} and dt_prdcode = ${product}
      and dt_backorder > 0 and dt_trandate < ${day}
    order by dt_trandate desc, dt_transno desc limit 1`)
  if (order) demandYes(call, 'isCharged', isOnTrial, order)
}

const isOnTrial =
  'No invoice has charged this debtor for so many. Where {{reference}} has left them with him, lower that order instead. Credit them all the same?'
