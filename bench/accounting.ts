/*
 * Times the debtors' lists and the saving of receipts against books that fillBooks lays down, then
 * reads how many deadlocks the database met. The lists come first, then receipts alone, then
 * receipts while other clients post journals, all through the same send. Debtors are numbered
 * upward from the first one fillBooks returns: the lists that name a debtor use the first 20, and
 * the two rounds of receipts use 40 each, so 80 in a row must have open invoices.
 */
import { addDays } from '../common/rules/businessDays.ts'
import { type KnockedOff, sumKnockOff, writeReserve } from '../common/rules/knockOff.ts'
import { connect } from './connect.ts'
import { fillBooks } from './fillBooks.ts'
import { type Figure, percentile95, timeRuns, timeSearches } from './measure.ts'
import type { BenchService } from './startService.ts'

type Send = Awaited<ReturnType<typeof connect>>['send']

const today = new Date().toISOString().slice(0, 10)
/**
 * Fills the seven path segments after the debtor, which in the month detail hold a day such as
 * 2024/06/01, its month 2024/06, then true and 1.
 */
const undated = '/undefined'.repeat(7)

/** The debtors' lists among a million invoices, and receipts that knock off 200 while others post. */
export async function measureAccounting(service: BenchService): Promise<Figure[]> {
  let first = 0
  await service.inDatabase(async (client) => (first = await fillBooks(client)))
  const { send, end } = await connect(service)
  const figures = [...(await measureLists(send, first)), ...(await measureReceipts(send, first))]
  end()
  let deadlocks = 0
  await service.inDatabase(async (client) => {
    // PostgreSQL keeps this count for the whole server since its statistics were last reset, so
    // deadlocks in other databases count too. The sum is a numeric, which can arrive as text,
    // hence Number.
    deadlocks = Number((await client.query('select sum(deadlocks) from pg_stat_database')).rows[0].sum)
  })
  return [...figures, { name: 'Deadlocks', value: deadlocks, unit: '', limit: { most: 0 } }]
}

async function measureLists(send: Send, first: number): Promise<Figure[]> {
  // Today, and then further and further back.
  const dayOf = (run: number) => addDays(today, -run * 25)
  const year = { date_from: addDays(today, -365), date_to: today }
  const lists: [name: string, most: number, ask: (debtor: number, run: number) => Promise<unknown>][] = [
    ['Aging', 100, (debtor, run) => send('POST', '/api/LedgerDetail/Search/Debtor', { debtor, to_date: dayOf(run) })],
    [
      'Month detail',
      100,
      (debtor, run) => {
        const day = dayOf(run).replaceAll('-', '/')
        return send('GET', `/api/LedgerDetail/Get/RefnoByMonth/${debtor}/${day}/${day.slice(0, 7)}/true/1`)
      },
    ],
    ['Aging list', 100, () => send('POST', '/api/Debtor/Search/DebtorAgingListing', {})],
    [
      'Knock-off list',
      300,
      (debtor) => send('GET', `/api/LedgerDetail/Get/RefnoByMonth/${debtor}${undated}?knockOff=1`),
    ],
    [
      "A year's transactions of all debtors",
      300,
      // There are no debit notes, which would be the third type.
      (_, run) =>
        send('POST', '/api/Debtor/Search/DebtorTransactionListing', { ...year, doc_type: [1, 2, 4, 5][run % 4] }),
    ],
    [
      "A year's products of one debtor",
      300,
      (dbtr_no) => send('POST', '/api/Debtor/Search/DebtorProductPurchased', { ...year, dbtr_no }),
    ],
  ]
  const figures: Figure[] = []
  for (const [name, most, ask] of lists) {
    // Forty runs go over the 20 debtors twice: run 25 asks for debtor first + 5 and, where dayOf
    // is used, for 625 days back.
    const value = percentile95(await timeSearches(40, (run) => ask(first + (run % 20), run)))
    figures.push({ name: `${name} among a million invoices`, value, unit: 'ms', limit: { most } })
  }
  return figures
}

async function measureReceipts(send: Send, first: number): Promise<Figure[]> {
  const timeReceipts = async (from: number) => {
    // All 40 receipts are made up before the clock starts, so that only their saving is timed.
    const receipts: object[] = []
    for (let debtor = from; debtor < from + 40; debtor++) {
      const path = `/api/LedgerDetail/Get/RefnoByMonth/${debtor}${undated}?knockOff=1`
      const open = (await send<{ data: { rows: KnockedOff[] } }>('GET', path)).data.rows.slice(0, 200)
      const amounts = { ra_receipt_amount: sumKnockOff(open), ra_reserve: writeReserve(open) }
      receipts.push({ ra_type: 1, ra_dbcr_no: debtor, ra_receipt_date: today, ...amounts })
    }
    return percentile95(await timeRuns(40, (run) => send('PUT', '/api/MiddleReceiptAck/Create/New', receipts[run])))
  }
  const alone = await timeReceipts(first)

  let isBusy = true
  // The callbacks start at once. Client 3 posts to debtor first + 43, one of the 40 whose receipts
  // are timed meanwhile.
  const others = Array.from({ length: 16 }, async (_, client) => {
    const journal = { hd_type1: 'AR', hd_type2: 'REC', hd_vat_dbcr: first + 40 + client, hd_transdate: today }
    while (isBusy) await send('PUT', '/api/MiddleLedgerHeader/DebtorJournal/New', { ...journal, hd_amount: '0.05' })
  })
  // The flag falls even when a receipt fails, or the 16 loops would never end.
  const amongOthers = await timeReceipts(first + 40).finally(() => (isBusy = false))
  // Each loop looks at the flag only between posts, so the last ones must come in before the
  // caller ends the connection.
  await Promise.all(others)
  return [
    { name: 'A receipt that knocks off 200 invoices', value: alone, unit: 'ms', limit: { most: 150 } },
    { name: 'The same while 16 clients post to its accounts', value: amongOthers, unit: 'ms', limit: { most: 150 } },
  ]
}
