import type Big from 'big.js'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { taxOfAmount } from '../../../common/rules/computeTotals.ts'
import { exact, toCents, toPlaces, zero } from '../../../common/rules/decimal.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { lockBooks } from './lockBooks.ts'
import { post } from './post.ts'
import type { BillKey, Move, Posting } from './posting.ts'
import { type Chart, readChart } from './readChart.ts'
import { takeBack } from './takeBack.ts'

/** What the books read of a numbered tax invoice, till bill or purchase, under the names of its columns. */
export interface Bill {
  header: BillKey & {
    /** "P" is a bill of the till. */
    hd_bilctrl_type: string
    hd_refno: string
    hd_yourno: string | null
    hd_remark: string | null
    hd_trandate: string
    hd_customer: number
    /** The party's own account, if it has one; on a till bill the account that takes the money. */
    hd_acc_no: number | null
    hd_terms: number | null
    hd_salesman: number | null
    hd_store: number | null
    hd_gross: number
    hd_discount: number
    hd_amount: number
    hd_vat_amt: number
    hd_xtax: number
    hd_round: number
    /** Its first save, which gives the accounting date unless an approval posts it first. */
    hd_sys_add_date: string
    hd_sys_last_mod_user: number
  }
  lines: readonly {
    dt_prdcode: number | null
    dt_qty: number
    dt_amount: number
    dt_vat_no: number | null
    dt_pvat_type: string | null
    dt_pvat_percent: number
    dt_gross_vat_amount: number
  }[]
}

/** Posts confirmed bills: ledger, the party's item and the stock. Whoever has read the chart already hands it in. */
export async function postBills(db: Db, bills: readonly Bill[], known?: Chart): Promise<void> {
  if (!bills.length) return
  const chart = known ?? (await readChart(db))
  await post(
    db,
    bills.map((bill) => billPosting(chart, bill)),
  )
}

/** Takes back a bill's posting, if it has one; 409 while a receipt has knocked it off. */
export async function takeBackBill(db: Db, { hd_transno, hd_type1, hd_type2 }: BillKey): Promise<void> {
  const [, posted] = await Promise.all([
    lockBooks(db),
    db.row<{ no: number }>(sql`select hd_transno as no from ledger_header where hd_active = 1
      and inv_link_transno = ${hd_transno} and inv_link_type1 = ${hd_type1} and inv_link_type2 = ${hd_type2}`),
  ])
  if (posted) await takeBack(db, posted.no)
}

/** The posting of a confirmed bill. */
export function billPosting(chart: Chart, { header, lines }: Bill): Posting {
  const { standard } = chart
  const { hd_transno, hd_type1, hd_type2, hd_amount } = header
  const isSale = hd_type1 === 'AR'
  const isTill = header.hd_bilctrl_type === 'P'
  const sign = isSale ? 1 : -1
  const [total, rounding] = [exact(hd_amount), exact(header.hd_round)]
  const net = total.minus(header.hd_vat_amt).minus(header.hd_xtax).minus(rounding)
  const line = (account: number, amount: Big) => ({ account, amount: toPlaces(amount.times(sign), 2) })
  const own = isTill ? standard.bank : isSale ? standard.debtors : standard.creditors
  const usualTax = isSale ? standard.outputTax : standard.inputTax
  const taxes = splitTax(chart, { header, lines }, usualTax)
  return {
    ledger: isSale ? 'AR' : 'AP',
    type: isTill ? 'POS' : 'INV',
    date: header.hd_trandate,
    accountingDate: todayIn(chart.timeZone, new Date(header.hd_sys_add_date)),
    amount: hd_amount,
    reference: header.hd_refno,
    reference2: header.hd_yourno,
    description: header.hd_remark,
    userNo: header.hd_sys_last_mod_user,
    bill: { hd_transno, hd_type1, hd_type2 },
    lines: [
      line(header.hd_acc_no ?? own, total),
      line(isSale ? (chart.ofBillType[hd_type2] ?? standard.sales) : standard.purchases, net.neg()),
      ...[...taxes].flatMap(([account, amount]) =>
        amount.eq(0)
          ? []
          : { ...line(account, amount.neg()), taxGroups: nameTaxGroups(chart, lines, account, usualTax) },
      ),
      ...(rounding.eq(0) ? [] : [line(standard.rounding, rounding.neg())]),
    ],
    item: isTill
      ? undefined
      : { party: header.hd_customer, amount: hd_amount, term: header.hd_terms, salesman: header.hd_salesman },
    moves: movesOf({ header, lines }),
  }
}

/** What a bill's lines do to the stock. Who is paid for one has brought its goods back, such as empties: "4 x -20.00". */
export function movesOf({ header: { hd_type1, hd_store: store }, lines }: Bill): Move[] {
  const sign = hd_type1 === 'AR' ? -1 : 1
  return lines.flatMap(({ dt_prdcode: product, dt_qty, dt_amount }) =>
    store && product && dt_qty ? { store, product, quantity: sign * (dt_amount < 0 ? -Math.abs(dt_qty) : dt_qty) } : [],
  )
}

/** A bill's taxes by account. What its lines don't tell to the cent is rounded: the largest share takes the odd one. */
function splitTax({ ofTaxGroup }: Chart, { header, lines }: Bill, usual: number): Map<number, Big> {
  const shares = new Map([[usual, zero]])
  const add = (account: number, amount: Big) => shares.set(account, amount.plus(shares.get(account) ?? 0))
  taxesOf({ header, lines }).forEach((tax, at) => add(ofTaxGroup[lines[at]!.dt_vat_no ?? 0] ?? usual, tax))
  const [largest] = [...shares].reduce((one, other) => (other[1].abs().gt(one[1].abs()) ? other : one))
  for (const [account, share] of shares) shares.set(account, toCents(share))
  add(
    largest,
    [...shares.values()].reduce((left, share) => left.minus(share), exact(header.hd_vat_amt)),
  )
  return add(usual, exact(header.hd_xtax))
}

/** The tax groups of a bill that have this account: a change finds it by them, whatever account they have by then. */
function nameTaxGroups({ ofTaxGroup }: Chart, lines: Bill['lines'], account: number, usual: number): string | null {
  const groups = lines.flatMap(({ dt_vat_no: group }) =>
    group && (ofTaxGroup[group] ?? usual) === account ? group : [],
  )
  return [...new Set(groups)].join() || null
}

/** The tax of each line: as its document shared it out, or worked out for one of an older version. */
export function taxesOf({ header, lines }: Bill): Big[] {
  const shared = lines.map(({ dt_gross_vat_amount }) => exact(dt_gross_vat_amount))
  if (shared.reduce((sum, tax) => sum.plus(tax), zero).eq(header.hd_vat_amt)) return shared
  // At the till a bill's discount lowers every tax alike.
  const isLowered = header.hd_bilctrl_type === 'P' && header.hd_discount
  const kept = isLowered ? exact(header.hd_gross).minus(header.hd_discount).div(header.hd_gross) : 1
  return lines.map(({ dt_amount, dt_pvat_percent, dt_pvat_type }) =>
    taxOfAmount({ amount: exact(dt_amount), vat_rate: dt_pvat_percent, vat_type: dt_pvat_type }).times(kept),
  )
}
