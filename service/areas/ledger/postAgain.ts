import { addDays } from '../../../common/rules/businessDays.ts'
import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { type Bill, billPosting } from './postBills.ts'
import { post } from './post.ts'
import type { BillKey, Posting } from './posting.ts'
import { type Chart, readChart } from './readChart.ts'
import { type Posted, selectPosted } from './selectPosted.ts'

/** The form of a sales bill that was posted last. */
export interface FormerBill {
  lines: readonly Pick<Bill['lines'][number], 'dt_vat_no' | 'dt_gross_vat_amount'>[]
  /** The bill sells the same to the same debtor. */
  isAlike: boolean
}

/**
 * Posts a changed sales bill whose former posting is taken back. It keeps the accounts and the days until it is due,
 * whatever became of its type, its taxes and its term since.
 */
export async function postAgain(db: Db, bill: Bill, former: FormerBill): Promise<void> {
  const [chart, posted] = await Promise.all([readChart(db), readPosted(db, bill.header)])
  await post(db, [
    posted
      ? keep(billPosting(keepAccounts(chart, bill, posted, former), bill), posted, former)
      : billPosting(chart, bill),
  ])
}

/** Reads a bill's last posting. */
async function readPosted(db: Db, { hd_transno, hd_type1, hd_type2 }: BillKey): Promise<Posted | null> {
  const last = sql`(select max(hd_transno) from ledger_header
    where (inv_link_transno, inv_link_type1, inv_link_type2) = (${hd_transno}, ${hd_type1}, ${hd_type2}))`
  return (await db.row<{ posted: Posted | null }>(sql`select ${selectPosted('AR', last)} as posted`))!.posted
}

function keep({ item, lines, ...posting }: Posting, posted: Posted, { isAlike }: FormerBill): Posting {
  const isDueAlike = item!.party === posted.party && posted.owed > 0 && item!.amount > 0
  return {
    ...posting,
    accountingDate: posted.accountingDate,
    lines: isAlike ? [lines[0]!, ...posted.lines.slice(1)] : lines,
    item: { ...item!, due: isDueAlike ? addDays(posting.date, posted.days) : undefined },
  }
}

/** The chart as it held for a bill's type and for those of its taxes that it had before. */
function keepAccounts(chart: Chart, { header }: Bill, posted: Posted, { lines }: FormerBill): Chart {
  const named = posted.lines.flatMap(({ account, taxGroups }) =>
    (taxGroups?.split(',') ?? []).map((group) => [Number(group), account] as const),
  )
  const former = named.length ? Object.fromEntries(named) : guessAccounts(chart, posted, lines)
  return {
    ...chart,
    ofBillType: { ...chart.ofBillType, [header.hd_type2]: posted.lines[1]!.account },
    ofTaxGroup: { ...chart.ofTaxGroup, ...former },
  }
}

/**
 * The accounts that a bill's taxes had. Postings of older versions don't say which tax is whose, but their amounts tell:
 * only taxes that shared an account are not found so.
 */
function guessAccounts({ ofTaxGroup, standard }: Chart, posted: Posted, lines: FormerBill['lines']) {
  const left = posted.lines.slice(2).filter(({ account }) => account !== standard.rounding)
  const former: Record<number, number> = {}
  for (const [group, tax] of sumTaxes(lines)) {
    const today = ofTaxGroup[group] ?? standard.outputTax
    const alike = left.filter(({ amount }) => amount === -tax)
    const own = alike.find(({ account }) => account === today) ?? alike[0]
    if (own) left.splice(left.indexOf(own), 1)
    const shared = left.find(({ account }) => account === today) ?? left[0]
    former[group] = (own ?? shared)?.account ?? today
  }
  return former
}

/** The taxes of a bill by their groups. */
function sumTaxes(lines: FormerBill['lines']): Map<number, number> {
  const taxes = new Map<number, number>()
  for (const { dt_vat_no: group, dt_gross_vat_amount: tax } of lines)
    if (group && tax) taxes.set(group, toPlaces(exact(taxes.get(group)).plus(tax), 2))
  return taxes
}
