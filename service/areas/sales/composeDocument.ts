/*
 * Turns a typed header and its rows into the complete rows of a document, without writing to the
 * database. Lines are first worked out one by one without their tax, then totalled together,
 * because the tax depends on the bill's discount; the totals in turn fill the header. A caller
 * that has already made its lines enters halfway, at `totalDocument`. The document number is 0 at
 * this stage.
 */
import { computeTotals, type DocumentTotals } from '../../../common/rules/computeTotals.ts'
import { badRequest } from '../../core/appError.ts'
import { demandFigure } from '../../entities/checkValues.ts'
import { newAuditId } from './audits.ts'
import { composeLine } from './composeLine.ts'
import type { SentRow } from './sentDocument.ts'
import type { DocumentKind } from './documentKinds.ts'
import { followDeliveries, type OrderState } from './deliveries/followDeliveries.ts'
import type { Basis } from './readBasis.ts'
import type { SentHeader } from './sentDocument.ts'

/**
 * Derived from what `composeLine` returns, so a field added there also reaches the composed lines.
 */
type UntaxedLine = ReturnType<typeof composeLine>

/** A line with the tax that it bears after the bill's discount. */
export type ComposedLine = UntaxedLine & { dt_gross_vat_amount: number }

/** The rows of a document, complete but for its number. */
export interface Composed {
  header: ComposedHeader
  lines: ComposedLine[]
}

/**
 * Makes a document of what a user typed and what is known: amounts, taxes and totals come from here, never from a
 * screen.
 */
export function composeDocument(
  kind: DocumentKind,
  basis: Basis,
  typed: SentHeader,
  rows: readonly SentRow[],
  userNo: number,
): Composed {
  // The index becomes `dt_transeqno`, counted from 1, so the rows keep the order in which they
  // were sent.
  const lines = rows.map((row, index) => composeLine(row, index, basis))
  return totalDocument(kind, basis, typed, lines, userNo)
}

/** Makes a document of lines that are worked out but for their taxes. */
export function totalDocument(
  kind: DocumentKind,
  basis: Basis,
  typed: SentHeader,
  given: readonly UntaxedLine[],
  userNo: number,
): Composed {
  // Checked before any total is calculated from it; a discount that was not sent is checked as 0.
  demandFigure(typed.bill_discount_by_percent ?? 0, { places: 2 }, 'bill_discount_by_percent')
  const totals = computeTotals(given.map(toTaxed), basis.settings, typed.bill_discount_by_percent)
  if (totals.isDiscountRefused)
    throw badRequest('Exceed limit for discount.Bill discount cannot more than discountable amount', [
      'bill_discount_by_percent',
    ])
  // Taxes are matched to lines by position alone. Both lists must keep the order and length of
  // `given`; dropping or sorting lines on one side would put a tax on the wrong line.
  const lines = given.map((line, index) => ({ ...line, dt_gross_vat_amount: totals.lineTaxes[index]! }))
  const document = { header: composeHeader(kind, basis, typed, totals, userNo), lines }
  // The result is not used: `document` itself is what gets the state of delivery, so header and
  // lines must both exist by now. Booked kinds go without it.
  if (!kind.isBooked) followDeliveries(document)
  return document
}

/**
 * Money comes from `totals`, while terms, currency, rate and tax group are copied from the debtor
 * as he was read. A typed name goes before the debtor's; other typed fields that were left out
 * become null, without falling back on him.
 */
function composeHeader(
  kind: DocumentKind,
  { settings, type, party }: Basis,
  typed: SentHeader,
  totals: DocumentTotals,
  userNo: number,
) {
  // One moment serves both dates, so a new document shows the same time for being added and last
  // changed.
  const now = new Date().toISOString()
  // The `satisfies` at the end makes the compiler refuse a header that lacks a typed field, yet
  // keeps the inferred type on which `ComposedHeader` rests.
  return {
    hd_doc: kind.doc,
    hd_transno: 0,
    hd_type1: kind.side,
    hd_type2: type.bilctrl_name,
    hd_bilctrl_type: type.bilctrl_type,
    hd_refno: '',
    hd_trandate: typed.hd_trandate,
    hd_date: typed.hd_trandate,
    hd_customer: typed.hd_customer,
    // Phones set a blank behind a word, which would make it another reference.
    hd_yourno: typed.hd_yourno?.trim() ?? null,
    hd_idocstat_id: type.idocstat_id,
    hd_idocstat_code: type.idocstat_code ?? 'Confirmed',
    hd_status: 'B',
    hd_active: 1,
    hd_salesman: typed.hd_salesman ?? null,
    hd_store: type.bilctrl_store,
    hd_source: { None: type.bilctrl_source, DBCR: party.dbtr_source }[settings.sourceFrom] ?? null,
    hd_job: party.dbtr_job,
    hd_task: party.dbtr_task,
    hd_acc_no: party.dbtr_acno,
    hd_terms: party.dbtr_term,
    hd_name1: typed.hd_name1 ?? party.dbtr_name1,
    hd_name2: typed.hd_name2 ?? null,
    hd_add1: typed.hd_add1 ?? null,
    hd_add2: typed.hd_add2 ?? null,
    hd_add3: typed.hd_add3 ?? null,
    hd_add4: typed.hd_add4 ?? null,
    hd_o_tel: typed.hd_o_tel ?? null,
    hd_o_fax: typed.hd_o_fax ?? null,
    hd_attention: typed.hd_attention ?? null,
    hd_area: typed.hd_area ?? null,
    hd_delto: typed.hd_delto ?? null,
    hd_remark: typed.hd_remark ?? null,
    hd_userdefine3: typed.hd_userdefine3 ?? null,
    hd_currency: party.dbtr_currency,
    hd_rate: party.Currency?.crcy_rate ?? null,
    hd_vat_group: party.dbtr_vat_group,
    hd_vat_type: party.TaxGroup?.vat_type ?? null,
    hd_vat_percent: party.TaxGroup?.vat_rate ?? 0,
    hd_gross: totals.subTotal,
    hd_percent: totals.bill_discount_by_percent,
    hd_discount: totals.total_bill_discount_amt,
    hd_xdiscount: totals.total_bill_discount_amt,
    hd_vat_amt: totals.vatTotal,
    hd_percent_tax: settings.billTax ?? 0,
    hd_tax: totals.total_SST_amt,
    hd_xtax: totals.total_SST_amt,
    hd_round: totals.roundTotal,
    hd_amount: totals.netTotal,
    hd_match_id: newAuditId(),
    hd_counted_id: null as string | null,
    hd_early: null as string | null,
    hd_sys_add_date: now,
    hd_sys_add_user: userNo,
    hd_sys_last_mod_date: now,
    hd_sys_last_mod_user: userNo,
  } satisfies Record<TypedField, unknown> & Record<string, unknown>
}

/** Each field that a screen sends has its place in the header. */
type TypedField = Exclude<keyof SentHeader, 'bill_discount_by_percent' | 'bill_amt'>

/** Orders also say how far they are delivered. */
export type ComposedHeader = ReturnType<typeof composeHeader> & OrderState['header']

/**
 * Here `price` means the amount of the whole line after its own discount, not the price of a unit:
 * 3 pieces at 2.50 with 0.50 off go in as 7.00.
 */
const toTaxed = (line: UntaxedLine) => ({
  price: line.dt_amount,
  vat_rate: line.dt_pvat_percent,
  vat_type: line.dt_pvat_type,
  vat_no: line.dt_vat_no,
  prdt_discountable: line.dt_discountable,
  prdt_taxable: line.dt_taxable,
})
