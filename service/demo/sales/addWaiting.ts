import { makeLine } from '../../../common/rules/makeLine.ts'
import { writeLines } from '../../../common/rules/storedLines.ts'
import { readOwed } from '../../areas/sales/readOwed.ts'
import { holdBack, requestApproval } from '../../areas/sales/requestApproval.ts'
import { insertPast, numberDocuments } from '../../areas/sales/storeDocuments.ts'
import { temporarySeries } from '../../areas/sales/takeNumbers.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { readTrade } from './readTrade.ts'
import { writeDocument } from './writeDocument.ts'

/** Where limits are checked, two invoices and an order wait for the office: for the debtors who are nearest to theirs. */
export async function addWaiting(call: Call, today: string): Promise<void> {
  const { db } = call
  const trade = await readTrade(call, today)
  if (!trade.settings.hasCreditLimit) return
  const limited = trade.customers.filter(({ dbtr_limit }) => dbtr_limit)
  const owed = await readOwed(
    db,
    limited.map(({ dbtr_no }) => dbtr_no),
  )
  const nearest = limited
    .map((customer) => ({ customer, room: Math.max(0, customer.dbtr_limit! - owed.get(customer.dbtr_no)!) }))
    .sort((one, other) => one.room - other.room)
  const salesman = await db.row<{ user_no: number }>(sql`select user_no from usermst where user_login = 'sales'`)

  for (const [place, type] of (['invoice', 'order', 'invoice'] as const).entries()) {
    const { customer, room } = nearest[place]!
    const products = trade.products.slice(place * 4, place * 4 + 4)
    const quantity = Math.ceil(room / products.reduce((sum, { prdt_price }) => sum + prdt_price, 0)) + 12
    const rows = writeLines(
      products.map((product) => makeLine(product, quantity, trade)),
      trade.settings,
    )
    const deal = {
      customer,
      store: trade.stores[0]!,
      salesman: customer.dbtr_salesman_no,
      source: null,
      rows,
      billDiscount: 0,
    }
    const at = new Date().toISOString()
    const document = { ...writeDocument(trade, type, deal, today, at), series: temporarySeries }
    const { header, kind } = document
    header.hd_sys_add_user = header.hd_sys_last_mod_user = salesman!.user_no
    holdBack({ header, type: trade.types[type] })
    await numberDocuments(db, [document])
    await insertPast(db, kind, [document])
    requestApproval(db, header, true)
  }
}
