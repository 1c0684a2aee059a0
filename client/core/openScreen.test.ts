import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { type Asked, fakeBrowser } from '../testing/fakeBrowser.ts'
import { kept } from '../testing/memoryKeyval.ts'
import { events } from './events.ts'
import { modalHelper, modals } from './modals.ts'
import { notices, notyHelper } from './notices.ts'
import { type OpenOptions, openScreen } from './openScreen.ts'
import { root } from './root.ts'
import { Screen } from './screen.ts'
import { keepSession } from './session.ts'

vi.mock('idb-keyval', () => import('../testing/memoryKeyval.ts'))

class BankEntryCtrl extends Screen {}
const build = () =>
  new BankEntryCtrl({ path: '/Accounting/Master/Bank/7', params: { bank_no: '7' }, keys: ['bank_no'] })
const granted = { role_permission: '1', route_no: 3, Route: {} }

let answer: object | undefined
let asked: Asked[]
let isLoading = false

beforeEach(async () => {
  kept.clear()
  root.requireUI = false
  asked = fakeBrowser(() => answer)
  answer = { data: [granted] }
  await keepSession(1, { access_token: 'a', refresh_token: 'b', expires_in: 60 })
  const stops = [
    events.on('beginLoading', () => (isLoading = true)),
    events.on('endLoading', () => (isLoading = false)),
  ]
  return () => stops.forEach((stop) => stop())
})
afterEach(() => {
  expect(isLoading).toBe(false)
  notyHelper.close()
  vi.unstubAllGlobals()
})

it('asks for the right to the path without its keys and answers the permission', async () => {
  expect(await openScreen(build())).toEqual({ permission: '1', route: granted })
  expect(asked.map(({ path }) => path)).toEqual(['/api/Role/Access/Route/%2FAccounting%2FMaster%2FBank'])
  expect(root.requireUI).toBe(true)
})

it.each<[string, OpenOptions, object, string | undefined, string]>([
  [
    'no rows',
    {},
    { data: [] },
    'You do not have sufficient permission to view: /Accounting/Master/Bank/7',
    '/Accounting/Master/Bank',
  ],
  [
    'an unknown route',
    { denied: 'page' },
    [404, {}],
    'You do not have sufficient permission to view this page',
    '/Accounting/Master/Bank',
  ],
  [
    'another way out',
    { denied: 'access', deniedTo: '/' },
    { data: [] },
    'You do not have permission to access /Accounting/Master/Bank/7',
    '/',
  ],
  ['an empty page', { denied: 'stay' }, { data: [] }, undefined, ''],
  ['a broken service', {}, [502, {}], 'HTTP 502', ''],
])('refuses after %s', async (_name, options, reply, text, path) => {
  answer = reply
  expect(await openScreen(build(), options)).toBeUndefined()
  expect([notices.current?.text, location.hash]).toEqual([text, path])
})

it('leaves a user on the page beneath a slide that he may not see, and names the right that he lacks', async () => {
  answer = { data: [] }
  const modalName = modalHelper.showModal({ id: 'Bill', templateUrl: 'reports/DebtorDetailModal' })
  const slide = new BankEntryCtrl({ path: '/Reports/Sales', params: {}, keys: [], modalName })
  expect(await openScreen(slide, { right: '/Reports/Aging' })).toBeUndefined()
  expect([notices.current?.text, location.hash, modals.open]).toEqual([
    'You do not have permission to access /Reports/Aging',
    '',
    [],
  ])
})

it('opens public screens for everybody, and no other without a session', async () => {
  kept.clear()
  answer = [401, {}]
  expect(await openScreen(build(), { session: false, requireUI: false })).toMatchObject({ permission: '' })
  expect(asked).toEqual([])
  expect(await openScreen(build())).toBeUndefined()
  expect([root.requireUI, notices.current]).toEqual([false, undefined])
})

it('drops the answer when the user has moved on', async () => {
  answer = { data: [] }
  const screen = build()
  const opening = openScreen(screen)
  screen.close()
  expect(await opening).toBeUndefined()
  expect(notices.current).toBeUndefined()
  events.emit('endLoading') // the next route does so
})
