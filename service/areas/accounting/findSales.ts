import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import type { Db } from '../../database/database.ts'
import { join, type Sql, sql } from '../../database/sql.ts'
import { salesBill } from '../sales/documentKinds.ts'
import type { Sale } from './termsOfSale.ts'

/** So many pieces of a return are credited by this invoice; by today's price without one. */
export interface SoldPart {
  quantity: number
  sale?: Sale
}

/** Nobody brings back goods of more invoices at once, and a slip of the keys must not read all that there are. */
const mostInvoices = 20

/**
 * The invoices that a return is credited by: the last one of which so many pieces have not come back yet; without such a
 * one the last of all, and for the rest the next. What was charged for comes back before what was free. A claim that is
 * taken back goes by the invoices that it was credited by. More than was ever sold goes by the last.
 */
export async function findSales(
  db: Db,
  debtorNo: number | null,
  productNo: number,
  quantity: number,
  day: string,
): Promise<SoldPart[]> {
  const parts: (SoldPart & { sale: Sale })[] = []
  let rest = quantity
  do {
    const read = parts.map(({ sale }) => keyOf(sale))
    const sale = debtorNo ? await findSale(db, debtorNo, productNo, rest, day, read) : undefined
    if (!sale) return [{ quantity }]
    const known = parts.find((part) => keyOf(part.sale) === keyOf(sale))
    const left = known || parts.length === mostInvoices ? 0 : piecesLeft(sale, productNo, rest)
    const taken = left && Math.abs(left) < Math.abs(rest) ? left : rest
    if (known) known.quantity = toPlaces(exact(known.quantity).plus(taken), 6)
    else parts.push({ quantity: taken, sale })
    rest = toPlaces(exact(rest).minus(taken), 6)
  } while (rest)
  return parts
}

const keyOf = ({ header }: Sale) => `${header.hd_transno} ${header.hd_type2}`

/** How many pieces may still come back, or may be taken back, which counts below 0; 0 when there are none. */
function piecesLeft({ lines, returned }: Sale, productNo: number, wanted: number): number {
  const back = returned[productNo] ?? 0
  if (wanted < 0) return Math.min(-back, 0)
  const sold = lines.reduce((sum, line) => (line.dt_prdcode === productNo ? sum.plus(line.dt_qty) : sum), exact(0))
  return Math.max(toPlaces(sold.minus(back), 6), 0)
}

/** The next invoice to credit so many pieces by, besides those that were `read`; one of them once there is no other. */
function findSale(
  db: Db,
  debtorNo: number,
  productNo: number,
  quantity: number,
  day: string,
  read: readonly string[],
): Promise<Sale | undefined> {
  const isSale = sql`hd_doc = ${salesBill.doc} and hd_customer = ${debtorNo} and hd_trandate <= ${day}
    and hd_bilctrl_type is distinct from 'P' and hd_active = 1 and hd_idocstat_code <> 'New'`
  const isNew = sql`concat(hd_transno, ' ', hd_type2) <> all(${read}::text[])`
  // Each is found in a debtor's newest invoices, however many he has.
  const lastWhere = (isWanted: Sql) => sql`(
    select bill_header.ctid from bill_header
    cross join lateral (
      select sum(dt_qty) as pieces,
        coalesce(sum(dt_qty) filter (where dt_amount <> 0) > 0 and sum(dt_amount) > 0, false) as is_charged
      from bill_detail
      where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode = ${productNo}
      having sum(dt_qty) > 0) sold
    left join claims on (cm_bill_no, cm_bill_type, cm_product_no) = (hd_transno, hd_type2, ${productNo})
    where ${isSale} and ${isWanted}
    order by hd_trandate desc, hd_sys_add_date desc, hd_transno desc limit 1)`
  const isOut = sql`${isNew} and coalesce(claims.pieces, 0) < sold.pieces`
  const hasSoMany = sql`${isNew} and coalesce(claims.pieces, 0) + ${quantity}::numeric <= sold.pieces`
  const claimed = sql`(
    select bill_header.ctid from middle_claim_memo claim
    join claims using (cm_bill_no, cm_bill_type, cm_product_no)
    join bill_header on (hd_transno, hd_type2) = (cm_bill_no, cm_bill_type)
    where cm_debtor = ${debtorNo} and cm_product_no = ${productNo} and ${isSale} and ${isNew}
      and least(cm_qty, claims.pieces) > 0
    order by cm_qty = ${-quantity}::numeric desc, least(cm_qty, claims.pieces) >= ${-quantity}::numeric desc, cm_no desc
    limit 1)`
  const wanted =
    quantity < 0
      ? [claimed]
      : [sql`${hasSoMany} and is_charged`, sql`${isOut} and is_charged`, isOut].map((isWanted) => lastWhere(isWanted))
  return db.row<Sale>(sql`
    with claims as (
      select cm_bill_no, cm_bill_type, cm_product_no, sum(cm_qty) as pieces from middle_claim_memo
      where cm_debtor = ${debtorNo} group by 1, 2, 3)
    select row_to_json(sale) as header, lines, (
      select coalesce(json_object_agg(cm_product_no, pieces), '{}') from claims
      where (cm_bill_no, cm_bill_type) = (hd_transno, hd_type2)) as returned
    from bill_header sale
    cross join lateral (
      select json_agg(line order by dt_transeqno) as lines from bill_detail line
      where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode is not null) sold
    where sale.ctid = coalesce(${join([...wanted, lastWhere(sql`is_charged`), lastWhere(sql`true`)])})`)
}
