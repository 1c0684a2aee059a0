/*
 * Loads the master data of a demo company once, so that the code that invents its documents can
 * work from memory. Record numbers are read first, and full product and debtor records are then
 * fetched by them. The result is one Trade, which the baskets, the stock book and the document
 * writer share. They refer to a product by its place in the sorted list as well as by its number,
 * so the order of the lists is part of the contract.
 */
import type { PricedProduct } from '../../../common/rules/makeLine.ts'
import { notFound } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { type Basis, readSettings, readType, type TypeRow } from '../../areas/sales/readBasis.ts'
import { type Customer, readDebtor } from '../../areas/sales/readDebtor.ts'
import { readProducts } from '../../areas/sales/readProducts.ts'

/** Everybody and everything that documents of a demo company can hold. */
export interface Trade {
  settings: Basis['settings']
  types: Record<'order' | 'invoice' | 'till', TypeRow>
  customers: Customer[]
  cashCustomer: Customer
  /**
   * StockBook picks a supplier by place here: with 3 suppliers, the product at place 7 comes from
   * the one at index 1.
   */
  suppliers: number[]
  stores: number[]
  /** The bank account into which the tills' money goes. */
  takingsAccount: number
  salesmen: number[]
  /** User number of who sells at the tills. */
  cashier: number
  sources: number[]
  products: PricedProduct[]
  /** The same products by number. */
  sold: Basis['products']
  /** The tax groups that suppliers' bills name, by product. */
  purchaseTaxes: ReadonlyMap<number, number>
}

export async function readTrade({ db }: Call, day: string): Promise<Trade> {
  // Every query given to this helper must call its column "no", because only that property is
  // read.
  const numbers = async (query: ReturnType<typeof sql>) => (await db.rows<{ no: number }>(query)).map(({ no }) => no)
  // A document type that isn't set up rejects the whole load instead of leaving a gap in the
  // types.
  const typeOf = async (doc: string, name: string) => (await readType(db, doc, name)) ?? Promise.reject(notFound())
  const productNos = await numbers(sql`select prdt_no as no from productmst where prdt_active = 1 order by prdt_no`)
  // The debtor with the lowest number becomes the cash customer and leaves the list of the others,
  // so this order matters.
  const debtorNos = await numbers(sql`select dbtr_no as no from debtormst order by dbtr_no`)
  const products = await readProducts(db, productNos, null, day)
  // Places in this array are handed about in place of product numbers, so nothing may reorder it
  // afterwards.
  products.sort((one, other) => one.prdt_no - other.prdt_no)
  // Promise.all keeps the order of the numbers, whichever read ends first.
  const [cashCustomer, ...customers] = await Promise.all(
    debtorNos.map(async (number) => (await readDebtor(db, number))!),
  )
  // The quotes keep the capitals of the column's name. A product whose group isn't found gets no
  // entry, and its purchase line no tax number.
  const taxes = await db.rows<{ prdt_no: number; tax: number }>(sql`
    select prdt_no, "grpinv_vattypeAP" as tax from productmst join groupinvmst on grpinv_no = prdt_group`)
  return {
    settings: await readSettings(db),
    types: {
      order: await typeOf('AR-ORD', 'SO'),
      invoice: await typeOf('AR-BIL', 'INV'),
      till: await typeOf('AR-BIL', 'POS'),
    },
    customers,
    cashCustomer: cashCustomer!,
    suppliers: await numbers(sql`select crdt_no as no from creditormst order by crdt_no`),
    stores: await numbers(sql`select st_no as no from storemst order by st_no`),
    takingsAccount: (await numbers(sql`select min(mv_target_key2) as no from mapping_value`))[0]!,
    cashier: (await numbers(sql`select user_no as no from usermst where user_login = 'cashier'`))[0]!,
    salesmen: await numbers(sql`select slmn_no as no from salemanmst order by slmn_no`),
    sources: await numbers(sql`select srce_no as no from sourcemst order by srce_no`),
    products,
    sold: new Map(products.map((product) => [product.prdt_no, product])),
    purchaseTaxes: new Map(taxes.map(({ prdt_no, tax }) => [prdt_no, tax])),
  }
}
