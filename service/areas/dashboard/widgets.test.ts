/*
 * Walks one user through the life of his dashboard widgets over the wire, with a second user as
 * the control whose list must not change. The steps form a chain on one shared service: each
 * expects the widgets, their order and settings as the steps before it left them, so none can be
 * moved or run alone. The helpers read a user's list afresh for each check.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../../core/call.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let service: TestService
beforeAll(async () => {
  service = await openTestService()
})
afterAll(() => service.close())

const widgetsOf = async (user: Caller): Promise<Row[]> => (await user.post('/api/QelWidget/ByUser/')).body.data
const namesOf = async (user: Caller) => (await widgetsOf(user)).map(({ widget_name }) => widget_name)

test('Everybody adds, places, sets and removes his own widgets, and nobody those of others', async () => {
  const [staff, hr] = [await service.signIn('staff'), await service.signIn('hr')]
  const before = ['Open Frequent', 'Open Recent', 'Time Attendance']
  expect(await namesOf(staff)).toEqual(before)
  const { body: added } = await staff.put('/api/UserWidgetMap/', { uwm_widget_no: 3, uwm_config: null })
  expect(await namesOf(staff)).toEqual([...before, 'Quick Access'])

  // The fourth widget is not his; what he doesn't name keeps its place.
  await staff.put('/api/UserWidgetMap/Sort', { widgets: [3, 4, 5, 1, 2] })
  // Of 3, 4, 5, 1, 2 the 4 drops out, and the other four names follow in the order sent.
  const sorted = ['Quick Access', 'Time Attendance', 'Open Frequent', 'Open Recent']
  expect(await namesOf(staff)).toEqual(sorted)
  const catalogue = (await staff.post('/api/QelWidget/')).body.data.rows
  expect(catalogue.map(({ widget_name }: Row) => widget_name)).toEqual([...sorted, 'Report Graphs'])

  const settings = { uwm_user_no: 1, uwm_widget_no: 2, uwm_config: '{"limit":1}' }
  expect((await staff.put('/api/QelWidget/ByUser/Update', settings)).status).toBe(200)
  for (const path of ['/api/QelWidget/ByUser/Update', '/api/UpdateDashboardSelection'])
    expect((await staff.put(path, { ...settings, uwm_widget_no: 4 })).status).toBe(404)
  // Widget 2 is Open Recent, the last in the sorted list, hence index 3.
  expect((await widgetsOf(staff))[3]).toMatchObject({
    UserWidgetMaps: [{ uwm_user_no: added.uwm_user_no, uwm_config: '{"limit":1}' }],
  })

  // The refusal is tried first, while the row still exists; after the owner's delete it would
  // prove nothing.
  expect((await hr.delete(`/api/UserWidgetMap/${added.uwm_user_no}/3`)).status).toBe(403)
  expect((await staff.delete(`/api/UserWidgetMap/${added.uwm_user_no}/3`)).status).toBe(200)
  expect(await namesOf(staff)).toEqual(sorted.slice(1))
  expect(await namesOf(hr)).toEqual(before)
})
