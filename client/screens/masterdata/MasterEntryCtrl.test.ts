import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { events } from '../../core/events.ts'
import { modalHelper, modals } from '../../core/modals.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { observeScreen, type ScreenContext } from '../../core/screen.ts'
import { keepSession } from '../../core/session.ts'
import { hintOf } from '../../forms/validation.ts'
import { type Asked, fakeBrowser } from '../../testing/fakeBrowser.ts'
import { kept } from '../../testing/memoryKeyval.ts'
import MasterEntryCtrl from './MasterEntryCtrl.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))

const fields = [
  {
    Component: {
      cp_fieldname: 'opa_name',
      cp_type: 'text',
      cp_options: '{"initial":"Main"}',
      cp_mandatory: 1,
      ComponentGroupMap: { cg_group_no: 1 },
    },
  },
]
const stored = { comp_id: 3, opa_id: 12, opa_name: 'Branch', opa_tel: '1' }

/** Answers by the beginning of the path; each test changes what it is about. */
let answers: Record<string, object>
let asked: Asked[]
let isLoading = false

beforeEach(async () => {
  kept.clear()
  answers = {
    '/api/Role/Access': { data: [{ role_permission: '2' }] },
    '/api/Role/Group': { data: [{ cg_group_no: 1, ComponentGroup: { cg_group_name: 'General' } }] },
    '/api/Role/DataEntry': { data: fields },
    '/api/OpenCompanyMap/': stored,
  }
  asked = fakeBrowser(({ path }) => Object.entries(answers).find(([begin]) => path.startsWith(begin))?.[1])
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
  modalHelper.close()
  vi.unstubAllGlobals()
})

const path = '/SetupUtilities/Accessibility/OpenCompanyMap'
const keyed: ScreenContext = {
  path: `${path}/3/12`,
  params: { comp_id: '3', opa_id: '12', tab: '2' },
  keys: ['comp_id', 'opa_id'],
  member: 'OpenCompanyMap',
}

async function openEntry(context: ScreenContext) {
  const screen = observeScreen(new MasterEntryCtrl(context))
  await screen.open()
  return screen
}
const writes = () =>
  asked
    .filter(({ method }) => method !== 'GET')
    .map(({ method, path: to, body }) => [method, to, body && JSON.parse(body)])

it('saves a stored record under the keys of its address, once, and returns to the listing', async () => {
  const screen = await openEntry(keyed)
  expect(asked.map((request) => decodeURIComponent(request.path))).toContain(`/api/Role/Access/Route/${path}`)
  expect(screen.record).toEqual(stored)
  Object.assign(screen.record, { opa_id: 99, opa_name: 'Main' })
  await Promise.all([screen.update(screen.record), screen.update(screen.record)])
  // Somebody else may have changed the other fields since.
  expect(writes()).toEqual([
    ['PUT', '/api/OpenCompanyMap/3/12?answers=', { comp_id: '3', opa_id: '12', opa_name: 'Main' }],
  ])
  expect([location.hash, notices.current?.text]).toEqual([`${path}Listing`, 'Record saved.'])
})

it('leads from a record that is gone to the listing', async () => {
  answers['/api/OpenCompanyMap/'] = [404, { error_description: 'Data not found.' }]
  const screen = await openEntry(keyed)
  expect([location.hash, notices.current?.text, screen.entry]).toEqual([`${path}Listing`, 'Data not found.', undefined])
})

it('keeps the form after a refusal and marks the field until it changes', async () => {
  const screen = await openEntry({ ...keyed, path, params: {}, keys: [] })
  expect(screen.record).toEqual({ opa_name: 'Main' })
  const labels = { opa_name: 'Name' }
  answers['/api/OpenCompanyMap/'] = [409, { error_description: 'Validation error', fields: ['opa_name'], labels }]
  await screen.create(screen.record)
  expect([location.hash, notices.current?.text]).toEqual(['', 'Name: Validation error'])
  expect(screen.record).toEqual({ opa_name: 'Main' })
  expect([hintOf(screen.record, 'opa_name'), hintOf(screen.record, 'opa_id')]).toEqual(['Validation error', undefined])
  screen.record.opa_name = 'Other'
  expect(hintOf(screen.record, 'opa_name')).toBe(undefined)
})

/** Opens the entity's page over a debtor's form. */
async function openModal(added?: (key: unknown) => void) {
  const modalName = modalHelper.showModal({
    id: 'mapEntryModal',
    templateUrl: 'core/OpenCompanyMapModalEntryView',
    added,
  })
  return openEntry({ path: '/Accounting/Master/Debtor', params: {}, keys: [], modalName, member: 'OpenCompanyMap' })
}

it('adds a new record from a modal page and hands back its last key', async () => {
  const added = vi.fn()
  const screen = await openModal(added)
  expect([screen.isNew, screen.record]).toEqual([true, { opa_name: 'Main' }])
  expect(asked.map((request) => decodeURIComponent(request.path))).toContain(
    '/api/Role/Access/Route//Accounting/Master/Debtor',
  )
  await screen.add(screen.record)
  expect(added).toHaveBeenCalledWith(12)
  expect([modals.open, location.hash]).toEqual([[], ''])
})

it('closes only the modal page when the user may not add records from there', async () => {
  answers['/api/Role/Access'] = { data: [] }
  await openModal()
  expect([modals.open, location.hash]).toEqual([[], ''])
  expect(notices.current?.text).toContain('You do not have sufficient permission')
})
