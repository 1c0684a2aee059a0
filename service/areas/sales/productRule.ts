import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { readBarcode } from '../../../common/rules/asOnEnglishKeyboard.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { audit } from '../../entities/audit.ts'
import { demandSame } from '../../entities/demandSame.ts'
import type { SavingRule } from '../../entities/rules.ts'
import { tellOfUpdate } from '../access/tellOfUpdate.ts'
import { selectStock } from './readProducts.ts'
import { tellOrdered } from './deliveries/tellOpenOrders.ts'
import { tellTaxOf } from './tellTaxes.ts'
import { tellUnitPrices } from './tellUnitPrices.ts'

/**
 * Stock and prices count a product's own unit, so none of its larger selling units can take that place. It may stand
 * among them too: there it follows the product's unit and price, and so does the price of its parts.
 */
export const productRule: SavingRule = {
  isHeld: true,
  async prepare({ db }, values, before) {
    const { prdt_unit, prdt_barcode } = values
    if (typeof prdt_barcode === 'string') values.prdt_barcode = readBarcode(prdt_barcode)
    if (!before || !prdt_unit || prdt_unit === before.prdt_unit) return
    if (await db.row(findLarger(before.prdt_no, prdt_unit)))
      throw badRequest('This is a larger selling unit of the product.', ['prdt_unit'])
  },
  followNew: ({ db }, products) => demandOneToScan(db, products),
  async follow(call, after, before) {
    const { db, session } = call
    if (!after || !before) return
    demandSame(call, tableOf('Product')!, after, before)
    // Others may be alike since before that was refused; they keep nobody from changing something else.
    const isAnew = after.prdt_active !== before.prdt_active
    const changed = scanned.filter((field) => isAnew || after[field] !== before[field])
    if (changed.length) await demandOneToScan(db, [after], changed)
    if (after.prdt_unit !== before.prdt_unit)
      await db.run(sql`update repackmst own set repk_unit = ${after.prdt_unit}, repk_sys_last_mod_date = now(),
          repk_sys_last_mod_user = ${session.userNo}
        where repk_product_no = ${after.prdt_no} and repk_unit = ${before.prdt_unit} and repk_qty = 1
          and repk_sys_delete_flag = 0 and not exists (select from repackmst other
            where other.repk_product_no = own.repk_product_no and lower(other.repk_unit) = lower(${after.prdt_unit})
              and other.repk_no <> own.repk_no and other.repk_sys_delete_flag = 0)`)
    const isPriced = Number(after.prdt_price) !== Number(before.prdt_price)
    if (isPriced) await db.run(priceUnits(after.prdt_no, before.prdt_price, session.userNo))
    const ordered = isAnew && !after.prdt_active ? await tellOrdered(call, after) : []
    const units = isPriced ? await tellUnitPrices(call, after) : []
    return [...ordered, ...units, ...(await tellTaxOf(call, after, before))]
  },
}

/** By what a scan finds a product. */
const scanned = ['prdt_barcode', 'prdt_code'] as const

/** Refuses a barcode that another product on sale has as its code: a till would sell the one for the other. */
async function demandOneToScan(db: Db, products: readonly Row[], fields: readonly string[] = scanned): Promise<void> {
  for (const field of fields) {
    const other = scanned.find((one) => one !== field)!
    const double = await db.row(sql`select from productmst own
      join productmst other on lower(${raw(`other.${other}`)}) = lower(${raw(`own.${field}`)})
      where own.prdt_no = any(${products.map(({ prdt_no }) => prdt_no)}) and own.prdt_active = 1
        and other.prdt_no <> own.prdt_no and other.prdt_active = 1 and other.prdt_sys_delete_flag = 0 limit 1`)
    if (double) throw badRequest('{{fields}}: This is the code or barcode of another product.', [field])
  }
}

/**
 * What a product's stock would say in another own unit, or what is ordered where there is none: nothing new where it is
 * called alike, or the save refuses it.
 */
export async function readRecounted(db: Db, product: number, unit: string): Promise<number> {
  const found = await db.row<{ stock: number | null }>(sql`
    select coalesce(nullif((${selectStock(product)}), 0), (
      select sum(dt_backorder) from ordered_products where dt_prdcode = ${product} and dt_active = 1)) as stock
    from productmst where prdt_no = ${product} and lower(prdt_unit) <> lower(trim(${unit})) and not exists (${findLarger(product, unit)})`)
  return found?.stock ?? 0
}

const findLarger = (product: unknown, unit: unknown): Sql => sql`
  select from repackmst where repk_product_no = ${product} and lower(repk_unit) = lower(trim(${unit}))
    and repk_qty <> 1 and repk_sys_delete_flag = 0`

/**
 * The prices that were changed before that rule was there, as the log tells. It names each with both amounts, and
 * administrators hear how many there are: customers will pay them from now on.
 */
export async function mendOlderPrices(call: Call): Promise<void> {
  const mended = await call.db.rows<{ key: number; text: string; former: string; now: string }>(sql`
    with older as (
      select repk_no as key, concat_ws(' : ', prdt_code, prdt_name1, repk_unit) as text, prdt_price * repk_qty as price,
        to_char(repk_price, ${money}) as former, to_char(prdt_price * repk_qty, ${money}) as now
      from repackmst join productmst on prdt_no = repk_product_no and repk_unit = prdt_unit
      where repk_sys_delete_flag = 0 and repk_price <> prdt_price * repk_qty and exists (
        select from audit_header where module = 'Product' and business = 'Modify' and id_no = prdt_no::text
          and remark ~ '\\mprdt_price\\M' and ah_time > coalesce(repk_sys_last_mod_date, '-infinity'))),
    written as (
      update repackmst set repk_price = price, repk_sys_last_mod_date = now() from older where repk_no = key)
    select key, text, former, now from older order by text`)
  if (!mended.length) return
  const entries = mended.map(({ key, text, former, now }) => ({
    key,
    text,
    fields: [['repk_price', former, now] as const],
  }))
  audit({ ...call, address: 'update' }, 'Repack', 'Modify', entries)
  const text = 'Selling prices that this update has put right: {{count}}. The audit log names them.'
  await tellOfUpdate(call, '/SetupUtilities/SystemAudit/AuditLogs', text, { count: mended.length })
}

const money = 'FM999,999,999,990.00'

/**
 * A part of its own unit, such as a gram of a kilo, has cost its share of the former price to the decimals that can be
 * typed, or stays at a price of its own.
 */
const priceUnits = (product: unknown, former: unknown, userNo: number): Sql => sql`
  update repackmst set repk_price = prdt_price * repk_qty, repk_sys_last_mod_date = now(),
    repk_sys_last_mod_user = ${userNo}
  from productmst where prdt_no = ${product} and repk_product_no = prdt_no and repk_sys_delete_flag = 0
    and (repk_unit = prdt_unit or (repk_qty < 1 and abs(repk_price - ${former}::numeric * repk_qty) < 0.0001))`
