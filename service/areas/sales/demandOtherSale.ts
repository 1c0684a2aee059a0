import { addDays, showDay } from '../../../common/rules/businessDays.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { name, raw, type Sql, sql } from '../../database/sql.ts'
import { describe } from './deliveries/tellDelivery.ts'
import type { Sale } from './prepareSale.ts'
import { invoiceSale, orderSale } from './saleKinds.ts'

type Signed = Pick<Sale['header'], 'hd_yourno' | 'hd_name1'>

/**
 * Days within which equal invoices tell that a debtor often gets more than one: he stands for many, or has two children who
 * cost the same. Each month's are written some days sooner or later than the last ones.
 */
const watched = 45

/**
 * Asks before an order or invoice is stored that seems to be there already: of two colleagues who read the same message
 * each enters it, and whoever is interrupted while he writes a month's invoices may begin again with the last one. The
 * other one has the same goods for the same day, and one reference or name is part of the other: "Mei Chen" and "Mei Chen,
 * 019 876 5432". An invoice also has the same total, and may lack both. It is no second one where an open order still wants
 * its goods, or where its debtor often gets two alike.
 */
export async function demandOtherSale(call: Call, { kind, header, lines }: Sale): Promise<void> {
  const { hd_customer, hd_trandate } = header
  const isOrder = kind === orderSale
  // Whoever is charged nothing pays nothing twice.
  if (!call.answers || !(isOrder || header.hd_amount)) return
  const goods = [...sumQuantities(lines)].filter(([, quantity]) => quantity)
  const alike = await call.db.rows<Signed & { hd_refno: string; own: string | null }>(sql`
    select hd_refno, hd_yourno, hd_name1, dbtr_name1 as own
    from ${name(kind.document.header.table)} join debtormst on dbtr_no = hd_customer
    where hd_customer = ${hd_customer} and hd_trandate = ${hd_trandate} and ${kind.isOwn} and hd_active <> 9
      and ${isOrder ? raw('true') : sql`hd_amount = ${header.hd_amount}`}
      and ${JSON.stringify(Object.fromEntries(goods))}::jsonb = (select jsonb_object_agg(product, quantity) from (
        select dt_prdcode as product, sum(dt_qty) as quantity from ${name(kind.document.lines.table)}
        where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode is not null
        group by dt_prdcode having sum(dt_qty) <> 0) as sold)
    order by hd_transno desc`)
  if (!alike.length) return
  const own = signsOf(header, alike[0]!.own)
  const other = alike.find((one) => {
    const signs = signsOf(one, one.own)
    return areAlike(signs, own) || (!isOrder && !signs.size && !own.size)
  })
  if (!other) return
  const told = describe({ header: { ...other, hd_name1: other.hd_name1 === other.own ? null : other.hd_name1 } })
  const day = showDay(hd_trandate)
  if (isOrder) return demandYes(call, 'isOtherOrder', isOrdered, { order: told, day })
  const products = goods.map(([product]) => product)
  const [known] = await call.db.rows<{ isMeant: boolean }>(sql`
    select ${isWanted(hd_customer, products)} or ${isUsual(hd_customer, hd_trandate)} as "isMeant"`)
  if (!known!.isMeant) demandYes(call, 'isOtherInvoice', isInvoiced, { invoice: told, day })
}

const isWanted = (customer: number, products: readonly number[]): Sql => sql`exists (
  select from ord_header join ord_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
  where hd_customer = ${customer} and ${orderSale.isOwn} and hd_active = 1 and hd_order_done = 0
    and dt_backorder > 0 and dt_prdcode = any(${products}))`

const isUsual = (customer: number, day: string): Sql => sql`exists (
  select from bill_header
  where hd_customer = ${customer} and hd_trandate between ${addDays(day, -watched)} and ${day}
    and ${invoiceSale.isOwn} and hd_active <> 9
  group by hd_trandate, hd_amount, hd_yourno, hd_name1 having count(*) > 1)`

/** The words and numbers that tell whose it is, beside the debtor's `own` name. */
const signsOf = ({ hd_yourno, hd_name1 }: Signed, own: string | null): ReadonlySet<string> =>
  new Set(`${hd_yourno ?? ''} ${hd_name1 === own ? '' : (hd_name1 ?? '')}`.toLowerCase().match(/[\p{L}\p{M}\p{N}]+/gu))

/** Whether both have signs, and all of the one are among the other's. */
const areAlike = (one: ReadonlySet<string>, other: ReadonlySet<string>): boolean => {
  const [fewer, more] = one.size < other.size ? [one, other] : [other, one]
  return fewer.size > 0 && [...fewer].every((sign) => more.has(sign))
}

const isOrdered = 'The same goods are ordered for {{day}} already: {{order}}. Is this another order?'
const isInvoiced = 'The same is invoiced for {{day}} already: {{invoice}}. Is this another invoice?'
