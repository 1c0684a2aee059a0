/*
 * Finds a delivered product for each chosen day, makes a claim of it, and stores all claims
 * together under references of their own. Claims for goods have their amounts worked out by
 * creditGoods; the others get a round amount by chance. Lines, claims and references are matched
 * by their order.
 */
import { middleClaimMemo } from '../../../common/dictionary/accounting/middleClaimMemo.ts'
import { exact } from '../../../common/rules/decimal.ts'
import { composeClaim } from '../../areas/accounting/composeClaim.ts'
import { takeReferences } from '../../areas/accounting/counters.ts'
import { creditGoods } from '../../areas/accounting/creditGoods.ts'
import { storeKeyed } from '../../areas/accounting/storeKeyed.ts'
import { sql } from '../../database/sql.ts'
import type { Bookkeeper } from './bookkeeper.ts'

/** Type, reason and remark; the first three are claims for goods. */
const kinds = [
  ['RTN', 'WRG', 'Wrong item, taken back by the driver'],
  ['DMG', 'DMG', 'Crushed in transit'],
  ['EXP', 'EXP', 'Past its date on the shelf'],
  ['PRC', 'PRC', 'Billed above the agreed price'],
  ['RBT', 'OTH', 'Quarterly rebate'],
  ['DSP', 'OTH', 'End-of-aisle display'],
] as const

/** Claims against what was last delivered before some of these days; today has one of each kind. */
export async function addClaims({ db, today, chart, chance, debtors, on }: Bookkeeper, deliveries: readonly string[]) {
  // Takes every second day before today, then today twice. Of five weekly days ending today, that
  // is the second, the fourth and two of today.
  const wanted = [...deliveries.filter((day, place) => day < today && place % 2), today, today]
  // The lateral part picks the latest invoice line up to each day, leaving out lines without a
  // price. A day before the first invoice yields no row. Sorting by day keeps the two rows of
  // today side by side at the end.
  const lines = await db.rows<{ day: string; party: number; product: number }>(sql`
    select day, line.* from unnest(${wanted}::date[]) day, lateral (
      select hd_customer as party, dt_prdcode as product
      from bill_header join bill_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
      where hd_type2 = 'INV' and hd_active = 1 and hd_trandate <= day and dt_price > 0
      order by hd_transno desc limit 1) line order by day`)
  const reasons = await db.rows<{ no: number; code: string }>(
    sql`select reason_no as no, reason_code as code from reasonmst`,
  )
  const claims = []
  for (const [place, { day, party, product }] of lines.entries()) {
    // Even places give kinds 0 to 2, for goods, and odd ones 3 to 5: place 3 with a chance of 1
    // gives 4, the rebate. The two rows of today are neighbours, so one falls on each side.
    const kind = (place % 2) * 3 + chance.between(0, 2)
    const [cm_type, reason, cm_remark] = kinds[kind]!
    const cm_qty = exact(chance.between(1, 4))
    // Goods can come back as several credits, each with its own chart; any other claim is a single
    // credit in multiples of 5.
    const credits =
      kind < 3
        ? await creditGoods(db, { cm_type, cm_debtor: party, cm_product_no: product, cm_qty }, day)
        : [{ chart, typed: { cm_amount: chance.between(4, 24) * 5 } }]
    const given = { cm_type, cm_remark, cm_reason: reasons.find(({ code }) => code === reason)!.no }
    const debtor = debtors.find(({ no }) => no === party)!
    // All credits of one line share its day, debtor, reason and remark.
    claims.push(...credits.map((credit) => ({ ...credit, day, debtor, typed: { ...given, ...credit.typed } })))
  }
  const days = claims.map(({ day }) => day)
  // Taken only now, since one line may have become several claims and each needs its own number.
  const references = await takeReferences(db, 'AR', 'CDN', days)
  const keyed = claims.map((claim, place) =>
    composeClaim(claim.chart, { ...claim, reference: references[place]! }, on(claim.day)),
  )
  await storeKeyed(db, middleClaimMemo, keyed)
}
