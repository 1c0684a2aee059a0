import { type DocumentSettings, readDocumentSettings, type SettingRow } from '../../../common/rules/documentSettings.ts'
import type { PricedProduct } from '../../../common/rules/makeLine.ts'
import { badRequest } from '../../core/appError.ts'
import type { Db } from '../../database/database.ts'
import type { Row } from '../../core/call.ts'
import { fixed, Slot, type Sql, sql } from '../../database/sql.ts'
import { selectOwed } from './selectOwed.ts'
import type { SentHeader } from './sentDocument.ts'
import { type Customer, selectDebtor, toCustomer } from './readDebtor.ts'
import { selectProducts, toProduct } from './readProducts.ts'

/** A document type with the state in which its documents begin. */
export interface TypeRow {
  bilctrl_doc: string
  bilctrl_type: string
  bilctrl_name: string
  bilctrl_source: number | null
  bilctrl_store: number | null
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
  /** What the party owes besides this document; only known where a limit is checked. */
  owed: number
}

interface Found {
  settings: SettingRow[]
  type: TypeRow | null
  party: Row | null
  products: Row[] | null
  owed: number | null
}

/**
 * Reads in one go what a document needs; refuses one whose type, debtor or products don't exist. `transno` is that of a
 * stored document.
 */
export async function readBasis(
  db: Db,
  doc: string,
  sent: SentHeader,
  productNos: readonly number[],
  transno: number,
): Promise<Basis> {
  const { settings, type, party, products, owed } = (await db.row<Found>(
    findBasis(doc, sent.hd_type2, sent.hd_customer, productNos, sent.hd_trandate, transno),
  ))!
  if (!type) throw badRequest('You need to have document type selected to proceed!', ['hd_type2'])
  if (!party) throw badRequest('You need to have debtor selected to proceed!', ['hd_customer'])
  if ((products?.length ?? 0) < productNos.length)
    throw badRequest('A product of this document no longer exists.', ['dt_prdcode'])
  return {
    settings: readDocumentSettings(settings),
    type,
    party: toCustomer(party),
    products: new Map(products?.map(toProduct).map((product) => [product.prdt_no, product])),
    owed: owed ?? 0,
  }
}

export const readSettings = async (db: Db): Promise<DocumentSettings> =>
  readDocumentSettings(await db.rows<SettingRow>(selectSettings))

const selectSettings = sql`select glob_grp_id, glob_no, glob_parent, glob_var_value from global_setting`

/** Types of a class are told apart by their names. */
export const readType = (db: Db, doc: string, name: string): Promise<TypeRow | undefined> =>
  db.row<TypeRow>(selectType(doc, name))

const selectType = (doc: unknown, name: unknown): Sql => sql`
  select bilctrl_doc, bilctrl_type, bilctrl_name, bilctrl_source, bilctrl_store, bilctrl_entry_sort_by_field, bilctrl_unique_your_refno, idocstat_id, idocstat_code,
    (select idocstat_id from invdoc_status where idocstat_type1 = bilctrl_doc and idocstat_type2 = bilctrl_name and idocstat_code = 'New') as waiting_id
  from bill_control left join lateral (
    select idocstat_id, idocstat_code from invdoc_status where idocstat_type1 = bilctrl_doc and idocstat_type2 = bilctrl_name order by idocstat_sort, idocstat_id limit 1) status on true
  where bilctrl_doc = ${doc} and bilctrl_name = ${name} and bilctrl_sys_delete_flag = 0 order by bilctrl_type limit 1`

const findBasis = fixed(
  'find basis',
  sql`select
  (select json_agg(setting) from (${selectSettings}) setting) as settings,
  (select row_to_json(type) from (${selectType(new Slot(0), new Slot(1))}) type) as type,
  (select row_to_json(party) from (${selectDebtor(new Slot(2))}) party) as party,
  (select json_agg(product) from (${selectProducts(new Slot(3), new Slot(2), new Slot(4))}) product) as products,
  (select owed from (${selectOwed(new Slot(2), new Slot(5), new Slot(1))}) owing where exists (select from debtormst where dbtr_no = ${new Slot(2)} and dbtr_limit > 0)
    and exists (select from global_setting where glob_name = 'allow_connect_kv_api' and glob_var_value = '1')) as owed`,
)
