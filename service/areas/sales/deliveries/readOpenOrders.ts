import type { Db } from '../../../database/database.ts'
import { writtenOf } from '../../../database/schema.ts'
import { fixed, raw, type Sql, Slot, sql } from '../../../database/sql.ts'
import {
  type Bill,
  endsOf,
  isTelling,
  lastDayOf,
  nameOf,
  type OpenOrder,
  referenceOf,
  referencesIn,
  type Taking,
  wordsIn,
} from './delivery.ts'
import type { DocumentKey } from '../documentKey.ts'
import { streetDelivered } from '../streetDelivered.ts'
import {
  type Goods,
  type Line,
  type Price,
  priceGoods,
  storedGoods,
  storedUnpriced,
  sumOf,
  sumPriced,
} from './goods.ts'

type Delivered = { goods: Goods; price: Price; quantity: number }[]

type StoredOrder = OpenOrder['header'] &
  Pick<OpenOrder, 'lines'> & {
    /** Its number and type. */
    key: string
    /** Its customer's name, if a bill is for him. */
    own: string | null
    /** Base units that bills have taken. */
    delivered: Delivered
    /** The lines of these bills, but for those that are changed. */
    sold: Line[]
    /** Which of the bills' own names its customer's orders have ever borne. */
    buyers: string[]
    /**
     * Which of all that the bills bear they have ever borne, and those of his latest delivered ones that their own bills
     * bear, however many he was sent since without an order.
     */
    references: string[]
  }

type Key = Pick<DocumentKey, 'hd_transno' | 'hd_type1' | 'hd_type2'>

/**
 * Reads the orders that bills can deliver: of each goods the oldest open ones, as many as they need; the same of those
 * for their delivery address and of those at their price, where their party has others; those whose number may stand in
 * their "Your Ref.", also of another party that has some of the goods open; those that bear one of their references, of
 * which a month's invoice may have eighty, or a name of their own, then those that share most of their figures, or else
 * of their words, such as one of fifty jobs under one "PO No."; the newest, those that wait for a decision, and those that
 * the bills have delivered so far. An order that names its customer, as most do, has no name here: it may be for any of
 * his bills.
 */
export async function readOpenOrders(db: Db, bills: readonly Bill[]): Promise<StoredOrder[]> {
  const wanted = bills.flatMap(({ header, lines, savedAt = 'infinity' }) => {
    const { hd_type1: side, hd_customer: party } = header
    const address = header.hd_delto || 0
    const [reference, name] = [referenceOf(header), nameOf(header)]
    const numbers = reference ? findNumbers(header.hd_yourno!) : []
    const found = referencesIn(header)
    const texts = [...new Set(found.flatMap((candidates) => candidates.map(({ text }) => text)))]
    // The shortest one that begins at each place.
    const shortest = found.map((candidates) => candidates.at(-1)!.text).filter(isTelling)
    const parts = [...new Set([...shortest, ...endsOf(header), ...wordsIn(reference && header.hd_yourno)])]
    const names = wordsIn(name && header.hd_name1)
    return [...priceGoods(side, lines)].flatMap(([goods, sold]) => {
      const quantity = sumOf(sold)
      const day = lastDayOf(header, goods)
      const prices = [...sold.keys()].filter((price) => price !== null)
      const own = {
        side,
        party,
        address,
        reference,
        texts,
        parts,
        numbers,
        name,
        names,
        day,
        goods,
        prices,
        quantity,
        saved: savedAt,
      }
      return quantity > 0 ? own : []
    })
  })
  const changed = bills.flatMap(({ header }) => (header.hd_transno ? header : []))
  if (!wanted.length && !changed.length) return []
  return db.rows<StoredOrder>(selectOpenOrders(JSON.stringify(wanted), JSON.stringify(changed)))
}

/** The numbers that end in some figures of a text: also 12 for "SO26000012", whose type begins with "SO26". */
const findNumbers = (text: string) =>
  Array.from(text.matchAll(/(?=(\d{1,9})(?!\d))/g), ([, figures]) => Number(figures))

/** Any of so many may be the one that a bill was written for. */
const most = raw('20')

const takenGoods = raw('case dlv_free when 1 then -dlv_product_no else dlv_product_no end')

