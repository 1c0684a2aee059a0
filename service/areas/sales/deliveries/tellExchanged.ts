import { firstOfMonth, todayIn } from '../../../../common/rules/businessDays.ts'
import type { Call } from '../../../core/call.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import { sql } from '../../../database/sql.ts'
import { tellOfUpdate } from '../../access/tellOfUpdate.ts'

/** More would cover the screen. */
const mostNamed = 20

/**
 * Older versions took what a customer gave back on an invoice, such as an old battery for a new one, for goods that he had
 * ordered. Whether these were brought all the same is known to who sells.
 */
export async function tellExchanged(update: Call): Promise<void> {
  const { db, session } = update
  const orders = await db.rows<{ hd_refno: string }>(sql`
    select distinct hd_refno from order_deliveries
      join ord_header on (hd_transno, hd_type1, hd_type2) = (dlv_order_no, dlv_type1, dlv_order_type)
    where dlv_type1 = 'AR' and dlv_price < 0 and hd_active = 1
      and hd_trandate >= ${firstOfMonth(todayIn(session.company.timeZone), -1)}
      and not exists (select from ord_detail where dt_amount < 0
        and (dt_transno, dt_type1, dt_type2, dt_prdcode) = (hd_transno, hd_type1, hd_type2, dlv_product_no))
    order by hd_refno`)
  const named = orders.map(({ hd_refno }) => hd_refno)
  if (!named.length) return
  const values = { orders: someOf(named, mostNamed).join(', ') }
  await tellOfUpdate(update, '/Inventory/Transaction/SalesOrderListing', areLeft, values)
}

const areLeft =
  'Orders that counted as delivered when their customers gave something back: {{orders}}. Please check whether all their goods were brought.'
