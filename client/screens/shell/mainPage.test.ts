/*
 * Checks the main page and the menus, favourites, widgets and clock times around it with the real
 * service: what is left when users change, which answer counts when two overtake each other, and
 * what survives a failed request. Several tests set real.intercept to step in between a request
 * and its answer. A handler that first removes itself acts on one request only, and whatever it
 * does before returning happens while that answer is still on its way.
 */
import { expect, it, vi } from 'vitest'
import { ExtendedQelWidget } from '../../../common/actions/dashboard/qelWidget.ts'
import { failurePolicy } from '../../core/failurePolicy.ts'
import { onRouteChangeStart } from '../../core/guard.ts'
import { authorization, installPolicy } from '../../core/http.ts'
import { localDBService } from '../../core/localDBService.ts'
import { forgetUser } from '../../core/logout.ts'
import { notices } from '../../core/notices.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { route } from '../../core/router.ts'
import { loadSidebar } from '../../core/sidebar.ts'
import { isFavorite, loadFavorites, toggleFavorite } from '../../resources/favorites.ts'
import { fetchMenu, readStoredMenu } from '../../resources/menus.ts'
import { kept } from '../../testing/memoryKeyval.ts'
import { withRealService } from '../../testing/withRealService.ts'
import { clockRecord } from '../attendance/clocks/clockRecord.ts'
import CoreMenuCtrl from './CoreMenuCtrl.ts'
import { enterMainPage } from './enterMainPage.ts'
import MainCtrl from './MainCtrl.ts'
import WidgetConfigModalCtrl from './WidgetConfigModalCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()
const at = (path: string) => ({ path, params: {}, keys: [] })

it('shows the next user nothing of the last one, whose sign-in had only run out', async () => {
  await real.signIn('admin')
  // Each of the next steps leaves something of this user behind, in memory or in the device's
  // store, for traces to find.
  const [item] = await fetchMenu('/Accounting/Master')
  await toggleFavorite(item!)
  await localDBService.addRouteCounter(item!)
  await loadSidebar()
  const traces = () => [isFavorite(item!), kept.has('RC'), kept.has('OFSB'), root.sideMenus.length > 0]
  expect(traces()).toEqual([true, true, true, true])
  // There is no logout in between, so the sign-in of the next user has to clear everything by
  // itself.
  await real.signIn('reader')
  expect(traces()).toEqual([false, false, false, false])
})

it.each([
  ['the modules', false],
  ['a refusal', true],
])('drops %s when it comes for a user who has left', async (_what, isRefused) => {
  await real.signIn('admin')
  // Holds the answer for the first user back until he has left and another has signed in. The
  // handler removes itself first, since the requests of that second sign-in would otherwise run
  // into it as well.
  real.intercept = async (_request, pass) => {
    real.intercept = undefined
    const answer = await pass()
    await forgetUser()
    await real.signIn('staff')
    return isRefused ? [401, {}] : answer
  }
  await loadSidebar()
  // The late answer, a 401 included, belongs to the old session: the new one under BT must outlive
  // it, and no notice may appear.
  expect([root.sideMenus, kept.has('OFSB'), kept.has('BT'), notices.current]).toEqual([[], false, true, undefined])
})

it('shows what the service grants on a menu page that starts a run with a token that has run out', async () => {
  await real.signIn('admin')
  await localDBService.setLocalMenus([])
  kept.set('MSET', 1)
  // Without the header the session counts as not yet renewed, as on the first page of a run.
  authorization.header = ''
  const screen = new CoreMenuCtrl(at('/Accounting'))
  await screen.open()
  // The stored menus were emptied above, so this entry has to come from the service.
  expect(screen.menuList?.map(({ title }) => title)).toContain('Master')
})

it("holds the modules for the main page from a browser's first sign-in on", async () => {
  localStorage.removeItem('mainRouteNo')
  await real.signIn('staff')
  await enterMainPage()
  const modules = (await readStoredMenu('/'))?.map(({ title }) => title)
  expect(modules).toEqual(['Approval', 'HumanResource', 'Reports'])
})

