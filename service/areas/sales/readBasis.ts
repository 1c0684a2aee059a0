import { type DocumentSettings, readDocumentSettings, type SettingRow } from '../../../common/rules/documentSettings.ts'
import type { PricedProduct } from '../../../common/rules/makeLine.ts'
import { badRequest } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import type { Row } from '../../core/call.ts'
import { fixed, Slot, type Sql, sql } from '../../database/sql.ts'
import type { SentHeader } from './sentDocument.ts'
import { type Customer, selectDebtor, toCustomer } from './readDebtor.ts'
import { selectProducts, toProduct } from './readProducts.ts'

/** A document type with the state in which its documents begin. */
export interface TypeRow {
  bilctrl_doc: string
  bilctrl_type: string
  bilctrl_name: string
  bilctrl_source: number | null
  /** Its own store, else the company's first active one. */
  bilctrl_store: number | null
  /** "I" marks the types of tax invoices. */
  bilctrl_userdefine1: string | null
  /** "code" sorts the lines by product code, anything else by name. */
  bilctrl_entry_sort_by_field: string | null
  bilctrl_unique_your_refno: number
  idocstat_id: number | null
  idocstat_code: string | null
  /** The state of documents that wait for an approval. */
  waiting_id: number | null
}

/** All that a document is made of besides what somebody typed. */
export interface Basis {
  settings: DocumentSettings
  type: TypeRow
  party: Customer
  products: ReadonlyMap<number, PricedProduct>
}

/** The same with what the checks of a sale need. */
export interface SaleBasis extends Basis {
  /** Whether the debtor is no longer active, and which products. */
  retired: { isDebtor: boolean; products: number[] }
  /** Fields of the header whose records don't exist. */
  missing: ('hd_salesman' | 'hd_area' | 'hd_delto')[]
}

interface Found extends Pick<SaleBasis, 'retired' | 'missing'> {
  settings: SettingRow[]
  type: TypeRow | null
  party: Row | null
  products: Row[] | null
}

/** Reads in one go what a document needs; refuses one whose type, debtor or products don't exist. */
export async function readBasis(
  db: Db,
  doc: string,
  sent: SentHeader,
  productNos: readonly number[],
): Promise<SaleBasis> {
  const { hd_type2, hd_customer, hd_trandate, hd_salesman = null, hd_area = null, hd_delto = null } = sent
  // Left to itself the database plans this anew each time, which takes three times as long as running it.
  const [, found] = await Promise.all([
    db.run(sql`set local plan_cache_mode = force_generic_plan`),
    db.row<Found>(findBasis(doc, hd_type2, hd_customer, productNos, hd_trandate, hd_salesman, hd_area, hd_delto)),
    db.run(sql`set local plan_cache_mode = auto`),
  ])
  const { settings, type, party, products, retired, missing } = found!
  if (!type) throw noType()
  if (!party) throw badRequest('You need to have debtor selected to proceed!', ['hd_customer'])
  if ((products?.length ?? 0) < productNos.length)
    throw badRequest('A product of this document no longer exists.', ['dt_prdcode'])
  return {
    settings: readDocumentSettings(settings),
    type,
    party: toCustomer(party),
    products: new Map(products?.map(toProduct).map((product) => [product.prdt_no, product])),
    retired,
    missing,
  }
}

export const noType = () => badRequest('You need to have document type selected to proceed!', ['hd_type2'])

export const readSettings = async (db: Db): Promise<DocumentSettings> =>
  readDocumentSettings(await db.rows<SettingRow>(selectSettings))

export const selectSettings = sql`select glob_grp_id, glob_no, glob_parent, glob_var_value from global_setting`

/** Types of a class are told apart by their names. */
export const readType = (db: Db, doc: string, name: string): Promise<TypeRow | undefined> =>
  db.row<TypeRow>(selectType(doc, name))

export const selectType = (doc: unknown, name: unknown): Sql => sql`
  select bilctrl_doc, bilctrl_type, bilctrl_name, bilctrl_source, bilctrl_userdefine1, bilctrl_entry_sort_by_field,
    bilctrl_unique_your_refno, idocstat_id, idocstat_code,
    coalesce(bilctrl_store, (select min(st_no) from storemst
      where st_flag = 1 and st_sys_delete_flag = 0)) as bilctrl_store,
    (select idocstat_id from invdoc_status where idocstat_type1 = bilctrl_doc and idocstat_type2 = bilctrl_name
      and idocstat_code = 'New') as waiting_id
  from bill_control left join lateral (
    select idocstat_id, idocstat_code from invdoc_status where idocstat_type1 = bilctrl_doc
      and idocstat_type2 = bilctrl_name order by idocstat_sort, idocstat_id limit 1) status on true
  where bilctrl_doc = ${doc} and bilctrl_name = ${name} and bilctrl_sys_delete_flag = 0 order by bilctrl_type limit 1`

const [doc, typeName, debtor, products, day, salesman, area, address] = Array.from(
  { length: 8 },
  (_, at) => new Slot(at),
)

const findBasis = fixed(
  'find basis',
  sql`select
  (select json_agg(setting) from (${selectSettings}) setting) as settings,
  (select row_to_json(type) from (${selectType(doc, typeName)}) type) as type,
  (select row_to_json(party) from (${selectDebtor(debtor)}) party) as party,
  (select json_agg(product) from (${selectProducts(products, debtor, day)}) product) as products,
  json_build_object(
    'isDebtor', exists (select from debtormst where dbtr_no = ${debtor} and dbtr_acc_active = 0),
    'products', array(select prdt_no from productmst
      where prdt_no = any(${products}::integer[]) and (prdt_active = 0 or prdt_sys_delete_flag <> 0))) as retired,
  array(
    select 'hd_salesman' where ${salesman}::integer <> 0
      and not exists (select from salemanmst where slmn_no = ${salesman} and slmn_sys_delete_flag = 0)
    union all select 'hd_area' where ${area}::integer <> 0
      and not exists (select from areamst where area_no = ${area} and area_sys_delete_flag = 0)
    union all select 'hd_delto' where ${address}::integer <> 0
      and not exists (select from deltoadressmst where dlto_no = ${address} and dlto_sys_delete_flag = 0)) as missing`,
)
