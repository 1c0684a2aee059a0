/*
 * Ticks and unticks routes of a role on the authorization screen and checks, before and after
 * saving, which boxes are ticked and which can only be read. `openRole` supplies an opened screen
 * with helpers that address routes by path. Some tests also call the service directly, to see a
 * right refused or to set one that the screen itself would not set.
 */
import { expect, it, vi } from 'vitest'
import { entryRoutes } from '../../../common/rules/approvalRequests.ts'
import { userSetup } from '../../../common/routes/userSetup.ts'
import { observeScreen } from '../../core/screen.ts'
import { withRealService } from '../../testing/withRealService.ts'
import type { AuthTreeNode, ParsedRoute } from './nestedSet.ts'
import RoleAuthorizationEntryCtrl from './RoleAuthorizationEntryCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

async function openRole(name: string) {
  await real.signIn('admin')
  // A second session as admin, for requests made beside the screen.
  const admin = await real.test.signIn('admin')
  const [found] = (await admin.post('/api/Role', { role_name1: name })).body.data.rows
  // A role that isn't found is created, so a test may name a standard role or a new one.
  const { role_no } = found ?? (await admin.put('/api/Role', { role_name1: name })).body
  const params = { role_no: String(role_no), role_name1: name }
  const screen = observeScreen(new RoleAuthorizationEntryCtrl({ path: '/', params, keys: ['role_name1', 'role_no'] }))
  await screen.open()
  // Flattens the tree, each route before those below it.
  const routesOf = (nodes: readonly AuthTreeNode[]): ParsedRoute[] =>
    nodes.flatMap(({ route, nodes: below = [] }) => [route, ...routesOf(below)])
  // Searched anew at every call, because saving reloads the screen and replaces the route objects.
  const find = (path: string) => routesOf(screen.roleAuths).find(({ route_path }) => route_path === path)!
  // The pair reads: is ticked, can only be read. Ticked with full rights is [true, false].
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
  // Read-only already shows before saving: a box ticked directly has no `needed`, so the right
  // comes from the route's stored `role_permission`.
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
  // None of these four was ticked directly; they come along as needed screens or as menus above.
  // Menus carry no needed right and so show as full.
  const all = () =>
    [entryRoutes[1], '/Approval', '/Inventory/Transaction/SalesOrder', `${cart}/ListOfProducts`].map(show)
  const [full, readOnly] = [
    [true, false],
    [true, true],
  ]
  expect(all()).toEqual([full, full, full, readOnly])
  await screen.update()
  // The same picture after saving shows that the rights sent were those displayed, and the reload
  // has dropped the pending changes.
  expect([all(), screen.hasChanges]).toEqual([[full, full, full, readOnly], false])
})

it('gives a form to be written by its own tick and to be read by that of its listing, whatever the role had before', async () => {
  const order = '/Inventory/Transaction/SalesOrder'
  const { screen, show, tick } = await openRole('Trainee')
  // Returns the state of the order form, whichever box was ticked.
  const save = async (path: string, isChecked: boolean) => {
    tick(path, isChecked)
    await screen.update()
    return show(order)
  }
  const [full, readOnly] = [
    [true, false],
    [true, true],
  ]
  expect(await save(`${order}Listing`, true)).toEqual(readOnly)
  // Taken away first, since ticking a box that is already stored as ticked records no change.
  await save(order, false)
  expect(await save(order, true)).toEqual(full)
  // Both are removed after the form could be written, so the last step proves that the earlier
  // right doesn't come back with the listing.
  await save(order, false)
  await save(`${order}Listing`, false)
  expect(await save(`${order}Listing`, true)).toEqual(readOnly)
})

it('lets whoever gets the screen of roles change them, also where his role could only read them', async () => {
  const { screen, show, tick } = await openRole('Steward')
  const admin = await real.test.signIn('admin')
  tick(userSetup.grants, true)
  await screen.update()
  const [{ route_no }] = (await admin.get(`/api/Role/Menu/CheckAuth/${screen.roleNo}`)).body.data.filter(
    ({ route_path }: { route_path: string }) => route_path === userSetup.grants,
  )
  // Lowers the stored right to reading behind the screen's back, hence the reload that follows.
  await admin.put(`/api/RoleRouteMap/${screen.roleNo}/${route_no}`, { role_permission: '1' })
  await screen.reload()
  tick(userSetup.grants, false)
  await screen.update()
  tick(userSetup.grants, true)
  expect(show(userSetup.grants)).toEqual([true, true])
  // The form beneath the listing needs the listing with the right "2", which outranks the stored
  // "1", so read-only disappears before anything is saved.
  tick(userSetup.grants.replace('Listing', ''), true)
  expect(show(userSetup.grants)).toEqual([true, false])
  await screen.update()
  expect(show(userSetup.grants)).toEqual([true, false])
})
