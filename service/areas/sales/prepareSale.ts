import type { Table } from '../../../common/dictionary/table.ts'
import type { DocumentSettings } from '../../../common/rules/documentSettings.ts'
import { withStoredBillTax } from '../../../common/rules/keepStored.ts'
import { withStoredTax } from '../../../common/rules/storedLines.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { checkDateOrder, checkFigures } from '../../entities/checkValues.ts'
import { parse } from '../../entities/conditions.ts'
import { checkAmounts, checkNames, checkPrices } from './checkSale.ts'
import { type Composed, composeDocument } from './composeDocument.ts'
import { type Kept, keepStored, withStoredFields } from './keepStored.ts'
import { noType, readBasis, type SaleBasis, type TypeRow } from './readBasis.ts'
import type { Customer } from './readDebtor.ts'
import { demandUnit } from './demandUnit.ts'
import type { SaleKind } from './saleKinds.ts'
import type { SentHeader, SentRow } from './sentDocument.ts'

/** An order or an invoice that is worked out, and checked but for what depends on other documents. */
export interface Sale extends Composed {
  kind: SaleKind
  type: TypeRow
  /** Most that its debtor may owe; null where nothing limits it. */
  dbtr_limit: number | null
  /** No more may be sold than is in stock. */
  needsStock: boolean
  /** A changed document that sells the same to the same debtor as before. */
  isAlike: boolean
}

/** Works a sale out and checks it. */
export async function prepareSale(
  call: Call,
  kind: SaleKind,
  given: SentHeader,
  rows: readonly SentRow[],
  kept?: Kept,
): Promise<Sale> {
  const { document, mark } = kind
  const sent = kept ? withStoredFields(given, kept) : given
  if (!rows.length) throw badRequest('You need to have at least 1 rows to proceed!')
  checkFigures(document.header, checkValues(document.header, sent))
  for (const row of rows) checkValues(document.lines, { ...row, dt_amount: row.promotion_price })
  const products = [...new Set(rows.map(({ dt_prdcode }) => dt_prdcode).filter(Boolean))]
  const found = await readBasis(call.db, document.doc, sent, products)
  const basis = kept ? withStoredTaxes(found, kept) : found
  const { settings, type, party } = basis
  if (mark && type.bilctrl_userdefine1 !== mark) throw noType()
  checkNames(basis, sent, kept)
  const typed = { ...withAddress(sent, party), bill_discount_by_percent: readDiscount(sent, settings, kept) }
  const composed = composeDocument(document, basis, typed, rows, call.session.userNo)
  composed.header.hd_bilctrl_type = mark ?? composed.header.hd_bilctrl_type
  const { header, lines, isAlike } = kept ? keepStored(composed, rows, kept, settings) : { ...composed, isAlike: false }
  checkDateOrder(document.header, header, { ...kept })
  checkAmounts(lines)
  if (settings.hasServerChecks) checkPrices(basis, lines, kept?.lines)
  if (!isAlike) demandUnit(call, lines)
  return {
    kind,
    type,
    header,
    lines,
    isAlike,
    // Without a store no stock is kept.
    needsStock: settings.hasServerChecks && kind.needsStock && header.hd_store !== null,
    dbtr_limit: (settings.hasCreditLimit && party.dbtr_limit) || null,
  }
}

/** Its paper tells where the debtor is, also when another program has sent nothing of it. */
function withAddress(sent: SentHeader, party: Customer): SentHeader {
  const { hd_name1, hd_add1, hd_add2, hd_add3, hd_add4 } = sent
  if ([hd_name1, hd_add1, hd_add2, hd_add3, hd_add4].some((text) => text !== undefined)) return sent
  return {
    ...sent,
    hd_add1: party.dbtr_address1,
    hd_add2: party.dbtr_address2,
    hd_add3: party.dbtr_address3,
    hd_add4: party.dbtr_address4,
    hd_o_tel: sent.hd_o_tel ?? party.dbtr_off_tel,
    hd_o_fax: sent.hd_o_fax ?? party.dbtr_fax,
  }
}

/** The percentage off the whole bill. Where discounts are switched off, a document keeps its own and gets no other. */
function readDiscount({ bill_discount_by_percent: sent }: SentHeader, settings: DocumentSettings, kept?: Kept) {
  const own = kept && Number(kept.hd_percent)
  if (settings.hasBillDiscount) return sent ?? own
  // The field may have been switched off since the form was opened. The price without the discount was agreed with no one.
  if (sent && sent > 0 && sent !== own)
    throw badRequest('Discounts on the whole bill are switched off.', ['bill_discount_by_percent'])
  return own
}

/** Whatever rates hold today, a stored document keeps the taxes of what it sells. */
const withStoredTaxes = (basis: SaleBasis, { lines, ...header }: Kept): SaleBasis => ({
  ...basis,
  settings: withStoredBillTax(basis.settings, header, lines),
  products: new Map([...basis.products].map(([number, product]) => [number, withStoredTax(product, lines)])),
})

/** Refuses what its column can't hold, such as too long a text. Answers what has a column and is filled in. */
function checkValues(table: Table, sent: Readonly<Record<string, unknown>>): Row {
  const given = Object.entries(sent).filter(([field, value]) => value && field in table.columns)
  for (const [field, value] of given) parse(table, field, value)
  return Object.fromEntries(given)
}
