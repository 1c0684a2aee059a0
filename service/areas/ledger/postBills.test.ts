/*
 * Posts made-up bills into the books of a test company and reads back what the tables then hold.
 * The first test checks how a bill's total, taxes and rounding spread over the accounts, the
 * second how moves carry through the daily stock. Both build their bills with billOf and work
 * within inBooks, which runs them in one transaction.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'
import { type Bill, postBills, takeBackBill } from './postBills.ts'

let test: TestService
beforeAll(async () => {
  test = await openTestService()
})
afterAll(() => test.close())

const inBooks = <T>(work: (db: Db) => Promise<T>) =>
  test.service.database.transaction(test.service.companies.list('DEMO')[0]!.schema, work)

/**
 * Gives every bill a number of its own, since the books find a bill's posting by its key.
 */
let count = 0
/**
 * Builds a bill from defaults; whatever a test hands in for the header or a line wins over them.
 */
function billOf(header: Partial<Bill['header']>, ...lines: Partial<Bill['lines'][number]>[]): Bill {
  const untaxed = { dt_vat_no: null, dt_pvat_type: 'Exclude', dt_pvat_percent: 0, dt_gross_vat_amount: 0 }
  return {
    header: {
      hd_transno: 9_000_000 + ++count,
      hd_type1: 'AR',
      hd_type2: 'INV',
      hd_bilctrl_type: 'I',
      hd_refno: 'X',
      hd_yourno: null,
      hd_remark: null,
      hd_customer: 2,
      hd_acc_no: null,
      hd_terms: null,
      hd_salesman: null,
      hd_trandate: '2020-01-10',
      hd_store: 1,
      hd_gross: 0,
      hd_discount: 0,
      hd_amount: 0,
      hd_vat_amt: 0,
      hd_xtax: 0,
      hd_round: 0,
      hd_sys_add_date: '2020-01-10T20:00:00Z',
      hd_sys_last_mod_user: 1,
      ...header,
    },
    lines: lines.map((line) => ({ dt_prdcode: null, dt_qty: 1, dt_amount: 0, ...untaxed, ...line })),
  }
}

// Each row has a name, the header, the expected debit less credit by account code, and the taxes
// written on the two lines, if any. In the first, 0.51 and 3.02 are a cent more than 3.52, so the
// larger share drops to 3.01. In the discounted one, 0.40 and 2.41 are a cent short, so it rises
// to 2.42.
it.each([
  // 0.505 and 3.015 of tax are 3.52 together, but 0.51 and 3.02 each.
  [
    'an invoice',
    { hd_amount: 43.75, hd_vat_amt: 3.52, hd_round: -0.02 },
    { '300-000': 43.75, '500-000': -40.25, '410-000': -0.51, '420-000': -3.01, '530-000': 0.02 },
  ],
  [
    'an invoice taxed as a whole',
    { hd_amount: 42.65, hd_xtax: 2.42, hd_round: -0.02 },
    { '300-000': 42.65, '500-000': -40.25, '420-000': -2.42, '530-000': 0.02 },
  ],
  ['a refund at the till', { hd_bilctrl_type: 'P', hd_amount: -40.25 }, { '310-000': -40.25, '500-000': 40.25 }],
  // A fifth less of each tax: 0.404 and 2.412.
  [
    'a discounted bill of the till',
    { hd_bilctrl_type: 'P', hd_gross: 40.25, hd_discount: 8.05, hd_amount: 35, hd_vat_amt: 2.82, hd_round: -0.02 },
    { '310-000': 35, '500-000': -32.2, '410-000': -0.4, '420-000': -2.42, '530-000': 0.02 },
  ],
  [
    'a purchase',
    { hd_type1: 'AP', hd_amount: 43.75, hd_vat_amt: 3.52, hd_round: -0.02 },
    { '400-000': -43.75, '600-000': 40.25, '410-000': 0.51, '350-000': 3.01, '530-000': -0.02 },
  ],
  [
    'an exchange whose taxes cancel each other out',
    { hd_bilctrl_type: 'P', hd_amount: 4.2 },
    { '310-000': 4.2, '500-000': -4.2, '410-000': -0.6, '420-000': 0.6 },
    [0.6, -0.6],
  ],
])('posts %s, the odd cent of tax going to the largest share', async (_, header, expected, [own, usual] = [0, 0]) => {
  const lines = await inBooks(async (db) => {
    // Gives tax group 1 its own account, so that the two lines' taxes land on different ones; the
    // second line names no group and falls to the usual account.
    await db.run(
      sql`update vatmst set vat_acno = (select acct_no from accountmst where acct_code = '410-000') where vat_no = 1`,
    )
    // Where these taxes don't add up to the header's hd_vat_amt, taxesOf works them out from the
    // percentages instead.
    const taxed = [
      { dt_amount: 10.1, dt_vat_no: 1, dt_pvat_percent: 5, dt_gross_vat_amount: own },
      { dt_amount: 30.15, dt_pvat_percent: 10, dt_gross_vat_amount: usual },
    ]
    await postBills(db, [billOf(header, ...taxed)])
    return db.rows(sql`select acct_code, lg_debit - lg_credit as amount, lg_sysdate from ledger_detail
      join accountmst on acct_no = lg_acno where lg_transno = (select max(hd_transno) from ledger_header)`)
  })
  // Compares the whole set of accounts, so a line too many fails as well, such as one for a tax of
  // 0.
  expect(Object.fromEntries(lines.map(({ acct_code, amount }) => [acct_code, amount]))).toEqual(expected)
  // The first save at 20:00 UTC on the 10th is already the 11th in the company's time zone.
  expect(lines[0]!.lg_sysdate).toBe('2020-01-11')
})

it('carries a back-dated move, and its taking back, into the stock of every later day', async () => {
  const moved = (hd_trandate: string, dt_qty: number, hd_type1 = 'AR') =>
    billOf({ hd_trandate, hd_type1 }, { dt_prdcode: 99_999, dt_qty })
  const stock = async (db: Db) =>
    (
      await db.rows(sql`select summst_prdt_stock from summary_prdt_movement_by_store
        where summst_prdt_no = 99999 order by summst_date`)
    ).map((row) => row.summst_prdt_stock)
  await inBooks(async (db) => {
    // Two sales on the same day share one row of stock: 10, then 8.5.
    await postBills(db, [moved('2020-01-01', 10, 'AP'), moved('2020-01-20', 1), moved('2020-01-20', 0.5)])
    const late = moved('2020-01-05', 3)
    await postBills(db, [late, moved('2020-01-25', 2)])
    // The 3 sold on the 5th add a row of 7 and lower the 20th from 8.5 to 5.5; the 25th ends at
    // 3.5.
    expect(await stock(db)).toEqual([10, 7, 5.5, 3.5])
    await takeBackBill(db, late.header)
    // The row of the 5th stays, now with the 10 carried over from the 1st, and the later days rise
    // by 3.
    expect(await stock(db)).toEqual([10, 10, 8.5, 6.5])
  })
})
