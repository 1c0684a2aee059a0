import { addDays, todayIn } from '../../../common/rules/businessDays.ts'
import { exact, toPlaces } from '../../../common/rules/decimal.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { isPostedAlike, keepPosting } from './keepPosting.ts'
import { type Bill, billPosting, movesOf } from './postBills.ts'
import { post } from './post.ts'
import type { Move, Posting } from './posting.ts'
import { type Chart, readChart } from './readChart.ts'
import { type Posted, selectPosted } from './selectPosted.ts'

/**
 * Posts a sales bill that was changed, or decided on. It keeps the accounts and the days until it is due, whatever became
 * of its type, its taxes and its term since. `isAlike`: it sells the same to the same debtor, so all amounts stay. Of one
 * that was posted until now, `former` are the lines that it had.
 */
export async function postAgain(db: Db, bill: Bill, isAlike: boolean, former: Bill['lines'] = []): Promise<void> {
  const { posted, chart } = await readPosted(db, bill)
  // What an approval posts first counts from its day: the month of its save may be closed.
  if (!posted) await post(db, [{ ...billPosting(chart, bill), accountingDate: todayIn(chart.timeZone) }])
  else {
    const posting = keep(billPosting(chart, bill), posted, isAlike)
    if (posted.isActive)
      posting.moves = isAlike ? posted.moves : [...posting.moves!, ...moveBesides(posted, { ...bill, lines: former })]
    await (isPostedAlike(posting, posted) ? keepPosting : post)(db, [posting])
  }
}

/** Reads a sales bill's last posting, and the chart as it held for its type and for the taxes that it had. */
export async function readPosted(db: Db, { header }: Bill): Promise<{ posted: Posted | null; chart: Chart }> {
  const { hd_transno, hd_type1, hd_type2 } = header
  const last = sql`(select max(hd_transno) from ledger_header
    where (inv_link_transno, inv_link_type1, inv_link_type2) = (${hd_transno}, ${hd_type1}, ${hd_type2}))`
  const [chart, found] = await Promise.all([
    readChart(db),
    db.row<{ posted: Posted | null }>(sql`select ${selectPosted('AR', last)} as posted`),
  ])
  const { posted } = found!
  if (!posted) return { posted, chart }
  const ofTaxes = posted.lines.flatMap(({ account, taxGroups }) =>
    (taxGroups?.split(',') ?? []).map((group) => [Number(group), account] as const),
  )
  const ofBillType = { ...chart.ofBillType, [hd_type2]: posted.lines[1]!.account }
  return {
    posted,
    chart: { ...chart, ofBillType, ofTaxGroup: { ...chart.ofTaxGroup, ...Object.fromEntries(ofTaxes) } },
  }
}

function keep({ item, lines, ...posting }: Posting, posted: Posted, isAlike: boolean): Posting {
  const isDueAlike = item!.party === posted.party && posted.owed > 0 && item!.amount > 0
  return {
    ...posting,
    replaces: posted.no,
    accountingDate: posted.accountingDate,
    lines: isAlike ? [lines[0]!, ...posted.lines.slice(1)] : lines,
    item: { ...item!, due: isDueAlike ? addDays(posting.date, posted.days) : undefined },
  }
}

/**
 * What a posting has moved besides the lines that its bill had. Older versions took what came back out of the stock: once
 * that is counted, a correction may only move what it changes.
 */
function moveBesides({ moves }: Posted, former: Bill): Move[] {
  const sums = new Map<string, Move>()
  const add = ({ store, product, quantity }: Move, sign: number) => {
    const key = `${store} ${product}`
    const sum = exact(sums.get(key)?.quantity).plus(exact(quantity).times(sign))
    sums.set(key, { store, product, quantity: toPlaces(sum, 4) })
  }
  for (const move of moves) add(move, 1)
  for (const move of movesOf(former)) add(move, -1)
  return [...sums.values()].filter(({ quantity }) => quantity)
}
