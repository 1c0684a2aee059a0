import type Big from 'big.js'
import { creditOfPiece, creditReturn } from '../../../common/rules/creditReturn.ts'
import { toPlaces } from '../../../common/rules/decimal.ts'
import { badRequest } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { readPosted } from '../ledger/postAgain.ts'
import { readChart } from '../ledger/readChart.ts'
import { goodsReturned, returnTaxes } from './composeClaim.ts'
import { readReturnTerms } from './readReturnTerms.ts'
import { unknown } from './readTyped.ts'

/** A claim for goods as it is keyed. */
interface Goods {
  cm_type: string
  cm_debtor: number
  cm_product_no?: number | null
  cm_qty: Big
}

/**
 * Credits goods with what their debtor paid for them, and takes returned ones back to where they were sold. Each invoice
 * that has sold some of them has a credit of its own.
 */
export async function creditGoods(db: Db, { cm_type, cm_debtor, cm_product_no, ...sent }: Goods, day: string) {
  const wanted = toPlaces(sent.cm_qty, 6)
  if (!wanted) throw badRequest('You need to Key in Quantity to proceed!', ['cm_qty'])
  const found = await readReturnTerms(db, cm_debtor, cm_product_no ?? 0, wanted, day)
  if (!found) throw unknown('cm_product_no')
  return Promise.all(
    found.parts.map(async ({ quantity, sale, terms }) => {
      const credit = creditReturn(terms, quantity)
      const chart = sale ? (await readPosted(db, sale)).chart : await readChart(db)
      return {
        chart,
        taxes: returnTaxes(chart, credit, terms.vat_no),
        /** More than its customer still has of what was invoiced. */
        isBeyond: quantity > (sale ? terms.pieces + terms.free - terms.returned : 0),
        store: cm_type === goodsReturned ? await findStore(db, sale?.header.hd_store) : null,
        typed: {
          cm_product_no: cm_product_no!,
          cm_qty: quantity,
          cm_price: creditOfPiece(terms),
          cm_amount: credit.amount,
          cm_bill_no: sale?.header.hd_transno ?? null,
          cm_bill_type: sale?.header.hd_type2 ?? null,
        },
      }
    }),
  )
}

/** The store that sold the goods, as long as it is open; else the company's first. */
const findStore = async (db: Db, seller: number | null = null): Promise<number | null> =>
  (
    await db.row<{ no: number }>(sql`select st_no as no from storemst where st_flag = 1 and st_sys_delete_flag = 0
      order by st_no = ${seller}::integer desc nulls last, st_no limit 1`)
  )?.no ?? null
