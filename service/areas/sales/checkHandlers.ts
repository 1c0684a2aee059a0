import type { KestrovaAPIChecking } from '../../../common/actions/sales/kestrovaAPIChecking.ts'
import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import type { Handlers } from '../../core/call.ts'
import { name, sql } from '../../database/sql.ts'
import { outOfStock } from './checkOrder.ts'
import { readSettings } from './readBasis.ts'

export const checkHandlers: Handlers<typeof KestrovaAPIChecking> = {
  checkOutOfStock: async (_call, { store_balance, bil_qty }) => ({
    body: bil_qty > store_balance ? { status: 1, Error: outOfStock } : { status: 0 },
  }),
  async checkPrdtName2Insert({ db }, { doctype, billtype }) {
    const type = await db.row<{ is_ignored: number }>(
      sql`select bilctrl_inv_ignorename2 as is_ignored from bill_control where bilctrl_doc = ${billtype} and bilctrl_name = ${doctype ?? ''}`,
    )
    return { data: { auto_insert: type && !type.is_ignored ? '1' : '0' } }
  },
  async lastSalesPrice({ db }, { prdt_no, dbtr_no, bill_date }) {
    const sold = (header: string, lines: string) => sql`
      select hd_trandate, hd_sys_add_date, dt_price from ${name(header)} join ${name(lines)} on dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2
      where hd_type1 = 'AR' and hd_customer = ${dbtr_no} and hd_trandate <= ${bill_date} and hd_active = 1 and dt_prdcode = ${prdt_no} and dt_price > 0`
    const [settings, found] = await Promise.all([
      readSettings(db),
      db.row<{
        dt_price: number
        repk_qty: number | null
      }>(sql`select dt_price, repk_qty from (${sold('ord_header', 'ord_detail')} union all ${sold('bill_header', 'bill_detail')}) sold
        left join repackmst on repk_product_no = ${prdt_no} and repk_default = 1 and repk_flag = 1 and repk_sys_delete_flag = 0
        order by hd_trandate desc, hd_sys_add_date desc limit 1`),
    ])
    if (!found) return { body: { status: 0 } }
    const size = settings.hasRepacking ? (found.repk_qty ?? 1) : 1
    return { body: { status: 1, last_price: toPlaces(exact(found.dt_price).times(size), 4) } }
  },
  // Companies keep no promotions; prices for a time are agreed with single debtors.
  getPromotionPrice: async () => ({ body: {} }),
  async prdtStockBalance({ db }, { product_no, hd_transno, hd_type1, hd_type2 }) {
    const stock = await db.row<{ balance: number }>(sql`select
      coalesce((select sum(summst_prdt_stock) from storemst cross join lateral (
        select summst_prdt_stock from summary_prdt_movement_by_store where summst_prdt_no = ${product_no} and summst_store_no = st_no order by summst_date desc limit 1) last), 0)
      - coalesce((select sum(move_qty) from merc_movement
        where move_transno = ${hd_transno ?? null} and move_type1 = ${hd_type1 ?? ''} and move_type2 = ${hd_type2 ?? ''} and move_product_no = ${product_no}), 0) as balance`)
    return { body: { stock_balance: { [product_no]: stock!.balance } } }
  },
}
