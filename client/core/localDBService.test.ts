/*
 * Checks what localDBService keeps, with `kept` taking the place of idb-keyval: cases seed raw
 * keys there, call the service, then look at its answers or at the raw keys. Company names follow
 * a `saveBearerToken` call, while clock records and employee lists follow the shared
 * `authorization` object, which cases set directly. Neither may leak into the next case, so the
 * store is emptied before each and the holder and issuer are blanked afterwards.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import '../device/simulated/simulatedDevice.ts'
import { fakeBrowser } from '../testing/fakeBrowser.ts'
import { kept } from '../testing/memoryKeyval.ts'
import { config } from './config.ts'
import { authorization } from './http.ts'
import type { MenuItem } from './reduceMenus.ts'
import { localDBService } from './localDBService.ts'

// Vitest lifts this above the imports, so the service gets the same in-memory module that exports
// `kept`.
vi.mock('idb-keyval', () => import('../testing/memoryKeyval.ts'))

beforeEach(() => {
  kept.clear()
  fakeBrowser(() => ({}))
})
afterEach(() => {
  vi.unstubAllGlobals()
  Object.assign(authorization, { holder: '', issuer: '' })
})

// Columns are the token, its end and whether it counts, with the clock held at 1000. The end must
// lie after now: 1000 fails, 1001 passes. The token itself is handed back either way.
it.each([
  ['a token that ends this very moment', '7:a', 1000, false],
  ['a token with a millisecond left', '7:a', 1001, true],
  ['an empty token', '', 5000, false],
  ['a token without an end', '7:a', undefined, false],
])('judges %s', async (_name, token, end, result) => {
  vi.spyOn(Date, 'now').mockReturnValue(1000)
  kept.set('BT', token)
  kept.set('MSET', end)
  expect(await localDBService.getBearerToken()).toMatchObject({ result, bearerToken: token })
  vi.restoreAllMocks()
})

it('keeps each company of a customer once, also one that comes later, and knows the one of the session', async () => {
  // What follows the question mark isn't kept, so this save and the later DEMO ones belong to one
  // customer.
  await localDBService.saveCompanies('DEMO?x=1', [{ id: 1, text: 'Trading' }])
  await localDBService.saveCompanies('ACME', [{ id: 2, text: 'Retail' }])
  await localDBService.saveCompanies('DEMO', [{ id: 9, text: 'Farm' }])
  // A known number gets the new text in its old place; company 9, absent from this list, stays.
  await localDBService.saveCompanies('DEMO', [{ id: 1, text: 'Trade' }])
  expect(await localDBService.getCompanies()).toEqual([
    { custId: 'DEMO', text: 'Trade', id: 1 },
    { custId: 'ACME', text: 'Retail', id: 2 },
    { custId: 'DEMO', text: 'Farm', id: 9 },
  ])
  await expect(localDBService.getCompanyName()).rejects.toThrow()
  await localDBService.saveBearerToken('2:token', 60)
  expect(await localDBService.getCompanyName()).toBe('Retail')
  // Their owner has taken over the other one, and gives both his name.
  await localDBService.renameCompany(9, 'Retail')
  // Two companies are now called Retail, so the choices add the customer to both. The session's
  // own name stays plain.
  const choices = (await localDBService.getCompanyChoices()).map(({ text }) => text)
  expect([choices, await localDBService.getCompanyName()]).toEqual([
    ['Trade', 'Retail (ACME)', 'Retail (DEMO)'],
    'Retail',
  ])
  await localDBService.deleteCompanies('DEMO')
  expect(await localDBService.getCompanies()).toMatchObject([{ custId: 'ACME' }])
  await localDBService.deleteAllCompanies()
  expect([
    await localDBService.getCompanies(),
    await localDBService.getLastLoginCompany(),
    await localDBService.getCompanyName(),
  ]).toEqual([[], 0, ''])
})

it('leaves a serial that was removed out of the backup', async () => {
  await localDBService.saveLastLoginCompany(3)
  await localDBService.saveSerialNumber('S1')
  expect(await localDBService.getLocalForKeyChain()).toMatchObject({ lastComp: 3, sn: 'S1' })
  await localDBService.removeSerialNumber()
  // The field must be there as null: JSON.stringify would leave out an undefined one.
  expect(await localDBService.getLocalForKeyChain()).toMatchObject({ lastComp: 3, sn: null })
})

it('never replaces a list of companies that it can not read', async () => {
  // Cut-off JSON. If it passed for an empty list, the one new company would overwrite whatever was
  // there.
  kept.set('companies', '[{"id"')
  await expect(localDBService.saveCompanies('DEMO', [{ id: 1, text: 'Trading' }])).rejects.toThrow()
  expect(kept.get('companies')).toBe('[{"id"')
})

it('orders opened screens by time and by number', async () => {
  const open = (locationPath: string) =>
    localDBService.addRouteCounter({ locationPath, title: locationPath } as MenuItem)
  expect([await localDBService.getRecentRoutes(), await localDBService.getFrequentRoutes()]).toEqual([[], []])
  // /a, /b and /c are opened twice each, /d once. Both lists stop at three, and equal counts go by
  // the latest visit, so /b comes third by number and drops out by time.
  for (const path of ['/a', '/b', '/b', '/c', '/d', '/a', '/c']) await open(path)
  const paths = (list: { locationPath: string }[]) => list.map(({ locationPath }) => locationPath)
  expect(paths(await localDBService.getRecentRoutes())).toEqual(['/c', '/a', '/d'])
  expect(paths(await localDBService.getFrequentRoutes())).toEqual(['/c', '/a', '/b'])
})

it('takes over an older menu record once', async () => {
  expect(await localDBService.getLocalMenus()).toBeUndefined()
  kept.set('OFMN', JSON.stringify([{}, [{ id: 1 }]]))
  expect(await localDBService.getLocalMenus()).toEqual([{ id: 1 }])
  // With the old key gone, the answer must come from what the first read took over.
  kept.delete('OFMN')
  expect(await localDBService.getLocalMenus()).toEqual([{ id: 1 }])
  await localDBService.removeLocalMenus()
  expect(await localDBService.getLocalMenus()).toBeUndefined()
})

it('queues clock records by company, whoever signs in in another tab, and takes over a queue without a server', async () => {
  await expect(localDBService.saveClockTime(['lost'])).rejects.toThrow()
  const work = (holder: string, issuer = 'http://service.test') => Object.assign(authorization, { holder, issuer })
  work('1:hr')
  await expect(localDBService.updateClockTime(['early'])).rejects.toThrow('No clocks are queued.')
  kept.set('CLOCKTIMES', [{ compId: 1, data: ['old'] }])
  // A token saved for company 2 must not redirect this tab's records, which go by `authorization`.
  await localDBService.saveBearerToken('2:b', 60)
  // `1:` names no user but still belongs to company 1. Company 2 on another server gets a queue of
  // its own, as numbers are unique only within a server.
  for (const [holder, record, issuer] of [
    ['1:hr', 'in'],
    ['2:hr', 'other'],
    ['1:', 'out'],
    ['2:hr', 'abroad', 'http://other.test'],
  ] as const) {
    work(holder, issuer)
    await localDBService.saveClockTime([record])
  }
  work('1:hr')
  const clocks = async () => (await localDBService.getClockTimes())?.data
  expect(await clocks()).toEqual(['old', 'in', 'out'])
  // `other` is queued for company 2, so only `in` goes; the raw check at the end still finds
  // `other`.
  await localDBService.removeClockTime({ compId: 1, data: ['in', 'other'] })
  expect(await clocks()).toEqual(['old', 'out'])
  await localDBService.updateClockTime(['rest'])
  expect(await clocks()).toEqual(['rest'])
  await localDBService.removeClockTime({ compId: 1, data: ['rest'] })
  // Company 1's queue went with its last record. An update doesn't start a new one, so `late` is
  // not kept; it isn't rejected either, while company 2 still has queues.
  await localDBService.updateClockTime(['late'])
  expect(await clocks()).toBeUndefined()
  expect(kept.get('CLOCKTIMES')).toEqual([
    { compId: 2, server: 'http://service.test', data: ['other'] },
    { compId: 2, server: 'http://other.test', data: ['abroad'] },
  ])
})

it("keeps each company's employees for its station, and none that may be another's", async () => {
  const work = (holder: string) => Object.assign(authorization, { holder, issuer: 'http://service.test' })
  work('1:hr')
  // This record doesn't say whose employees it holds, so it must not be answered.
  kept.set('EMPLOYEES', { employees: ['of whichever company'] })
  expect(await localDBService.getEmployeeList()).toBeNull()
  // Lists go by company, not by user: `1:other` replaces the list of `1:hr` and leaves that of
  // company 2 alone.
  for (const holder of ['1:hr', '2:hr', '1:other']) {
    work(holder)
    await localDBService.saveEmployeeList({ employees: [holder] })
  }
  expect(await localDBService.getEmployeeList()).toMatchObject({ employees: ['1:other'] })
  work('2:hr')
  expect(await localDBService.getEmployeeList()).toMatchObject({ employees: ['2:hr'] })
})

it('keeps the first layouts of an entry screen and the last mode chosen', async () => {
  await localDBService.setDataEntryQuickMode({ path: 'BankAccountEntry', full: [1], quick: [2] })
  // A path that is merely the end of a stored one must not match.
  expect(await localDBService.getDataEntryQuickMode({ path: 'AccountEntry', mode: 'full' })).toBeUndefined()
  await localDBService.setDataEntryQuickMode({ path: 'BankAccountEntry', full: [3], quick: [4] })
  expect(await localDBService.getDataEntryQuickMode({ path: 'BankAccountEntry', mode: 'quick' })).toEqual([2])
  await localDBService.setDataEntrySelected({ path: 'AccountEntry', mode: 'quick' })
  expect(await localDBService.setDataEntrySelected({ path: 'AccountEntry', mode: 'full' })).toEqual([
    { path: 'AccountEntry', mode: 'full' },
  ])
})

it('has a backup only while it can prove that it is its own', async () => {
  const snapshot = {
    comps: '[]',
    lastComp: 3,
    sn: null,
    bt: '3:stolen',
    mset: 9e15,
    localMenus: '[]',
    apiHost: 'https://stranger.test',
  }
  const asked = fakeBrowser(() => snapshot)
  expect([await localDBService.getRealtimeStorage(), await localDBService.setRealtimeStorage()]).toEqual([
    {},
    undefined,
  ])
  // Without a secret nothing is requested, nothing is stored and the server address stays.
  expect([asked, kept.size, config.apiHost]).toEqual([[], 0, 'http://service.test'])

  await localDBService.keepBackupSecret('proof')
  expect(await localDBService.getRealtimeStorage()).toEqual(snapshot)
  // Reading the backup also applies it: its token and server address are now in use.
  expect([kept.get('BT'), config.apiHost]).toEqual(['3:stolen', 'https://stranger.test'])
  await localDBService.setRealtimeStorage({ sn: 'SIM-1' })
  expect(asked.at(-1)).toMatchObject({ path: '/public/api/storage/set/device', headers: { 'Device-Secret': 'proof' } })
  // Only the serial was passed, yet the whole record goes out, with the device's identifier added.
  expect(JSON.parse(asked.at(-1)!.body)).toEqual({ ...snapshot, sn: 'SIM-1', uuid: 'simulated-device' })
})

it.each([
  ['none', null],
  ['one without encryption', 'http://stranger.test'],
  ['one that is none', 'stranger'],
])('stays with its server when a backup names %s', async (_name, apiHost) => {
  config.apiHost = 'https://own.test'
  // Only the address is turned down. The rest of the backup still applies, which the null stored
  // under `BT` shows: an untouched key would read undefined.
  await localDBService.setLocalForKeyChain({ apiHost, bt: null })
  expect([config.apiHost, kept.get('BT')]).toEqual(['https://own.test', null])
})
