import type { Table } from '../../../common/dictionary/table.ts'
import { areSoldAlike, withStoredBillTax } from '../../../common/rules/keepStored.ts'
import { withStoredTax } from '../../../common/rules/storedLines.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { checkDateOrder, checkFigures } from '../../entities/checkValues.ts'
import { parse } from '../../entities/conditions.ts'
import { checkAmounts, checkLines, checkNames } from './checkSale.ts'
import { type Composed, type ComposedHeader, type ComposedLine, composeDocument } from './composeDocument.ts'
import { noType, readBasis, type SaleBasis, type TypeRow } from './readBasis.ts'
import type { SaleKind } from './saleKinds.ts'
import type { SentHeader, SentRow } from './sentDocument.ts'

/** An order or an invoice that is worked out, and checked but for what depends on other documents. */
export interface Sale extends Composed {
  kind: SaleKind
  type: TypeRow
  /** Most that its debtor may owe; null where nothing limits it. */
  dbtr_limit: number | null
}

/** The stored document that a change begins with. */
export interface Kept extends ComposedHeader {
  lines: ComposedLine[]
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
  checkFigures(document.header, checkValues(document.header, sent))
  for (const row of rows) checkValues(document.lines, { ...row, dt_amount: row.promotion_price })
  const products = [...new Set(rows.map(({ dt_prdcode }) => dt_prdcode).filter(Boolean))]
  const found = await readBasis(call.db, document.doc, sent, products)
  const basis = kept ? withStoredTaxes(found, kept) : found
  const { settings, type, party } = basis
  if (mark && type.bilctrl_userdefine1 !== mark) throw noType()
  checkNames(basis, sent, kept)
  // Where the field is switched off, no one can have typed a discount.
  const percent = settings.hasBillDiscount ? sent.bill_discount_by_percent : undefined
  const typed = { ...sent, bill_discount_by_percent: percent ?? kept?.hd_percent }
  const composed = composeDocument(document, basis, typed, rows, call.session.userNo)
  const { header, lines } = kept ? keepAmounts(composed, kept) : composed
  header.hd_store = kept?.hd_store ?? header.hd_store
  header.hd_bilctrl_type = mark ?? header.hd_bilctrl_type
  checkDateOrder(document.header, header, { ...kept })
  checkAmounts(lines)
  if (settings.hasServerChecks) checkLines(kind, basis, lines, kept)
  return { kind, type, header, lines, dbtr_limit: (settings.hasCreditLimit && party.dbtr_limit) || null }
}

/** Whatever rates hold today, a stored document keeps the taxes of what it sells. */
const withStoredTaxes = (basis: SaleBasis, { lines, ...header }: Kept): SaleBasis => ({
  ...basis,
  settings: withStoredBillTax(basis.settings, header),
  products: new Map([...basis.products].map(([number, product]) => [number, withStoredTax(product, lines)])),
})

/** As long as it sells the same to the same debtor, it keeps every amount. */
function keepAmounts({ header, lines }: Composed, { lines: stored, ...old }: Kept): Composed {
  const isSame = header.hd_customer === old.hd_customer && header.hd_percent === Number(old.hd_percent)
  if (!isSame || !areSoldAlike(lines, stored)) return { header, lines }
  const kept = Object.fromEntries(amounts.map((field) => [field, old[field] ?? header[field]]))
  return {
    header: { ...header, ...kept },
    lines: lines.map((line, at) => {
      const { dt_rec_price, dt_gross_vat_amount } = stored[at]!
      return { ...line, dt_rec_price, dt_gross_vat_amount }
    }),
  }
}

const amounts = [
  'hd_currency',
  'hd_rate',
  'hd_vat_group',
  'hd_vat_type',
  'hd_vat_percent',
  'hd_gross',
  'hd_discount',
  'hd_xdiscount',
  'hd_vat_amt',
  'hd_percent_tax',
  'hd_tax',
  'hd_xtax',
  'hd_round',
  'hd_amount',
] as const

/** Refuses what its column can't hold, such as too long a text. Answers what has a column and is filled in. */
function checkValues(table: Table, sent: Readonly<Record<string, unknown>>): Row {
  const given = Object.entries(sent).filter(([field, value]) => value && field in table.columns)
  for (const [field, value] of given) parse(table, field, value)
  return Object.fromEntries(given)
}
