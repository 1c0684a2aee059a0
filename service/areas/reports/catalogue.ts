/*
 * Answers the product catalogue: a search that gives one page of products with the total count,
 * and the reading of a single product with its names, prices and stock. Both leave out products
 * flagged as deleted. The search turns its request into conditions with a function that other
 * searches can share, and the single product passes through the rights of the session before it is
 * returned.
 */
import type { ActionInput, ActionReply } from '../../../common/actions/action.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { productFilter, type productReports } from '../../../common/actions/reports/productReports.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { name, raw, type Sql, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { withoutLeftOut } from '../../entities/rights.ts'
import { pageOf } from '../periodreports/pageOf.ts'

type Catalogue = typeof productReports.getProductCatalog

/** Conditions on the products that a search asks for; 400 when it has none, and no other choice either. */
export function filterProducts(asked: Row, hasOtherChoice = false): Sql[] {
  // Column names come from productFilter, not from the request, and a value counts only when it is
  // a number: { prdt_group: 1, prdt_brand: '' } gives the one condition prdt_group = 1. Zero is a
  // number too, so it counts.
  const given = Object.keys(productFilter).filter((field) => typeof asked[field] === 'number')
  if (!given.length && !hasOtherChoice) throw badRequest('You need to have at least 1 choice to proceed!')
  return given.map((field) => sql`${name(field)} = ${asked[field]}`)
}

/** A page of the products that fit, by code. */
export async function searchCatalogue({ db }: Call, asked: ActionInput<Catalogue>): Promise<ActionReply<Catalogue>> {
  const found = sql`productmst where prdt_sys_delete_flag = 0 and ${allOf(filterProducts(asked))}`
  const page = pageOf({ ...asked, limit: asked.limit ?? 10 }, ['prdt_code', 'prdt_name1'], raw('prdt_code, prdt_no'))
  const [rows, total] = await Promise.all([
    db.rows<never>(sql`select prdt_no, prdt_code, prdt_name1 from ${found} ${page}`),
    db.row<{ count: number }>(sql`select count(*) as count from ${found}`),
  ])
  // count(*) without a group gives one row even when no product fits, so total is there to read.
  return { data: { rows, count: total!.count } }
}

/** A product as the catalogue shows it. */
export async function readProduct({ db, session }: Call, { prdt_no }: { prdt_no: number }) {
  const data = await db.rows(sql`
    select prdt_no, prdt_code, prdt_name1, prdt_unit, prdt_picture, grpinv_name1, brnd_name1, modl_name1, cate_name1,
      prdt_price, "prdt_price_A", "prdt_price_B", "prdt_price_C", "prdt_price_D", "prdt_price_E",
      prdt_min_price, prdt_max_price,
      (select coalesce(sum(move_qty), 0) from present_stock where move_product_no = prdt_no) as prdt_bal
    from productmst left join groupinvmst on grpinv_no = prdt_group left join brandmst on brnd_no = prdt_brand
    left join modelmst on modl_no = prdt_model left join categorymst on cate_no = prdt_category
    where prdt_no = ${prdt_no} and prdt_sys_delete_flag = 0`)
  // A product that is unknown or deleted gives an empty list here, not an error.
  return { data: data.map((product) => withoutLeftOut(session, tableOf('Product')!, product)) }
}
