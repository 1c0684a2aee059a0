import type { Db } from '../../../database/database.ts'
import { sql } from '../../../database/sql.ts'
import { lockBooks } from '../../ledger/lockBooks.ts'
import type { OpenOrder } from './delivery.ts'
import { takenBack } from './goods.ts'
import { OpenOrders } from './OpenOrders.ts'

/**
 * Older versions left open what a supplier had brought where the order bore a later day than his bill, and later bills
 * then delivered the wrong ones. All purchases from those who have still to bring something deliver anew, in the order
 * in which they were saved.
 */
export async function deliverOlderPurchases(db: Db): Promise<void> {
  await lockBooks(db)
  for (const { supplier } of await db.rows<{ supplier: number }>(sql`select distinct hd_customer as supplier
    from ord_header where hd_doc = 'AP-ORD' and hd_active = 1 and hd_order_done = 0`)) {
    const documents = await db.rows<OpenOrder & { isOrder: boolean }>(sql`
      with headers as (
        select hd_doc, hd_transno, hd_type1, hd_type2, hd_customer, hd_store, hd_trandate, hd_sys_add_date, hd_amount, hd_active
        from ord_header where hd_doc = 'AP-ORD' and hd_customer = ${supplier} and hd_active = 1
        union all
        select hd_doc, hd_transno, hd_type1, hd_type2, hd_customer, hd_store, hd_trandate, hd_sys_add_date, hd_amount, hd_active
        from bill_header where hd_doc = 'AP-BIL' and hd_customer = ${supplier} and hd_active = 1),
      lines as (
        select 'AP-ORD' as doc, dt_transno, dt_type1, dt_type2, dt_transeqno, dt_prdcode, dt_qty, dt_amount, dt_price
        from ord_detail where dt_type1 = 'AP' and dt_customer = ${supplier}
        union all
        select 'AP-BIL', dt_transno, dt_type1, dt_type2, dt_transeqno, dt_prdcode, dt_qty, dt_amount, dt_price
        from bill_detail where dt_type1 = 'AP' and dt_customer = ${supplier})
      select hd_doc = 'AP-ORD' as "isOrder", row_to_json(headers) as header,
        (select coalesce(json_agg(lines order by dt_transeqno), '[]') from lines
          where (doc, dt_transno, dt_type1, dt_type2) = (hd_doc, hd_transno, hd_type1, hd_type2)) as lines
      from headers order by hd_sys_add_date, hd_doc desc, hd_transno`)
    const orders = new OpenOrders()
    for (const { isOrder, header, lines } of documents) {
      if (isOrder) orders.add({ header, lines })
      orders.deliver({ header, lines: isOrder ? takenBack(lines) : lines })
    }
    await db.run(sql`delete from order_deliveries where dlv_type1 = 'AP' and dlv_customer = ${supplier}`)
    for (const statement of orders.write()) await db.run(statement)
  }
}
