import { addDays } from '../../../common/rules/businessDays.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { type Bill, billPosting } from './postBills.ts'
import { post } from './post.ts'
import type { BillKey, Posting, PostingLine } from './posting.ts'
import { type Chart, readChart } from './readChart.ts'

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

interface Posted {
  accountingDate: string
  party: number
  owed: number
  /** From its date until it is due. */
  days: number
  lines: PostingLine[]
}

/** Reads a bill's last posting, cancelled or not. */
const readPosted = (db: Db, { hd_transno, hd_type1, hd_type2 }: BillKey) =>
  db.row<Posted>(sql`
    select hd_sysdate as "accountingDate", apar_dbcr_no as party, apar_amount as owed,
      apar_duedate - apar_transdate as days, (
        select json_agg(json_build_object('account', lg_acno, 'amount', lg_debit - lg_credit) order by lg_transeqno)
        from ledger_detail where lg_transno = hd_transno) as lines
    from ledger_header join debtor_detail on "APAR_TRANSNO" = hd_transno
    where (ledger_header.inv_link_transno, ledger_header.inv_link_type1, ledger_header.inv_link_type2)
      = (${hd_transno}, ${hd_type1}, ${hd_type2})
    order by hd_transno desc limit 1`)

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
  const { outputTax, rounding } = chart.standard
  const accounts = posted.lines.map(({ account }) => account)
  const taxes = accounts.slice(2).filter((account) => account !== rounding)
  const groups = new Set(
    lines.flatMap(({ dt_vat_no, dt_gross_vat_amount }) => (dt_gross_vat_amount && dt_vat_no) || []),
  )
  const accountOf = (group: number) => chart.ofTaxGroup[group] ?? outputTax
  // A posting doesn't say which tax is whose: what no group's present account explains belonged to those that moved.
  const moved = [...groups].filter((group) => !taxes.includes(accountOf(group)))
  const left = taxes.filter((account) => ![...groups].some((group) => accountOf(group) === account))
  const former = moved.flatMap((group, place) => {
    const account = left[place] ?? left.at(-1) ?? taxes[0]
    return account ? [[group, account]] : []
  })
  return {
    ...chart,
    ofBillType: { ...chart.ofBillType, [header.hd_type2]: accounts[1] },
    ofTaxGroup: { ...chart.ofTaxGroup, ...Object.fromEntries(former) },
  }
}
