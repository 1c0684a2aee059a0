import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { config } from '../../core/config.ts'
import { fakeBrowser } from '../../testing/fakeBrowser.ts'
import CompanyRegistrationCtrl from './CompanyRegistrationCtrl.ts'
import SelectCompanyCtrl from './SelectCompanyCtrl.ts'

const companies = {
  'https://th.test': [{ comp_custid: 'SIAM 1', comp_name: 'Siam', comp_picture: 's.svg' }],
  'https://my.test': [],
}
/** Requests that still wait for their answer. */
let waiting: (() => void)[]

beforeEach(() => {
  waiting = []
  fakeBrowser(() => {
    const list = companies[config.apiHost as keyof typeof companies]
    return new Promise((resolve) => waiting.push(() => resolve([200, list])))
  })
  Object.assign(document.documentElement, { dataset: { serverMy: 'https://my.test', serverTh: 'https://th.test' } })
})
afterEach(() => vi.unstubAllGlobals())

const context = (path: string) => ({ path, params: {}, keys: [] })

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

it('offers the companies of the country chosen last and leads to their sign-in there', async () => {
  const screen = new SelectCompanyCtrl(context('/SelectCompany'))
  const overtaken = screen.chooseCountry('my')
  await vi.waitFor(() => expect(waiting).toHaveLength(1))
  const chosen = screen.chooseCountry('th')
  await vi.waitFor(() => expect(waiting).toHaveLength(2))
  waiting[1]!()
  await chosen
  waiting[0]!()
  await overtaken
  expect(screen.companies).toEqual(companies['https://th.test'])
  screen.chooseCompany(screen.companies![0]!)
  expect(location.href).toBe('https://th.test/#/Login/SIAM%201')
})
