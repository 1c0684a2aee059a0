import { middleLedgerHeader } from '../../../common/dictionary/accounting/ledgerHeader.ts'
import { composeJournal, type Journal } from '../../areas/accounting/composeJournal.ts'
import { takeReferences } from '../../areas/accounting/counters.ts'
import { storeKeyed } from '../../areas/accounting/storeKeyed.ts'
import type { Party } from '../../areas/ledger/partyPosting.ts'
import type { Bookkeeper } from './bookkeeper.ts'
import { planPayments, sumOpen } from './planPayments.ts'

interface Planned {
  party: Party
  day: string
  amount: number
  text: string
}

/** Pays every supplier once a month what is due. */
export async function addPayments(bookkeeper: Bookkeeper): Promise<void> {
  const { today, chance, creditors, readOpenItems } = bookkeeper
  const payments = planPayments(await readOpenItems('AP'), () => ({ delay: 0, payDays: [25] }), today, chance)
  await keyJournals(
    bookkeeper,
    'PYM',
    payments.map(({ party, day, items }) => ({
      party: creditors.find(({ no }) => no === party)!,
      day,
      amount: sumOpen(items),
      text: `Bills due by ${day.split('-').toReversed().join('/')}`,
    })),
  )
}

async function keyJournals({ db, chart, on }: Bookkeeper, type: Journal['typed']['hd_type2'], planned: Planned[]) {
  if (!planned.length) return []
  const days = planned.map(({ day }) => day)
  const references = await takeReferences(db, planned[0]!.party.ledger, type, days)
  const journals = planned.map(({ party, day, amount, text }, place) => {
    const typed = {
      hd_type2: type,
      hd_transdate: day,
      hd_amount: amount,
      hd_refno1: references[place]!,
      hd_desc1: text,
    }
    return composeJournal(chart, { party, typed }, on(day))
  })
  return storeKeyed(db, middleLedgerHeader, journals)
}
