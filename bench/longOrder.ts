/*
 * Times single key presses in a sales order that is first lengthened in the database and then
 * opened in the page. The discount of the bill is typed first, then the quantities of three lines.
 * All the times go into one list, which gives one figure.
 */
import type { Page } from 'playwright-core'
import { open, timeReaction } from './browser.ts'
import { type Figure, percentile95 } from './measure.ts'
import type { BenchService } from './startService.ts'

/** Changing an order of 1,000 lines: each figure typed makes the totals anew. */
export async function measureLongOrder(page: Page, service: BenchService): Promise<Figure[]> {
  let path = ''
  await service.inDatabase(async (client) => {
    // `is distinct from 1` also takes orders where the mark is null. The order of the columns
    // matters, as their values become the path in just this order.
    const { rows } = await client.query(`select hd_transno, hd_type1, hd_type2, hd_customer from ord_header
      where hd_doc = 'AR-ORD' and hd_order_done is distinct from 1 and hd_transno < 900000000 order by hd_transno desc
        limit 1`)
    path = `/Inventory/Transaction/SalesOrder/${Object.values(rows[0]).join('/')}`
    // Copies one line with all its columns through JSON and replaces just the sequence number,
    // with 1001 to 2000, so no column has to be listed.
    await client.query(
      `insert into ord_detail select (jsonb_populate_record(null::ord_detail,
        to_jsonb(line) || jsonb_build_object('dt_transeqno', 1000 + n))).*
      from (select * from ord_detail where dt_transno = $1 limit 1) line, generate_series(1, 1000) n`,
      [rows[0].hd_transno],
    )
  })
  await open(page, path)
  await page.getByRole('button', { name: 'ORDERS' }).click()
  const discount = page.getByRole('textbox', { name: 'Bill Discount%' })
  const times: number[] = []
  const type = async (text: string) => {
    // One time for each character: "4.5" gives three. The discounts make seven times and the
    // quantities nine.
    for (const key of text) times.push(await timeReaction(page, () => page.keyboard.press(key)))
  }
  for (const percent of ['3', '12', '4.5', '7']) {
    // Emptying the field isn't timed, and without it the new figure would join the old one.
    await discount.fill('')
    await discount.focus()
    await type(percent)
  }
  for (const place of [0, 5, 10]) {
    await page.locator('tbody button').nth(place).click()
    const quantity = page.getByRole('dialog').getByRole('textbox', { name: 'Qty' })
    await quantity.fill('')
    await quantity.focus()
    await type('123')
    await page.getByRole('dialog').getByText('Close', { exact: true }).click()
    // What was typed is not to be kept.
    await page.getByRole('button', { name: 'Yes', exact: true }).click()
    // The next round looks for a dialog again, so this one must be gone first.
    await quantity.waitFor({ state: 'detached' })
  }
  return [{ name: 'Changing an order of 1,000 lines', value: percentile95(times), unit: 'ms', limit: { most: 100 } }]
}