it('keeps a star that was set while an older list of favourites was on its way', async () => {
  await real.signIn('admin')
  const [item] = await fetchMenu('/Accounting/Master')
  // The star is changed after the service has answered but before loadFavorites gets the answer,
  // so the list that arrives is older than the star.
  real.intercept = async (_request, pass) => {
    real.intercept = undefined
    const answer = await pass()
    await toggleFavorite(item!)
    return answer
  }
  // Compared with the state before, as the test doesn't depend on whether the item starts with a
  // star.
  const before = isFavorite(item!)
  await loadFavorites()
  expect(isFavorite(item!)).toBe(!before)
})

it('keeps the chosen graphs when their cards could not be loaded', async () => {
  await real.signIn('accounts')
  // Asks the service anew at each call, so that the last check sees what is stored and not what
  // the screen holds.
  const findGraphs = async () =>
    (await resource(ExtendedQelWidget).search()).data.rows.find(({ widget_no }) => widget_no === 4)
  root.viewParams = { widget: await findGraphs() }
  // Only the cards fail; the request for the stored selection goes through.
  real.intercept = ({ path }, pass) => (path === '/api/GraphPreference' ? [502, {}] : pass())
  const screen = new WidgetConfigModalCtrl(at('/'))
  // Opening breaks off before graphs is set, so the save that follows returns without a request
  // and "1,3" stays.
  await expect(screen.open()).rejects.toThrow()
  await screen.onClickSaveDashboard()
  expect((await findGraphs())?.uwm_config).toBe('1,3')
})

it('shows the widgets that were asked for last, whichever answer comes last', async () => {
  await real.signIn('admin')
  const screen = new MainCtrl(at('/'))
  // The first request starts a second load and is answered only once that is done, with an empty
  // list. If the older answer counted, no widgets would be left.
  real.intercept = async () => {
    real.intercept = undefined
    await screen.loadWidgets()
    return [200, { data: [] }]
  }
  await screen.loadWidgets()
  screen.close()
  expect(screen.shown.widgets).not.toEqual([])
})

it('sends from the main page what a phone has kept since it was a clock station', async () => {
  const queue = async () => (await localDBService.getClockTimes())?.data.length
  await real.signIn('staff')
  const datetime = new Date(Date.UTC(2025, 0, 1, 9)).toISOString()
  await localDBService.saveClockTime([{ data: clockRecord({ clockfrom: 2, emp_code: 'E002', datetime }) }])
  // The record is for E002, for whom the staff user may not send, so it stays in the queue. After
  // the turn of hr nothing is stored any more, hence undefined rather than 0.
  for (const [login, left] of [
    ['staff', 1],
    ['hr', undefined],
  ] as const) {
    await real.signIn(login)
    const screen = new MainCtrl(at('/'))
    await screen.open()
    await expect.poll(queue).toBe(left)
    screen.close()
  }
  // Nobody is asked to send for those who may clock nobody else.
  expect(real.asked.filter(({ path }) => path === '/api/TimeSheet/Create')).toHaveLength(1)
})

it.each(['MainView', 'core/MenuView', 'hr/TimeAttendanceQRStationView'])(
  'asks nothing on %s when the service is out of reach though the device seems connected',
  async (page) => {
    await real.signIn('hr')
    installPolicy(failurePolicy, () => Promise.resolve(false))
    Object.assign(route, { page })
    // Set to true, it would hold back the notices of failed calls, and the test would pass without
    // proving anything.
    Object.assign(root, { preventInjector: false })
    // fetch rejects with a TypeError when no connection comes about, which sets this case apart
    // from an answer with an error status.
    real.intercept = () => Promise.reject(new TypeError('Failed to fetch'))
    // Were a question asked, the frame would wait for its answer.
    await onRouteChangeStart()
    expect([real.asked.length > 0, notices.current]).toEqual([true, undefined])
  },
)
