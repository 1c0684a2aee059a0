import { derivedColumns } from '../../database/keepSums.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { storedGoods } from './deliveries/goods.ts'

const sold = raw(derivedColumns.dt_sold)

const lines =
  raw(`bill_header join bill_detail on dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2
    where hd_doc = 'AR-BIL' and hd_active = 0 and dt_prdcode is not null`)

/**
 * What invoices that wait for an approval hold of each `store` and `product`, beyond what their customers had on order
 * there by then, or for a later day whose goods they bring already: they will deliver that, so it is held once. A change
 * that waits delivers nothing anew.
 */
export const selectWaiting = (isChosen: Sql): Sql => sql`
  select store, product, sum(quantity) as quantity
  from (
    select hd_store as store, dt_prdcode as product, ${sold} as quantity
    from ${lines} and hd_counted_id is not null and ${isChosen}
    union all
    select store, product, greatest(max(held - ordered), 0)
    from (
      select hd_store as store, dt_prdcode as product, hd_customer as customer, dt_amount = 0 as is_free,
        case when (${storedGoods})::text = any(string_to_array(hd_early, ' ')) then 'infinity' else hd_trandate end as day,
        hd_sys_last_mod_date as saved, sum(sum(${sold})) over (
          partition by hd_store, dt_prdcode, hd_customer, dt_amount = 0 order by hd_trandate, hd_sys_last_mod_date) as held
      from ${lines} and hd_counted_id is null and ${isChosen} group by 1, 2, 3, 4, 5, 6, hd_trandate) waiting
    cross join lateral (
      select coalesce(sum(dt_backorder), 0) as ordered from ord_detail
      where dt_active = 1 and dt_backorder <> 0 and dt_type1 = 'AR' and dt_customer = customer and dt_prdcode = product
        and dt_store = store and (dt_amount = 0) = is_free and dt_trandate <= day and dt_sys_add_date <= saved) orders
    group by store, product, customer, is_free) invoices
  group by 1, 2`

/** What confirmed orders whose change waits have still to get, by `store` and `product`: it stays promised meanwhile. */
export const selectChanged = (isChosen: Sql): Sql => sql`
  select hd_store as store, dt_prdcode as product, sum(dt_backorder) as quantity
  from ord_header join ord_detail on dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2
  where hd_doc = 'AR-ORD' and hd_active = 0 and hd_counted_id is not null and dt_prdcode is not null and ${isChosen}
  group by 1, 2`
