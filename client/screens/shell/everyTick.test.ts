/*
 * Opens the screens of the route tree one by one against the real service, as a user who holds
 * just what the page of roles would tick for that screen. Answers with 403, errors while opening
 * and notices about permission are gathered in refused, which has to be empty at the end. An entry
 * there names the screen, so a route that doesn't declare all its needs can be found by it.
 */
import { setImmediate } from 'node:timers/promises'
import { expect, it, vi } from 'vitest'
import { neededBy } from '../../../common/routes/neededRoutes.ts'
import { routes } from '../../../common/routes/routes.ts'
import { buildRouteTree, type RouteTreeRow } from '../../../common/routes/routeTree.ts'
import { findScreen, locate } from '../../core/registry.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { observeScreen } from '../../core/screen.ts'
import { letStaffHold } from '../../testing/planningFixtures.ts'
import { withRealService } from '../../testing/withRealService.ts'
import '../../registerPages.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

const tree = buildRouteTree()
const byPath = new Map(tree.map((row) => [row.route_path, row]))
const screens = new Map(routes.map((route) => [route.path, route]))
/** The reports of the other periods are the same screens. */
const isWalked = ({ route_path: path }: RouteTreeRow) =>
  screens.get(path)!.screen !== 'CoreMenuCtrl' && !/^\/(Sample|Support|$)|\/(Weekly|Monthly|Yearly)/.test(path)

/** What the page of roles ticks for a screen: what it needs, and the menus above. */
function tickedFor(path: string) {
  const needed = [{ path, isRead: false }, ...neededBy(path)]
  const menus = needed.flatMap((one) => {
    const { route_left: left, route_right: right } = byPath.get(one.path)!
    // The tree is numbered as nested sets: a row lies above another when its left number is
    // smaller and its right one larger. A menu from 1 to 10 is thus above a screen from 4 to 5.
    return tree.filter((row) => row.route_left < left && row.route_right > right).map(({ route_path }) => route_path)
  })
  // Each menu is named once, and not at all if it is also needed for itself: then the second part
  // lists it, with its read-only mark if it has one.
  return [
    ...[...new Set(menus)].filter((menu) => !needed.some((one) => one.path === menu)),
    ...needed.map((one) => (one.isRead ? { readOnly: one.path } : one.path)),
  ]
}

it('opens every screen to whoever has its tick alone', async () => {
  await real.signIn('staff')
  const refused: string[] = []
  const underWay: Promise<unknown>[] = []
  real.intercept = async ({ method, path }, pass) => {
    const coming = pass()
    // Kept because a screen may send requests that its open() doesn't wait for; they too must be
    // answered under the rights of this screen.
    underWay.push(coming)
    const answer = (await coming) as Response
    if (answer.status === 403) refused.push(`${location.hash}: ${method} ${path}`)
    return answer
  }
  for (const { route_path: path } of tree.filter(isWalked)) {
    // Takes away the ticks of the screen before, which could otherwise cover up a need that this
    // one doesn't declare.
    await real.test.service.database.script(`delete from company_1.roleroutemap
      where role_no = (select role_no from company_1.rolemst where role_name1 = 'Staff')`)
    await letStaffHold(real.test, ...tickedFor(path))
    const { page, screen: name } = screens.get(path)!
    const found = (await findScreen(name))!
    const member = found.member ?? locate(page)?.member
    location.hash = path
    const open = async () => {
      const screen = observeScreen(new found.value({ path, params: {}, keys: [], member }))
      await screen.open()
      screen.close()
    }
    // Cameras and canvases are a browser's.
    await open().catch((error: Error) => error instanceof TypeError || refused.push(`${path}: ${error.message}`))
    // The next screen has other rights.
    while (underWay.length) {
      // splice empties the list before the wait, so requests sent meanwhile are met by the next
      // turn of the loop. The setImmediate after it gives the screen time to send them in reply to
      // an answer.
      await Promise.allSettled(underWay.splice(0))
      await setImmediate()
    }
    // A refusal may show as a notice alone. It is closed below, so that it isn't counted against
    // the next screen.
    const text = notices.current?.text ?? ''
    if (/permission/.test(text)) refused.push(`${path}: ${text}`)
    notyHelper.close()
  }
  expect(refused).toEqual([])
})
