/*
 * Rewrites the barcodes of products not deleted that hold a space or anything else outside the
 * visible ASCII characters to what readBarcode makes of them.
 */
import { readBarcode } from '../../../common/rules/asOnEnglishKeyboard.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'

/** Older versions kept barcodes as they were copied or typed. Those that are another product's by now stay so. */
export async function mendOlderBarcodes(db: Db): Promise<void> {
  const stored = await db.rows<{ prdt_no: number; prdt_barcode: string }>(
    sql`select prdt_no, prdt_barcode from productmst where prdt_sys_delete_flag = 0 and prdt_barcode ~ '[^!-~]'`,
  )
  // Two products may come to the same barcode. Keyed by it, only the last is kept, as the update's
  // "not exists" sees just the table from before the statement.
  const read = new Map(stored.map(({ prdt_no, prdt_barcode }) => [readBarcode(prdt_barcode), prdt_no]))
  await db.run(sql`update productmst set prdt_barcode = barcode
    from unnest(${[...read.keys()]}::text[], ${[...read.values()]}::integer[]) as read (barcode, product)
    where prdt_no = product and prdt_barcode <> barcode and not exists (select from productmst other
      where other.prdt_sys_delete_flag = 0 and (lower(other.prdt_barcode) = lower(barcode) or lower(other.prdt_code) = lower(barcode)))`)
}
