import { middleReceiptAck } from '../../../common/dictionary/accounting/middleReceiptAck.ts'
import { addDays } from '../../../common/rules/businessDays.ts'
import { keyFieldOf } from '../../../common/rules/knockOff.ts'
import { composeReceipt } from '../../areas/accounting/composeReceipt.ts'
import { takeReferences } from '../../areas/accounting/counters.ts'
import { storeKeyed } from '../../areas/accounting/storeKeyed.ts'
import { sql } from '../../database/sql.ts'
import type { Bookkeeper } from './bookkeeper.ts'
import { type Habit, type OpenItem, type Payment, planPayments, sumOpen } from './planPayments.ts'

/** Lets the debtors pay as each is used to. Three more pay today: by post-dated cheque, in cash and by transfer. */
export async function addReceipts({ db, today, chart, chance, debtors, on, readOpenItems }: Bookkeeper): Promise<void> {
  const types = await db.rows<{ no: number; kind: string }>(
    sql`select list_id as no, list_remark as kind from listofvaluemst where list_type = 'receive_type'`,
  )
  const items = await readOpenItems('AR')
  const planned = planPayments(items, habitOf, today, chance, 1 / 300)
  const extra = payToday(items, planned, today)
  const payments = [...planned, ...extra]
  const references = await takeReferences(
    db,
    'AR',
    'REC',
    payments.map(({ day }) => day),
  )
  const receipts = payments.map((payment, place) => {
    const { party, day, items: paid } = payment
    const kind = ['Cheque', 'Cash'][extra.indexOf(payment)] ?? (party % 3 ? 'Transfer' : 'Cheque')
    const typed = {
      ra_type: types.find((type) => type.kind === kind)!.no,
      ra_status: day < addDays(today, -31) ? 3 : 1,
      ra_receipt_date: day,
      ra_receipt_amount: sumOpen(paid),
      ra_cheque_date: payment === extra[0] ? addDays(day, 14) : day,
      ra_cheque_refno2: { Cheque: `${chance.between(100_000, 999_999)}`, Cash: '' }[kind] ?? `TT${place + 70_001}`,
      ra_description: paid.length > 1 ? `Payment of ${paid.length} documents` : `Payment of ${paid[0]!.reference}`,
      ra_reason: '',
    }
    const knockOff = paid.map(({ no, open, reference }) => ({
      keyField: keyFieldOf(no, open),
      total: Math.abs(open),
      reference,
    }))
    const debtor = debtors.find(({ no }) => no === party)!
    return composeReceipt(chart, { debtor, reference: references[place]!, kind, knockOff, typed }, on(day))
  })
  await storeKeyed(db, middleReceiptAck, receipts)
  // Whatever the season of the first start, who pays well can still buy.
  await db.run(sql`update debtormst set dbtr_limit = ceil(dbtr_balance / 2500) * 5000
    where dbtr_limit > 0 and dbtr_balance > dbtr_limit * 0.6 and dbtr_no <> all(${slowPayers})`)
}

const slowPayers = [17, 23]

/** Most pay within two weeks, some a month late, two slowly. */
function habitOf(party: number): Habit {
  const first = 1 + ((party * 5) % 14)
  if (slowPayers.includes(party)) return { delay: party * 6, payDays: [first] }
  return party % 8 === 7 ? { delay: 20, payDays: [first + 7] } : { delay: 0, payDays: [first, first + 14] }
}

/** One unpaid invoice each of three debtors. */
function payToday(items: readonly OpenItem[], planned: readonly Payment[], today: string): Payment[] {
  const paid = new Set(planned.flatMap((payment) => payment.items))
  const unpaid = items.filter((item) => item.open > 0 && !paid.has(item))
  const oneEach = new Map(unpaid.map((item) => [item.party, item]))
  return [...oneEach.values()].slice(-3).map((item) => ({ party: item.party, day: today, items: [item] }))
}
