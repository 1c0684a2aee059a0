import type { ReturnTerms } from '../../../common/rules/creditReturn.ts'
import { basePriceOf, taxOf } from '../../../common/rules/makeLine.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { salesBill } from '../sales/documentKinds.ts'
import { readSettings } from '../sales/readBasis.ts'
import { readDebtor } from '../sales/readDebtor.ts'
import { readProducts } from '../sales/readProducts.ts'
import { type Sale, termsOfSale } from './termsOfSale.ts'

/** By what a debtor's returns of a product are credited on a day; undefined when there is no such product. */
export async function readReturnTerms(db: Db, debtorNo: number | null, productNo: number, day: string) {
  const [[product], debtor, settings, sale] = await Promise.all([
    readProducts(db, [productNo], debtorNo, day),
    debtorNo ? readDebtor(db, debtorNo) : undefined,
    readSettings(db),
    debtorNo ? findSale(db, debtorNo, productNo, day) : undefined,
  ])
  if (!product) return undefined
  const { billTax, isTaxableOnly } = settings
  const today: ReturnTerms = {
    ...taxOf(product),
    billTax: billTax && isTaxableOnly && product.prdt_taxable !== 1 ? 0 : billTax,
    cost: basePriceOf(product, debtor ?? {}).price ?? 0,
    pieces: 1,
    free: 0,
    returned: 0,
    odd: { amount: 0, lineTax: 0, billTax: 0 },
  }
  return { unit: product.prdt_unit, sale, terms: sale ? termsOfSale(sale, productNo) : today }
}

/** The last invoice that charged a debtor for a product. */
const findSale = (db: Db, debtorNo: number, productNo: number, day: string) =>
  db.row<Sale>(sql`
    select row_to_json(sale) as header, lines, (
      select coalesce(json_object_agg(cm_product_no, pieces), '{}') from (
        select cm_product_no, sum(cm_qty) as pieces from middle_claim_memo
        where cm_debtor = ${debtorNo} and (cm_bill_no, cm_bill_type) = (hd_transno, hd_type2) group by 1) claimed
      ) as returned
    from (
      select * from bill_header where hd_doc = ${salesBill.doc} and hd_customer = ${debtorNo} and hd_trandate <= ${day}
        and hd_bilctrl_type is distinct from 'P' and hd_active = 1 and hd_idocstat_code <> 'New' and exists (
          select from bill_detail where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
            and dt_prdcode = ${productNo} and dt_amount <> 0 having sum(dt_qty) > 0 and sum(dt_amount) > 0)
      order by hd_trandate desc, hd_sys_add_date desc, hd_transno desc limit 1) sale
    cross join lateral (
      select json_agg(line order by dt_transeqno) as lines from bill_detail line
      where (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2) and dt_prdcode is not null) sold`)
