import { type KnockedOff, signedTotal, writeReserve } from '../../../common/rules/knockOff.ts'
import { isPostedAlike } from '../ledger/keepPosting.ts'
import { type Party, type PartyDocument, partyPosting } from '../ledger/partyPosting.ts'
import type { Chart } from '../ledger/readChart.ts'
import { type Saving, stampsOf } from './saving.ts'
import type { Keyed } from './storeKeyed.ts'

/** A receipt that has been checked. */
export interface Receipt {
  debtor: Party
  reference: string
  /** Of its receive type: "Cheque", "Cash" or another. */
  kind: string | null
  knockOff: readonly (KnockedOff & { reference: string })[]
  typed: {
    ra_type: number
    ra_status: number
    ra_receipt_date: string
    ra_receipt_amount: number
    ra_cheque_date: string | null
    ra_cheque_refno2: string
    ra_description: string
    ra_reason?: string | null
    ra_picture?: string | null
  }
  /** The receipt as it was stored so far; nothing for a new one. */
  stored?: Pick<Receipt['typed'], 'ra_type' | 'ra_receipt_date' | 'ra_cheque_date'> & { ra_reserve: string | null }
}

/** A receipt's row and posting. */
export function composeReceipt(chart: Chart, receipt: Receipt, saving: Saving): Keyed {
  const { debtor, reference, kind, knockOff, typed, stored } = receipt
  const isCash = kind === 'Cash'
  // Its money stays where it is, whatever has become of its type since. Another type moves it into the cash box or out.
  const wasCash = saving.posted?.lines[1]!.account === chart.standard.cash
  const isMoved = stored && stored.ra_type !== typed.ra_type && isCash !== wasCash
  const document: PartyDocument = {
    type: 'REC',
    ...datesOf(receipt, saving),
    amount: typed.ra_receipt_amount,
    reference,
    reference2: typed.ra_cheque_refno2,
    description: typed.ra_description,
    userNo: saving.userNo,
    replaces: saving.replaces,
    isCash,
    isMoved,
    settles: knockOff.map((one) => ({ item: Number.parseInt(one.keyField, 10), amount: signedTotal(one) })),
  }
  const posting = partyPosting(chart, debtor, document, saving.posted)
  const row = {
    ...typed,
    ra_dbcr_no: debtor.no,
    ra_post_ref: reference,
    ra_bankcash_acc: posting.lines[1]!.account,
    ra_reserve: writeReserve(knockOff),
    ra_reserve_reference: knockOff.map((one) => one.reference).join(', '),
    ...(saving.isChange ? {} : { ra_user: saving.userNo }),
    ...stampsOf('ra_', saving),
  }
  return { row, posting, isPosted: stored?.ra_reserve === row.ra_reserve && isPostedAlike(posting, saving.posted) }
}

/** A post-dated cheque counts from its own date on. What was one when its dates were typed stays so. */
function datesOf({ kind, typed, stored }: Receipt, { accountingDate, posted }: Saving) {
  const { ra_receipt_date: received, ra_cheque_date: due } = typed
  const isDatedAlike =
    stored &&
    stored.ra_type === typed.ra_type &&
    stored.ra_receipt_date === received &&
    stored.ra_cheque_date === typed.ra_cheque_date
  if (posted && isDatedAlike)
    return { date: posted.date, accountingDate: posted.accountingDate, received: posted.received }
  return kind === 'Cheque' && due && due > received
    ? { date: due, accountingDate: due, received }
    : { date: received, accountingDate }
}
