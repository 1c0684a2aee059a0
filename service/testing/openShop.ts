import { randomUUID } from 'node:crypto'
import type { Row } from '../core/call.ts'
import { join, name, names, type Sql, sql } from '../database/sql.ts'
import { addToStock } from '../areas/ledger/balances.ts'
import type { TestService } from './openTestService.ts'

export type Shop = ReturnType<typeof openShop>

/** Makes the records that a test of sales needs in the first demo company, and reads what was stored. */
export function openShop({ service }: TestService) {
  const rows = <T = Row>(query: Sql) =>
    service.database.transaction(service.companies.list('DEMO')[0]!.schema, (db) => db.rows<T>(query))
  const insert = async (table: string, key: string, values: Row) => {
    const [made] = await rows<{ no: number }>(sql`insert into ${name(table)} (${names(Object.keys(values))})
      values (${join(Object.values(values).map((value) => sql`${value}`))}) returning ${name(key)} as no`)
    return made!.no
  }
  const code = () => randomUUID().slice(0, 13)
  return {
    rows,
    insert,
    /** Changes settings of the documents, by name. */
    async set(values: Record<string, number>) {
      for (const [setting, value] of Object.entries(values))
        await rows(sql`update global_setting set glob_var_value = ${String(value)} where glob_name = ${setting}`)
    },
    addDebtor: (values: Row = {}) =>
      insert('debtormst', 'dbtr_no', { dbtr_code: code(), dbtr_name1: 'Gaharu Lane', ...values }),
    addTax: (vat_type: string, vat_rate: number) =>
      insert('vatmst', 'vat_no', { vat_code: code(), vat_name1: 'Tax', vat_module: 'OUTPUT', vat_type, vat_rate }),
    /** A product at 10.00 a piece, with `stock` of it in the first store. A carton of 12 costs `carton`, if there is one. */
    async addProduct({ stock = 50, carton, ...values }: Row & { stock?: number; carton?: number } = {}) {
      const usual = { prdt_code: code(), prdt_name1: 'Tea', prdt_unit: 'PCS', prdt_price: 10 }
      const product = await insert('productmst', 'prdt_no', { ...usual, ...values })
      const units = carton ? [['PCS', 1, values.prdt_price ?? 10] as const, ['CTN', 12, carton] as const] : []
      for (const [repk_unit, repk_qty, repk_price] of units)
        await insert('repackmst', 'repk_no', { repk_product_no: product, repk_unit, repk_qty, repk_price })
      await rows(sql`with moves as (
        insert into merc_movement (move_date, move_store_no, move_product_no, move_qty)
        select date '2020-01-01', min(st_no), ${product}::integer, ${stock}::numeric from storemst
        returning move_store_no as store, move_product_no as product, move_date as day, move_qty as quantity)
        ${addToStock(sql`moves`)}`)
      return product
    },
  }
}

/** A line of so many base units, as it is sent. */
export const lineOf = (product: number, quantity: number, price: number, more: Row = {}): Row => ({
  dt_prdcode: product,
  dt_qty: quantity,
  dt_price: price,
  promotion_price: Math.round(quantity * price * 100) / 100,
  ...more,
})
