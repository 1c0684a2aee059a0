/*
 * Answers what a sales form asks while it is filled in: whether stock suffices, what the customer
 * last paid, which promotion applies and how much is left. The handlers do not depend on one
 * another. The longest, lastSalesPrice, gathers earlier orders and bills, drops prices that held
 * only for a time, and keeps the newest for each unit.
 */
import type { KestrovaAPIChecking } from '../../../common/actions/sales/kestrovaAPIChecking.ts'
import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import { readChosenUnit } from '../../../common/rules/sellingUnits.ts'
import type { Handlers } from '../../core/call.ts'
import { name, raw, type Sql, sql } from '../../database/sql.ts'
import { readFreeStock } from './claimStock.ts'
import { outOfStock } from './checkSale.ts'
import { readSettings, selectType } from './readBasis.ts'
import { readProducts } from './readProducts.ts'

export const checkHandlers: Handlers<typeof KestrovaAPIChecking> = {
  // Compares just the two numbers sent along and reads no stock itself. Exactly enough is enough:
  // 5 wanted of 5 gives status 0, 6 of 5 gives 1.
  checkOutOfStock: async (_call, { store_balance, bil_qty }) => ({
    body: bil_qty > store_balance ? { status: 1, Error: outOfStock } : { status: 0 },
  }),
  // The names cross over: billtype is looked up as the document and doctype as the name of its
  // type. A type that is not found answers '0', like one that ignores the second name.
  async checkPrdtName2Insert({ db }, { doctype, billtype }) {
    const type = await db.row<{ is_ignored: number }>(
      sql`select bilctrl_inv_ignorename2 as is_ignored from bill_control
        where bilctrl_doc = ${billtype} and bilctrl_name = ${doctype ?? ''}`,
    )
    return { data: { auto_insert: type && !type.is_ignored ? '1' : '0' } }
  },
  async lastSalesPrice({ db, session }, { prdt_no, dbtr_no, bill_date }) {
    // What was agreed for a time, or promised to everybody, ends with it: each sale after that would else prolong it.
    // An order that is put off keeps the price of the day on which it was entered. Other programs name no promotion.
    const within = (day: Sql) =>
      sql`${day} between coalesce(pre_start_date, '-infinity') and coalesce(pre_end_date, 'infinity')`
    // The day is taken in the company's time zone, since near midnight another zone gives a
    // neighbouring date: 23:30 UTC is already the next day at UTC+8, which may lie outside the
    // agreed time.
    const entered = sql`(hd_sys_add_date at time zone ${session.company.timeZone})::date`
    // Deleted agreements count here on purpose: agreedPriceRule keeps former terms as deleted
    // rows, and a filter on the flag would turn their prices into last prices. A price for
    // everybody explains a sale only if the line reached its quantity.
    const isPromised = sql`dt_promotion = 1 or exists (
      select from cust_preplanmst where pre_product_no = ${prdt_no} and pre_price = dt_price
        and (pre_debtor_no = ${dbtr_no} or (pre_debtor_no is null and coalesce(pre_qty, 0) <= dt_qty))
        and (${within(sql`hd_trandate`)} or ${within(entered)}))`
    // Orders and bills share these column names, so one text serves both. Lines given free or with
    // no positive quantity tell nothing about a price and are left out.
    const sold = (header: string, lines: string, isForATime: Sql) => sql`
      select hd_trandate, hd_sys_add_date, dt_transeqno, dt_price, dt_repk_text from ${name(header)}
      join ${name(lines)} on dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2
      where hd_type1 = 'AR' and hd_customer = ${dbtr_no} and hd_trandate <= ${bill_date} and hd_active = 1
        and dt_prdcode = ${prdt_no} and dt_qty > 0 and dt_price > 0 and not (${isForATime})`
    // An invoice may bring what was ordered in a promotion when that is over, or fewer pieces than it is for.
    const isOrderedSo = sql`exists (
      select from order_deliveries
      join ord_header on (hd_doc, hd_transno, hd_type1, hd_type2) = ('AR-ORD', dlv_order_no, dlv_type1, dlv_order_type)
      join ord_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
      where (dlv_bill_no, dlv_bill_type, dlv_type1) = (bill_header.hd_transno, bill_header.hd_type2, 'AR')
        and dlv_product_no = ${prdt_no} and dt_prdcode = ${prdt_no} and dt_price = bill_detail.dt_price
        and (${isPromised}))`
    // For each unit, distinct on keeps the first row in the order of newest; a line that names no
    // unit counts as sold in the product's own. The outer sort then puts the units themselves
    // newest first, which the search below relies on.
    const [settings, [product], found] = await Promise.all([
      readSettings(db),
      readProducts(db, [prdt_no], null, bill_date),
      // A piece out of a carton is cheaper than a single one, so each unit has a last price of its own.
      db.rows<{ unit: string; dt_repk_text: string | null; dt_price: number }>(sql`
        select unit, dt_repk_text, dt_price from (
          select distinct on (unit) coalesce(nullif(split_part(dt_repk_text, '|', 3), ''), prdt_unit) as unit, sold.*
          from (${sold('ord_header', 'ord_detail', isPromised)}
            union all ${sold('bill_header', 'bill_detail', sql`${isPromised} or ${isOrderedSo}`)}) sold
          join productmst on prdt_no = ${prdt_no}
          order by unit, ${raw(newest)}) last
        order by ${raw(newest)}`),
    ])
    const units = product ? [{ repk_unit: product.prdt_unit, repk_qty: 1 }, ...product.Repacks] : []
    // A name still in use is never taken for a renamed one: if carton and dozen both hold 12, the
    // price of a dozen does not become that of a carton.
    const isSold = (name: string) => units.some(({ repk_unit }) => repk_unit === name)
    const last_prices = Object.fromEntries(
      units.flatMap(({ repk_unit, repk_qty }) => {
        // A unit that has got another name since is known by its size.
        const isRenamed = (unit: string, text: string | null) =>
          !isSold(unit) && readChosenUnit(text)?.size === repk_qty
        const last = found.find(({ unit, dt_repk_text }) => unit === repk_unit || isRenamed(unit, dt_repk_text))
        // The stored price is multiplied by the unit's size: 2.5 with a size of 12 gives 30. A
        // unit without an earlier sale is missing from the result.
        return last ? [[repk_unit, toPlaces(exact(last.dt_price).times(repk_qty), 6)]] : []
      }),
    )
    // With repacking on, the price is that of the product's Repack unit, with no falling back to
    // the base unit if that one has no last price; the status is then 0.
    const last_price = product && last_prices[(settings.hasRepacking && product.Repack?.repk_unit) || product.prdt_unit]
    return { body: { status: last_price ? 1 : 0, last_price, last_prices } }
  },
  // The lowest price wins among promotions whose quantity is reached: at 10 from 1 piece and 9
  // from 12, 11 pieces give 10 and 12 give 9. Deleted rows do not count here, unlike in
  // lastSalesPrice. Without a match, min still returns a row holding null.
  async getPromotionPrice({ db }, { prdt_no, bill_date, qty }) {
    const found = await db.row<{ price: number | null }>(sql`
      select min(pre_price) as price from cust_preplanmst
      where pre_debtor_no is null and pre_product_no = ${prdt_no} and pre_sys_delete_flag = 0
        and coalesce(pre_qty, 0) <= ${qty}
        and ${bill_date}::date between coalesce(pre_start_date, '-infinity') and coalesce(pre_end_date, 'infinity')`)
    return { body: { final_price: found?.price ?? undefined } }
  },
  async prdtStockBalance({ db }, { product_no, hd_transno, hd_type1, hd_type2 }) {
    // Without a number the document is new: its store comes from the order type, else it is the
    // lowest active one, and own is 0 because null matches no line.
    const [no, type1, type2] = [hd_transno ?? null, hd_type1 ?? '', hd_type2 ?? '']
    // What the document itself has taken or ordered is there for it.
    const document = await db.row<{ store: number | null; own: number }>(sql`select
      case when ${no}::integer is null
        then coalesce((select bilctrl_store from (${selectType('AR-ORD', type2)}) type),
          (select min(st_no) from storemst where st_flag = 1 and st_sys_delete_flag = 0))
        else (select hd_store from ord_header
          where hd_doc = 'AR-ORD' and hd_transno = ${no} and hd_type1 = ${type1} and hd_type2 = ${type2}) end as store,
      coalesce((select sum(dt_qty) from ord_detail where dt_transno = ${no} and dt_type1 = ${type1}
          and dt_type2 = ${type2} and dt_prdcode = ${product_no}), 0)
        - coalesce((select sum(move_qty) from merc_movement where move_transno = ${no} and move_type1 = ${type1}
          and move_type2 = ${type2} and move_product_no = ${product_no}), 0) as own`)
    const { store, own } = document!
    // No store is known, for instance because the order was not found, so no balance is given
    // rather than one of 0.
    if (store === null) return { body: { stock_balance: {} } }
    const [free] = await readFreeStock(db, [{ store, product: product_no }])
    // With 5 free and 10 on the order itself, none of them moved yet, the balance is 15.
    const balance = toPlaces(exact(free?.quantity).plus(own), 6)
    return { body: { stock_balance: { [product_no]: balance } } }
  },
}

/**
 * Used both inside and around the choice per unit, so sold must select these columns. The line
 * number decides between lines of one document.
 */
const newest = 'hd_trandate desc, hd_sys_add_date desc, dt_transeqno desc'
