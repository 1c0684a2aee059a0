import type { ActionInput } from '../../../common/actions/action.ts'
import type { DocumentHeader, InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import type { StoredLine } from '../../../common/rules/storedLines.ts'
import { AppError } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { name, names, sql } from '../../database/sql.ts'
import { getRow, openColumns } from '../../entities/read.ts'
import { findReceipt } from '../ledger/takeBack.ts'
import { isHeaderOf, isLineOf } from './documentKey.ts'
import { readProductsFor } from './readProducts.ts'
import type { SaleKind } from './saleKinds.ts'

const movedOn = '{{fields}} has another debtor now. Please search for it in the list.'

/** The header of a stored sale, by the four segments of its address. */
export async function readStoredHeader(
  call: Call,
  { document }: SaleKind,
  input: ActionInput<typeof InventSalesOrder.getOrderHeader>,
): Promise<DocumentHeader> {
  // The plain key begins with the class, this one with the number.
  const segments = Object.values(input)
  const isPlain = !/^\d+$/.test(segments[0]!)
  const values = isPlain ? segments : [document.doc, ...segments.slice(0, 3)]
  const key = Object.fromEntries(document.header.key.map((field, index) => [field, values[index]]))
  const header = await getRow(call, document.header, key)
  // Who reads that an address of before the correction is unknown would enter the document once more.
  if (!isPlain && String(header.hd_customer) !== input.hd_customer)
    throw new AppError(404, 'moved', movedOn, [header.hd_refno as string])
  const stored = header as unknown as DocumentHeader
  const [term, knockedOffBy] = await Promise.all([
    call.db.row<NonNullable<DocumentHeader['Term']>>(
      sql`select term_code, term_name1 from termmst where term_no = ${header.hd_terms}`,
    ),
    document.isBooked ? findReceipt(call.db, stored) : undefined,
  ])
  return { ...stored, Term: term ?? null, ...(document.isBooked && { knockedOffBy }) }
}

/** Its lines, and their products at its debtor's prices of today; none of a document of another kind. */
export async function readStoredLines(
  call: Call,
  { document, isOwn }: SaleKind,
  { dt_transno, dt_type1, dt_type2 }: ActionInput<typeof InventSalesOrder.getOrderDetail>,
) {
  const { db, session } = call
  const key = { hd_doc: document.doc, hd_transno: dt_transno, hd_type1: dt_type1, hd_type2: dt_type2 }
  const [header, data] = await Promise.all([
    db.row<{ hd_customer: number }>(
      sql`select hd_customer from ${name(document.header.table)} where ${isHeaderOf(key)} and ${isOwn}`,
    ),
    db.rows<StoredLine>(sql`select ${names(openColumns(document.lines))} from ${name(document.lines.table)}
      where ${isLineOf(key)} order by dt_transeqno`),
  ])
  if (!header) return { data: [], products: [] }
  const numbers = [...new Set(data.flatMap(({ dt_prdcode }) => dt_prdcode ?? []))]
  return { data, products: await readProductsFor(call, numbers, header.hd_customer, todayIn(session.company.timeZone)) }
}
