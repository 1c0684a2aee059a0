/*
 * Plans the cash book as plain days, accounts and amounts, then turns the plan into entries with
 * references and stores them in one call, along with three incomplete ones. Amounts follow the
 * company's average monthly sales, so that they suit its size.
 */
import { middleLedgerHeader } from '../../../common/dictionary/accounting/ledgerHeader.ts'
import { addDays } from '../../../common/rules/businessDays.ts'
import { composeCashEntry } from '../../areas/accounting/composeCashEntry.ts'
import { takeReferences } from '../../areas/accounting/counters.ts'
import { storeKeyed } from '../../areas/accounting/storeKeyed.ts'
import { sql } from '../../database/sql.ts'
import { openingDay } from '../sales/storeOpeningStock.ts'
import type { Bookkeeper } from './bookkeeper.ts'

/** Account, what for, day of the month, and share of a month's sales. */
const expenses = [
  ['910-000', 'Rental', 1, 0.03],
  ['950-000', 'Insurance premium', 5, 0.003],
  ['910-100', 'Electricity and water', 12, 0.008],
  ['920-000', 'Telephone and internet', 15, 0.003],
  ['930-100', 'Fuel and toll', 20, 0.007],
  ['900-000', 'Salaries', 27, 0.11],
] as const

/** The capital paid in, every month's expenses, and three entries of today that still lack their account. */
export async function addCashBook({ db, today, chart, chance, creditors, on }: Bookkeeper): Promise<void> {
  // An account without an input tax of its own takes the one with the code 'EP', so that the join
  // doesn't drop it.
  const accounts = await db.rows<{ no: number; code: string; tax: number; rate: number }>(sql`
    select acct_no as no, acct_code as code, vat_no as tax, vat_rate as rate from accountmst
    join vatmst on vat_no = coalesce(acct_input_tax, (select vat_no from vatmst where vat_code = 'EP'))`)
  // Only months that have bills are counted, so an empty month doesn't lower the average.
  const { monthly } = (await db.row<{ monthly: number }>(sql`
    select coalesce(sum(hd_amount), 0) / count(distinct date_trunc('month', hd_trandate)) as monthly
    from document_days where hd_doc = 'AR-BIL'`))!
  const bank = creditors[0]!.bank!

  // The capital is about eight months' sales, in whole thousands: with 41,500 a month, 42 × 8000 =
  // 336,000. It is planned on the first day, before any expense is paid from the account.
  const opening = openingDay(today)
  // A negative amount comes in.
  const planned = [{ day: opening, code: '100-000', text: 'Share capital', amount: -Math.ceil(monthly / 1000) * 8000 }]
  // Both the opening day and today are included. No expense is due after the 27th, so no month is
  // too short for one. The factor is a percentage, so the rounded product is in cents: 100,000 ×
  // 0.03 × 100 gives 300,000, that is 3000.00.
  for (let day = opening; day <= today; day = addDays(day, 1))
    for (const [code, text, , share] of expenses.filter(([, , due]) => due === Number(day.slice(8))))
      planned.push({ day, code, text, amount: Math.ceil(monthly * share * chance.between(92, 108)) / 100 })

  const days = planned.map(({ day }) => day)
  // One reference for each planned entry, matched by place below; `planned` must not be sorted or
  // filtered in between.
  const references = await takeReferences(db, 'GL', 'BANK', days)
  const complete = planned.map(({ day, code, text, amount }, place) => {
    // Every code planned above must be in the chart of accounts, or this throws.
    const { no, tax, rate } = accounts.find((account) => account.code === code)!
    // The spread comes first because it brings a temporary reference and empty account and tax,
    // which the lines after it replace.
    const typed = {
      ...entryOf(day, amount, text),
      hd_refno1: references[place]!,
      hd_expenses_acc: no,
      hd_tax_group: tax,
    }
    return composeCashEntry(chart, { rate, isComplete: true, typed }, on(day))
  })
  // These keep BTEMP or CTEMP and take no number from the counter. The last one is paid from cash
  // instead of the bank.
  const incomplete = [
    entryOf(today, 318, 'Lorry tyre repair'),
    entryOf(today, 86.4, 'Courier, documents to Hat Yai'),
    { ...entryOf(today, 24.5, 'Parking'), hd_type2: 'CASH', hd_refno1: 'CTEMP', hd_bank_acc: chart.standard.cash },
  ].map((typed) => composeCashEntry(chart, { rate: 0, isComplete: false, typed }, on(today)))
  await storeKeyed(db, middleLedgerHeader, [...complete, ...incomplete])

  function entryOf(hd_transdate: string, hd_amount: number, hd_desc1: string) {
    const open = { hd_refno1: 'BTEMP', hd_refno2: '', hd_expenses_acc: null, hd_tax_group: null }
    return { hd_type2: 'BANK', hd_transdate, hd_amount, hd_desc1, hd_bank_acc: bank, ...open }
  }
}
