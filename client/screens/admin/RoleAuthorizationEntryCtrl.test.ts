import { expect, it, vi } from 'vitest'
import { entryRoutes } from '../../../common/rules/approvalRequests.ts'
import { observeScreen } from '../../core/screen.ts'
import { withRealService } from '../../testing/withRealService.ts'
import type { AuthTreeNode, ParsedRoute } from './nestedSet.ts'
import RoleAuthorizationEntryCtrl from './RoleAuthorizationEntryCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

async function openRole(name: string) {
  await real.signIn('admin')
  const admin = await real.test.signIn('admin')
  const [found] = (await admin.post('/api/Role', { role_name1: name })).body.data.rows
  const { role_no } = found ?? (await admin.put('/api/Role', { role_name1: name })).body
  const params = { role_no: String(role_no), role_name1: name }
  const screen = observeScreen(new RoleAuthorizationEntryCtrl({ path: '/', params, keys: ['role_name1', 'role_no'] }))
  await screen.open()
  const routesOf = (nodes: readonly AuthTreeNode[]): ParsedRoute[] =>
    nodes.flatMap(({ route, nodes: below = [] }) => [route, ...routesOf(below)])
  const find = (path: string) => routesOf(screen.roleAuths).find(({ route_path }) => route_path === path)!
  const show = (path: string) => [screen.isChecked(find(path)), screen.isOnlyRead(find(path))]
  const tick = (path: string, isChecked: boolean) => screen.setChecked(find(path), isChecked)
  return { screen, show, tick }
}

it('gives a standard role a screen back as it had it, and says that it is only read', async () => {
  const product = '/Inventory/Master/Product'
  const { screen, show, tick } = await openRole('Sales')
  expect(show(product)).toEqual([true, true])
  tick(product, false)
  await screen.update()
  expect(show(product)[0]).toBe(false)
  tick(product, true)
  expect(show(product)).toEqual([true, true])
  await screen.update()
  const sales = await real.test.signIn('sales')
  expect([show(product), (await sales.put('/api/Product/1', { prdt_price: 1 })).status]).toEqual([[true, true], 403])
})

it('ticks along what a screen needs with the menus above, only to be read where that is enough', async () => {
  const { screen, show, tick } = await openRole('Supervisor')
  const cart = '/Inventory/Transaction/CartOrder'
  tick('/Approval/Transaction/ApproverLeaveListing', true)
  tick(cart, true)
  const all = () =>
    [entryRoutes[1], '/Approval', '/Inventory/Transaction/SalesOrder', `${cart}/ListOfProducts`].map(show)
  const [full, readOnly] = [
    [true, false],
    [true, true],
  ]
  expect(all()).toEqual([full, full, full, readOnly])
  await screen.update()
  expect([all(), screen.hasChanges]).toEqual([[full, full, full, readOnly], false])
})
