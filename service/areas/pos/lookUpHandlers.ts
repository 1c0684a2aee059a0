/*
 * Answers the lists from which a till chooses: ways to pay, cards, categories, groups, product
 * tiles and stores. Plain lists run through answer, which wraps the rows in data, and others leave
 * filtering to getOptions with a fixed set of columns. Tiles take two steps in readTiles: the
 * products are selected first, then readProducts prices them for the debtor and the company's day.
 * The store lists share pickStore and differ in their conditions alone.
 */
import {
  type ExtendedStoremst,
  mostTiles,
  type PosTypeOfPayment,
  type TileProduct,
  type tillProducts,
  type tillStores,
} from '../../../common/actions/pos/tillLookUps.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { getOptions } from '../../entities/getOptions.ts'
import { pathOfPicture } from '../sales/readProductPicture.ts'
import { readProducts } from '../sales/readProducts.ts'
import { tillMappings } from '../sales/tillMappings.ts'

/**
 * Rows typed never fit whatever result an action declares, so the compiler does not compare the
 * selected columns with that type. A renamed column has to be checked by hand.
 */
const answer = async ({ db }: Call, query: Sql) => ({ data: await db.rows<never>(query) })

export const paymentTypeHandlers: Handlers<typeof PosTypeOfPayment> = {
  getTypeofPayment: (call) =>
    answer(
      call,
      sql`select tpop_no, tpop_name1, tpop_nature from type_of_paymentmst where tpop_sys_delete_flag = 0
        order by tpop_sorting, tpop_no`,
    ),
  getCreditCardInfo: (call, request) =>
    getOptions(call, tableOf('CreditCardMaster')!, {
      ...request,
      attributes: ['ccard_no', 'ccard_code', 'ccard_name1'],
    }) as Promise<never>,
}

export const tillProductHandlers: Handlers<typeof tillProducts> = {
  // The inner join leaves out a counter whose store has no mapping: the answer is then an empty
  // list, not an error.
  getMappingPOSDebtor: (call, { uuid }) =>
    answer(
      call,
      sql`select mv_source_key1, mv_target_key1, mv_target_key2 from pos_cash_regmst
        join ${tillMappings} on mv_source_key1 = cr_store where cr_userdefine1 = ${uuid} and cr_sys_delete_flag = 0`,
    ),
  getPOSPrdtCategoryAll: (call) =>
    answer(
      call,
      sql`select cate_no, cate_code, cate_name1 from categorymst where cate_flag = 1 and cate_sys_delete_flag = 0
        order by cate_sorting, cate_code`,
    ),
  getPOSPrdtGroupAll: (call) =>
    answer(
      call,
      sql`select grpinv_no, grpinv_code, grpinv_name1 from groupinvmst
        where grpinv_flag = 1 and grpinv_sys_delete_flag = 0 order by grpinv_code`,
    ),
  // The condition true narrows nothing, so the first mostTiles active products by sorting and code
  // are shown, whatever their category.
  getDefaultProductCategory: (call, { dbtr_no }) => readTiles(call, sql`true`, dbtr_no),
  getAllProductCategory: (call, { prdt_category, dbtr_no }) =>
    readTiles(call, sql`prdt_category = ${prdt_category}`, dbtr_no),
}

/** Each picture is fetched by itself, once: 200 photos in one answer would keep the service busy for seconds. */
async function readTiles({ db, service, session }: Call, where: Sql, debtorNo: number | null = null) {
  // The length tells whether there is a picture without sending its bytes. For a null picture the
  // comparison gives null, which coalesce turns into false; an empty one gives false by itself.
  const rows = await db.rows<TileProduct & { changedAt: string | null; hasPicture: boolean }>(sql`
    select prdt_no, prdt_code, prdt_name1, prdt_name2, prdt_barcode, prdt_unit, prdt_price,
      prdt_sys_last_mod_date as "changedAt", coalesce(octet_length(prdt_picture) > 0, false) as "hasPicture"
    from productmst
    where prdt_active = 1 and prdt_sys_delete_flag = 0 and ${where} order by prdt_sorting, prdt_code limit ${mostTiles}`)
  // What a tile says is what the bill will charge.
  const numbers = rows.map(({ prdt_no }) => prdt_no)
  const priced = await readProducts(db, numbers, debtorNo, todayIn(session.company.timeZone))
  // Prices are looked up by number, so the tiles keep the order of the first query whatever order
  // readProducts answers in.
  const prices = new Map(priced.map(({ prdt_no, prdt_price }) => [prdt_no, prdt_price]))
  // changedAt and hasPicture serve the path alone and are left out of the answer. The price after
  // the spread replaces the one from productmst, which counts on readProducts returning each of
  // these products.
  return {
    data: rows.map(({ changedAt, hasPicture, ...product }) => ({
      ...product,
      prdt_price: prices.get(product.prdt_no)!,
      picture: hasPicture ? pathOfPicture(service, session, product.prdt_no, changedAt) : null,
    })),
  }
}

const isMapped = sql`st_no in (select mv_source_key1 from ${tillMappings})`

export const activeStoreHandlers: Handlers<typeof ExtendedStoremst> = {
  getActiveStore: (call, request) => pickStore(call, { ...request, where: { st_flag: 1 } }),
}

/**
 * The first list holds stores with a mapping; the second adds those that have a counter but no
 * mapping. Its brackets keep the `or` together when other conditions are joined to it with `and`.
 */
export const tillStoreHandlers: Handlers<typeof tillStores> = {
  getStoreDebtorMapping: (call, request) => pickStore(call, request, isMapped),
  getPOSoutletMapping: (call, request) =>
    pickStore(call, request, sql`(${isMapped} or st_no in (select cr_store from pos_cash_regmst))`),
}

/**
 * Stands below the handlers that use it, which works because they call it only after the module
 * has loaded. Each entry of among is one more condition.
 */
const pickStore = (call: Call, request: Row, ...among: Sql[]) =>
  getOptions(
    call,
    tableOf('Store')!,
    { ...request, attributes: ['st_no', 'st_code', 'st_name1'] },
    among,
  ) as Promise<never>
