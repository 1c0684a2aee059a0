import { addDays } from '../../../common/rules/businessDays.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { derivedColumns } from '../../database/keepSums.ts'
import { raw, sql } from '../../database/sql.ts'
import type { Claim } from './composeClaim.ts'
import { isEnteredApart, isKeyedApart } from './isEnteredApart.ts'

/** What a claim credits of one invoice, or of none. */
type Credited = Pick<Claim['typed'], 'cm_amount' | 'cm_product_no' | 'cm_qty' | 'cm_bill_no' | 'cm_bill_type'>

/**
 * Days for which the slip of a return may lie about, those within which a second call about it comes, and those within which
 * a driver's slips reach the office.
 */
const [longest, soon, handedIn] = [31, 6, 3]

/**
 * Asks before goods are credited that a colleague may have given back already: by a claim for the same invoice, by the
 * last correction of a recent one, or by one that has taken as many back itself, such as a driver's for old batteries.
 * The slip of a return may reach both, one after the other. An invoice counts for the next return only: who brings unsold
 * goods back each morning would be asked about it for weeks. One that takes goods back tells only where it is the day's
 * only one: a café gets bread twice a day, and many people share a shop's record. Who buys each day has a newer invoice by
 * the time his claim is entered again, such as by the office after his salesman: there as many pieces tell that it is the
 * same one. So they do where somebody comes upon a slip on another day that was entered under his own login, and nothing
 * was bought since. Of who has brought the same goods back on several days nobody is asked: whoever is asked about him each
 * time stops reading.
 *
 * What is `isBeyond` all that was sold may also be one's own: entered as it came, and as damaged once it was looked at.
 */
export async function demandFurther(
  call: Call,
  debtor: number,
  claims: readonly Credited[],
  day: string,
  isBeyond: boolean,
) {
  const back = claims.filter(({ cm_qty = 0 }) => cm_qty > 0)
  if (!call.answers || !back.length) return
  const product = back[0]!.cm_product_no
  const numbers = back.map(({ cm_bill_no = null }) => cm_bill_no)
  const types = back.map(({ cm_bill_type = null }) => cm_bill_type)
  const quantities = back.map(({ cm_qty }) => cm_qty)
  const [me, since] = [call.session.userNo, addDays(day, -longest)]
  const hasBought = sql`exists (
    select from bill_header join bill_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
    where hd_doc = 'AR-BIL' and hd_customer = ${debtor} and hd_trandate >= ${since} and hd_sys_add_date > saved_at
      and dt_prdcode = ${product})`
  const found = await call.db.row<{ goods: string | null }>(sql`
    with bill as (
      select * from unnest(${numbers}::integer[], ${types}::text[], ${quantities}::numeric[]) as bill (no, type, pieces)),
    saved as (
      select max(cm_posting) as posting, sum(cm_qty) as quantity,
        bool_or(cm_sys_add_user <> ${me} and cm_date >= ${addDays(day, -soon)}
          and ((cm_bill_no, cm_bill_type) in (select no, type from bill)) is not true) as "isOfOther",
        bool_or(cm_sys_add_user = ${me} and ${isKeyedApart(call, 'cm')}) as "isOwn", cm_sys_add_date as saved_at
      from middle_claim_memo
      where cm_debtor = ${debtor} and cm_product_no = ${product} and cm_date >= ${since}
      group by cm_sys_add_date having abs(sum(cm_qty)) = (select sum(pieces) from bill)),
    gone as (
      select max(hd_refno1) as reference, sum(cm_qty) as quantity from middle_claim_memo
        join bill on (no, type) = (cm_bill_no, cm_bill_type)
        join ledger_header on hd_transno = cm_posting
      where cm_debtor = ${debtor} and cm_product_no = ${product}
      having bool_or(cm_qty > 0 and cm_date >= ${since} and (${isBeyond} or cm_sys_add_user <> ${me}))
      union all
      select max(hd_refno1) filter (where quantity > 0), sum(quantity) from saved
        join ledger_header on hd_transno = posting
      having sum(sign(quantity)) = 1 and bool_or(quantity > 0 and ("isOfOther" or "isOwn" and not ${hasBought}))
      union all
      select hd_refno, quantity from bill_header cross join lateral (
        select coalesce((select sum(${sold}) from audit_bill_detail
            where id_no = hd_match_id and action = 'Before' and dt_prdcode = ${product}), 0)
          - coalesce((select sum(${sold}) from bill_detail
            where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode = ${product}), 0)
          as quantity) taken
      where hd_doc = 'AR-BIL' and hd_customer = ${debtor} and hd_trandate >= ${since}
        and hd_sys_last_mod_date > hd_sys_add_date and (hd_sys_last_mod_user <> ${me}
          or ${isEnteredApart(call, 'hd', 'last_mod')} and quantity = (select sum(pieces) from bill))
        and not exists (select from middle_claim_memo
          where cm_debtor = ${debtor} and cm_product_no = ${product} and cm_sys_add_date > hd_sys_last_mod_date)
      union
      (select max(hd_refno), sum(quantity) from bill_header cross join lateral (
        select -sum(${sold}) as quantity from bill_detail
        where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode = ${product}
          and dt_amount < 0) taken
      where hd_doc = 'AR-BIL' and hd_customer = ${debtor} and hd_trandate >= ${addDays(day, -handedIn)}
      group by hd_trandate
      having count(*) = 1 and sum(quantity) = (select sum(pieces) from bill)
        and bool_and(${isEnteredApart(call, 'hd')} and not exists (select from middle_claim_memo
          where cm_debtor = ${debtor} and cm_product_no = ${product} and cm_sys_add_date > hd_sys_add_date))
      order by hd_trandate desc limit 1))
    select string_agg(concat(trim_scale(quantity), ' (', reference, ')'), ', ') as goods from gone
    where quantity > 0 and (select count(distinct cm_date) < 2 from middle_claim_memo
      where cm_debtor = ${debtor} and cm_product_no = ${product} and cm_qty > 0 and cm_date >= ${since})`)
  if (found?.goods) demandYes(call, 'isFurther', isGone, { goods: found.goods })
}

/** An invoice also takes goods back by its empties. */
const sold = raw(derivedColumns.dt_sold)

const isGone = 'Already credited or taken off: {{goods}}. Has this come back besides?'
