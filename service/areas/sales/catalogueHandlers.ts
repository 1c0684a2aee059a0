/*
 * Serves the product catalogue: the values by which it can be narrowed down, and pages of products
 * with prices, stock and quantities on order. A page is put together in one query, then each row
 * loses the fields that the session's rights leave out, and its picture is replaced by a path.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import type { CatalogueProduct, InvPrdtGroupList } from '../../../common/actions/sales/invPrdtGroupList.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { readPageSize } from '../../../common/rules/readPageSize.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { name, raw, sql } from '../../database/sql.ts'
import { allOf, isLive } from '../../entities/conditions.ts'
import { withoutLeftOut } from '../../entities/rights.ts'
import { pathOfPicture } from './readProductPicture.ts'
import { selectStock } from './readProducts.ts'
import { selectChanged, selectWaiting } from './selectWaiting.ts'

export const catalogueHandlers: Handlers<typeof InvPrdtGroupList> = {
  getAllProduct: readPage,
  // Without input there are no conditions, so this is the first page of all active products.
  getDefaultProduct: (call) => readPage(call, {}),
  getPrdtGroup: (call) => readValues(call, 'InventoryGroup'),
  getPrdtCategory: (call) => readValues(call, 'Category'),
  getPrdtBrand: (call) => readValues(call, 'Brand'),
  getPrdtModel: (call) => readValues(call, 'Model'),
  getPrdtColor: (call) => readValues(call, 'Color'),
}

/**
 * One query serves all these entities because key and prefix come from the dictionary. An entity
 * can be added if its table has a name1 and a flag column under its prefix; rows whose flag is not
 * 1 are left out. The number settles the order of titles that differ in nothing but case.
 */
async function readValues({ db }: Call, entity: string) {
  const table = tableOf(entity)!
  const [number, title] = [name(table.key[0]!), name(`${table.prefix}name1`)]
  const data = await db.rows<Record<string, string | number>>(sql`select ${number}, ${title} from ${name(table.table)}
    where ${allOf([...isLive(table), sql`${name(`${table.prefix}flag`)} = 1`])} order by lower(${title}), ${number}`)
  return { data }
}

/** Each picture is fetched by itself, once: in the answers of a search they took a minute, and held all others up. */
async function readPage(
  { db, service, session }: Call,
  { page, products, ...values }: ActionInput<typeof InvPrdtGroupList.getAllProduct>,
) {
  const setting = await db.row<{ value: string | null }>(
    sql`select qelt_action_value as value from qel_setting where qelt_no = 25`,
  )
  const size = readPageSize(setting?.value)
  // What is left of the input is used as column names, so a new input field must be a column of
  // productmst or be taken out in the signature like page and products. Empty values and 0 set no
  // condition.
  const chosen = Object.entries(values).flatMap(([field, value]) => (value ? sql`${name(field)} = ${value}` : []))
  if (products) chosen.push(sql`prdt_no = any(${products})`)
  // The page is found among the keys; quantities are read for its few products alone.
  const isShown = raw('dt_prdcode in (select prdt_no from page)')
  // With a size of 20, page 3 skips 40 rows; a missing page or page 0 counts as the first. A list
  // of products sets its own limit, so 50 asked for by number come back together on the first
  // page. The left joins keep products that have nothing changed or waiting, and the order is
  // given again at the end because joins do not preserve that of the page.
  const rows = await db.rows<{ prdt_no: number; changedAt: string | null }>(sql`
    with page as (
      select prdt_no from productmst where prdt_active = 1 and prdt_sys_delete_flag = 0 and ${allOf(chosen)}
      order by prdt_code limit ${products?.length ?? size} offset ${Math.max((page ?? 1) - 1, 0) * size})
    select prdt_no, prdt_code, prdt_name1, prdt_name2, prdt_barcode, prdt_unit,
      octet_length(prdt_picture) as prdt_picture, prdt_sys_last_mod_date as "changedAt",
      prdt_price, prdt_min_price,
      "prdt_price_A", "prdt_price_B", "prdt_price_C", "prdt_price_D", "prdt_price_E", "prdt_price_F",
      coalesce((${selectStock(name('prdt_no'))}), 0) as store_balance,
      so_qty + coalesce(changed_qty, 0) as so_qty, po_qty,
      coalesce(waiting_qty, 0) as waiting_qty
    from page join productmst using (prdt_no)
    cross join lateral (
      select coalesce(sum(dt_backorder) filter (where dt_type1 = 'AR'), 0) as so_qty,
        coalesce(sum(dt_backorder) filter (where dt_type1 = 'AP'), 0) as po_qty
      from ordered_products where dt_prdcode = prdt_no and dt_active = 1) ordered
    left join (
      select product as prdt_no, sum(quantity) as changed_qty from (${selectChanged(isShown)}) orders group by 1) changed
      using (prdt_no)
    left join (
      select product as prdt_no, sum(quantity) as waiting_qty from (${selectWaiting(isShown)}) held group by 1) waiting
      using (prdt_no)
    order by prdt_code`)
  const table = tableOf('Product')!
  const shown = rows.map(({ changedAt, ...row }) => {
    // The size still bears the column's name here, so that whoever has no right to prdt_picture
    // gets no path either. A product with no picture, or an empty one, gets null.
    const { prdt_picture: size, ...product } = withoutLeftOut(session, table, row)
    return { ...product, picture: size ? pathOfPicture(service, session, row.prdt_no, changedAt) : null }
  })
  return { data: shown as unknown as CatalogueProduct[] }
}
