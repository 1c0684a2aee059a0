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

test('An order opens to those who have its screens, not to the till', async () => {
  const [sales, cashier] = [await service.signIn('sales'), await service.signIn('cashier')]
  const [order] = (await sales.post('/api/OrderHeader/', { limit: 1 })).body.data.rows
  const key = `${order.hd_transno}/${order.hd_type1}/${order.hd_type2}`
  for (const path of [`/api/OrderHeader/${key}/${order.hd_customer}`, `/api/OrderDetailInfo/${key}`])
    expect([(await sales.get(path)).status, (await cashier.get(path)).status]).toEqual([200, 403])
})
