import type { Table } from '../../../common/dictionary/table.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { parse } from '../../entities/conditions.ts'
import { checkFigures, checkLines, checkNames, type Named } from './checkSale.ts'
import { type Composed, composeDocument } from './composeDocument.ts'
import { noType, readBasis, type TypeRow } from './readBasis.ts'
import type { SaleKind } from './saleKinds.ts'
import type { SentHeader, SentRow } from './sentDocument.ts'

/** An order or an invoice that is worked out, and checked but for what depends on other documents. */
export interface Sale extends Composed {
  kind: SaleKind
  type: TypeRow
  /** Most that its debtor may owe; null where nothing limits it. */
  dbtr_limit: number | null
}

/** What a change takes over from the stored document. */
export interface Kept extends Named {
  hd_percent: number | null
  hd_store: number | null
}

/** Works a sale out and checks it. */
export async function prepareSale(
  call: Call,
  kind: SaleKind,
  sent: SentHeader,
  rows: readonly SentRow[],
  kept?: Kept,
): Promise<Sale> {
  const { document, mark } = kind
  if (!rows.length) throw badRequest('You need to have at least 1 rows to proceed!')
  checkValues(document.header, sent)
  for (const row of rows) checkValues(document.lines, { ...row, dt_amount: row.promotion_price })
  const products = [...new Set(rows.map(({ dt_prdcode }) => dt_prdcode).filter(Boolean))]
  const basis = await readBasis(call.db, document.doc, sent, products)
  const { settings, type, party } = basis
  if (mark && type.bilctrl_userdefine1 !== mark) throw noType()
  checkNames(basis, sent, kept)
  // Where the field is switched off, no one can have typed a discount.
  const typed = settings.hasBillDiscount ? sent : { ...sent, bill_discount_by_percent: kept?.hd_percent }
  const { header, lines } = composeDocument(document, basis, typed, rows, call.session.userNo)
  header.hd_store = kept?.hd_store ?? header.hd_store
  header.hd_bilctrl_type = mark ?? header.hd_bilctrl_type
  checkFigures(lines)
  if (settings.hasServerChecks) checkLines(kind, basis, lines, kept)
  return { kind, type, header, lines, dbtr_limit: (settings.hasCreditLimit && party.dbtr_limit) || null }
}

/** Refuses what its column can't hold, such as too long a text. */
function checkValues(table: Table, sent: Readonly<Record<string, unknown>>) {
  for (const [field, value] of Object.entries(sent)) if (value && field in table.columns) parse(table, field, value)
}
