/*
 * Turns the rows that a cashier typed into a header and lines ready to be stored, without touching
 * the database. composeLine checks and prices each row, totalTillBill derives the totals and the
 * tax of each line from them, and the header is then laid over what composeDocument makes for
 * sales bills. receiveCash comes afterwards, if at all, and changes the finished header in place.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import type { PosSaveBill } from '../../../common/actions/pos/posSaveBill.ts'
import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import { readDocumentSettings } from '../../../common/rules/documentSettings.ts'
import { isDiscountAllowed, isSold, priceTillLine, tillTaxOf, totalTillBill } from '../../../common/rules/tillBill.ts'
import { badRequest } from '../../core/appError.ts'
import { demandFigure } from '../../entities/checkValues.ts'
import { composeDocument } from '../sales/composeDocument.ts'
import { salesBill } from '../sales/documentKinds.ts'
import type { Basis } from '../sales/readBasis.ts'

export type SentBill = ActionInput<typeof PosSaveBill.create>

/** All that a bill is made of besides what the cashier typed. */
export interface TillBasis extends Omit<Basis, 'settings'> {
  /** Where the bill's source comes from, as the company's setting has it. */
  sourceFrom: string
  store: number
  /** Takes the money. */
  account: number
}

export type TillBill = ReturnType<typeof composeTillBill>

/**
 * Settings read from an empty list, for all but sourceFrom; the company's other document settings
 * do not reach a till bill this way.
 */
const noSettings = readDocumentSettings([])

/** Makes a bill that lacks only its number and stands as paid to the cent. */
export function composeTillBill(
  basis: TillBasis,
  { hd_trandate, hd_discount }: SentBill['billHeader'],
  rows: SentBill['billDetail'],
  userNo: number,
) {
  const { type, party, sourceFrom } = basis
  if (!rows.length) throw badRequest('You need to have at least 1 row to proceed!', ['billDetail'])
  demandFigure(hd_discount ?? 0, { places: 2 }, 'hd_discount')
  // Lines come first because the totals and the check of the discount need their amounts.
  const untaxed = rows.map((row, index) => composeLine(basis, row, index))
  // Keeps the order of the lines, as the taxes are handed back by position.
  const taxed = untaxed.map(({ dt_amount, dt_vat_no, dt_pvat_type, dt_pvat_percent }) => ({
    amount: dt_amount,
    vat_no: dt_vat_no,
    vat_type: dt_pvat_type,
    vat_rate: dt_pvat_percent,
  }))
  const { totals, lineTaxes } = totalTillBill(taxed, hd_discount)
  if (!isDiscountAllowed(totals))
    throw badRequest('The bill discount can not be more than the sub total.', ['hd_discount'])
  // Customer and salesman are taken from the party of the basis, not from what the till sent.
  const typed = {
    hd_type2: type.bilctrl_name,
    hd_customer: party.dbtr_no,
    hd_salesman: party.dbtr_salesman_no,
    hd_trandate,
  }
  // The spread stands first so that the till's own figures win. composeDocument gets no lines
  // here, hence all amounts are set from totals below. Received equals the total and change is 0
  // until receiveCash says otherwise.
  const header = {
    ...composeDocument(salesBill, { ...basis, settings: { ...noSettings, sourceFrom } }, typed, [], userNo).header,
    hd_idocstat_code: 'Confirmed',
    hd_store: basis.store,
    hd_acc_no: basis.account,
    hd_gross: totals.subTotal,
    hd_discount: totals.discount,
    hd_xdiscount: totals.discount,
    hd_vat_amt: totals.tax,
    hd_round: totals.rounding,
    hd_amount: totals.total,
    hd_pos_ori_amt: totals.subTotal,
    hd_pos_received_amount: totals.total,
    hd_pos_change_amount: 0,
  }
  // The tax at position n belongs to line n, which relies on totalTillBill returning one tax for
  // each line it was given.
  return { header, lines: untaxed.map((line, at) => ({ ...line, dt_gross_vat_amount: lineTaxes[at]! })) }
}

/** Notes the cash that was handed over, and the change. */
export function receiveCash({ header }: TillBill, received: number): void {
  // Signed, because quantities may be negative and so a bill's total can be too: -20 received for
  // a total of -20 passes, with change 0.
  demandFigure(received, { signed: true, places: 2 }, 'pymt_received_amt')
  if (received < header.hd_amount) throw badRequest('Received Amount Less Than Total Amount', ['pymt_received_amt'])
  header.hd_pos_received_amount = received
  // Worked out in exact decimals: 20 received for 18.35 gives 1.65, where plain floating point
  // would give 1.6499999999999986.
  header.hd_pos_change_amount = toPlaces(exact(received).minus(header.hd_amount), 2)
}

/**
 * Makes one stored line from a typed row. Quantity, price and percent are the cashier's; name,
 * unit, code and tax come from the product, whose own price is kept beside the typed one in
 * dt_rec_price.
 */
function composeLine({ type, party, products }: TillBasis, row: SentBill['billDetail'][number], index: number) {
  const { dt_qty, dt_price } = row
  const dt_percent = row.dt_percent ?? 0
  const product = products.get(row.dt_prdcode)
  if (!product) throw badRequest('A product of this document no longer exists.', ['dt_prdcode'])
  demandFigure(dt_qty, { signed: true }, 'dt_qty')
  demandFigure(dt_price, {}, 'dt_price')
  // Below 0 is allowed, 0 is not.
  if (!dt_qty) throw badRequest('A quantity can not be 0.', ['dt_qty'])
  if (dt_percent < 0 || dt_percent > 100) throw badRequest('A discount lies between 0 and 100 percent.', ['dt_percent'])
  const { amount, net } = priceTillLine(dt_qty, dt_price, dt_percent)
  const { vat_no, vat_type, vat_rate } = tillTaxOf(product, party.TaxGroup)
  // dt_transno stays 0 until the bill has its number. dt_prdcode holds the product's key and
  // dt_sorting its readable code, which is why the printed detail shows dt_sorting under the name
  // dt_prdcode. Sequence numbers start at 1 and set the order of printing.
  return {
    dt_transno: 0,
    dt_type2: type.bilctrl_name,
    dt_transeqno: index + 1,
    dt_docno: '1400',
    dt_prdcode: product.prdt_no,
    dt_desc: product.prdt_name1,
    dt_unit: product.prdt_unit,
    dt_sorting: product.prdt_code,
    dt_qty,
    dt_backorder: dt_qty,
    dt_price,
    dt_rec_price: product.prdt_price,
    dt_percent,
    dt_price_net: net,
    dt_amount: amount,
    dt_vat_no: vat_no,
    dt_pvat_type: vat_type,
    dt_pvat_percent: vat_rate ?? 0,
    dt_discountable: Number(isSold({ amount })),
    dt_taxable: product.prdt_taxable ?? 0,
    dt_repk_format: null,
    dt_repk_text: null,
    dt_userdefine1: null,
    dt_promotion: 0,
    dt_match_id: null,
  }
}
