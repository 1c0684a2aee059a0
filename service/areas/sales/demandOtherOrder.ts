import { showDay } from '../../../common/rules/businessDays.ts'
import { sumQuantities } from '../../../common/rules/sumQuantities.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { describe } from './deliveries/tellDelivery.ts'
import type { Sale } from './prepareSale.ts'

type Signed = Pick<Sale['header'], 'hd_yourno' | 'hd_name1'>

/**
 * Asks before an order is stored that seems to be there already: of two colleagues who read the same message each enters
 * it, and its goods would be made or sent twice. The other one has the same goods for the same day, and one reference or
 * name is part of the other: "Mei Chen" and "Mei Chen, 019 876 5432".
 */
export async function demandOtherOrder(call: Call, { header, lines }: Sale): Promise<void> {
  const { hd_customer, hd_trandate } = header
  if (!call.answers) return
  const goods = JSON.stringify(Object.fromEntries([...sumQuantities(lines)].filter(([, quantity]) => quantity)))
  const alike = await call.db.rows<Signed & { hd_refno: string; own: string | null }>(sql`
    select hd_refno, hd_yourno, hd_name1, dbtr_name1 as own from ord_header join debtormst on dbtr_no = hd_customer
    where hd_customer = ${hd_customer} and hd_trandate = ${hd_trandate} and hd_type1 = 'AR' and hd_active <> 9
      and ${goods}::jsonb = (select jsonb_object_agg(product, quantity) from (
        select dt_prdcode as product, sum(dt_qty) as quantity from ord_detail
        where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode is not null
        group by dt_prdcode having sum(dt_qty) <> 0) as ordered)
    order by hd_transno desc`)
  const other = alike.find(({ own, ...one }) => areAlike(signsOf(one, own), signsOf(header, own)))
  if (!other) return
  const order = describe({ header: { ...other, hd_name1: other.hd_name1 === other.own ? null : other.hd_name1 } })
  demandYes(call, 'isOtherOrder', isThere, { order, day: showDay(hd_trandate) })
}

/** The words and numbers that tell whose order it is, beside the debtor's `own` name. */
const signsOf = ({ hd_yourno, hd_name1 }: Signed, own: string | null): ReadonlySet<string> =>
  new Set(`${hd_yourno ?? ''} ${hd_name1 === own ? '' : (hd_name1 ?? '')}`.toLowerCase().match(/[\p{L}\p{M}\p{N}]+/gu))

/** Whether both have signs, and all of the one are among the other's. */
const areAlike = (one: ReadonlySet<string>, other: ReadonlySet<string>): boolean => {
  const [fewer, more] = one.size < other.size ? [one, other] : [other, one]
  return fewer.size > 0 && [...fewer].every((sign) => more.has(sign))
}

const isThere = 'The same goods are ordered for {{day}} already: {{order}}. Is this another order?'
