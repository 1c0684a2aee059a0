import { afterEach, beforeEach, expect, it, vi } from 'vitest'
// Takes the place of the device shell, so it comes before all that asks for one.
import { simulatedDevice as device } from '../../device/simulated/simulatedDevice.ts'
import { config } from '../../core/config.ts'
import { modalHelper, modals } from '../../core/modals.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { root } from '../../core/root.ts'
import { type Asked, fakeBrowser } from '../../testing/fakeBrowser.ts'
import { kept } from '../../testing/memoryKeyval.ts'
import { hintOf } from '../../forms/validation.ts'
import ActivateDeviceCtrl from './ActivateDeviceCtrl.ts'
import AddCompanyModalCtrl from './AddCompanyModalCtrl.ts'
import LoginCtrl from './LoginCtrl.ts'
import { readLoginCode } from './loginCode.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

const sim = device.sim
const tokens = { access_token: 'a', refresh_token: 'b', expires_in: 3600 }
/** What the service answers by path; the others answer with no rows. */
let answers: Record<string, object | undefined>
let asked: Asked[]

beforeEach(() => {
  kept.clear()
  answers = {
    '/oauth/token': tokens,
    '/public/api/Companies/DEMO': {
      companies: [
        { id: 3, text: 'Trading' },
        { id: 4, text: 'Retail' },
      ],
    },
  }
  asked = fakeBrowser(({ path }) => (path in answers ? answers[path] : { data: [] }))
  Object.assign(root, { isDeviceShell: false, Android: false, preventInjector: true })
  Object.assign(device, { sim, code: undefined, isConnected: true })
})
afterEach(() => {
  notyHelper.close()
  modalHelper.close()
  vi.unstubAllGlobals()
})

const build = (params: Record<string, string> = {}) =>
  new LoginCtrl({ path: '/Login', params, keys: Object.keys(params) })

async function signIn(screen = build()) {
  Object.assign(screen.user, { company: 3, username: 'nadia', password: 'pass:word' })
  await screen.login()
}

it('signs in, keeps the menu and opens the main page', async () => {
  await signIn()
  const sent = new URLSearchParams(asked[0]!.body)
  expect([...sent]).toEqual([
    ['grant_type', 'client_credentials'],
    ['client_id', '3'],
    ['client_secret', 'nadia:pass:word'],
  ])
  expect([location.hash, kept.get('lastLoginCompany'), kept.get('localMenus')]).toEqual(['/', 3, '[]'])
})

it.each([
  ['a refused password', '/oauth/token', [401, { error_description: 'No.' }], 'Login or Password is incorrect.', false],
  ['a reply without a token', '/oauth/token', {}, 'The server sent an unexpected answer.', false],
  ['a menu that can not be had', '/api/Role/Menu/Grid/', [502, {}], 'HTTP 502', true],
])('stays after %s and says so', async (_name, path, answer, text, hasSession) => {
  answers[path] = answer
  const screen = build()
  await signIn(screen)
  expect([notices.current?.text, location.hash, kept.has('BT'), screen.isBusy, screen.user.password]).toEqual([
    text,
    '',
    hasSession,
    false,
    'pass:word',
  ])
})

it('names empty fields without asking the service', async () => {
  const screen = build()
  screen.user.username = 'nadia'
  await screen.login()
  expect([screen.missing, asked]).toEqual([['company', 'password'], []])
})

it('offers the companies of the address, then the one signed in to last', async () => {
  const screen = build({ compCustId: 'DEMO' })
  await screen.open()
  expect([screen.companies.map(({ text }) => text), screen.user.company]).toEqual([['Trading', 'Retail'], 3])
  const reloaded = build({ compCustId: 'DEMO' })
  await reloaded.open()
  expect(reloaded.user.company).toBe(3)
  kept.set('lastLoginCompany', 4)
  await reloaded.open()
  expect(reloaded.user.company).toBe(4)
  kept.delete('lastLoginCompany')
  const again = build()
  await again.open()
  expect(again.user.company).toBe(4)
  kept.set('lastLoginCompany', 3)
  await again.showCompanies()
  expect(again.user.company).toBe(3)
})

