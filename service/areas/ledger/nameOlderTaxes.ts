/*
 * Writes into the lines of posted debtor invoices which tax groups they hold. Under the books'
 * lock it goes through the invoices in lots, compares the tax sums of each bill with the amounts
 * of its ledger lines, and stores the groups found. An invoice with a line already named is not
 * read, so it can run again.
 */
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { lockBooks } from './lockBooks.ts'
import { readChart } from './readChart.ts'

const lotSize = 1000

interface Unnamed {
  no: number
  /** Lines of its taxes; what they credit. */
  lines: { place: number; account: number; amount: number }[]
  /** Taxes of the invoice by their groups. */
  taxes: { group: number; amount: number }[]
}

/**
 * Postings of older versions don't say which tax groups their lines hold. The amounts tell: only taxes that shared an
 * account are not found so, and go where their account of today, or else the first, stands.
 */
export async function nameOlderTaxes(db: Db): Promise<void> {
  await lockBooks(db)
  const { ofTaxGroup, standard } = await readChart(db)
  for (let last = 0; ; ) {
    const found = await db.rows<Unnamed>(sql`
      select hd_transno as no, lines, taxes from ledger_header
      cross join lateral (
        select json_agg(json_build_object('place', lg_transeqno, 'account', lg_acno, 'amount', lg_credit - lg_debit)
          order by lg_transeqno) as lines
        from ledger_detail where lg_transno = hd_transno and lg_transeqno > 2 and lg_acno <> ${standard.rounding}
        having every(lg_userdefine8 is null)) posted
      cross join lateral (
        select json_agg(tax) as taxes from (
          select dt_vat_no as "group", sum(dt_gross_vat_amount) as amount from bill_detail
          where (dt_transno, dt_type1, dt_type2) = (inv_link_transno, inv_link_type1, inv_link_type2) and dt_vat_no > 0
          group by 1 having sum(dt_gross_vat_amount) <> 0 order by 1) tax) sold
      where hd_transno > ${last} and hd_type1 = 'AR' and hd_type2 = 'INV' and inv_link_transno is not null
        and lines is not null and taxes is not null
      order by hd_transno limit ${lotSize}`)
    if (!found.length) return
    // The next lot starts after the highest number read, so the loop goes on even past invoices
    // whose rows did not change.
    last = found.at(-1)!.no
    const named = found.flatMap(({ no, lines, taxes }) => {
      const groups = new Map<number, number[]>()
      const left = [...lines]
      for (const { group, amount } of taxes) {
        const today = ofTaxGroup[group] ?? standard.outputTax
        const alike = left.filter((line) => line.amount === amount)
        const own = alike.find(({ account }) => account === today) ?? alike[0]
        // A line found by its amount is used up, so two groups of 6.00 each get a line of their
        // own where there are two.
        if (own) left.splice(left.indexOf(own), 1)
        // Without a line of the same amount, several groups may share one. Taxes of 5 and 8
        // against a single line of 13 both end there, and it gets both group numbers joined by a
        // comma.
        const { place } = own ?? left.find(({ account }) => account === today) ?? left[0] ?? lines[0]!
        groups.set(place, [...(groups.get(place) ?? []), group])
      }
      return [...groups].map(([place, held]) => ({ no, place, groups: held.join() }))
    })
    await db.run(sql`update ledger_detail set lg_userdefine8 = groups
      from json_to_recordset(${JSON.stringify(named)}::json) as named (no integer, place integer, groups text)
      where lg_transno = no and lg_transeqno = place`)
  }
}
