/*
 * Checks over the API what users of the standard roles may reach, by comparing the status codes of
 * their calls. One service serves all tests, so what one of them stores is still there for the
 * next.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
beforeAll(async () => {
  service = await openTestService()
})
afterAll(() => service.close())

test.each(['staff', 'cashier', 'sales', 'hr'])('%s is not told the sign-in names of others', async (login) => {
  expect((await (await service.signIn(login)).get('/api/SelectOptions/User')).status).toBe(403)
})

test('A till knows the customer to whom its store sells, and no other', async () => {
  const [sales, cashier, admin] = [
    await service.signIn('sales'),
    await service.signIn('cashier'),
    await service.signIn('admin'),
  ]
  const { dbtr_no: own } = (await admin.get('/api/mobilePOSStoreMappingList')).body.data[0]
  // A customer made just now belongs to no store, so the till must not find it.
  const { dbtr_no: other } = (
    await admin.put('/api/Debtor/', { dbtr_code: 'ZNEIGHBOUR', dbtr_name1: 'Neighbour', dbtr_term: 1 })
  ).body
  const paths = [`Debtor/WithTaxGroup/${own}`, `Debtor/WithTaxGroup/${other}`, 'InventorySelectOptions/Debtor']
  const seenBy = (who: typeof sales) => Promise.all(paths.map(async (path) => (await who.get(`/api/${path}`)).status))
  // The till gets 404 for the neighbour, as if there were none, but 403 for the list, which is
  // closed to it altogether.
  expect([await seenBy(sales), await seenBy(cashier)]).toEqual([
    [200, 200, 200],
    [200, 404, 403],
  ])
})

test('An order opens to those who have its screens, not to the till', async () => {
  const [sales, cashier] = [await service.signIn('sales'), await service.signIn('cashier')]
  const [order] = (await sales.post('/api/OrderHeader/', { limit: 1 })).body.data.rows
  const key = `${order.hd_transno}/${order.hd_type1}/${order.hd_type2}`
  // Sales has '/Inventory/Transaction' in full among its standard paths; Cashier has no path that
  // covers it.
  for (const path of [`/api/OrderHeader/${key}/${order.hd_customer}`, `/api/OrderDetailInfo/${key}`])
    expect([(await sales.get(path)).status, (await cashier.get(path)).status]).toEqual([200, 403])
})
