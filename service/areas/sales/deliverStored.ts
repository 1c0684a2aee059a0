import type { Db } from '../../database/database.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { lockBooks } from '../ledger/lockBooks.ts'
import type { Invoice, OpenOrder } from './delivery.ts'
import { mendDeliveries } from './mendDeliveries.ts'
import { OpenOrders } from './OpenOrders.ts'
import { invoiceSale } from './saleKinds.ts'

/** Debtors whose documents are held in memory together. */
const lotSize = 100

/** Documents that are looked at before others have their turn; one company may have a million. */
const portion = 500

/** Brings along the orders of a company from before invoices delivered them, or from when they delivered too much. */
export async function deliverOlder(db: Db): Promise<void> {
  await lockBooks(db)
  if (await db.row(sql`select from ord_header where hd_undelivered is null limit 1`)) await deliverStored(db)
  else await mendDeliveries(db)
}

/** Lets all stored invoices deliver the stored orders anew, in the order of their first saves. */
export async function deliverStored(db: Db): Promise<void> {
  // What waits, is cancelled or is ordered from a supplier is delivered by no invoice.
  await db.run(sql`
    with headers as (update ord_header set hd_undelivered = hd_amount where hd_doc <> 'AR-ORD' or hd_active <> 1
      returning hd_transno, hd_type1, hd_type2, hd_store, hd_sys_add_date)
    update ord_detail set dt_store = hd_store, dt_sys_add_date = hd_sys_add_date from headers
    where dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2`)
  await db.run(sql`delete from order_deliveries`)
  const debtors = await db.rows<{ no: number }>(
    sql`select distinct hd_customer as no from ord_header where hd_doc = 'AR-ORD' and hd_active = 1`,
  )
  for (let first = 0; first < debtors.length; first += lotSize) {
    const orders = new OpenOrders()
    const lot = debtors.slice(first, first + lotSize).map(({ no }) => no)
    await db.run(sql`declare documents no scroll cursor for ${selectDocuments(lot)}`)
    for (let isMore = true; isMore; ) {
      const documents = await db.rows<Document>(sql`fetch ${raw(String(portion))} from documents`)
      for (const { isOrder, ...document } of documents)
        if (isOrder) orders.add(document as OpenOrder)
        else orders.deliver(document)
      isMore = documents.length === portion
    }
    await db.run(sql`close documents`)
    for (const statement of orders.write()) await db.run(statement)
  }
}

type Document = (Invoice | OpenOrder) & { isOrder: boolean }

function selectDocuments(debtors: readonly number[]): Sql {
  const ofThem = sql`hd_customer = any(${debtors}::integer[])`
  const isItsLine = sql`dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2`
  const fields = sql`hd_trandate, hd_sys_add_date, json_build_object('hd_transno', hd_transno, 'hd_type2', hd_type2,
    'hd_customer', hd_customer, 'hd_trandate', hd_trandate, 'hd_sys_add_date', hd_sys_add_date, 'hd_amount', hd_amount)`
  // A changed invoice that waits keeps what its last form that counted has taken.
  return sql`
    with recursive forms as (
      select null::text as image, hd_match_id, hd_active from bill_header
      where ${invoiceSale.isOwn} and hd_active = 0 and ${ofThem}
      union all
      select id_no, before.hd_match_id, before.hd_active from forms join audit_bill_header before
        on id_no = forms.hd_match_id and action = 'Before' where forms.hd_active = 0)
    select "isOrder", header, coalesce(lines, '[]') as lines from (
      select true as "isOrder", ${fields} as header, (
        select json_agg(json_build_object('dt_transeqno', dt_transeqno, 'dt_prdcode', dt_prdcode, 'dt_qty', dt_qty,
          'dt_amount', dt_amount) order by dt_transeqno) from ord_detail where ${isItsLine}) as lines
      from ord_header where hd_doc = 'AR-ORD' and hd_active = 1 and ${ofThem}
      union all
      select false, ${fields}, (
        select json_agg(json_build_object('dt_prdcode', dt_prdcode, 'dt_qty', dt_qty)) from bill_detail
        where ${isItsLine})
      from bill_header where ${invoiceSale.isOwn} and hd_active = 1 and ${ofThem}
      union all
      select false, ${fields}, (
        select json_agg(json_build_object('dt_prdcode', dt_prdcode, 'dt_qty', dt_qty)) from audit_bill_detail
        where id_no = image and action = 'Before')
      from audit_bill_header join (select image from forms where hd_active = 1) counted
        on id_no = image and action = 'Before') documents
    order by hd_sys_add_date, "isOrder" desc`
}
