import { composeTillBill, receiveCash, type SentBill } from '../../areas/pos/composeTillBill.ts'
import { salesBill } from '../../areas/sales/documentKinds.ts'
import { seriesOf } from '../../areas/sales/takeNumbers.ts'
import type { Chance } from '../sales/chance.ts'
import type { Trade } from '../sales/readTrade.ts'
import type { PastDocument } from '../sales/writeDocument.ts'

/** A few things over the counter, now and then one of them marked down. */
export const fillTillBasket = (trade: Trade, chance: Chance, offered: readonly number[]): SentBill['billDetail'] =>
  [...new Set(Array.from({ length: chance.between(1, 4) }, () => chance.pick(offered, 0.6)))].map((place) => ({
    dt_prdcode: trade.products[place]!.prdt_no,
    dt_qty: chance.between(1, 3),
    dt_price: trade.products[place]!.prdt_price,
    dt_percent: chance.happens(0.05) ? chance.pick([10, 12.5, 20]) : 0,
  }))

/** Makes a bill just as the service makes one that a till sends. `at` is the point in time at which it was paid. */
export function writeTillBill(
  trade: Trade,
  chance: Chance,
  store: number,
  rows: SentBill['billDetail'],
  day: string,
  at: string,
): PastDocument {
  const type = trade.types.till
  const basis = {
    type,
    store,
    party: trade.cashCustomer,
    products: trade.sold,
    account: trade.takingsAccount,
    sourceFrom: trade.settings.sourceFrom,
  }
  const isLarge = rows.some(({ dt_qty, dt_price }) => dt_qty * dt_price > 30)
  const hd_discount = isLarge && chance.happens(0.15) ? chance.pick([1, 2, 5]) : 0
  const bill = composeTillBill(basis, { hd_trandate: day, hd_discount }, rows, trade.cashier)
  const note = chance.pick([5, 10, 50])
  if (chance.happens(0.6)) receiveCash(bill, Math.ceil(bill.header.hd_amount / note) * note)
  Object.assign(bill.header, { hd_match_id: null, hd_sys_add_date: at, hd_sys_last_mod_date: at })
  return { ...bill, kind: salesBill, series: seriesOf(type) }
}