/** Reads what a bill has taken, in its order. */
export const readTakings = (db: Db, { hd_transno, hd_type1, hd_type2 }: Key) =>
  db.rows<
    Required<Pick<Taking, 'no' | 'customer' | 'address' | 'goods' | 'price' | 'quantity'>> & { orderKey: string }
  >(sql`
    select dlv_no as no, dlv_customer as customer, dlv_delto as address, ${takenGoods} as goods, dlv_price as price,
      dlv_qty as quantity, concat(dlv_order_no, ' ', dlv_order_type) as "orderKey"
    from order_deliveries
    where dlv_bill_no = ${hd_transno} and dlv_bill_type = ${hd_type2} and dlv_type1 = ${hd_type1} order by dlv_no`)

/** Reads what bills have taken from one order, and their lines. */
export async function readDelivered(db: Db, { hd_transno, hd_type1, hd_type2 }: Key) {
  const key = [sql`${hd_transno}`, sql`${hd_type1}`, sql`${hd_type2}`] as const
  const { taken, sold } = (await db.row<{ taken: Delivered; sold: Line[] }>(
    sql`select ${sumTaken(...key)} as taken, ${listSold(...key)} as sold`,
  ))!
  return { delivered: sumPriced(taken), sold }
}

const sumTaken = (no: Sql, side: Sql, type: Sql) => sql`(
  select coalesce(json_agg(taken), '[]') from (
    select ${takenGoods} as goods, dlv_price as price, sum(dlv_qty) as quantity from order_deliveries
    where dlv_order_no = ${no} and dlv_order_no <> 0 and dlv_order_type = ${type} and dlv_type1 = ${side}
    group by 1, 2) taken)`

/** The lines of an order's bills, of what it has in several lines at one price: only there they tell which is meant. */
const listSold = (no: Sql, side: Sql, type: Sql, only = sql``) => sql`(
  select coalesce(json_agg(json_build_object(
    'dt_prdcode', dt_prdcode, 'dt_qty', dt_qty, 'dt_price', dt_price, 'dt_amount', dt_amount)), '[]')
  from (select distinct dlv_bill_no, dlv_bill_type from order_deliveries
      where dlv_order_no = ${no} and dlv_order_no <> 0 and dlv_order_type = ${type} and dlv_type1 = ${side} ${only}) bills
    join bill_detail on dt_transno = dlv_bill_no and dt_type1 = ${side} and dt_type2 = dlv_bill_type
  where (dt_prdcode, dt_price) in (
    select dt_prdcode, dt_price from ord_detail where dt_transno = ${no} and dt_type1 = ${side} and dt_type2 = ${type}
    group by 1, 2 having count(*) > 1))`

const place = sql`dt_trandate, dt_sys_add_date, dt_type2, dt_transno, dt_transeqno`

const isOpen = (of: Sql) => sql`dt_active = 1 and dt_backorder <> 0 and dt_type1 = ${of}.side
  and dt_customer = ${of}.party and dt_prdcode = abs(${of}.goods) and (${storedGoods} = ${of}.goods or ${storedUnpriced})`

/** The oldest open line `of` a party and goods that fits; one at a time, since there may be thousands. */
const oldestLine = (of: Sql, after = sql``) => sql`lateral (
  select ${place}, dt_backorder from ord_detail
  where ${isOpen(of)} and dt_trandate <= ${of}.day and dt_sys_add_date <= ${of}.saved ${after}
    and (${of}.price is null or dt_price = ${of}.price)
    and (${of}.address is null or ${of}.address = (select coalesce(hd_delto, 0) from ord_header
      where hd_doc = ${of}.side || '-ORD' and hd_transno = dt_transno and hd_type1 = dt_type1 and hd_type2 = dt_type2))
  order by ${place} limit 1) line`

/** A reference or name, however it was typed. */
export const written = (column: string) => raw(writtenOf(column))

/** Whether its party has ever given an order like this; found by an index, since it may have given thousands. */
const anyOrder = (isLike: Sql) => sql`lateral (
  select from ord_header where hd_doc = side || '-ORD' and hd_customer = party and ${isLike} limit 1) found`

/** What bills have taken of an order. */
const deliveriesOf = (order: string) =>
  raw(`order_deliveries
  where dlv_order_no <> 0 and (dlv_order_no, dlv_order_type, dlv_type1) = (${order}.hd_transno, ${order}.hd_type2, 'AR')`)

/**
 * A bill bears an order's reference where no figure stands before or after it: that of the tenth job begins like the first
 * one's, and the bill's own delivery may have a number that ends like it.
 */
