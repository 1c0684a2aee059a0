import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { computeTotals } from '../../../common/rules/computeTotals.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { readSettings } from '../../areas/sales/readBasis.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let test: TestService
beforeAll(async () => {
  test = await openTestService()
})
afterAll(() => test.close())

interface Head {
  hd_type2: string
  hd_percent: number
  figures: number[]
  lines: {
    dt_amount: number
    dt_pvat_percent: number
    dt_pvat_type: string
    dt_discountable: number
    dt_taxable: number
  }[]
}

describe.each(['Kestrova Trading', 'Kestrova Retail'])('the past of %s', (company) => {
  const schema = () => test.service.companies.list('DEMO').find(({ name }) => name === company)!.schema
  const rows = <T>(query: Sql) => test.service.database.transaction(schema(), (db) => db.rows<T>(query))

  it('has the totals that the rules compute', async () => {
    const settings = await test.service.database.transaction(schema(), readSettings)
    const wrong: unknown[] = []
    const kinds = [sql`ord_header join ord_detail`, sql`bill_header join bill_detail`]
    for (const kind of kinds) {
      const documents = await rows<Head>(sql`
        select hd_type2, hd_percent, json_build_array(hd_gross, hd_discount, hd_vat_amt, hd_tax, hd_round,
          hd_amount) as figures, json_agg(dt.* order by dt_transeqno) as lines
        from ${kind} dt on dt_transno = hd_transno and dt_type1 = hd_type1 and dt_type2 = hd_type2
        where hd_type2 <> 'POS' group by hd_doc, hd_transno, hd_type1, hd_type2`)
      expect(documents.length).toBeGreaterThan(20)
      for (const { hd_type2, hd_percent, figures, lines } of documents) {
        const taxed = lines.map((line) => ({
          price: line.dt_amount,
          vat_rate: line.dt_pvat_percent,
          vat_type: line.dt_pvat_type,
          prdt_discountable: line.dt_discountable,
          prdt_taxable: line.dt_taxable,
        }))
        const isExact = hd_type2 === 'PINV'
        const billTax = isExact ? null : settings.billTax
        const totals = computeTotals(taxed, { ...settings, billTax, isExact }, hd_percent)
        const computed = [
          totals.subTotal,
          totals.total_bill_discount_amt,
          billTax === null ? totals.vatTotal : 0,
          totals.total_SST_amt,
          totals.roundTotal,
          totals.netTotal,
        ]
        if (computed.join() !== figures.join()) wrong.push({ hd_type2, computed, figures })
      }
    }
    expect(wrong).toEqual([])
  })

  it('leaves no number out and no store with less than nothing', async () => {
    const series = await rows<{ count: number; highest: number; last: number }>(sql`
      select count(*) as count, max(hd_transno) as highest, (select bilctrl_cur_no from bill_control
        where bilctrl_doc = hd_doc and bilctrl_name = hd_type2) as last
      from (select hd_doc, hd_type2, hd_transno from ord_header union all select hd_doc, hd_type2, hd_transno
        from bill_header) documents
      where hd_transno < 900000000 group by hd_doc, hd_type2`)
    expect(series.length).toBeGreaterThanOrEqual(3)
    for (const { count, highest, last } of series) expect([highest, last]).toEqual([count, count])

    const [stock] = await rows(sql`
      select min(summst_prdt_stock) >= 0 as is_sound, (select count(*) from (
        select from (select distinct on (summst_store_no, summst_prdt_no) * from summary_prdt_movement_by_store
          order by summst_store_no, summst_prdt_no, summst_date desc) last
        where summst_prdt_stock <> (select coalesce(sum(move_qty), 0) from merc_movement
          where move_store_no = summst_store_no and move_product_no = summst_prdt_no)) differing) as differing
      from summary_prdt_movement_by_store`)
    expect(stock).toEqual({ is_sound: true, differing: 0 })
  })

  it('ends with orders under way, whose customers can still buy', async () => {
    const over = await rows(
      sql`select hd_customer from ord_header join debtormst on dbtr_no = hd_customer
        where hd_doc = 'AR-ORD' and hd_active = 1 and hd_order_done = 0 and dbtr_limit > 0
        group by hd_customer, dbtr_limit having sum(hd_amount) > dbtr_limit / 2`,
    )
    expect(over).toEqual([])
    const [lines] = await rows(
      sql`select count(*) as wrong from ord_header join ord_detail on dt_transno = hd_transno and dt_type2 = hd_type2
        where dt_backorder <> case hd_order_done when 1 then 0 else dt_qty end
        and (dt_transeqno > 1 or dt_backorder <> 0)`,
    )
    expect(lines).toEqual({ wrong: 0 })
  })
})

it('has documents that wait for the office, and products behind every value of the catalogue', async () => {
  const [sales, accounts] = await Promise.all([test.signIn('sales'), test.signIn('accounts')])
  const { data: requests } = (await accounts.get('/api/BillRequestApproval/GetListing')).body
  expect(requests).toHaveLength(3)
  for (const request of requests)
    expect((await accounts.put('/api/BillRequestApproval/updateApproveStatus', request)).status).toBe(200)
  await expectBooksInOrder(test)

  const empty: unknown[] = []
  for (const [place, name] of ['Group', 'Category', 'Brand', 'Model', 'Color'].entries()) {
    const { data: values } = (await sales.get(`/api/Inventory${name}/GetInv${name}`)).body
    expect(values.length).toBeGreaterThan(1)
    for (const value of values) {
      const path = [0, 0, 0, 0, 0].with(place, Object.values<number>(value)[0]!).join('/')
      if (!(await sales.get(`/api/Product/ProductGroupList/${path}`)).body.data.length) empty.push(value)
    }
  }
  expect(empty).toEqual([])
})
