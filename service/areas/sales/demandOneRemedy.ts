import { addDays } from '../../../common/rules/businessDays.ts'
import { someOf } from '../../../common/rules/someOf.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { salesBill } from './documentKinds.ts'
import type { Sale } from './prepareSale.ts'

/** Days within which a broken piece comes back after its replacement, or is replaced after its return. */
const longest = 31

/** What a claim credits of one invoice, or of none. */
interface Credited {
  cm_product_no?: number | null
  cm_qty?: number
  cm_amount: number
}

/**
 * Asks before a claim credits the price of goods that an invoice has replaced free of charge since, such as a camera under
 * guarantee: whoever only notes that the broken one is back would give its price away. What comes free with others of its
 * kind is a discount, and what came before them a sample; so is what came since, unless just as many come back.
 */
export async function demandUnreplaced(
  call: Call,
  claims: readonly Credited[],
  { debtor, day }: { debtor: number; day: string },
): Promise<void> {
  const product = claims[0]?.cm_product_no
  if (!call.answers || !product || !claims.some(({ cm_amount }) => cm_amount > 0)) return
  const since = addDays(day, -longest)
  const given = await call.db.row<{ goods: string }>(sql`
    select string_agg(concat(trim_scale(pieces), ' (', hd_refno, ')'), ', ' order by hd_transno) as goods
    from bill_header cross join lateral (
      select sum(dt_qty) as pieces from bill_detail
      where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode = ${product} and dt_qty > 0
      having bool_and(dt_amount = 0)) free
    where hd_doc = ${salesBill.doc} and hd_bilctrl_type is distinct from 'P' and hd_active = 1
      and hd_customer = ${debtor} and hd_trandate >= ${since}
      and not exists (select from middle_claim_memo
        where cm_debtor = ${debtor} and cm_product_no = ${product} and cm_sys_add_date > hd_sys_add_date)
      and not exists (
        select from bill_header later join bill_detail line on (dt_transno, dt_type1, dt_type2)
          = (later.hd_transno, later.hd_type1, later.hd_type2)
        where later.hd_doc = ${salesBill.doc} and later.hd_customer = ${debtor} and later.hd_trandate >= ${since}
          and dt_prdcode = ${product} and dt_amount > 0 and later.hd_sys_add_date > bill_header.hd_sys_add_date)
    having ${claims.reduce((sum, { cm_qty = 0 }) => sum + cm_qty, 0)}::numeric = any(array_agg(pieces) || sum(pieces))`)
  if (given) demandYes(call, 'isReplaced', isReplaced, given)
}

/** Asks before an invoice gives goods free of charge whose price a claim has credited since their customer last got any. */
export async function demandUnpaidBack(call: Call, { header, lines }: Sale): Promise<void> {
  const sold = lines.filter(({ dt_prdcode, dt_qty }) => dt_prdcode && dt_qty > 0)
  const charged = new Set(sold.flatMap(({ dt_prdcode, dt_amount }) => (dt_amount ? dt_prdcode : [])))
  const free = sold.flatMap(({ dt_prdcode }) => (charged.has(dt_prdcode) ? [] : dt_prdcode!))
  if (!free.length) return
  const since = addDays(header.hd_trandate, -longest)
  const credited = await call.db.rows<{ told: string }>(sql`
    select concat(trim_scale(sum(cm_qty)), ' × ', prdt_name1, ' (', max(hd_refno1), ')') as told
    from middle_claim_memo join productmst on prdt_no = cm_product_no join ledger_header on hd_transno = cm_posting
    where cm_debtor = ${header.hd_customer} and cm_product_no = any(${free})
      and cm_date >= ${since} and not exists (
        select from bill_header join bill_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
        where hd_doc = ${salesBill.doc} and hd_customer = ${header.hd_customer} and hd_trandate >= ${since}
          and hd_sys_add_date > cm_sys_add_date and dt_prdcode = cm_product_no)
    group by prdt_no having sum(cm_amount) > 0 order by prdt_no`)
  const goods = someOf(credited.map(({ told }) => told)).join(', ')
  if (goods) demandYes(call, 'isPaidBack', isPaidBack, { goods })
}

const isReplaced = 'Given free of charge already: {{goods}}. Credit the price as well?'
const isPaidBack = 'Credited by a claim already: {{goods}}. Give this free of charge as well?'
