import { expect, it, vi } from 'vitest'
import { notices } from '../../core/notices.ts'
import { observeScreen } from '../../core/screen.ts'
import { withRealService } from '../../testing/withRealService.ts'
import DocumentEntryCtrl from './DocumentEntryCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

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
  const keys = ['hd_transno', 'hd_type1', 'hd_type2', 'hd_customer']
  const params = Object.fromEntries(keys.map((key) => [key, String(order[key])]))
  const path = ['/Inventory/Transaction/SalesOrder', ...Object.values(params)].join('/')
  const screen = observeScreen(new DocumentEntryCtrl({ path, params, keys, member: 'SalesOrder' }))
  await screen.open()
  screen.close()
  expect([notices.current?.text, location.hash]).toEqual([undefined, ''])
  expect([screen.debtor?.dbtr_no, screen.totals.netTotal]).toEqual([order.hd_customer, order.hd_amount])
})
