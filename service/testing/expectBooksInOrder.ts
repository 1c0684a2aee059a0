import { expect } from 'vitest'
import { controlOf, movedBalance } from '../areas/ledger/gatherBalances.ts'
import { type PartyLedger, partyLedgers } from '../areas/ledger/partyLedgers.ts'
import type { Service } from '../core/call.ts'
import { derivedColumns } from '../database/keepSums.ts'
import { join, name, raw, type Sql, sql } from '../database/sql.ts'

/** Holds a company's books against its documents and against themselves; a failure shows the first rows at fault. */
export async function expectBooksInOrder(
  { service }: { service: Pick<Service, 'database'> },
  company = 'Kestrova Trading',
) {
  const [listed] = await service.database.rows<{ schema: string }>(
    sql`select schema from kestrova.companies where name = ${company}`,
  )
  // One statement sees one moment, so others may go on saving.
  const found = Object.entries(faults).map(
    ([fault, rows]) => sql`(select json_agg(wrong) from (${rows} limit 3) wrong) as ${name(fault)}`,
  )
  const all = await service.database.transaction(listed!.schema, async (db) => {
    await db.run(sql`set local enable_nestloop = off; set local jit = off`)
    return db.row(sql`select ${join(found)}`)
  })
  expect(Object.fromEntries(Object.entries(all!).filter(([, rows]) => rows))).toEqual({})
}

/** Keys under which rows of `key` and `amount` from two sources don't add up to the same. */
const differing = (one: Sql, other: Sql) => sql`
  select key, sum(amount) as difference
  from (select key::text, amount from (${one}) one (key, amount)
    union all select key::text, -amount from (${other}) other (key, amount)) sides
  group by key having sum(amount) <> 0`

const lines = sql`ledger_detail where lg_active = 1`
const orderLines = sql`(
  select *, (dt_type1 = 'AR' and dt_amount = 0)::integer as is_free, bool_and(
      coalesce(dt_type1 = 'AR' and dt_amount = 0 and dt_price = 0 and dt_rec_price = 0, false))
      over (partition by dt_type1, dt_type2, dt_transno, dt_prdcode) as is_unpriced
  from ord_header join ord_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)) ordered`
const isPosted = sql`hd_active = 1 and hd_idocstat_code <> 'New'`

function partyFaults(ledger: PartyLedger): Record<string, Sql> {
  const { parties, items, column, named } = partyLedgers[ledger]
  const balances = sql`select ${column('no')}, ${column('balance')} from ${parties}`
  const sign = ledger === 'AR' ? 1 : -1
  const ofLines = sql`select ${named}, (lg_debit - lg_credit) * ${sign} from ${lines} and ${named} is not null`
  return {
    [`${ledger} balance is not its items`]: differing(
      balances,
      sql`select apar_dbcr_no, apar_amount from ${items} where apar_active = 1`,
    ),
    [`${ledger} balance is not what is open`]: differing(
      balances,
      sql`select apar_dbcr_no, apar_balance from ${items}`,
    ),
    [`${ledger} balance is not its lines`]: differing(balances, ofLines),
    // His lines on any other account cancel each other out.
    [`${ledger} balance stands on another account`]: differing(
      sql`select (${column('no')}, ${controlOf(ledger)}), ${column('balance')} * ${sign} from ${parties}`,
      sql`select (${named}, lg_acno), lg_debit - lg_credit from ${lines} and ${named} is not null`,
    ),
    [`${ledger} open amount does not follow from settlements`]: differing(
      sql`select "APAR_TRANSNO", apar_amount - apar_balance from ${items} where apar_active = 1`,
      sql`select stl_paid, stl_amount from settlements where stl_ledger = ${ledger}
        union all select stl_paying, -stl_amount from settlements where stl_ledger = ${ledger}`,
    ),
    [`${ledger} open amount is out of range`]: sql`
      select apar_refno1 from ${items} where apar_balance not between symmetric 0 and apar_amount`,
    [`${ledger} settlement joins strangers`]: sql`
      select stl_paying, stl_paid from settlements
      left join ${items} one on one."APAR_TRANSNO" = stl_paying
      left join ${items} other on other."APAR_TRANSNO" = stl_paid
      where stl_ledger = ${ledger} and (one.apar_dbcr_no, other.apar_dbcr_no) is distinct from (stl_party, stl_party)`,
  }
}

