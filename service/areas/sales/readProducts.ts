import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { readBarcode } from '../../../common/rules/asOnEnglishKeyboard.ts'
import type { PricedProduct } from '../../../common/rules/makeLine.ts'
import { makeCode } from '../../../common/rules/makeAlike.ts'
import type { Call, Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { fixed, listSlot, raw, Slot, type Sql, sql } from '../../database/sql.ts'
import { isLeftOut } from '../../entities/rights.ts'

/**
 * Products as documents take them in, with the prices that a debtor pays on a day. Deleted ones are found too, since
 * old documents hold them.
 */
export async function readProducts(
  db: Db,
  numbers: readonly number[],
  debtorNo: number | null,
  day: string,
): Promise<PricedProduct[]> {
  return numbers.length ? (await db.rows(findPriced(numbers, debtorNo, day))).map(toProduct) : []
}

/**
 * The same for a user's screen. The lowest prices are left out with his roles; those of categories stay, since a line's
 * price is made of them.
 */
export async function readProductsFor(
  { db, session }: Call,
  numbers: readonly number[],
  debtorNo: number | null,
  day: string,
): Promise<PricedProduct[]> {
  const products = await readProducts(db, numbers, debtorNo, day)
  if (!isLeftOut(session, tableOf('Product')!, 'prdt_min_price')) return products
  return products.map((product) => ({ ...product, prdt_min_price: null }))
}

/** The same without their stock, of which a document that is saved only learns under the books' lock. */
export const selectProducts = (numbers: unknown, debtorNo: unknown, day: unknown): Sql => sql`
    select p.prdt_no, prdt_code, prdt_name1, prdt_name2, prdt_unit, prdt_active, prdt_discountable, prdt_taxable, prdt_min_price,
      "prdt_price_A", "prdt_price_B", "prdt_price_C", "prdt_price_D", "prdt_price_E", "prdt_price_F",
      coalesce(pre_price, ppc_price, prdt_price) as prdt_price, prdt_price as prdt_list_price,
      (pre_price is not null)::integer as is_agreed,
      (pre_price is null and ppc_price is not null)::integer as is_category,
      own.vat_no, own.vat_type, own.vat_rate,
      common.vat_no as group_no, common.vat_type as group_type, common.vat_rate as group_rate,
      units
    from productmst p
    left join vatmst own on own.vat_no = prdt_vat_group
    left join groupinvmst on grpinv_no = prdt_group
    left join vatmst common on common.vat_no = "grpinv_vattypeAR"
    left join debtormst on dbtr_no = ${debtorNo}::integer
    left join product_price_categorymst on ppc_category_no = dbtr_price_category and ppc_product_no = p.prdt_no
      and ppc_price > 0 and ppc_sys_delete_flag = 0
    left join lateral (
      select pre_price from cust_preplanmst
      where pre_debtor_no = dbtr_no and pre_product_no = p.prdt_no and pre_sys_delete_flag = 0
        and ${day}::date between coalesce(pre_start_date, '-infinity') and coalesce(pre_end_date, 'infinity')
      order by pre_no desc limit 1) plan on true
    left join lateral (
      select json_agg(
        json_build_object('repk_no', repk_no, 'repk_product_no', repk_product_no, 'repk_unit', repk_unit,
          'repk_qty', repk_qty, 'repk_price', repk_price, 'repk_recommend_price', repk_recommend_price,
          'repk_userdefine1', repk_userdefine1, 'repk_default', repk_default)
        order by repk_sorting, repk_no) as units
      from repackmst where repk_product_no = p.prdt_no and repk_flag = 1 and repk_sys_delete_flag = 0) selling on true
    where p.prdt_no = any(${numbers}::integer[])`

/** What all stores have of a product, as `stock`; null when it never moved. */
export const selectStock = (product: unknown): Sql => sql`
  select sum(summst_prdt_stock) as stock from storemst cross join lateral (
    select summst_prdt_stock from summary_prdt_movement_by_store
    where summst_prdt_no = ${product} and summst_store_no = st_no order by summst_date desc limit 1) last`

// Planning this takes many times as long as running it, and every scan at a till asks for it.
const findPriced = fixed(
  'find priced products',
  sql`select priced.*, stock from (${selectProducts(listSlot(0, 'integer'), new Slot(1), new Slot(2))}) priced
    left join lateral (${selectStock(raw('priced.prdt_no'))}) stored on true`,
)

/**
 * The number behind a scanned or typed text: the product's own, else its barcode or code, first of what is still sold.
 * What `isScanned` is never taken for a number.
 */
export async function findProduct(db: Db, text: string, isScanned = false): Promise<number | undefined> {
  const number = !isScanned && /^[1-9]\d{0,8}$/.test(text) ? Number(text) : 0
  const code = makeCode(text)
  const find = async (number: number, code: string) =>
    (await db.row<{ prdt_no: number }>(findNumber(number, code)))?.prdt_no
  return (await find(number, code)) ?? find(0, otherReading(code))
}

/**
 * American barcodes have twelve digits, which phones and some scanners read with a 0 in front. A label of one's own may
 * hold blanks, without which its barcode is stored.
 */
const otherReading = (code: string) =>
  /^0\d{12}$/.test(code) ? code.slice(1) : /^\d{12}$/.test(code) ? `0${code}` : readBarcode(code)

const [asNumber, asText] = [0, 1].map((place) => new Slot(place))

const findNumber = fixed(
  'find product number',
  sql`select prdt_no from productmst where prdt_sys_delete_flag = 0 and (prdt_no = ${asNumber}::integer or lower(prdt_barcode) = lower(${asText}) or lower(prdt_code) = lower(${asText}))
    order by prdt_no = ${asNumber}::integer desc, prdt_active desc, lower(coalesce(prdt_barcode, '')) = lower(${asText}) desc limit 1`,
)

export function toProduct(row: Row): PricedProduct {
  const {
    vat_no,
    vat_type,
    vat_rate,
    group_no,
    group_type,
    group_rate,
    units,
    stock,
    is_category,
    is_agreed,
    ...product
  } = row
  const Repacks = (units ?? []) as (PricedProduct['Repacks'][number] & { repk_default: number })[]
  return {
    ...product,
    isDebtorCategoryPrice: is_category,
    isCustomerPreplanPrice: is_agreed,
    TaxGroup: vat_no ? { vat_no, vat_type, vat_rate } : null,
    InventoryGroup: group_no ? { TaxGroup: { vat_no: group_no, vat_type: group_type, vat_rate: group_rate } } : null,
    Repack: Repacks.find(({ repk_default }) => repk_default === 1) ?? null,
    Repacks,
    SummaryPrdtMovementByStore: (stock ?? null) === null ? null : { summst_prdt_stock: stock },
  } as unknown as PricedProduct
}
