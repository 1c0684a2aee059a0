/*
 * Reads a session's closing figures in one request and turns them into labelled facts in three
 * sections, ready for screen and paper. Sums are made with exact decimals and become text only at
 * the end, so no rounding builds up between them.
 */
import { PosCashReg } from '../../../../common/actions/pos/posCashReg.ts'
import { exact } from '../../../../common/rules/decimal.ts'
import { resource } from '../../../core/resource.ts'
import { showMoney, showTime } from '../tillFigures.ts'
import type { Letterhead } from './receiptLines.ts'

/**
 * The value's type carries meaning: buildClosingReceipt takes a text in the later sections for an
 * amount and a number for a count.
 */
export type Fact = readonly [label: string, value: string | number]

/** A session as screen and paper tell it. */
export interface PosClosingReceipt extends Letterhead {
  /** Where and when, what was sold, and what the drawer held. */
  sections: readonly [Fact[], Fact[], Fact[]]
  /** Counted cash less what the drawer should hold. */
  different: string
  tally: 'Tally' | 'Not Tally'
}

/** Reads a session's figures and tallies them: the drawer should hold the float and the cash sales. */
export async function readClosing(tcr_no: number): Promise<PosClosingReceipt> {
  const { data } = await resource(PosCashReg).getClosingData({ tcr_no })
  // The results are told apart by their order alone, and the first row of each is used.
  const [[session], [cash], [card], [count], [counter], [company], [items], [bills]] = data
  const [float, counted] = [session.tcr_open_amt, exact(session.tcr_close_amt)]
  const cashSales = exact(cash.cash_total_sales)
  // With a float of 100, cash sales of 250 and 349.50 counted, the drawer should hold 350, the
  // cash without float is 249.50 and the difference is -0.50: "Not Tally".
  const total_amount = cashSales.plus(float)
  const total_sales_amt = cashSales.plus(exact(card.ccard_total_sales))
  const without_float_amt = counted.minus(float)
  const different = showMoney(counted.minus(total_amount).toFixed())
  // The tally compares the difference as shown, so one that rounds to 0.00 still tallies. "Closing
  // No" must stay the last fact of its section, as the receipt spaces the last one differently.
  return {
    ...company,
    ...counter,
    different,
    tally: different === '0.00' ? 'Tally' : 'Not Tally',
    sections: [
      [
        ['Store', counter.st_code],
        ['Counter', counter.cr_code],
        ['Open Time', showTime(session.tcr_opentime, session.timeZone)],
        ['Close Time', showTime(session.tcr_closetime, session.timeZone)],
        ['Operator', session.user_login_name],
        ...(session.closed_by ? [['Closed By', session.closed_by] as const] : []),
        ['Closing No', tcr_no],
      ],
      [
        ['Open Counter Amount', showMoney(float)],
        ['Total Transaction', count.total_trn_count],
        ['Total Sales', total_sales_amt.toFixed(2)],
        ['Cash Sales', cashSales.toFixed(2)],
        ['Cash Sales Transaction', cash.cash_trn_count],
        ['Credit Card Sales', showMoney(card.ccard_total_sales)],
        ['Credit Card Transaction', card.ccard_trn_count],
        ['Total Item Discount', showMoney(items.total_item_discount)],
        ['Total Bill Discount', showMoney(bills.total_bill_discount)],
      ],
      [
        ['Total Amount', total_amount.toFixed(2)],
        ['Closing Amount', counted.toFixed(2)],
        ['Without Float Amount', without_float_amt.toFixed(2)],
        ['Different', different],
      ],
    ],
  }
}
