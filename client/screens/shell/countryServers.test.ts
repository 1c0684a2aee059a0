/*
 * Checks how registration and the choice of a company lead from one country's server to another's
 * or stay on a business's own. A fake browser records the requests and answers them; those for
 * lists of companies hang until a test releases them through waiting, so that a test decides which
 * answer comes first. What the screens store lands in a map in memory, where the tests can look it
 * up.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { config } from '../../core/config.ts'
import { root } from '../../core/root.ts'
import { keepSession } from '../../core/session.ts'
import { type Asked, fakeBrowser } from '../../testing/fakeBrowser.ts'
import { kept } from '../../testing/memoryKeyval.ts'
import CompanyRegistrationCtrl from './CompanyRegistrationCtrl.ts'
import SelectCompanyCtrl from './SelectCompanyCtrl.ts'

// Vitest lifts this above the imports, so that the screens already get the store in memory, the
// one that kept belongs to.
vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

/**
 * Each server has a list of its own, so the companies shown tell which one was asked. That of
 * my.test is empty: were it to replace a later choice, the loss would show.
 */
const companies: Readonly<Record<string, object[]>> = {
  'https://th.test': [{ comp_custid: 'SIAM 1', comp_name: 'Siam', comp_picture: 's.svg' }],
  'https://my.test': [],
  'http://service.test': [{ comp_custid: 'OWN', comp_name: 'Own', comp_picture: 'o.svg' }],
}
/** Requests that still wait for their answer. */
let waiting: (() => void)[]
let asked: Asked[]

beforeEach(() => {
  waiting = []
  kept.clear()
  // Paths under /public/ wait for a call of their entry in waiting; anything else is answered at
  // once with tokens.
  asked = fakeBrowser(({ host, path }) =>
    path.startsWith('/public/')
      ? new Promise((resolve) => waiting.push(() => resolve([200, companies[host]!])))
      : { access_token: 'a', refresh_token: 'b', expires_in: 3600 },
  )
  Object.assign(document.documentElement, { dataset: { serverMy: 'https://my.test', serverTh: 'https://th.test' } })
  root.isDeviceShell = false
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

const context = (path: string) => ({ path, params: {}, keys: [] })

// In the second row the chosen region is the one already set, so the browser goes nowhere and the
// address stays undefined.
it.each([
  ['https://th.test', 'TH', 'KL', 'https://my.test/#/CompanyRegistration'],
  ['https://my.test', 'KL', 'KL', undefined],
  ['https://own.test', 'INTRA', 'TH', 'https://th.test/#/CompanyRegistration'],
])('a registration at %s begins with region %s; choosing %s leads to %s', (origin, region, chosen, address) => {
  Object.assign(location, { origin })
  const screen = new CompanyRegistrationCtrl(context('/CompanyRegistration'))
  expect(screen.fields.txtRegion).toBe(region)
  screen.changeRegion(chosen)
  expect(location.href).toBe(address)
})

// The time zone goes before the language: Asia/Kuching with "th" gives KL. "UTC" says nothing of a
// place, so there the language decides, and Berlin with "de" speaks for neither region.
it.each([
  ['Asia/Bangkok', 'en-GB', 'TH'],
  ['Asia/Kuching', 'th', 'KL'],
  ['UTC', 'th', 'TH'],
  ['UTC', 'en-MY', 'KL'],
  ['Europe/Berlin', 'de', undefined],
])("on a business's own server a browser in %s that speaks %s registers in %s", (timeZone, language, region) => {
  Object.assign(document.documentElement, { dataset: {} })
  Object.assign(navigator, { languages: [language] })
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue({ timeZone } as never)
  expect(new CompanyRegistrationCtrl(context('/CompanyRegistration')).fields.txtRegion).toBe(region)
})

it('offers the companies of the country chosen last, and changes nothing until one is picked', async () => {
  await keepSession(7, { access_token: 'a', refresh_token: 'b', expires_in: 3600 })
  const screen = new SelectCompanyCtrl(context('/SelectCompany'))
  const overtaken = screen.chooseCountry('my')
  // Waits until the request is really out, so that waiting[0] belongs to "my" and waiting[1] to
  // "th".
  await expect.poll(() => waiting).toHaveLength(1)
  const chosen = screen.chooseCountry('th')
  await expect.poll(() => waiting).toHaveLength(2)
  // The later choice is answered first and the earlier one last; the late answer must not replace
  // the list.
  waiting[1]!()
  await chosen
  waiting[0]!()
  await overtaken
  expect(screen.companies).toEqual(companies['https://th.test'])
  expect([config.apiHost, kept.get('BT')]).toEqual(['http://service.test', '7:a'])
  // In a browser the company's own server takes over under its own address, so the host and the
  // session of this one stay as they are.
  await screen.chooseCompany(screen.companies![0]!)
  expect([location.href, config.apiHost, kept.get('BT')]).toEqual([
    'https://th.test/#/Login/SIAM%201',
    'http://service.test',
    '7:a',
  ])
})

// The browser picks a company of its present server and the app one of another country; in both
// cases the old session has to be gone afterwards.
it.each([
  ['browser', false, 'local', '/Login/OWN', 'http://service.test'],
  ['app', true, 'th', '/Login/SIAM%201', 'https://th.test'],
] as const)(
  'leads a %s to the sign-in of the picked company, out of the present one',
  async (_, isApp, country, path, host) => {
    await keepSession(7, { access_token: 'a', refresh_token: 'b', expires_in: 3600 })
    root.isDeviceShell = isApp
    const screen = new SelectCompanyCtrl(context('/SelectCompany'))
    const chosen = screen.chooseCountry(country)
    await expect.poll(() => waiting).toHaveLength(1)
    waiting[0]!()
    await chosen
    await screen.chooseCompany(screen.companies![0]!)
    expect([location.hash, config.apiHost, kept.has('BT')]).toEqual([path, host, false])
    // The logout must reach the server that the old session belongs to, even though the app ends
    // up on another host.
    expect(asked.find(({ path }) => path === '/Logout')?.host).toBe('http://service.test')
  },
)
