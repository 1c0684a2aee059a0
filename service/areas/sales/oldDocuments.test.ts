/*
 * Runs a company with data of an older version through the update and checks that its books and
 * documents survive it. The setup opens one service and one old company, which both tests share,
 * so the second starts from what the first has changed. The first saves an invoice and an order
 * again through the API and compares their amounts; the second runs the update twice and looks at
 * the notification it leaves.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../../core/call.ts'
import { raw, sql } from '../../database/sql.ts'
import { today } from '../../testing/bookkeeping.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'
import { upgradeWhenUsed } from '../companies/upgradeCompany.ts'

let tested: TestService
let old: Awaited<ReturnType<typeof openOldCompany>>
// Invoice 1 gets 10 more on a line and in its gross, and 10 as discount, so what is owed stays the
// same. The product's yearly sales count these 10 in full, which the update has to take off again.
beforeAll(async () => {
  tested = await openTestService()
  // Its taxes were not lowered by the discount. Since then the rate has risen.
  old = await openOldCompany(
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
})
afterAll(() => tested.close())

test('Documents of the last version keep their amounts until a line, the discount or the debtor changes', async () => {
  // Their discounts were not yet taken off the sales of products.
  await expectBooksInOrder(tested, 'Rimau Trading')
  const bala = await old.signIn('bala')
  // Sends a document back as it was read, but for its date and reference. The amount of each line
  // goes along as promotion_price, the field in which a sent row carries it.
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
  // Read anew before each change, so that the second begins with the header that the first one
  // left.
  const readOrder = async () => (await bala.get('/api/OrderHeader/5/AR/SO/1')).body
  const ordered = (await bala.get('/api/OrderDetailInfo/5/AR/SO')).body.data
  // The tax stays 24, which is 6% of the full 400 and not of the 360 left after the discount: 400
  // - 40 + 24 = 384.
  expect(await changeOrder(await readOrder(), ordered)).toEqual(['PO 9', 40, 24, 384])
  const half = ordered.map((line: Row) => ({
    ...line,
    dt_qty: Number(line.dt_qty) / 2,
    dt_amount: Number(line.dt_amount) / 2,
  }))
  // Half the quantities are another sale, so the amounts are worked out anew: 200 less 10% is 180,
  // and 6% of it is 10.8. The debtor is the same, so his stored rate holds, though the table now
  // says 8.
  expect(await changeOrder(await readOrder(), half)).toEqual(['PO 9', 20, 10.8, 190.8])
  await expectBooksInOrder(tested, 'Rimau Trading')
})

test('The update names the last orders that were closed by what came back in exchange, once', async () => {
  // All three get a delivery at -15, but only the first should be named: the second has -15 on its
  // own lines, and the third is dated years back.
  const [closed, traded, past] = await old.rows<{ no: number; reference: string }>(sql`
    select hd_transno as no, hd_refno as reference from ord_header where hd_doc = 'AR-ORD' and hd_active = 1
    order by hd_transno limit 3`)
  // The second customer had ordered the exchange itself.
  await old.rows(sql`
    with dated as (update ord_header set hd_trandate = case hd_transno when ${past!.no} then '2020-01-02' else ${today()}::date end
        where hd_transno in (${closed!.no}, ${traded!.no}, ${past!.no}) and hd_doc = 'AR-ORD'),
      given as (update ord_detail set dt_amount = -15 where dt_transno = ${traded!.no} and dt_type1 = 'AR')
    insert into order_deliveries (dlv_type1, dlv_bill_no, dlv_bill_type, dlv_order_no, dlv_order_type, dlv_customer,
        dlv_product_no, dlv_free, dlv_qty, dlv_price)
      select dt_type1, 999, 'INV', dt_transno, dt_type2, 1, dt_prdcode, 0, 1, -15 from ord_detail
      where dt_type1 = 'AR' and dt_transno in (${closed!.no}, ${traded!.no}, ${past!.no})`)
  await old.rows(sql`update kestrova.companies set given = given || '{"mends": 5}' where id = ${old.company.id}`)
  // The schema's comment is set back in each round, but "mends" only once before them. The second
  // update thus meets what the first one left and must not add another notification.
  for (const _ of ['first', 'again']) {
    await old.rows(raw(`comment on schema ${old.company.schema} is 'older'`))
    await upgradeWhenUsed(tested.service)
    expect(
      await old.rows(sql`select noti_figures::jsonb as figures from notification_event
        where noti_type = 'Update' and noti_goto like '%SalesOrder%'`),
    ).toEqual([{ figures: { orders: closed!.reference } }])
  }
})
