import type { ActionInput, ActionReply } from '../../../common/actions/action.ts'
import { mostBalances, type productReports, type stockDetail } from '../../../common/actions/reports/productReports.ts'
import type { Call } from '../../core/call.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { type Paging, pageOf } from '../periodreports/pageOf.ts'
import { selectChanged, selectWaiting } from '../sales/selectWaiting.ts'
import { filterProducts } from './catalogue.ts'

type List = typeof productReports.search
type Detail = typeof stockDetail.getRow

/**
 * The stock by store and product, whole or a page of it, with the sums of all pages and the products of which there is
 * most.
 */
export function searchStock(call: Call, asked: ActionInput<List>): Promise<ActionReply<List>> {
  const store = asked.st_no ?? undefined
  const products = filterProducts(asked, store !== undefined)
  // One store has one row of a product, so there is nothing to add up.
  const balances =
    store === undefined
      ? sql`(select prdt_no, prdt_code, sum(prdt_bal) as prdt_bal from found group by 1, 2) products`
      : raw('found')
  return readStock(call, selectStock(products, store), asked, {
    columns: ['st_code', 'prdt_code', 'prdt_no', 'prdt_name1', 'prdt_bal', 'availability', 'so_qty'],
    sums: ['prdt_bal', 'availability', 'so_qty'],
    bars: sql`select prdt_no, prdt_code, prdt_bal from ${balances} order by prdt_bal desc, prdt_code limit ${mostBalances}`,
  })
}

/** The same rows for one product. */
export function readStockOfProduct(call: Call, asked: ActionInput<Detail>): Promise<ActionReply<Detail>> {
  const found = sql`select *, prdt_bal as balance from (${selectStock([sql`prdt_no = ${asked.product}`])}) stock`
  return readStock(call, found, asked, {
    columns: ['st_code', 'balance', 'availability'],
    sums: ['balance', 'availability'],
    bars: sql`select st_code, balance from found order by balance desc, st_code limit ${mostBalances}`,
  })
}

/** A row for each store and product with a movement or an open document. */
function selectStock(products: readonly Sql[], store?: number): Sql {
  const isOfStore = (column: string) => (store === undefined ? raw('true') : sql`${raw(column)} = ${store}`)
  // Asked of each table by itself: a few products must not read them all.
  const isChosen = (column: string) =>
    products.length ? sql`${raw(column)} in (select prdt_no from productmst where ${allOf(products)})` : raw('true')
  return sql`
    select st_code, prdt_no, prdt_code, prdt_name1, coalesce(move_qty, 0) as prdt_bal,
      coalesce(ordered, 0) as so_qty, coalesce(move_qty + coming, move_qty, coming) as availability
    from (
      select move_store_no as st_no, move_product_no as prdt_no, move_qty from present_stock
      where documents > 0 and ${isChosen('move_product_no')} and ${isOfStore('move_store_no')}) kept
    full join (
      select hd_store as st_no, dt_prdcode as prdt_no, sum(ordered) as ordered, sum(coming) as coming
      from (
        select dt_store as hd_store, dt_prdcode, case dt_type1 when 'AR' then dt_backorder else 0 end as ordered,
          case dt_type1 when 'AR' then -dt_backorder else dt_backorder end as coming
        from ordered_products where dt_active = 1 and dt_backorder <> 0 and ${isChosen('dt_prdcode')}
        union all
        select store, product, quantity, -quantity from (${selectChanged(isChosen('dt_prdcode'))}) changed
        union all
        select store, product, 0, -quantity from (${selectWaiting(isChosen('dt_prdcode'))}) waiting) lines
      where ${isOfStore('hd_store')} group by 1, 2) open using (st_no, prdt_no)
    join productmst using (prdt_no) join storemst using (st_no)`
}

interface Shown {
  /** Fields of a row; the first two are its usual order. */
  columns: readonly string[]
  sums: readonly string[]
  /** Reads the bars from `found`. */
  bars: Sql
}

/** Page, count, sums and bars from one reading of the rows, so that they agree while others sell. */
async function readStock<Reply>({ db }: Call, found: Sql, asked: Paging, { columns, sums, bars }: Shown) {
  const page = pageOf(asked, columns, raw(columns.slice(0, 2).join()))
  const aggr = raw(sums.map((column) => `'${column}', coalesce(sum(${column}), 0)`).join())
  const [, data] = await Promise.all([
    // The rows of a whole store would otherwise go to the disk.
    db.run(sql`set local work_mem = '64MB'`),
    db.row(sql`with found as materialized (${found})
      select (select coalesce(json_agg(page), '[]')
          from (select ${raw(columns.join())} from found ${page}) page) as rows,
        (select coalesce(json_agg(bars), '[]') from (${bars}) bars) as charts,
        count(*) as count, json_build_object(${aggr}) as aggr from found`),
  ])
  return { data } as Reply
}
