import { expect, it, vi } from 'vitest'
import { sentHeader } from '../../../common/actions/sales/inventSalesOrder.ts'
import { notices } from '../../core/notices.ts'
import { observeScreen } from '../../core/screen.ts'
import { addParty, stored, today } from '../../testing/bookkeeping.ts'
import { withRealService } from '../../testing/withRealService.ts'
import DocumentEntryCtrl from './DocumentEntryCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

const keys = ['hd_transno', 'hd_type1', 'hd_type2', 'hd_customer']

async function openStored(member: 'SalesOrder' | 'TaxInvoice', document: Record<string, unknown>) {
  const params = Object.fromEntries(keys.map((key) => [key, String(document[key])]))
  const path = [`/Inventory/Transaction/${member}`, ...Object.values(params)].join('/')
  const screen = observeScreen(new DocumentEntryCtrl({ path, params, keys, member }))
  await screen.open()
  return screen
}

it('lets only the reference of a paid invoice and whom it names be corrected, and names the receipt, until that releases it', async () => {
  const admin = await real.test.signIn('admin')
  const debtor = await addParty(admin, 'Debtor')
  const billHeader = { hd_type2: 'INV', hd_customer: debtor.no, hd_trandate: today() }
  const billDetail = [{ dt_prdcode: 1, dt_qty: 1, dt_price: 100, promotion_price: 100 }]
  const [invoice] = await stored(admin.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail }))
  await real.signIn('sales')
  expect((await openStored('TaxInvoice', invoice)).isFixed).toBe(false)

  const open = await debtor.open()
  const [payer] = await stored(debtor.receipt(String(open[0]!.total), open))
  const screen = await openStored('TaxInvoice', invoice)
  expect([screen.isFixed, screen.settlement]).toEqual([true, expect.stringContaining(payer.ra_post_ref)])
  const fields = [...screen.kind.debtorFields, ...screen.kind.generalFields]
  expect(fields.filter((field) => !screen.isFieldFixed(field))).toEqual(['address', 'hd_yourno'])
  Object.assign(screen.header, { hd_yourno: 'PO 77', hd_name1: 'Gaharu Lane Sdn Bhd' })
  await screen.submitForm('begin')
  screen.close()
  const path = `/api/BillHeader/${invoice.hd_transno}/AR/INV/${debtor.no}`
  const corrected = await stored(admin.get(path))
  expect(corrected).toMatchObject({
    hd_yourno: 'PO 77',
    hd_name1: 'Gaharu Lane Sdn Bhd',
    hd_amount: invoice.hd_amount,
    knockedOffBy: payer.ra_post_ref,
  })
  await stored(debtor.receipt('1', [], { ra_no: payer.ra_no }))
  expect((await openStored('TaxInvoice', invoice)).isFixed).toBe(false)
})

it.each([
  ['SalesOrder', 'Order', 'ord', 'SO'],
  ['TaxInvoice', 'Bill', 'bill', 'INV'],
] as const)('saves a %s again with every text in its own place', async (member, entity, key, hd_type2) => {
  const admin = await real.test.signIn('admin')
  const texts = Object.entries(sentHeader).flatMap(([field, type]) =>
    type === 'text?' ? [[field, `Own ${field}`]] : [],
  )
  const { no } = await addParty(admin, 'Debtor')
  const header = { ...Object.fromEntries(texts), hd_type2, hd_customer: no, hd_trandate: today(), hd_salesman: 2 }
  const heading = { dt_prdcode: 0, dt_qty: 0, dt_desc: 'For gate 3' }
  const lines = [heading, { dt_prdcode: 1, dt_qty: 1, dt_price: 100, promotion_price: 100 }]
  const sent = { [`${key}Header`]: header, [`${key}Detail`]: lines }
  const [document] = await stored(admin.put(`/api/${entity}Header/${member}/Create`, sent))
  await real.signIn('sales')
  const screen = await openStored(member, document)
  await screen.submitForm('begin')
  const { hd_transno } = document
  const saved = await stored(admin.get(`/api/${entity}Header/${hd_transno}/AR/${hd_type2}/${no}`))
  expect(saved.hd_match_id).not.toBe(document.hd_match_id)
  expect(saved).toMatchObject(header)
  const { data } = await stored(admin.get(`/api/${entity}DetailInfo/${hd_transno}/AR/${hd_type2}`))
  expect(data).toMatchObject([
    { dt_desc: 'For gate 3', dt_prdcode: null },
    { dt_prdcode: 1, dt_amount: 100 },
  ])
  screen.close()
})

it('shows what invoices have delivered of an order since it was opened, but changes nothing under whoever types', async () => {
  const admin = await real.test.signIn('admin')
  const { no } = await addParty(admin, 'Debtor')
  const sell = (dt_qty: number, hd_type2 = 'INV', path = 'BillHeader/TaxInvoice', key = 'bill') =>
    stored(
      admin.put(`/api/${path}/Create`, {
        [`${key}Header`]: { hd_type2, hd_customer: no, hd_trandate: today() },
        [`${key}Detail`]: [{ dt_prdcode: 1, dt_qty, dt_price: 100 }],
      }),
    )
  const [order] = await sell(4, 'SO', 'OrderHeader/SalesOrder', 'ord')
  await real.signIn('sales')
  const screen = await openStored('SalesOrder', order)
  const line = screen.lines.rows[0]!
  await sell(3)
  screen.lines.replace(line, { ...line, dt_userdefine1: 'Gate 3' })
  await screen.followStored()
  expect(screen.lines.rows).toMatchObject([{ dt_userdefine1: 'Gate 3', delivered_qty: 0 }])
  screen.lines.replace(screen.lines.rows[0]!, line)
  await screen.followStored()
  expect([screen.lines.rows, screen.isReadOnly]).toMatchObject([
    [{ qty: 4, delivered: 'partly', delivered_qty: 3 }],
    false,
  ])
  await sell(1)
  await screen.followStored()
  expect([screen.isReadOnly, notices.current]).toEqual([true, undefined])
  screen.close()
})

it('opens an order whatever became of the records that it names', async () => {
  const admin = await real.test.signIn('admin')
  const [order] = (await admin.post('/api/OrderHeader/', { limit: 1 })).body.data.rows
  const gone = { debtormst: 'dbtr', productmst: 'prdt', storemst: 'st', vatmst: 'vat', termmst: 'term' }
  await real.test.service.database.script(
    [
      'set local search_path = company_1',
      'update ord_header set hd_delto = 999999, hd_salesman = 999999',
      ...Object.entries(gone).map(([table, prefix]) => `update ${table} set ${prefix}_sys_delete_flag = 1`),
    ].join(';'),
  )
  await real.signIn('admin')
  const screen = await openStored('SalesOrder', order)
  screen.close()
  expect([notices.current?.text, location.hash]).toEqual([undefined, ''])
  expect([screen.debtor?.dbtr_no, screen.totals.netTotal]).toEqual([order.hd_customer, order.hd_amount])
})
