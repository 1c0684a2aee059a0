import { showDay } from '../../../common/rules/businessDays.ts'
import { middleLedgerHeader } from '../../../common/dictionary/accounting/ledgerHeader.ts'
import { composeJournal, type Journal } from '../../areas/accounting/composeJournal.ts'
import { takeReferences } from '../../areas/accounting/counters.ts'
import { storeKeyed } from '../../areas/accounting/storeKeyed.ts'
import type { Party } from '../../areas/ledger/partyPosting.ts'
import { takeBack } from '../../areas/ledger/takeBack.ts'
import { sql } from '../../database/sql.ts'
import type { Bookkeeper } from './bookkeeper.ts'
import { planPayments, sumOpen } from './planPayments.ts'

interface Planned {
  party: Party
  day: string
  amount: number
  text: string
}

/** A few charges and allowances a quarter on both sides, and one of today that was cancelled. */
export async function addJournals(bookkeeper: Bookkeeper, days: readonly string[]): Promise<void> {
  const { db, today, chance, debtors, creditors } = bookkeeper
  const plan = (parties: Party[], every: number, texts: string[]) =>
    days
      .filter((_, place) => (days.length - 1 - place) % every === 0)
      .map((day) => ({
        party: chance.pick(parties),
        day,
        amount: chance.between(400, 3600) / 20,
        text: chance.pick(texts),
      }))
  await keyJournals(bookkeeper, 'INV', plan(debtors, 3, ['Delivery charges', 'Chiller rental', 'Pallets not returned']))
  await keyJournals(bookkeeper, 'CDN', plan(debtors, 7, ['Delivery charges waived', 'Pallets returned']))
  await keyJournals(bookkeeper, 'INV', plan(creditors, 4, ['Freight', 'Cold storage', 'Samples']))
  await keyJournals(bookkeeper, 'CDN', plan(creditors, 9, ['Volume rebate', 'Short delivery']))

  const wrong = { party: debtors[2]!, day: today, amount: 850, text: 'Keyed for the wrong customer' }
  const [no] = await keyJournals(bookkeeper, 'INV', [wrong])
  const cancelled = await db.row<{ hd_posting: number }>(
    sql`update middle_ledger_header set hd_active = 9 where hd_transno = ${no} returning hd_posting`,
  )
  await takeBack(db, cancelled!.hd_posting)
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
      text: `Bills due by ${showDay(day)}`,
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
      hd_refno2: '',
      hd_desc1: text,
    }
    return composeJournal(chart, { party, typed }, on(day))
  })
  return storeKeyed(db, middleLedgerHeader, journals)
}
