/*
 * Orders and sells through the service's API in companies that have no store yet, or whose shops
 * close and open again, and checks which store the goods come from afterwards. One service serves
 * the whole run. The first two tests found a company each, so the literal numbers of debtors,
 * products and stores count from 1. The third opens an older company whose orders have had their
 * store taken away.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { stored } from '../../testing/bookkeeping.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { foundCompany } from '../../testing/foundCompany.ts'
import { lineOf } from '../../testing/openShop.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService()
})
afterAll(() => tested.close())

it('promises what was ordered before there was a store no second time, and takes no goods that had left by then', async () => {
  const admin = await foundCompany(tested, 'STORELESS')
  const create = (entity: string, record: Row) => stored(admin.put(`/api/${entity}/`, record))
  await create('Debtor', { dbtr_code: 'CAFE', dbtr_name1: 'Cafe', dbtr_term: 1 })
  await create('Product', { prdt_code: 'ROLL', prdt_name1: 'Roll', prdt_unit: 'PCS', prdt_price: 2.35 })
  const header = { hd_customer: 1, hd_trandate: '2026-06-20' }
  const order = (quantity: number) =>
    stored(
      admin.put('/api/OrderHeader/SalesOrder/Create', {
        ordHeader: { ...header, hd_type2: 'SO' },
        ordDetail: [lineOf(1, quantity, 2.35)],
      }),
    )
  const invoice = async (quantity: number) => {
    const sent = { billHeader: { ...header, hd_type2: 'INV' }, billDetail: [lineOf(1, quantity, 2.35)] }
    return (await stored(admin.put('/api/BillHeader/TaxInvoice/Create', sent)))[0]
  }
  // A row is the store's code, its balance, what is still on order and what that leaves, such as
  // 80 - 70 = 10.
  const stock = async () => {
    const { data } = await stored(admin.post('/api/Product/StockBalance', { prdt_no: 1 }))
    return data.rows.map((row: Row) => [row.st_code, row.prdt_bal, row.so_qty, row.availability])
  }
  await order(5)
  await order(100)
  // Of the 105 ordered 35 are delivered, so 70 stay open.
  const former = await invoice(35)
  // A store with flag 0 doesn't set off the search for open orders. It uses up number 1, though,
  // so the goods below move into store 2.
  await create('Store', { st_code: 'CLOSED', st_name1: 'Closed', st_flag: 0 })
  expect(await stock()).toEqual([])
  await create('Store', { st_code: 'MAIN', st_name1: 'Main' })
  await create('MercMovement', { move_date: '2026-06-21', move_store_no: 2, move_product_no: 1, move_qty: 80 })
  expect(await stock()).toEqual([['MAIN', 80, 70, 10]])
  // One less on the old invoice puts one back on order, 71, but adds nothing to the 80, because
  // that invoice has no store.
  await stored(
    admin.put('/api/BillHeader/TaxInvoice/Update', { billHeader: former, billDetail: [lineOf(1, 34, 2.35)] }),
  )
  expect(await stock()).toEqual([['MAIN', 80, 71, 9]])
  await invoice(20)
  // Another open store sets off the same search, but these orders have their store by now and stay
  // with MAIN.
  await create('Store', { st_code: 'SECOND', st_name1: 'Second' })
  expect(await stock()).toEqual([['MAIN', 60, 51, 9]])
  await expectBooksInOrder(tested, 'STORELESS')
})

it('tells whence goods are taken where the first shop closes and opens again, and which old orders a customer has again', async () => {
  const admin = await foundCompany(tested, 'SEASONAL')
  const put = (path: string, record: Row) => stored(admin.put(`/api/${path}`, record))
  await put('Debtor/', { dbtr_code: 'HOTEL', dbtr_name1: 'Hotel', dbtr_term: 1 })
  await put('Product/', { prdt_code: 'ICE', prdt_name1: 'Ice', prdt_unit: 'PCS', prdt_price: 4.15 })
  for (const st_code of ['KIOSK', 'DEPOT', 'YARD']) await put('Store/', { st_code, st_name1: st_code })
  const header = { hd_customer: 1, hd_trandate: '2026-06-21' }
  const sent = { ordHeader: { ...header, hd_type2: 'SO' }, ordDetail: [lineOf(1, 3, 4.15)] }
  await put('OrderHeader/SalesOrder/Create', sent)
  // Answers the first value of each notice, or undefined where the reply has no notice.
  const change = async (path: string, record: Row) =>
    (await put(path, record)).notice?.map(({ values }: Row) => Object.values(values as Row)[0])
  const taken = async () => {
    const invoice = { billHeader: { ...header, hd_type2: 'INV' }, billDetail: [lineOf(1, 1, 4.15)] }
    return (await put('BillHeader/TaxInvoice/Create', invoice))[0].hd_store
  }
  // Closing the second shop changes nothing for the first, so there is no notice.
  expect([await change('Store/2', { st_flag: 0 }), await taken()]).toEqual([undefined, 1])
  // KIOSK is number 1 and DEPOT is closed, so the next open one is YARD, number 3.
  expect([await change('Store/1', { st_flag: 0 }), await taken()]).toEqual([['YARD : YARD'], 3])
  expect(await change('Store/1', { st_tel: '04 123' })).toBeUndefined()
  // Two invoices of one have been taken off the order of three, so it is still open and the notice
  // says 1.
  expect(await change('Debtor/1', { dbtr_acc_active: 0 })).toEqual([1])
  expect(await change('Debtor/1', { dbtr_acc_active: 1 })).toEqual([1])
  expect([await change('Store/1', { st_flag: 1 }), await taken()]).toEqual([['KIOSK : KIOSK'], 1])
  // The third invoice has used up the order, so there is nothing left to tell.
  expect(await change('Debtor/1', { dbtr_acc_active: 0 })).toBeUndefined()
})

it('does the same for the open orders of an older company', async () => {
  const old = await openOldCompany(tested, sql`update company_900.ord_header set hd_store = null`)
  const orders = await old.rows(sql`select distinct hd_order_done, hd_store, dt_store from ord_header
    join ord_detail on (dt_transno, dt_type1, dt_type2) = (hd_transno, hd_type1, hd_type2)
    where hd_doc = 'AR-ORD' and hd_active = 1 order by 1`)
  // Orders that are done keep no store; only the open ones are given the first.
  expect(orders).toEqual([
    { hd_order_done: 0, hd_store: 1, dt_store: 1 },
    { hd_order_done: 1, hd_store: null, dt_store: null },
  ])
  await expectBooksInOrder(tested, 'Rimau Trading')
})
