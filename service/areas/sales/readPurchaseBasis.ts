/*
 * Gathers in one go what a batch of purchases refers to, as maps by number or name. The queries
 * run side by side on the numbers found in headers and lines; only the products need a second
 * step, which takes the numbers that the first has let through. Creditors are renamed to debtor
 * fields, so that toCustomer can shape them too.
 */
import { type LineTax } from '../../../common/rules/makeLine.ts'
import type { Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import type { PurchaseBasis, SentPurchase } from './composePurchase.ts'
import type { DocumentKind } from './documentKinds.ts'
import { readSettings, readType, type TypeRow } from './readBasis.ts'
import { type Customer, toCustomer } from './readDebtor.ts'
import { readProducts } from './readProducts.ts'

/** Reads all that some purchases name; what doesn't exist or is deleted is not among it. */
export async function readPurchaseBasis(
  db: Db,
  { doc }: DocumentKind,
  bills: readonly SentPurchase[],
): Promise<PurchaseBasis> {
  const lines = bills.flatMap(({ details }) => details)
  // Drops null, undefined and 0 as well as duplicates: 3, null, 3, 0 becomes just 3. An empty list
  // matches no row.
  const numbers = (of: readonly (number | null | undefined)[]) => [...new Set(of.filter(Boolean))]
  // The results are taken apart by position, so the names and the queries must stay in the same
  // order.
  const [settings, types, creditors, stores, products, taxes] = await Promise.all([
    readSettings(db),
    Promise.all([...new Set(bills.map(({ hd_type2 }) => hd_type2))].map((name) => readType(db, doc, name))),
    db.rows(sql`select creditormst.*, crcy_rate from creditormst left join currencymst on crcy_no = crdt_currency
      where crdt_no = any(${numbers(bills.map(({ hd_customer }) => hd_customer))}) and crdt_sys_delete_flag = 0`),
    db.rows<{ st_no: number }>(sql`select st_no from storemst
      where st_no = any(${numbers(bills.map(({ hd_store }) => hd_store))}) and st_sys_delete_flag = 0`),
    db.rows<{ prdt_no: number }>(sql`select prdt_no from productmst
      where prdt_no = any(${numbers(lines.map(({ dt_prdcode }) => dt_prdcode))}) and prdt_sys_delete_flag = 0`),
    db.rows<LineTax & { vat_no: number }>(sql`select vat_no, vat_type, vat_rate from vatmst
      where vat_no = any(${numbers(lines.map(({ dt_vat_no }) => dt_vat_no))}) and vat_module = 'INPUT'
        and vat_sys_delete_flag = 0`),
  ])
  // readProducts also finds deleted products, so only numbers that passed the check above may go
  // into it.
  const found = products.map(({ prdt_no }) => prdt_no)
  // A number that wasn't found has no entry, which is how a caller can tell that it doesn't exist
  // or is deleted.
  const byKey = <Value>(rows: readonly Value[], keyOf: (row: Value) => number) =>
    new Map(rows.map((row) => [keyOf(row), row]))
  // Types that weren't found are filtered out before their names are read. With null as the debtor
  // no agreed or category price can match, so the fixed day has no effect and prdt_price is the
  // product's own.
  return {
    settings,
    types: new Map(types.filter((type): type is TypeRow => Boolean(type)).map((type) => [type.bilctrl_name, type])),
    creditors: byKey(creditors.map(toParty), ({ dbtr_no }) => dbtr_no),
    stores: byKey(stores, ({ st_no }) => st_no),
    products: byKey(await readProducts(db, found, null, '2000-01-01'), ({ prdt_no }) => prdt_no),
    taxes: byKey(taxes, ({ vat_no }) => vat_no),
  }
}

/** Creditors have the debtors' fields under another prefix. */
const toParty = (row: Row): Customer =>
  toCustomer(Object.fromEntries(Object.entries(row).map(([field, value]) => [field.replace(/^crdt_/, 'dbtr_'), value])))
