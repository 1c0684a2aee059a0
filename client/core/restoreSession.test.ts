import { afterEach, beforeEach, expect, it, vi } from 'vitest'
// Takes the place of the device shell, so it comes before all that asks for one.
import { simulatedDevice as device } from '../device/simulated/simulatedDevice.ts'
import { type Asked, fakeBrowser } from '../testing/fakeBrowser.ts'
import { kept } from '../testing/memoryKeyval.ts'
import { config } from './config.ts'
import { type HttpFailure, installPolicy } from './http.ts'
import { localDBService } from './localDBService.ts'
import { forgetUser } from './logout.ts'
import { restoreSession } from './restoreSession.ts'
import { root } from './root.ts'
import { checkSession, keepSession } from './session.ts'

vi.mock('idb-keyval', () => import('../testing/memoryKeyval.ts'))

const sim = { carrierName: 'Carrier', countryCode: 'TH', mcc: '520', mnc: '01' }
const backup = { comps: '[{"id":3}]', bt: '3:token', mset: Date.now() + 60_000 }
let asked: Asked[]
let answer: object | undefined

beforeEach(() => {
  kept.clear()
  answer = backup
  asked = fakeBrowser(() => answer)
  Object.assign(location, { origin: 'https://localhost' })
  vi.stubEnv('VITE_SERVER_MY', 'https://my.test')
  vi.stubEnv('VITE_SERVER_TH', 'https://th.test')
  Object.assign(device, { sim, secrets: { backupSecret: 'proof' } })
  root.isDeviceShell = true
})
afterEach(() => {
  vi.unstubAllEnvs()
  vi.unstubAllGlobals()
})

it.each([
  ['TH', 'https://th.test'],
  ['my', 'https://my.test'],
  ['sg', 'https://my.test'],
])('finds the session of a phone from %s at %s', async (countryCode, address) => {
  device.sim = { ...sim, countryCode }
  expect(await restoreSession()).toBe('3:token')
  expect([config.apiHost, kept.get('BT')]).toEqual([address, '3:token'])
})

it('keeps a server that was chosen earlier', async () => {
  config.apiHost = 'https://own.test'
  await restoreSession()
  expect(config.apiHost).toBe('https://own.test')
})

it('restores the companies although the session has run out', async () => {
  answer = { ...backup, mset: Date.now() - 1 }
  expect(await restoreSession()).toBeUndefined()
  expect(kept.get('companies')).toBe(backup.comps)
})

it('has none without a full SIM card, without a reply and in a browser', async () => {
  answer = undefined
  expect(await restoreSession()).toBeUndefined()
  expect(asked).toHaveLength(1)
  device.sim = { ...sim, carrierName: '' }
  expect(await restoreSession()).toBeUndefined()
  device.sim = sim
  root.isDeviceShell = false
  expect(await restoreSession()).toBeUndefined()
  expect(asked).toHaveLength(1)
})

it('gives nobody the session of a user who has signed out without a connection, and asks him nothing', async () => {
  await localDBService.saveCompanies('DEMO', [{ id: 3, text: 'Trading' }])
  await keepSession(3, { access_token: 'token', refresh_token: 'next', expires_in: 3600 }, 'owner')
  const asks = vi.fn((failure: HttpFailure) => Promise.reject(failure))
  installPolicy(asks, () => Promise.resolve(false))
  answer = undefined
  await forgetUser()
  answer = backup
  expect([await checkSession(), kept.get('BT'), asks.mock.calls]).toEqual([false, undefined, []])
})
