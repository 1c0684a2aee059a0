import { sql } from '../../database/sql.ts'

/** The street, or else the name, of the delivery address to which an order or an invoice goes. */
export const streetDelivered = sql`(
  select coalesce(nullif(dlto_del1, ''), dlto_name1) from deltoadressmst where dlto_no = hd_delto)`
