import type { Cost } from '../../../common/rules/creditReturn.ts'
import { type Party, partyPosting } from '../ledger/partyPosting.ts'
import type { PostingLine } from '../ledger/posting.ts'
import type { Chart } from '../ledger/readChart.ts'
import { type Saving, stampsOf } from './saving.ts'
import type { Keyed } from './storeKeyed.ts'

/** Code of the claim type whose goods go back into the stock. */
export const goodsReturned = 'RTN'

/** A claim that has been checked and priced. */
export interface Claim {
  debtor: Party
  reference: string
  /** The store that takes the goods back; none when they don't come back. */
  store?: number | null
  /** What of the amount is taken back from the accounts of taxes. */
  taxes?: readonly PostingLine[]
  typed: {
    cm_type: string
    cm_amount: number
    cm_reason: number
    cm_remark: string
    cm_picture?: string | null
    cm_product_no?: number
    cm_qty?: number
    cm_price?: number
    cm_bill_no?: number | null
    cm_bill_type?: string | null
  }
}

/** A claim's row and posting: a credit note of the day on which it is saved. */
export const composeClaim = (
  chart: Chart,
  { debtor, reference, store, taxes, typed }: Claim,
  saving: Saving,
): Keyed => ({
  row: {
    ...typed,
    cm_debtor: debtor.no,
    cm_date: saving.accountingDate,
    cm_gen_status: 1,
    ...stampsOf('cm_', saving),
  },
  posting: partyPosting(chart, debtor, {
    type: 'CDN',
    date: saving.accountingDate,
    accountingDate: saving.accountingDate,
    amount: typed.cm_amount,
    reference,
    description: typed.cm_remark,
    reason: typed.cm_reason,
    userNo: saving.userNo,
    taxes,
    moves: store ? [{ store, product: typed.cm_product_no!, quantity: typed.cm_qty! }] : [],
  }),
})

/** The taxes that returned goods have borne, back from where they went: the accounts of that moment are in the chart. */
export const returnTaxes = ({ standard, ofTaxGroup }: Chart, { lineTax, billTax }: Cost, group: number | null) =>
  [
    { account: ofTaxGroup[group ?? 0] ?? standard.outputTax, amount: lineTax, taxGroups: group && String(group) },
    { account: standard.outputTax, amount: billTax },
  ].filter(({ amount }) => amount) as PostingLine[]