it('enters the company that was picked, whenever the list of its customer comes', async () => {
  kept.set('companies', '[{"id":3,"text":"Trading","custId":"DEMO"},{"id":4,"text":"Retail","custId":"DEMO"}]')
  let arrive = () => {}
  const late = new Promise<object>((resolve) => {
    arrive = () => resolve(answers['/public/api/Companies/DEMO']!)
  })
  asked = fakeBrowser(({ path }) => (path.startsWith('/public/') ? late : (answers[path] ?? { data: [] })))
  const screen = build({ compCustId: 'DEMO' })
  const opened = screen.open()
  await expect.poll(() => screen.companies).toHaveLength(2)
  Object.assign(screen.user, { company: 3, username: 'admin', password: 'secret' })
  screen.pickCompany()
  arrive()
  await opened
  expect(screen.user.company).toBe(3)
  await screen.showCompanies(4)
  await screen.login()
  expect(asked.find(({ path }) => path === '/oauth/token')?.body).toContain('client_id=3')
})

it("lets nobody who is faster than the list into a company that he hasn't seen", async () => {
  kept.set('companies', '[{"id":9,"text":"Another customer\'s","custId":"ACME"}]')
  const screen = build({ compCustId: 'DEMO' })
  const opened = screen.open()
  Object.assign(screen.user, { username: 'admin', password: 'secret' })
  await screen.login()
  await opened
  expect([screen.missing, screen.companies.length, asked.some(({ path }) => path === '/oauth/token')]).toEqual([
    ['company'],
    3,
    false,
  ])
})

it('adds the companies of a typed id, and changes the server only for those that it has found', async () => {
  kept.set('companies', '[{"id":3,"text":"Own","custId":"OWN"}]')
  Object.assign(document.documentElement, { dataset: { serverTh: 'https://th.test' } })
  const opener = build()
  opener.openAddCompanyModal()
  const dialog = new AddCompanyModalCtrl({ path: '/Login', params: {}, keys: [], opener })
  expect([dialog.countries, dialog.fields.country]).toEqual([['th', 'my'], 'my'])
  Object.assign(dialog.fields, { country: 'th', compCustId: ' DEM ' })
  answers['/public/api/Companies/DEM'] = { companies: [] }
  await dialog.addCompany()
  expect([hintOf(dialog.fields, 'compCustId'), config.apiHost, modals.open.length]).toEqual([
    'No company has this id.',
    'http://service.test',
    1,
  ])
  dialog.fields.compCustId = 'DEMO'
  await dialog.addCompany()
  expect([asked.at(-1)!.host, config.apiHost, modals.open]).toEqual(['https://th.test', 'https://th.test', []])
  // Number 3 is another company there.
  expect([opener.companies.map(({ text }) => text), opener.user.company]).toEqual([['Trading', 'Retail'], 3])
})

const serial = sim?.simSerialNumber
it.each([
  ['bound to this user', { user_device: 'S1' }, { VSN: 'S1' }, sim, 'main page'],
  ['bound to this user by its SIM card', { user_device: serial }, {}, sim, 'main page'],
  ['that skipped the binding', {}, { SKM: '3:mark' }, sim, 'main page'],
  ['without SIM card, even if it skipped the binding', {}, { SKM: '3:mark' }, undefined, 'binding of noSim'],
  ['that was never bound', {}, {}, sim, `binding of ${serial}`],
  ['bound in another company, by the number that it has', { user_device: 'S1' }, { VSN: 'S2' }, sim, 'binding of S2'],
])('leads a phone %s on', async (_name, user, stored, card, way) => {
  Object.assign(root, { isDeviceShell: true, Android: true })
  device.sim = card
  for (const [key, value] of Object.entries(stored)) kept.set(key, value)
  answers['/api/User/Device/GetUserDevice'] = user
  await signIn()
  expect(
    modals.open[0] ? `binding of ${String(root.viewParams.user_device)}` : location.hash === '/' && 'main page',
  ).toBe(way)
})

