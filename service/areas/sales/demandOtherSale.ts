import { addDays } from '../../../common/rules/businessDays.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { someOf } from '../../core/someOf.ts'
import { sql } from '../../database/sql.ts'
import { salesBill } from './documentKinds.ts'
import type { Sale } from './prepareSale.ts'
import { listWaiting, readOrdersLeft } from './readOrdersLeft.ts'

/** Days for which the paper of an order may lie in the tray. */
const longest = 7

/** More would cover the screen. */
const mostNamed = 5

/**
 * Asks before a new invoice sells as much of a product as an order had that was invoiced in these days, while nothing of it
 * is on order any more. Two clerks who share a tray would both invoice the same order.
 */
export async function demandOtherSale(call: Call, sale: Sale): Promise<void> {
  const { hd_customer, hd_trandate } = sale.header
  if (!call.answers) return
  const sold = [...sumQuantities(sale.lines)].filter(([, quantity]) => quantity)
  const products = sold.map(([product]) => product)
  const quantities = sold.map(([, quantity]) => quantity)
  const first = addDays(hd_trandate, -longest)
  const found = await call.db.rows<{ product: number; told: string }>(sql`
    select prdt_no as product, concat(trim_scale(quantity), ' × ', prdt_name1, ' (', hd_refno, ')') as told
    from bill_header
      join order_deliveries on (dlv_bill_no, dlv_bill_type, dlv_type1) = (hd_transno, hd_type2, hd_type1)
      join productmst on prdt_no = dlv_product_no
      join unnest(${products}::integer[], ${quantities}::numeric[]) as sold (product, quantity) on product = prdt_no
    where hd_customer = ${hd_customer} and hd_trandate between ${first} and ${hd_trandate}
      and hd_doc = ${salesBill.doc} and hd_active = 1
    group by hd_trandate, hd_refno, prdt_no, quantity
    having sum(dlv_qty) = quantity and bool_and(dlv_order_no <> 0)
    order by hd_trandate, hd_refno, prdt_no`)
  const left = await readOrdersLeft(call.db, hd_customer, [sale])
  // Those that wait for a decision have not delivered it yet.
  for (const { product, reference, day, name, pieces, unordered } of listWaiting(left, products))
    if (pieces === quantities[products.indexOf(product)] && !unordered && first <= day && day <= hd_trandate)
      found.push({ product, told: `${pieces} × ${name} (${reference})` })
  if (!found.length) return
  const { orders } = left
  orders.deliver(sale)
  const ordered = new Set(orders.takingsOf(sale).flatMap(({ order, goods }) => (order ? Math.abs(goods) : [])))
  const repeated = found.flatMap(({ product, told }) => (ordered.has(product) ? [] : told))
  const goods = someOf(repeated, mostNamed).join(', ')
  if (goods) demandYes(call, 'isOtherSale', isInvoiced, { goods })
}

const isInvoiced = 'Ordered and invoiced already: {{goods}}. Is this another sale?'
