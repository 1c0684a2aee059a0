import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import type { Invoice, OpenOrder } from './delivery.ts'
import type { Delivered } from './followDeliveries.ts'
import type { OpenOrders } from './OpenOrders.ts'
import { invoiceSale } from './saleKinds.ts'

/** A tax invoice that was saved since a moment, by product in base units. */
export interface LaterSale {
  header: Invoice['header']
  /** The most that it can have taken since from what was ordered by then. */
  taken: Delivered
  /** What no order has got yet. */
  spare: Delivered
}

interface Taken {
  dt_prdcode: number
  dt_qty: number
  /** Its order was first saved since that moment. */
  isLate: boolean
}

interface Form extends Pick<Invoice, 'lines'> {
  /** Otherwise it waited for a decision. */
  isActive: boolean
  /** It counted at that moment. */
  isCounted: boolean
  /** It was saved before the order. */
  isOlder: boolean
}

/**
 * Reads the invoices of an order's debtor that were saved since a moment, the first saved first. What they had sold by
 * then is left out, as is what their user had sold before the order was there, though it may have been approved since.
 */
export async function readLaterSales(
  db: Db,
  { header }: Pick<OpenOrder, 'header'>,
  since: string,
): Promise<LaterSale[]> {
  const { hd_customer, hd_trandate, hd_sys_add_date: first } = header
  const linesOf = sql`json_agg(json_build_object('dt_prdcode', dt_prdcode, 'dt_qty', dt_qty))`
  const found = await db.rows<{ header: Invoice['header']; forms: Form[]; taken: Taken[] }>(sql`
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
      json_agg(json_build_object('isActive', hd_active = 1, 'isCounted', hd_active = 1 and saved < ${since},
        'isOlder', saved < ${first}, 'lines', coalesce(case
          when place = 0 then (select ${linesOf} from bill_detail
            where (dt_transno, dt_type1, dt_type2) = (hd_transno, 'AR', hd_type2))
          when hd_customer = ${hd_customer} then (select ${linesOf} from audit_bill_detail
            where id_no = image and action = 'Before') end, '[]'))
        order by place) as forms,
      (select coalesce(json_agg(json_build_object('dt_prdcode', dlv_product_no, 'dt_qty', dlv_qty, 'isLate',
          ordered.hd_sys_add_date >= ${since})), '[]')
        from order_deliveries join ord_header ordered on ordered.hd_doc = 'AR-ORD'
          and (ordered.hd_transno, ordered.hd_type2) = (dlv_order_no, dlv_order_type)
        where (dlv_bill_no, dlv_bill_type) = (forms.hd_transno, forms.hd_type2)) as taken
    from forms group by hd_transno, hd_type2, hd_trandate, first order by first`)
  return found.map(({ header: invoice, forms, taken }) => {
    const counted = forms.findIndex(({ isCounted }) => isCounted)
    const older = forms.findIndex(({ isOlder }) => isOlder)
    // What its user saved once more while it waited has been sold only then.
    const isSavedAgain = older > 0 && !forms[older]!.isActive && !forms[older - 1]!.isActive
    const earlier = [forms[counted], isSavedAgain ? undefined : forms[older]].map((form) =>
      sumQuantities(form?.lines ?? []),
    )
    const later = forms
      .slice(0, counted < 0 ? undefined : counted)
      .filter(({ isActive }) => isActive)
      .map(({ lines }) => sumQuantities(lines))
      .toReversed()
    const delivered = sumQuantities(taken)
    // What was ordered since can't have been delivered by what was sold before.
    const late = sumQuantities(taken.filter(({ isLate }) => isLate))
    const most = new Map<number, number>()
    const spare = new Map<number, number>()
    for (const [product, quantity] of later.at(-1)!) {
      const before = Math.max(...earlier.map((sums) => sums.get(product) ?? 0))
      const quantities = later.map((sums) => sums.get(product) ?? 0)
      most.set(product, mostTaken(before, quantities))
      const gone = Math.max(late.get(product) ?? 0, subtract(delivered.get(product), before))
      spare.set(product, subtract(subtract(quantity, before), gone))
    }
    return { header: invoice, taken: most, spare }
  })
}

/** Each time that an invoice sells more it takes the difference, and when it sells less it keeps what it still covers. */
function mostTaken(before: number, quantities: readonly number[]): number {
  let [taken, last] = [0, before]
  for (const quantity of quantities) {
    taken = Math.min(toPlaces(exact(taken).plus(subtract(quantity, last)), 6), quantity)
    last = quantity
  }
  return taken
}

const subtract = (one = 0, other: number) => Math.max(toPlaces(exact(one).minus(other), 6), 0)

/** Lets the invoices of a time in which an order was passed by deliver it now. */
export async function deliverLate(db: Db, orders: OpenOrders, order: OpenOrder, since: string): Promise<void> {
  for (const { header, spare } of await readLaterSales(db, order, since))
    orders.deliver({ header, lines: [...spare].map(([dt_prdcode, dt_qty]) => ({ dt_prdcode, dt_qty })) })
}
