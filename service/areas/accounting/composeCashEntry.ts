import { taxOfAmount } from '../../../common/rules/computeTotals.ts'
import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import type { Chart } from '../ledger/readChart.ts'
import { type Saving, stampsOf } from './saving.ts'
import type { Keyed } from './storeKeyed.ts'

/** An entry of the cash book that has been checked. */
export interface CashEntry {
  /** Percent of tax that the amount includes. */
  rate: number
  /** The tax itself where the stored entry tells it already. */
  tax?: number
  isComplete: boolean
  typed: {
    hd_type2: string
    hd_transdate: string
    hd_amount: number
    hd_refno1: string
    hd_refno2?: string
    hd_desc1: string
    hd_bank_acc: number
    hd_expenses_acc: number | null
    hd_tax_group: number | null
    hd_vat_dbcr?: number | null
    hd_picture?: string | null
  }
}

/** An entry's row and, when it is complete, its posting: the money leaves its bank or cash account. */
export function composeCashEntry(
  chart: Chart,
  { rate, isComplete, typed, tax: known }: CashEntry,
  saving: Saving,
): Keyed {
  const amount = exact(typed.hd_amount)
  const tax = known ?? toPlaces(taxOfAmount({ amount, vat_rate: rate, vat_type: 'Include' }), 2)
  const net = toPlaces(amount.minus(tax), 2)
  const row = {
    ...typed,
    hd_type1: 'GL',
    hd_gross_amt: typed.hd_tax_group ? net : 0,
    hd_vat_amt: tax,
    hd_has_sst: 0,
    hd_active: 1,
    ...stampsOf('hd_', saving),
  }
  if (!isComplete) return { row }
  const taxAccount = chart.ofTaxGroup[typed.hd_tax_group!] ?? chart.standard.inputTax
  return {
    row,
    posting: {
      ledger: 'GL',
      type: typed.hd_type2,
      date: typed.hd_transdate,
      accountingDate: saving.accountingDate,
      amount: typed.hd_amount,
      reference: typed.hd_refno1,
      reference2: typed.hd_refno2,
      description: typed.hd_desc1,
      userNo: saving.userNo,
      creditor: typed.hd_vat_dbcr,
      taxGroup: typed.hd_tax_group,
      lines: [
        { account: typed.hd_bank_acc, amount: -typed.hd_amount },
        { account: typed.hd_expenses_acc!, amount: net },
        ...(tax ? [{ account: taxAccount, amount: tax }] : []),
      ],
    },
  }
}