const faults: Record<string, Sql> = {
  'posting does not balance': differing(
    sql`select lg_transno, lg_debit from ${lines}`,
    sql`select lg_transno, lg_credit from ${lines}`,
  ),
  'lines are not of the amount': differing(
    sql`select hd_transno, abs(hd_amount) from ledger_header where hd_active = 1`,
    sql`select lg_transno, lg_debit + lg_credit from ${lines} and lg_transeqno = 1`,
  ),
  'bill has not one posting of its amount': differing(
    sql`select (hd_transno, hd_type1, hd_type2, hd_amount::numeric(22, 2)), 1 from bill_header where ${isPosted}`,
    sql`select (inv_link_transno, inv_link_type1, inv_link_type2, hd_amount::numeric(22, 2)), 1 from ledger_header
      where hd_active = 1 and inv_link_transno is not null`,
  ),
  'document has not one posting of its amount': differing(
    sql`select (no, amount::numeric(22, 2)), 1 from (
      select hd_posting, hd_amount from middle_ledger_header
        where hd_active = 1 and (hd_type1 <> 'GL' or hd_posting > 0)
      union all select ra_posting, ra_receipt_amount from middle_receipt_ack where ra_status <> 9
      union all select cm_posting, cm_amount from middle_claim_memo) keyed (no, amount)`,
    sql`select (hd_transno, hd_amount::numeric(22, 2)), 1 from ledger_header
      where hd_active = 1 and inv_link_transno is null and hd_type2 <> ${movedBalance}`,
  ),
  'account is not its lines': differing(
    sql`select acct_no, acct_balance from accountmst`,
    sql`select lg_acno, lg_debit - lg_credit from ${lines}`,
  ),
  ...partyFaults('AR'),
  ...partyFaults('AP'),
  'creditor has both debts and credits open': sql`
    select apar_dbcr_no from creditor_detail group by apar_dbcr_no
    having min(apar_balance) < 0 and max(apar_balance) > 0`,
  'settlements are not what the receipt says': differing(
    sql`select (stl_paying, stl_paid), abs(stl_amount) from settlements where stl_ledger = 'AR'`,
    sql`select (ra_posting, part[1]::integer), part[2]::numeric
      from middle_receipt_ack, regexp_matches(ra_reserve, '([0-9]+)-[^=]*=([^;]+);', 'g') part where ra_status <> 9`,
  ),
  'stock is not the sum of its moves': sql`
    select * from (
      select store, product, day, max(stock) as stock,
        sum(sum(quantity)) over (partition by store, product order by day) as moved
      from (select move_store_no, move_product_no, move_date, move_qty, null from merc_movement
        union all select summst_store_no, summst_prdt_no, summst_date, 0, summst_prdt_stock
        from summary_prdt_movement_by_store) days (store, product, day, quantity, stock)
      group by store, product, day) days where stock is distinct from moved`,
  'moves are not the lines of their bill': differing(
    sql`select (hd_transno, hd_type1, hd_type2, hd_store, dt_prdcode, hd_trandate),
        case hd_type1 when 'AR' then -1 else 1 end * ${raw(derivedColumns.dt_sold)}
      from bill_header join bill_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
      where ${isPosted} and dt_prdcode is not null and hd_store is not null`,
    sql`select (move_transno, move_type1, move_type2, move_store_no, move_product_no, move_date), move_qty
      from merc_movement where move_transno is not null`,
  ),
  'backorder is not what bills have left of the order, free pieces apart': sql`
    select hd_refno, dt_prdcode, is_free from (
      select hd_type1, hd_transno, hd_type2, hd_refno, dt_prdcode, is_free, is_unpriced,
        sum(greatest(dt_qty, 0)) as ordered, sum(dt_backorder) as still
      from ${orderLines} where dt_prdcode is not null group by 1, 2, 3, 4, 5, 6, 7) goods
    where still <> greatest(0, ordered - coalesce((select sum(dlv_qty) from order_deliveries
      where (dlv_type1, dlv_order_no, dlv_order_type) = (hd_type1, hd_transno, hd_type2)
        and dlv_product_no = dt_prdcode and (dlv_free = is_free or is_unpriced)), 0))`,
  'backorder is out of range': sql`
    select hd_refno, dt_prdcode from ${orderLines} where dt_backorder is null or dt_backorder not between 0 and greatest(dt_qty, 0)`,
  'order is completed with something left, or open with nothing': sql`
    select hd_refno from ${orderLines} where hd_active = 1 group by hd_transno, hd_type2, hd_refno, hd_order_done
    having hd_order_done <> (sum(dt_backorder) = 0)::integer`,
  'takings of an invoice are not what it sold when it last counted': differing(
    sql`select (dlv_bill_no, dlv_bill_type, dlv_customer, dlv_delto, dlv_product_no, dlv_free), dlv_qty
      from order_deliveries
      where dlv_type1 = 'AR'`,
    sql`select (hd_transno, hd_type2, hd_customer, hd_delto, dt_prdcode, (dt_amount = 0)::integer), dt_qty
      from bill_header join bill_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
      where hd_doc = 'AR-BIL' and hd_bilctrl_type = 'I' and hd_active = 1 and dt_prdcode is not null
      union all
      select (hd_transno, hd_type2, former.hd_customer, former.hd_delto, dt_prdcode, (dt_amount = 0)::integer), dt_qty
      from bill_header waiting join audit_bill_header former using (hd_transno, hd_type2)
      join audit_bill_detail line on line.id_no = former.id_no and line.action = former.action
      where waiting.hd_active = 0 and former.id_no = waiting.hd_counted_id and former.action = 'Before'
        and dt_prdcode is not null`,
  ),
  'invoice has delivered what was ordered after its last save': sql`
    select bill.hd_refno, ordered.hd_refno as "order" from order_deliveries
    join bill_header bill on bill.hd_doc = 'AR-BIL' and (bill.hd_transno, bill.hd_type2) = (dlv_bill_no, dlv_bill_type)
    join ord_header ordered on ordered.hd_doc = 'AR-ORD'
      and (ordered.hd_transno, ordered.hd_type2) = (dlv_order_no, dlv_order_type)
    where ordered.hd_sys_add_date > bill.hd_sys_last_mod_date`,
  'products on order are not the backorders': differing(
    sql`select (dt_prdcode, dt_store, dt_type1), dt_backorder from ordered_products where dt_active = 1`,
    sql`select (coalesce(dt_prdcode, 0), coalesce(hd_store, 0), dt_type1), dt_backorder
      from ord_header join ord_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
      where hd_active = 1 and dt_backorder <> 0`,
  ),
  'orders of a debtor do not count for what is left of them': differing(
    sql`select hd_customer, hd_undelivered from ordering_parties where hd_type1 = 'AR' and hd_active = 1`,
    sql`select hd_customer, round(hd_amount * sum(dt_amount * dt_backorder / nullif(dt_qty, 0)) / sum(dt_amount), 2)
      from ${orderLines} where hd_active = 1 and hd_type1 = 'AR'
      group by hd_transno, hd_type2, hd_customer, hd_amount having sum(dt_amount) <> 0`,
  ),
  'discount of a bill is not that of its lines': differing(
    sql`select (hd_transno, hd_type1, hd_type2), hd_discount from bill_header
      union all select (hd_transno, hd_type1, hd_type2), hd_discount from ord_header`,
    sql`select (dt_transno, dt_type1, dt_type2), dt_bill_discount from bill_detail where dt_bill_discount <> 0
      union all select (dt_transno, dt_type1, dt_type2), dt_bill_discount from ord_detail where dt_bill_discount <> 0`,
  ),
  'sales of a year are not the lines of its products': differing(
    sql`select (dt_year, dt_type1, dt_active, dt_prdcode), dt_nett from product_years`,
    sql`select (extract(year from dt_trandate)::integer, dt_type1, dt_active, coalesce(dt_prdcode, 0)),
      ${raw(derivedColumns.dt_nett)} from bill_detail`,
  ),
  'net of the bills is not that of the reports': differing(
    sql`select (left(hd_doc, 2), hd_trandate), hd_amount - hd_vat_amt - hd_xtax - hd_round from document_days
      where hd_doc like '%BIL' and hd_active = 1`,
    sql`select (hd_type1, hd_transdate), (lg_credit - lg_debit) * case hd_type1 when 'AR' then 1 else -1 end
      from ledger_header join ledger_detail on lg_transno = hd_transno and lg_transeqno = 2
      where hd_active = 1 and ledger_header.inv_link_transno is not null`,
  ),
}
