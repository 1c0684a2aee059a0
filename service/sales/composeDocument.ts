import type { ActionInput } from '../../common/actions/action.ts'
import type { InventSalesOrder } from '../../common/actions/inventSalesOrder.ts'
import { computeTotals } from '../../common/rules/computeTotals.ts'
import { badRequest } from '../core/appError.ts'
import type { Row } from '../core/call.ts'
import { type ComposedLine, composeLine, type SentRow } from './composeLine.ts'
import type { DocumentKind } from './documentKinds.ts'
import type { Basis } from './readBasis.ts'

export type SentHeader = ActionInput<typeof InventSalesOrder.create>['ordHeader']

/** The rows of a document, complete but for its number. */
export interface Composed {
  header: Row & { hd_amount: number }
  lines: (ComposedLine & Row)[]
}

/** Makes a document of what was typed and what is known: amounts, taxes and totals come from here, never from a screen. */
export function composeDocument(kind: DocumentKind, basis: Basis, { bill_discount_by_percent: percent, ...typed }: SentHeader, rows: readonly SentRow[]): Composed {
  const { settings, type, party } = basis
  const lines = rows.map((row, index) => composeLine(row, index, basis))
  const totals = computeTotals(lines.map(toTaxed), settings, percent)
  if (totals.isDiscountRefused) throw badRequest('Exceed limit for discount.Bill discount cannot more than discountable amount', ['bill_discount_by_percent'])
  const hasLineTaxes = settings.billTax === null
  const header = {
    ...Object.fromEntries(Object.entries(typed).map(([field, value]) => [field, value ?? null])),
    hd_trandate: typed.hd_trandate,
    hd_name1: typed.hd_name1 ?? party.dbtr_name1,
    hd_doc: kind.doc,
    hd_type1: kind.side,
    hd_type2: type.bilctrl_name,
    hd_bilctrl_type: type.bilctrl_type,
    hd_idocstat_id: type.idocstat_id,
    hd_idocstat_code: type.idocstat_code ?? 'Confirmed',
    hd_status: 'B',
    hd_active: 1,
    hd_date: typed.hd_trandate,
    hd_store: type.bilctrl_store,
    hd_source: { None: type.bilctrl_source, DBCR: party.dbtr_source }[settings.sourceFrom] ?? null,
    hd_job: party.dbtr_job,
    hd_task: party.dbtr_task,
    hd_acc_no: party.dbtr_acno,
    hd_terms: party.dbtr_term,
    hd_currency: party.dbtr_currency,
    hd_rate: party.Currency?.crcy_rate ?? null,
    hd_vat_group: party.dbtr_vat_group,
    hd_vat_type: party.TaxGroup?.vat_type ?? null,
    hd_vat_percent: party.TaxGroup?.vat_rate ?? 0,
    hd_gross: totals.subTotal,
    hd_percent: totals.bill_discount_by_percent,
    hd_discount: totals.total_bill_discount_amt,
    hd_xdiscount: totals.total_bill_discount_amt,
    hd_vat_amt: hasLineTaxes ? totals.vatTotal : 0,
    hd_percent_tax: settings.billTax ?? 0,
    hd_tax: totals.total_SST_amt,
    hd_xtax: totals.total_SST_amt,
    hd_round: totals.roundTotal,
    hd_amount: totals.netTotal,
  }
  const common = {
    dt_type1: kind.side,
    dt_type2: type.bilctrl_name,
    dt_trandate: typed.hd_trandate,
    dt_acc_no: party.dbtr_acno,
    dt_source: party.dbtr_source,
    dt_job: party.dbtr_job,
    dt_task: party.dbtr_task,
  }
  return { header, lines: lines.map((line) => ({ ...line, ...common })) }
}

const toTaxed = (line: ComposedLine) => ({
  price: line.dt_amount,
  vat_rate: line.dt_pvat_percent,
  vat_type: line.dt_pvat_type,
  prdt_discountable: line.dt_discountable,
  prdt_taxable: line.dt_taxable,
})
