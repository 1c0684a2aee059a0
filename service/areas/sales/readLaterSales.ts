import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import type { Invoice, OpenOrder } from './delivery.ts'
import type { Delivered } from './followDeliveries.ts'
import type { OpenOrders } from './OpenOrders.ts'
import { invoiceSale } from './saleKinds.ts'

/** A tax invoice with what it has sold since a moment, by product in base units. */
export interface LaterSale {
  header: Invoice['header']
  sold: Delivered
  /** What of all that it sells no order has got yet. */
  spare: Delivered
}

interface Form extends Pick<Invoice, 'lines'> {
  /** It counted at that moment. */
  isCounted: boolean
  /** It was saved before the order. */
  isOlder: boolean
}

/**
 * Reads which of an order's debtor's invoices have sold something since a moment, the first saved first. What they sold
 * before it, or before the order was first saved, is left out; so is what only a decision has put off until then.
 */
export async function readLaterSales(
  db: Db,
  { header }: Pick<OpenOrder, 'header'>,
  since: string,
): Promise<LaterSale[]> {
  const { hd_customer, hd_trandate, hd_sys_add_date: first } = header
  const linesOf = sql`json_agg(json_build_object('dt_prdcode', dt_prdcode, 'dt_qty', dt_qty))`
  const found = await db.rows<{ header: Invoice['header']; forms: Form[]; taken: [number, number][] }>(sql`
    with recursive forms as (
      select hd_transno, hd_type2, hd_trandate, hd_sys_add_date as first, 0 as place, null::text as image, hd_customer,
        hd_match_id, hd_active, hd_sys_last_mod_date as saved
      from bill_header where ${invoiceSale.isOwn} and hd_active = 1 and hd_customer = ${hd_customer}
        and hd_trandate >= ${hd_trandate} and hd_sys_last_mod_date >= ${since}
      union all
      select forms.hd_transno, forms.hd_type2, forms.hd_trandate, first, place + 1, id_no, before.hd_customer,
        before.hd_match_id, before.hd_active, before.hd_sys_last_mod_date
      from forms join audit_bill_header before on id_no = forms.hd_match_id and action = 'Before'
      where place = 0 or forms.hd_active = 0 or saved >= ${first})
    select json_build_object('hd_transno', hd_transno, 'hd_type2', hd_type2, 'hd_customer', ${hd_customer}::integer,
        'hd_trandate', hd_trandate) as header,
      json_agg(json_build_object('isCounted', hd_active = 1 and saved < ${since}, 'isOlder', saved < ${first},
        'lines', coalesce(case
          when place = 0 then (select ${linesOf} from bill_detail
            where (dt_transno, dt_type1, dt_type2) = (hd_transno, 'AR', hd_type2))
          when hd_customer = ${hd_customer} then (select ${linesOf} from audit_bill_detail
            where id_no = image and action = 'Before') end, '[]'))
        order by place) as forms,
      (select coalesce(json_agg(json_build_array(dlv_product_no, dlv_qty)), '[]') from order_deliveries
        where (dlv_bill_no, dlv_bill_type) = (hd_transno, hd_type2)) as taken
    from forms group by hd_transno, hd_type2, hd_trandate, first order by first`)
  return found.map(({ header: invoice, forms: [present, ...former], taken }) => {
    const earlier = [former.find(({ isCounted }) => isCounted), former.find(({ isOlder }) => isOlder)].map((form) =>
      sumQuantities(form?.lines ?? []),
    )
    const sums = [...sumQuantities(present!.lines)]
    const less = (quantity: number, other = 0) => Math.max(toPlaces(exact(quantity).minus(other), 6), 0)
    const delivered = sumQuantities(taken.map(([dt_prdcode, dt_qty]) => ({ dt_prdcode, dt_qty })))
    return {
      header: invoice,
      sold: new Map(
        sums.map(([product, now]) => [product, less(now, Math.max(...earlier.map((one) => one.get(product) ?? 0)))]),
      ),
      spare: new Map(sums.map(([product, now]) => [product, less(now, delivered.get(product))])),
    }
  })
}

/** Lets the invoices of a time in which an order was passed by deliver it now. */
export async function deliverLate(db: Db, orders: OpenOrders, order: OpenOrder, since: string): Promise<void> {
  for (const { header, sold, spare } of await readLaterSales(db, order, since)) {
    const lines = [...sold].map(([dt_prdcode, quantity]) => ({
      dt_prdcode,
      dt_qty: Math.min(quantity, spare.get(dt_prdcode)!),
    }))
    orders.deliver({ header, lines })
  }
}
