import type { Db } from '../../database/database.ts'
import { fixed, name, Slot, sql } from '../../database/sql.ts'
import { today } from '../../database/today.ts'
import type { DocumentKey } from './documentKey.ts'
import { type DocumentKind, salesBill, salesOrder } from './documentKinds.ts'

/** What each of these debtors owes, with what he has ordered that is not yet billed; `but` is left out of it. */
export async function readOwed(
  db: Db,
  debtors: readonly number[],
  but?: Omit<DocumentKey, 'hd_type1'>,
): Promise<Map<number, number>> {
  if (!debtors.length) return new Map()
  const rows = await db.rows<{ dbtr_no: number; owed: number }>(
    selectOwed(debtors, but?.hd_doc ?? '', but?.hd_transno ?? 0, but?.hd_type2 ?? ''),
  )
  return new Map(rows.map(({ dbtr_no, owed }) => [dbtr_no, owed]))
}

const [debtors, doc, transno, type] = [0, 1, 2, 3].map((place) => new Slot(place))

const confirmedOrders = sql`
  select hd_undelivered from ordering_parties where hd_customer = dbtr_no and hd_type1 = 'AR' and hd_active = 1`

const invoiceItself = sql`
  select sum(hd_amount) from ledger_header
  where ${doc}::text = 'AR-BIL' and inv_link_transno = ${transno} and inv_link_type1 = 'AR'
    and inv_link_type2 = ${type} and hd_vat_dbcr = dbtr_no and hd_active = 1`

const orderItself = sql`
  select hd_undelivered from ord_header
  where ${doc}::text = 'AR-ORD' and hd_doc = 'AR-ORD' and hd_transno = ${transno} and hd_type1 = 'AR'
    and hd_type2 = ${type} and hd_customer = dbtr_no and hd_active = 1`

/** Balances hold post-dated cheques already, but they pay nothing before their day. */
const comingCheques = sql`
  select -sum(apar_amount) from debtor_detail
  where apar_dbcr_no = dbtr_no and apar_active = 1 and apar_received is not null
    and apar_transdate > ${today}`

/** A changed document counts nowhere else while it waits, but may come back as it was. */
const waitingChanges = ({ doc: ownDoc, header }: DocumentKind, amount: string) => sql`
  select sum(${name(amount)}) from ${name(header.table)}
  where hd_customer = dbtr_no and hd_doc = ${ownDoc} and hd_active = 0 and hd_counted_id is not null
    and (hd_doc, hd_transno, hd_type2) <> (${doc}, ${transno}, ${type})`

const selectOwed = fixed(
  'select owed',
  sql`select dbtr_no, coalesce(dbtr_balance, 0) - coalesce((${invoiceItself}), 0) + coalesce((${comingCheques}), 0)
      + coalesce((${confirmedOrders}), 0) - coalesce((${orderItself}), 0)
      + coalesce((${waitingChanges(salesOrder, 'hd_undelivered')}), 0)
      + coalesce((${waitingChanges(salesBill, 'hd_amount')}), 0) as owed
    from debtormst where dbtr_no = any(${debtors}::integer[])`,
)
