import { showDay } from '../../../common/rules/businessDays.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { name, raw, sql } from '../../database/sql.ts'
import { describe } from './deliveries/tellDelivery.ts'
import type { Sale } from './prepareSale.ts'
import { orderSale } from './saleKinds.ts'

type Signed = Pick<Sale['header'], 'hd_yourno' | 'hd_name1'>

/** So many of a debtor's latest ones tell whether he often gets two alike. */
const latest = 200

/** After so long somebody may have forgotten what he has written; who writes several at once knows which are alike. */
export const interrupted = '10 minutes'

/**
 * Asks before an order or invoice is stored that seems to be there already: of two colleagues who read the same message
 * each enters it, and whoever is interrupted while he writes a month's invoices may begin again with the last one. The
 * other one has the same goods for the same day, and one reference or name is part of the other: "Mei Chen" and "Mei Chen,
 * 019 876 5432". An invoice also has the same total, and may lack both. It is no second one where an open order still wants
 * its goods.
 *
 * Whoever is asked each time stops reading. So nobody is about a building site that gets a second load on many days, nor about
 * the second child of a family that was once invoiced for two.
 *
 * A screen's invoice of an earlier day had no connection then, and lay on its device since: whoever took it for lost may have
 * written it again on any later day.
 */
export async function demandOtherSale(call: Call, { kind, header, lines }: Sale): Promise<void> {
  const { hd_customer, hd_trandate } = header
  const isOrder = kind === orderSale
  // Whoever is charged nothing pays nothing twice.
  if (!call.answers || !(isOrder || header.hd_amount)) return
  const table = name(kind.document.header.table)
  const goods = [...sumQuantities(lines)].filter(([, quantity]) => quantity)
  const alike = await call.db.rows<Signed & { hd_refno: string; hd_trandate: string; own: string | null }>(sql`
    select hd_refno, hd_trandate, hd_yourno, hd_name1, dbtr_name1 as own
    from ${table} join debtormst on dbtr_no = hd_customer
    where hd_customer = ${hd_customer} and ${isOrder ? sql`hd_trandate = ${hd_trandate}` : sql`hd_trandate >= ${hd_trandate}`}
      and ${kind.isOwn} and hd_active <> 9
      and (hd_sys_add_user <> ${call.session.userNo} or hd_sys_add_date < now() - ${interrupted}::interval)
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
  const products = goods.map(([product]) => product)
  const isMeant = await call.db.row(sql`
    select from (
      select count(*) as alike from (
        select hd_trandate, hd_amount, hd_yourno, hd_name1 from ${table}
        where hd_customer = ${hd_customer} and ${kind.isOwn} and hd_active <> 9 order by hd_trandate desc limit ${latest}) latest
      group by hd_trandate, hd_amount, hd_yourno, hd_name1) days
    having count(*) filter (where alike > 1) > count(*) * ${isOrder ? 0.05 : 0}::numeric
    union all
    select from ord_header join ord_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
    where ${!isOrder} and hd_customer = ${hd_customer} and ${orderSale.isOwn} and hd_active = 1 and hd_order_done = 0
      and dt_backorder > 0 and dt_prdcode = any(${products})
    limit 1`)
  if (isMeant) return
  const told = describe({ header: { ...other, hd_name1: other.hd_name1 === other.own ? null : other.hd_name1 } })
  const day = showDay(other.hd_trandate)
  if (isOrder) demandYes(call, 'isOtherOrder', isOrdered, { order: told, day })
  else demandYes(call, 'isOtherInvoice', isInvoiced, { invoice: told, day })
}

/** The words and numbers that tell whose it is, beside the debtor's `own` name. */
const signsOf = ({ hd_yourno, hd_name1 }: Signed, own: string | null): ReadonlySet<string> =>
  new Set(`${hd_yourno ?? ''} ${hd_name1 === own ? '' : (hd_name1 ?? '')}`.toLowerCase().match(/[\p{L}\p{M}\p{N}]+/gu))

/** Whether both have signs, and all of the one are among the other's. */
const areAlike = (one: ReadonlySet<string>, other: ReadonlySet<string>): boolean =>
  isWithin(one, other) || isWithin(other, one)

/** Chinese has no blanks: "黄美玲" is part of "黄美玲女士". */
const isWithin = (signs: ReadonlySet<string>, others: ReadonlySet<string>): boolean =>
  signs.size > 0 &&
  [...signs].every(
    (sign) =>
      others.has(sign) || (/^\p{Script=Han}{2,}$/u.test(sign) && [...others].some((other) => other.includes(sign))),
  )

const isOrdered = 'The same goods are ordered for {{day}} already: {{order}}. Is this another order?'
const isInvoiced = 'The same is invoiced for {{day}} already: {{invoice}}. Is this another invoice?'
