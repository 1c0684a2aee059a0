import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService()
})
afterAll(() => tested.close())

test('Documents of the last version keep their amounts until a line, the discount or the debtor changes', async () => {
  // Its taxes were not lowered by the discount. Since then the rate has risen.
  const old = await openOldCompany(
    tested,
    sql`with order_5 as (update company_900.ord_header set hd_percent = 10, hd_discount = 40, hd_amount = 384
        where hd_transno = 5),
      dearer as (update company_900.bill_detail set dt_amount = dt_amount + 10
        where dt_transno = 1 and dt_type2 = 'INV' and dt_transeqno = 1),
      discounted as (update company_900.bill_header set hd_gross = hd_gross + 10, hd_discount = 10
        where hd_transno = 1 and hd_type2 = 'INV'),
      counted as (update company_900.product_years set dt_nett = dt_nett + 10
        where dt_prdcode = 1 and dt_year = 2026 and dt_type1 = 'AR' and dt_active = 1)
      update company_900.vatmst set vat_rate = 8 where vat_rate = 6`,
  )
  // Their discounts were not yet taken off the sales of products.
  await expectBooksInOrder(tested, 'Rimau Trading')
  const bala = await old.signIn('bala')
  const change = async (header: Row, lines: Row[], address: string, names: [string, string]) => {
    const answer = await bala.put(address, {
      [names[0]]: { ...header, hd_trandate: '2026-12-27', hd_yourno: 'PO 9' },
      [names[1]]: lines.map((line) => ({ ...line, promotion_price: line.dt_amount })),
    })
    expect(answer.status, JSON.stringify(answer.body)).toBe(200)
    const { hd_yourno, hd_discount, hd_vat_amt, hd_amount } = answer.body[0]
    return [hd_yourno, hd_discount, hd_vat_amt, hd_amount]
  }
  const changeOrder = (header: Row, lines: Row[]) =>
    change(header, lines, '/api/OrderHeader/SalesOrder/Update', ['ordHeader', 'ordDetail'])

  const invoice = (await bala.get('/api/BillHeader/2/AR/INV/2')).body
  const billed = (await bala.get('/api/BillDetailInfo/2/AR/INV')).body.data
  const changed = await change(invoice, billed, '/api/BillHeader/TaxInvoice/Update', ['billHeader', 'billDetail'])
  expect(changed).toEqual(['PO 9', 0, 0.6, 50.8])
  const readOrder = async () => (await bala.get('/api/OrderHeader/5/AR/SO/1')).body
  const ordered = (await bala.get('/api/OrderDetailInfo/5/AR/SO')).body.data
  expect(await changeOrder(await readOrder(), ordered)).toEqual(['PO 9', 40, 24, 384])
  const half = ordered.map((line: Row) => ({
    ...line,
    dt_qty: Number(line.dt_qty) / 2,
    dt_amount: Number(line.dt_amount) / 2,
  }))
  expect(await changeOrder(await readOrder(), half)).toEqual(['PO 9', 20, 10.8, 190.8])
  await expectBooksInOrder(tested, 'Rimau Trading')
})