it('names the owner of a phone and signs the other user out', async () => {
  Object.assign(root, { isDeviceShell: true, Android: true })
  answers['/api/User/Device/GetUserDevice'] = {}
  fakeBrowser(({ path }) =>
    path.startsWith('/api/User/Device/Owner/') ? { user_login: 'somchai' } : (answers[path] ?? {}),
  )
  await signIn()
  // Also while nobody has pressed the button yet: the app may be closed over it.
  expect([notices.current?.text, kept.has('BT')]).toEqual([expect.stringContaining('activated by user somchai'), false])
  notyHelper.answer(notices.current!.buttons![0]!)
  await expect.poll(() => location.hash).toBe('/Login')
})

it('lets in whoever skips the binding, and signs out whoever closes it', async () => {
  Object.assign(root, { isDeviceShell: true, Android: true })
  answers['/api/User/Device/GetUserDevice'] = { comp_id: 3 }
  const opener = build()
  const openBinding = async () => {
    await signIn(opener)
    return new ActivateDeviceCtrl({ path: '/Login', params: {}, keys: [], opener, modalName: modals.open[0]!.id })
  }
  const closed = await openBinding()
  closed.close()
  await expect.poll(() => [kept.has('BT'), location.hash]).toEqual([false, '/Login'])
  const skipped = await openBinding()
  await skipped.open()
  await skipped.skipActivate()
  skipped.close()
  expect([kept.has('BT'), location.hash]).toEqual([true, '/'])
})

it.each([
  ['KestrovaERP://Login/qel/DEMO', { customer: 'DEMO' }],
  [`KestrovaERP://Login/qel/DEMO/${btoa('https://erp.test/')}`, { customer: 'DEMO', address: 'https://erp.test' }],
  ['KestrovaERP://Login/qel/DEMO/%%', { customer: 'DEMO', address: '' }],
  ['qel:DEMO', { customer: 'DEMO' }],
  ['DEMO', undefined],
  ['a:b:c:d', undefined],
])('reads the login code %s', (text, code) => expect(readLoginCode(text)).toEqual(code))

it('goes to the server of a code only over HTTPS and with the consent of the user', async () => {
  kept.set('companies', '[{"id":9}]')
  const screen = build()
  device.code = `KestrovaERP://Login/x/DEMO/${btoa('http://erp.test')}`
  await screen.scanQR()
  expect(notices.current).toMatchObject({ type: 'error', text: 'Scanning failed: Not correct API data in QR code. ' })
  device.code = `KestrovaERP://Login/x/DEMO/${btoa('https://erp.test')}`
  await screen.scanQR()
  expect([notices.current?.text, config.apiHost]).toEqual([
    'Do you want to sign in at erp.test?',
    'http://service.test',
  ])
  notyHelper.answer(notices.current!.buttons![0]!)
  await expect.poll(() => location.hash).toBe('#/Login/DEMO')
  expect([config.apiHost, kept.get('companies')]).toEqual(['https://erp.test', '[]'])
})

it('tells too many tries from a wrong password', async () => {
  answers['/oauth/token'] = [429, { error_description: 'Too many tries. Please wait a few minutes.' }]
  await signIn()
  expect(notices.current?.text).toBe('Too many tries. Please wait a few minutes.')
})

it('offers the public companies to a new browser, but not after its list was cleaned up', async () => {
  answers['/public/api/Companies/'] = answers['/public/api/Companies/DEMO']
  const [first, second] = [build(), build()]
  await first.open()
  first.cleanUpCompanySelection('')
  await expect.poll(() => location.hash).toBe('#/Login')
  await second.open()
  expect([first.companies.length, second.companies.length]).toEqual([2, 0])
  // The empty field says where companies come from.
  expect([first.missing, second.missing]).toEqual([[], ['company']])
})

it('leads to the registration, and leaves none of its dialogs over it', () => {
  const screen = build()
  screen.openAddCompanyModal()
  screen.goToRegisterPage()
  expect([location.hash, modals.open]).toEqual(['/CompanyRegistration', []])
})
