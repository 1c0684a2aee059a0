import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import type { Composed } from '../composeDocument.ts'
import type { DocumentKey } from '../documentKey.ts'
import { salesBill } from '../documentKinds.ts'
import { readSale } from '../readSale.ts'
import type { Bill } from './delivery.ts'

/** Of a customer with thousands of invoices the next ones tell enough. */
const most = 20

/**
 * Reads the invoices that may have taken the place of one that is changed: it has nothing left of what it had brought
 * of its customer's orders, and they have sold him some of that since, without an order. Whoever types a slip twice, or
 * writes an invoice anew, may take back the first.
 */
export async function readSuccessors(db: Db, { header, lines }: Composed): Promise<(Composed & Bill)[]> {
  const { hd_doc, hd_transno, hd_type1, hd_type2, hd_customer, hd_trandate, hd_sys_add_date } = header
  const sold = lines.flatMap(({ dt_prdcode, dt_qty }) => (dt_prdcode && dt_qty ? dt_prdcode : []))
  const keys = await db.rows<DocumentKey>(sql`
    with brought as materialized (
      select dlv_customer, dlv_product_no from order_deliveries
      where dlv_bill_no = ${hd_transno} and dlv_bill_type = ${hd_type2} and dlv_type1 = ${hd_type1} and dlv_order_no <> 0)
    select hd_doc, hd_transno, hd_type1, hd_type2 from bill_header
    where hd_doc = ${hd_doc} and hd_customer = (select dlv_customer from brought limit 1) and hd_active = 1
      and hd_trandate >= ${hd_trandate} and hd_sys_add_date > ${hd_sys_add_date}
      and not exists (select from brought where dlv_customer = ${hd_customer} and dlv_product_no = any(${sold}))
      and exists (
        select from order_deliveries own join brought using (dlv_customer, dlv_product_no)
        where (dlv_bill_no, dlv_bill_type, dlv_type1) = (hd_transno, hd_type2, hd_type1) and own.dlv_order_no = 0)
    order by hd_sys_add_date limit ${most}`)
  const sales = await Promise.all(keys.map((key) => readSale(db, salesBill, key)))
  return sales.map((sale) => ({ ...sale, savedAt: sale.header.hd_sys_add_date }))
}
