/*
 * Answers three look-ups around sales documents: orders with goods still to deliver, the units in
 * which a product is sold, and tax groups to choose from. The first two query the database
 * directly, while the tax groups go through getOptions and are then narrowed by rate.
 */
import type { Backorder, ExtendedOrderHeader } from '../../../common/actions/sales/orderHeader.ts'
import type { ExtendedRepack } from '../../../common/actions/sales/repack.ts'
import type { ExtendedTaxGroup } from '../../../common/actions/sales/taxGroup.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { SellingUnit } from '../../../common/rules/sellingUnits.ts'
import { rateOf } from '../../../common/rules/taxRate.ts'
import type { Handlers } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { allOf } from '../../entities/conditions.ts'
import { getOptions } from '../../entities/getOptions.ts'
import { nameApart } from '../../entities/namesakes.ts'

export const orderHeaderHandlers: Handlers<typeof ExtendedOrderHeader> = {
  async salesOrderBackorderList({ db }, { hd_trandate, hd_customer, hd_refno }) {
    // A filter that was left empty adds no condition. The reference may be typed in part and in
    // either case, and strpos takes % and _ as plain characters.
    const where = allOf([
      sql`hd_doc = 'AR-ORD' and hd_active = 1 and hd_order_done = 0`,
      ...(hd_trandate ? [sql`hd_trandate = ${hd_trandate}`] : []),
      ...(hd_customer ? [sql`hd_customer = ${hd_customer}`] : []),
      ...(hd_refno ? [sql`strpos(lower(hd_refno), lower(${hd_refno})) > 0`] : []),
    ])
    // A debtor who no longer exists is shown by the name in the order. Otherwise that name follows
    // in brackets only if it is filled and differs from his own, since nullif turns the whole
    // bracket into null and concat skips it. Orders without any product line have a null sum and
    // drop out.
    const data = await db.rows<Backorder>(sql`
      select hd_transno, hd_type1, hd_type2, hd_customer, hd_trandate, hd_refno,
        case when dbtr_no is null then hd_name1 else concat(
          ${nameApart('Debtor')}, ' (' || nullif(nullif(hd_name1, ''), dbtr_name1) || ')') end as dbtr_name1, hd_amount,
        dt_qty, dt_backorder
      from ord_header left join debtormst on dbtr_no = hd_customer
      cross join lateral (select sum(dt_qty) as dt_qty, sum(dt_backorder) as dt_backorder from ord_detail
        where dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2 and dt_prdcode is not null) lines
      where ${where} and dt_backorder > 0 order by hd_trandate desc, hd_refno desc`)
    return { data }
  },
}

export const repackHandlers: Handlers<typeof ExtendedRepack> = {
  getRepackProduct: async ({ db }, { repk_product_no }) => ({
    data: await db.rows<SellingUnit>(sql`
      select repk_no, repk_product_no, repk_unit, repk_qty, repk_price, repk_recommend_price, repk_userdefine1
      from repackmst where repk_product_no = ${repk_product_no} and repk_flag = 1 and repk_sys_delete_flag = 0
      order by repk_sorting, repk_no`),
  }),
}

export const taxGroupHandlers: Handlers<typeof ExtendedTaxGroup> = {
  async getVatOptions(call, request) {
    const attributes = ['vat_no', 'vat_type', 'vat_rate', 'vat_name1']
    // The list shows "7% - Input tax".
    const [, rate, search = request.search] = /^\s*([\d.]+)\s*%[\s-]*(.*)$/s.exec(request.search ?? '') ?? []
    // From "7% - Input tax" only "Input tax" is searched for, and 7 is kept as the rate. Text
    // without a percentage doesn't match, so the whole of it is searched for and no rate filters.
    const { data } = await getOptions(call, tableOf('TaxGroup')!, { ...request, search, attributes })
    const groups = data.map((group) => ({ ...group, vat_rate: rateOf(group as never) }))
    // Compared as numbers, so "7.0%" finds a rate of 7 too.
    return { data: groups.filter(({ vat_rate }) => !rate || vat_rate === Number(rate)) as never }
  },
}