const selectOpenOrders = fixed(
  'select open orders',
  sql`with recursive given as (
    select * from json_to_recordset(${new Slot(0)}::json) as given
      (side text, party integer, address integer, reference text, texts text[], parts text[], numbers integer[],
        name text, names text[], day date, goods integer, prices numeric[], quantity numeric, saved timestamptz)),
  asked as (
    select side, party, reference, texts, case when "isTyped" then parts || names else parts end as parts, name, "isTyped"
    from (select distinct side, party, reference, texts, parts, name, names from given) told cross join lateral (
      select name <> '' and not exists (
        select from debtormst where dbtr_no = party and ${written('dbtr_name1')} = name) as "isTyped") typed),
  bearing as materialized (
    select side, party, hd_transno, hd_type2, ${written("concat_ws(' ', hd_yourno, nullif(hd_name1, dbtr_name1))")} as borne
    from (select distinct side, party from asked where parts <> '{}') asking
      join debtormst on dbtr_no = party
      join ord_header on hd_order_done = 0 and hd_active = 1 and hd_doc = side || '-ORD' and hd_customer = party
        and (hd_yourno <> '' or hd_name1 <> dbtr_name1)),
  named as materialized (
    select side, party, reference, name, hd_transno, hd_type2, null::bigint as shared
    from asked
      join ord_header on (reference <> '' or "isTyped") and hd_order_done = 0 and hd_active = 1
        and hd_doc = side || '-ORD' and hd_customer = party
        and (reference <> '' and ${written('hd_yourno')} = any(texts) or "isTyped" and ${written('hd_name1')} = name)
    union all
    select side, party, reference, name, alike.* from asked cross join lateral (
      select hd_transno, hd_type2, shared
      from bearing cross join lateral (
        select sum(case when part ~ '[0-9]' then 100 else 1 end) as shared from unnest(parts) part
        where strpos(borne, part) > 0) counted
      where (bearing.side, bearing.party) = (asked.side, asked.party) and shared > 0
      order by shared desc limit greatest(${most}, cardinality(parts))) alike),
  ordering as materialized (
    select party, name from asked cross join ${anyOrder(sql`"isTyped" and ${written('hd_name1')} = name`)}),
  referring as materialized (
    select party, text as reference from asked
      cross join unnest(texts) text cross join ${anyOrder(sql`${written('hd_yourno')} = text`)}
    union
    select party, ${written('own.hd_yourno')} from (select distinct party from asked where side = 'AR') parties
      cross join lateral (
        select hd_transno, hd_type2, hd_yourno from (
          select hd_transno, hd_type2, hd_yourno, hd_trandate from ord_header
          where hd_doc = 'AR-ORD' and hd_customer = party order by hd_trandate desc limit 5 * ${most}) recent
        where hd_yourno <> '' and exists (select from ${deliveriesOf('recent')})
        order by hd_trandate desc limit ${most}) own
      cross join lateral (
        select distinct dlv_bill_no, dlv_bill_type from ${deliveriesOf('own')} order by 1 desc limit ${most}) taken
      join bill_header latest on latest.hd_doc = 'AR-BIL' and (latest.hd_transno, latest.hd_type1, latest.hd_type2)
        = (dlv_bill_no, 'AR', dlv_bill_type)
    where strpos(${written('latest.hd_yourno')}, ${written('own.hd_yourno')}) > 0
      and split_part(${written('latest.hd_yourno')}, ${written('own.hd_yourno')}, 1) !~ '[0-9]$'
      and split_part(${written('latest.hd_yourno')}, ${written('own.hd_yourno')}, 2) !~ '^[0-9]'),
  needed as (
    select side, party, goods, max(day) as day, max(saved) as saved, sum(quantity) as quantity
    from given group by side, party, goods),
  wanted as (
    select address, price, needed.*
    from needed join (
      select distinct side, party, goods, addresses.address, price from given
      cross join lateral (select null::integer union all
        select given.address where exists (select from deltoadressmst where dlto_debtor_no = party)) addresses (address)
      cross join lateral (select null::numeric union all
        select own from unnest(prices) own where exists (
          select from ord_detail where ${isOpen(raw('given'))} and dt_price <> own)) prices (price)
    ) choices using (side, party, goods)),
  changed as (
    select * from json_to_recordset(${new Slot(1)}::json) as given (hd_transno integer, hd_type1 text, hd_type2 text)),
  reached as (
    select side, party, goods, address, price, day, saved, quantity - dt_backorder as quantity, ${place}
    from wanted cross join ${oldestLine(sql`wanted`)}
    union all
    select side, party, goods, address, price, day, saved, quantity - line.dt_backorder, line.dt_trandate, line.dt_sys_add_date,
      line.dt_type2, line.dt_transno, line.dt_transeqno
    from reached cross join ${oldestLine(
      sql`reached`,
      sql`and (ord_detail.dt_trandate, ord_detail.dt_sys_add_date, ord_detail.dt_type2, ord_detail.dt_transno,
        ord_detail.dt_transeqno) > (reached.dt_trandate, reached.dt_sys_add_date, reached.dt_type2, reached.dt_transno,
        reached.dt_transeqno)`,
    )}
    where quantity > 0),
  orders as (
    select side, dt_transno as no, dt_type2 as type from reached
    union
    select side, newest.* from needed cross join lateral (
      select dt_transno, dt_type2 from ord_detail
      where ${isOpen(raw('needed'))} and dt_trandate <= needed.day and dt_sys_add_date <= needed.saved
      order by dt_trandate desc, dt_sys_add_date desc limit ${most}) newest
    union
    select side, own.* from given cross join lateral (
      select dt_transno, dt_type2 from named join ord_detail on dt_transno = hd_transno and dt_type2 = hd_type2
      where (named.side, named.party, named.reference, named.name)
          = (given.side, given.party, given.reference, given.name)
        and ${isOpen(raw('given'))} and dt_trandate <= given.day and dt_sys_add_date <= given.saved
      order by shared desc nulls first, dt_trandate, dt_sys_add_date limit greatest(${most}, cardinality(given.texts))) own
    union
    select side, numbered.* from given cross join unnest(numbers) number cross join lateral (
      select hd_transno, hd_type2 from ord_header
      where hd_transno = number and hd_type1 = side and hd_doc = side || '-ORD'
        and (hd_customer = party or hd_order_done = 0 and hd_active = 1
          and (party, reference) not in (select party, reference from referring) and exists (
            select from ord_detail where dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2
              and dt_prdcode = abs(goods) and dt_backorder <> 0))
      limit ${most}) numbered
    union
    select side, hd_transno, hd_type2 from (select distinct side, party from needed) asking
      join ord_header on hd_active = 0 and hd_doc = side || '-ORD' and hd_customer = party
    union
    select dlv_type1, dlv_order_no, dlv_order_type from changed
      join order_deliveries on (dlv_bill_no, dlv_bill_type, dlv_type1) = (hd_transno, hd_type2, hd_type1))
  select concat(no, ' ', type) as key, hd_transno, hd_type1, hd_type2, hd_refno, hd_customer, hd_delto, hd_store, hd_yourno,
    nullif(hd_name1, own) as hd_name1, own, hd_trandate,
    hd_sys_add_date, hd_active, hd_counted_id, hd_remark, hd_amount, hd_undelivered, hd_percent,
    ${streetDelivered} as street,
    (select json_agg(json_build_object('dt_transeqno', dt_transeqno, 'dt_prdcode', dt_prdcode, 'dt_qty', dt_qty,
        'dt_amount', dt_amount, 'dt_price', dt_price, 'dt_discountable', dt_discountable, 'dt_backorder', dt_backorder,
        'dt_rec_price', dt_rec_price, 'dt_pvat_type', dt_pvat_type, 'dt_pvat_percent', dt_pvat_percent,
        'dt_userdefine1', dt_userdefine1)
        order by dt_transeqno)
      from ord_detail where dt_transno = no and dt_type1 = side and dt_type2 = type) as lines,
    ${sumTaken(raw('no'), raw('side'), raw('type'))} as delivered,
    ${listSold(
      raw('no'),
      raw('side'),
      raw('type'),
      sql`and (dlv_bill_no, dlv_bill_type, dlv_type1) not in (select hd_transno, hd_type2, hd_type1 from changed)`,
    )} as sold,
    array(select name from ordering where party = hd_customer) as buyers,
    array(select reference from referring where party = hd_customer) as references
  from orders cross join lateral (
    select * from ord_header
    where hd_doc = side || '-ORD' and hd_transno = no and hd_type1 = side and hd_type2 = type limit 1) header
  cross join lateral (select (
    select dbtr_name1 from debtormst where dbtr_no = hd_customer and dbtr_no in (select party from asked)) as own) party`,
)
