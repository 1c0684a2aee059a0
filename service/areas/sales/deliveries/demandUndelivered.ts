import { todayIn } from '../../../../common/rules/businessDays.ts'
import { sumQuantities } from '../../../../common/rules/sumQuantities.ts'
import { demandYes } from '../../../core/ask.ts'
import type { Call } from '../../../core/call.ts'
import { someOf } from '../../../../common/rules/someOf.ts'
import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import type { Taking } from './delivery.ts'
import { salesBill } from '../documentKinds.ts'
import { subtract } from './goods.ts'
import type { Sale } from '../prepareSale.ts'
import { readOrdersLeft } from './readOrdersLeft.ts'

/** More would cover the screen. */
const mostNamed = 5

/**
 * Asks before an order of a past day is stored whose goods were invoiced since without one. Whoever enters papers late may
 * find an order after its invoice: it would stay open, and its goods might be brought again. What was only packed over
 * an order of its own, a few grams or pieces, is no part of this one.
 */
export async function demandUndelivered(call: Call, { header, lines }: Sale): Promise<void> {
  const { hd_customer, hd_trandate } = header
  if (!call.answers || hd_trandate >= todayIn(call.session.company.timeZone)) return
  const ordered = [...sumQuantities(lines)].filter(([, quantity]) => quantity)
  const [products, quantities] = [0, 1].map((part) => ordered.map((entry) => entry[part]))
  const sold = await call.db.rows<{ told: string }>(sql`
    select concat(trim_scale(sum(dlv_qty) filter (where dlv_order_no = 0)), ' × ', prdt_name1, ' (', hd_refno, ')') as told
    from bill_header
      join order_deliveries on (dlv_bill_no, dlv_bill_type, dlv_type1) = (hd_transno, hd_type2, hd_type1)
      join productmst on prdt_no = dlv_product_no
      join unnest(${products}::integer[], ${quantities}::numeric[]) as ordered (product, quantity) on product = prdt_no
    where hd_customer = ${hd_customer} and hd_trandate >= ${hd_trandate} and hd_doc = ${salesBill.doc} and hd_active <> 9
    group by hd_trandate, hd_refno, prdt_no, quantity
    having bool_and(dlv_order_no = 0) or sum(dlv_qty) filter (where dlv_order_no = 0) >= quantity / 2
    order by hd_trandate, hd_refno, prdt_no limit ${mostNamed + 1}`)
  const named = [...sold.map(({ told }) => told), ...(await findWaiting(call.db, header, new Map(ordered)))]
  if (named.length) demandYes(call, 'isToDeliver', isInvoiced, { goods: someOf(named, mostNamed).join(', ') })
}

/** The same of invoices that wait for a decision. */
async function findWaiting(
  db: Db,
  { hd_customer, hd_trandate }: Sale['header'],
  ordered: ReadonlyMap<number, number>,
): Promise<string[]> {
  const { orders, waiting } = await readOrdersLeft(db, hd_customer)
  return waiting.flatMap((invoice) => {
    if (invoice.header.hd_trandate < hd_trandate) return []
    return [...ordered].flatMap(([product, quantity]) => {
      const taken = orders.takingsOf(invoice).filter(({ goods }) => Math.abs(goods) === product)
      const over = count(taken.filter(({ order }) => !order))
      const name = invoice.lines.find(({ dt_prdcode }) => dt_prdcode === product)?.dt_desc
      const isMeant = over && (over === count(taken) || over >= quantity / 2)
      return isMeant ? `${over} × ${name} (${invoice.header.hd_refno})` : []
    })
  })
}

const count = (takings: readonly Taking[]) => takings.reduce((sum, { quantity }) => subtract(sum, -quantity), 0)

const isInvoiced = 'Already invoiced without an order: {{goods}}. Save this one as still to be delivered?'
