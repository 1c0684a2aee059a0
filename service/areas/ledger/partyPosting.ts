import { addDays } from '../../../common/rules/businessDays.ts'
import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { type PartyLedger, partyLedgers } from './partyLedgers.ts'
import type { Item, Posting, PostingLine } from './posting.ts'
import type { Chart } from './readChart.ts'
import type { Posted } from './selectPosted.ts'

/** A debtor or creditor with the accounts that his record names. */
export interface Party {
  ledger: PartyLedger
  no: number
  control: number | null
  creditNotes: number | null
  bank: number | null
  term: number | null
  salesman: number | null
}

/** Reads one party, or all. */
export function readParties(db: Db, ledger: PartyLedger, no?: number): Promise<Party[]> {
  const { parties, column } = partyLedgers[ledger]
  return db.rows<Party>(sql`
    select ${ledger}::text as ledger, ${column('no')} as no, ${column('acno')} as control,
      ${column('acno_cn')} as "creditNotes", ${column('bank_acno')} as bank, ${column('term')} as term,
      ${column('salesman_no')} as salesman
    from ${parties}
    where ${column('sys_delete_flag')} = 0 ${no === undefined ? sql`` : sql`and ${column('no')} = ${no}`}
    order by ${column('no')}`)
}

/** A journal, claim or receipt: one amount between a party and one other account. */
export interface PartyDocument
  extends Omit<Posting, 'ledger' | 'type' | 'lines' | 'item'>,
    Pick<Item, 'reason' | 'received' | 'settles'> {
  type: 'INV' | 'CDN' | 'REC' | 'PYM'
  /** The money went into the cash box rather than to the bank. */
  isCash?: boolean
  /** It went from the one to the other since it was posted. */
  isMoved?: boolean
  /** What of the amount goes to the accounts of taxes. */
  taxes?: readonly PostingLine[]
}

/**
 * The posting of such a document. An invoice raises what is owed, every other type lowers it. One that was `posted`
 * already for this party keeps its accounts, term and salesman, whatever his record says today.
 */
export function partyPosting(
  { standard }: Chart,
  party: Party,
  document: PartyDocument,
  posted?: Posted | null,
): Posting {
  const { isCash, isMoved, taxes = [], reason, received, settles, ...posting } = document
  const isDebtor = party.ledger === 'AR'
  const owed = posting.type === 'INV' ? posting.amount : -posting.amount
  const debit = isDebtor ? owed : -owed
  const kept = posted?.party === party.no ? posted : undefined
  const money = isCash ? standard.cash : (party.bank ?? standard.bank)
  const other = {
    INV: isDebtor ? standard.sales : standard.purchases,
    CDN: party.creditNotes ?? (isDebtor ? standard.salesReturns : standard.purchaseReturns),
    REC: money,
    PYM: money,
  }[posting.type]
  const net = taxes.reduce((left, { amount }) => left.minus(amount), exact(-debit))
  const isDueAlike = kept && Math.sign(kept.owed) === Math.sign(owed)
  return {
    ...posting,
    ledger: party.ledger,
    lines: [
      {
        account: kept?.lines[0]!.account ?? party.control ?? (isDebtor ? standard.debtors : standard.creditors),
        amount: debit,
      },
      { account: (!isMoved && kept?.lines[1]!.account) || other, amount: toPlaces(net, 2) },
      ...taxes,
    ],
    item: {
      party: party.no,
      amount: owed,
      term: (kept ?? party).term,
      salesman: (kept ?? party).salesman,
      due: isDueAlike ? addDays(posting.date, kept.days) : undefined,
      reason,
      received,
      settles,
    },
  }
}
