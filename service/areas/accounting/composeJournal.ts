/*
 * Turns a checked journal into the row to store and its ledger posting, both from the same typed
 * fields, and compares that posting with the one posted before; it writes nothing itself.
 */
import { isPostedAlike } from '../ledger/keepPosting.ts'
import { type Party, type PartyDocument, partyPosting } from '../ledger/partyPosting.ts'
import type { Chart } from '../ledger/readChart.ts'
import { type Saving, stampsOf } from './saving.ts'
import type { Keyed } from './storeKeyed.ts'

/** A debtor's or creditor's journal that has been checked. */
export interface Journal {
  party: Party
  typed: {
    hd_type2: PartyDocument['type']
    hd_transdate: string
    hd_amount: number
    hd_refno1: string
    hd_refno2?: string | null
    hd_desc1?: string | null
    hd_has_sst?: number
    hd_picture?: string | null
  }
}

/** A journal's row and posting. */
export function composeJournal(chart: Chart, { party, typed }: Journal, saving: Saving): Keyed {
  // The typed date dates the document, but the accounting date comes from the saving, so the two
  // can differ.
  const posting = partyPosting(
    chart,
    party,
    {
      type: typed.hd_type2,
      date: typed.hd_transdate,
      accountingDate: saving.accountingDate,
      amount: typed.hd_amount,
      reference: typed.hd_refno1,
      reference2: typed.hd_refno2,
      description: typed.hd_desc1,
      userNo: saving.userNo,
      replaces: saving.replaces,
    },
    saving.posted,
  )
  // Order matters: a typed hd_has_sst replaces the 0, while the party's columns, hd_active and the
  // stamps follow the typed fields and so win over them.
  const row = {
    hd_has_sst: 0,
    ...typed,
    hd_type1: party.ledger,
    hd_vat_dbcr: party.no,
    hd_active: 1,
    ...stampsOf('hd_', saving),
  }
  return { row, posting, isPosted: isPostedAlike(posting, saving.posted) }
}
