import { afterEach, expect, it, vi } from 'vitest'
import { notices } from '../../core/notices.ts'
import { Screen } from '../../core/screen.ts'
import { keepSession } from '../../core/session.ts'
import { openListing } from '../../forms/openListing.ts'
import type { AnsweredRows, TableConfig } from '../../forms/tableConfig.ts'
import { fakeBrowser } from '../../testing/fakeBrowser.ts'
import { GridState } from './GridState.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
afterEach(() => vi.unstubAllGlobals())

class StoresCtrl extends Screen {
  tableConfig: TableConfig = { tName: 'stores', tCols: [], tSearches: [], tOptions: {} }
}

it('shows no add button before it is known that the user may add', async () => {
  const form = '/Accounting/Master/Bank'
  let answerForm = () => {}
  const isAnswered = new Promise<void>((resolve) => (answerForm = resolve))
  fakeBrowser(async ({ path }) => {
    if (decodeURIComponent(path).endsWith(form)) await isAnswered
    return { data: [{ role_permission: '2' }] }
  })
  await keepSession(1, { access_token: 'a', refresh_token: 'b', expires_in: 60 })
  const screen = new StoresCtrl({ path: `${form}Listing`, params: {}, keys: [] })
  screen.tableConfig = { ...screen.tableConfig, tOptions: { toolBar: { entry: form } } }
  const grid = new GridState(screen.tableConfig, { search: () => Promise.resolve([]) })
  screen.register('stores', grid)

  const opening = openListing(screen, {})
  await expect.poll(() => grid.hasAnswer).toBe(true)
  expect(grid.isRightKnown).toBe(false)
  answerForm()
  expect([await opening, grid.isRightKnown, grid.addPath]).toEqual([true, true, form])
})

it('keeps the reason of a refusal on show when the rows are refused after the right', async () => {
  fakeBrowser(() => ({ data: [] }))
  await keepSession(1, { access_token: 'a', refresh_token: 'b', expires_in: 60 })
  const screen = new StoresCtrl({ path: '/Reports/Stores', params: {}, keys: [] })
  let refuseRows!: (failure: Error) => void
  const rows = new Promise<AnsweredRows>((_resolve, reject) => (refuseRows = reject))
  const grid = new GridState(screen.tableConfig, { search: () => rows })
  screen.register('stores', grid)

  let searching: Promise<void> | undefined
  expect(await openListing(screen, { denied: 'access' }, () => (searching = grid.search()))).toBe(false)
  refuseRows(new Error('Forbidden'))
  await searching
  expect(notices.current).toMatchObject({ text: 'You do not have permission to access /Reports/Stores', type: 'error' })
})
