/*
 * Checks one sent purchase against records that were read beforehand and composes its rows. Keys
 * are looked up in the maps of the basis, and one that is missing refuses the purchase by the path
 * of its field. Lines then go through `composeLine` and `totalDocument`, the same steps that
 * `composeDocument` takes, with the creditor in the debtor's place.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import type { BillHeader } from '../../../common/actions/sales/billHeader.ts'
import type { DocumentSettings } from '../../../common/rules/documentSettings.ts'
import type { LineTax, PricedProduct } from '../../../common/rules/makeLine.ts'
import { badRequest } from '../../core/appError.ts'
import { demandFigure } from '../../entities/checkValues.ts'
import { parse } from '../../entities/conditions.ts'
import { type Composed, totalDocument } from './composeDocument.ts'
import { composeLine } from './composeLine.ts'
import type { DocumentKind } from './documentKinds.ts'
import type { TypeRow } from './readBasis.ts'
import type { Customer } from './readDebtor.ts'

export type SentPurchase = ActionInput<typeof BillHeader.bulkCreate>['bills'][number]

/** The records that some purchases name, each kind by its key. */
export interface PurchaseBasis {
  settings: DocumentSettings
  types: ReadonlyMap<string, TypeRow>
  creditors: ReadonlyMap<number, Customer>
  stores: ReadonlyMap<number, unknown>
  products: ReadonlyMap<number, PricedProduct>
  taxes: ReadonlyMap<number, LineTax>
}

/** Makes a bill or an order of what was sent. `path` is its place in the request, for refusals. */
export function composePurchase(
  kind: DocumentKind,
  basis: PurchaseBasis,
  sent: SentPurchase,
  path: string,
  userNo: number,
): Composed & { type: TypeRow } {
  const { doc, side, header: table } = kind
  if (sent.hd_doc !== doc) throw unknown(`${path}.hd_doc`)
  if (sent.hd_type1 !== side) throw unknown(`${path}.hd_type1`)
  if (!sent.details.length) throw badRequest('You need to have at least 1 rows to proceed!', [`${path}.details`])
  const type = find(basis.types, sent.hd_type2, `${path}.hd_type2`)
  const party = find(basis.creditors, sent.hd_customer, `${path}.hd_customer`)
  // Called for its refusal alone; the store's record is not needed, as the header takes the number
  // that was sent.
  find(basis.stores, sent.hd_store, `${path}.hd_store`)
  // A copy, so that the basis stays as it is for other purchases that share it. Without a bill
  // tax, `hd_percent_tax` becomes 0.
  const settings = { ...basis.settings, billTax: null, isExact: true }
  const untaxed = sent.details.map(({ dt_prdcode, dt_qty, dt_price, dt_vat_no }, index) => {
    // With a `path` of `bills.0`, a wrong quantity on the third line is reported at
    // `bills.0.details.2.dt_qty`.
    const place = `${path}.details.${index}`
    const product = find(basis.products, dt_prdcode, `${place}.dt_prdcode`)
    const TaxGroup = dt_vat_no ? find(basis.taxes, dt_vat_no, `${place}.dt_vat_no`) : null
    demandFigure(dt_qty, { signed: true }, `${place}.dt_qty`)
    demandFigure(dt_price, {}, `${place}.dt_price`)
    const row = { ...plainLine, dt_prdcode, dt_unit: product.prdt_unit, dt_qty, dt_price }
    // Each line gets a map of its own, because two lines may name the same product with different
    // taxes. The tax sent with the line replaces the product's, and no number means no tax group.
    const products = new Map([[dt_prdcode, { ...product, TaxGroup, InventoryGroup: null }]])
    return composeLine(row, index, { type, products })
  })
  // Address, phone and area come from the creditor's record. No bill discount is given, so the
  // totals are made without one.
  const typed = {
    hd_type2: type.bilctrl_name,
    hd_customer: party.dbtr_no,
    hd_trandate: sent.hd_trandate,
    hd_yourno: sent.hd_yourno?.trim() ? (parse(table, 'hd_yourno', sent.hd_yourno.trim()) as string) : null,
    hd_add1: party.dbtr_address1,
    hd_add2: party.dbtr_address2,
    hd_add3: party.dbtr_address3,
    hd_add4: party.dbtr_address4,
    hd_o_tel: party.dbtr_off_tel,
    hd_area: party.dbtr_area_no,
  }
  const whole = { settings, type, party, products: basis.products }
  const { header, lines } = totalDocument(kind, whole, typed, untaxed, userNo)
  // `composeHeader` has put the store of the document type here; the one that was sent must
  // replace it afterwards.
  return { type, header: { ...header, hd_store: sent.hd_store }, lines }
}

/** What a line of a sale may have besides. */
const plainLine = { dt_desc: '', dt_price_net: 0, dt_percent: 0, foc: 0, dt_repk_format: '', dt_repk_text: '' }

const unknown = (field: string) => badRequest('{{fields}} names a record that does not exist.', [field])

function find<Key, Value>(records: ReadonlyMap<Key, Value>, key: Key, field: string): Value {
  const found = records.get(key)
  if (found === undefined) throw unknown(field)
  return found
}
