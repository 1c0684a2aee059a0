import { afterEach, expect, it, vi } from 'vitest'
import { findAction } from './byName.ts'

afterEach(() => vi.unstubAllGlobals())

it('finds special calls first, then the standard ones that only read', async () => {
  const asked: string[] = []
  vi.stubGlobal('location', { origin: 'http://here' })
  vi.stubGlobal('localStorage', { getItem: () => null })
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address)
    return new Response('{"data":[]}')
  })
  await (await findAction('Bank', 'search'))!({ bank_code: 'A' })
  await (await findAction('RoleControl', 'getGroup'))!({ tablename: 'bankmst' })
  await (await findAction('FaceWarning', 'getSelectOptions'))!()
  expect(asked).toEqual([
    'http://here/api/Bank/',
    'http://here/api/Role/Group/bankmst',
    'http://here/api/SelectOptions/FaceWarning',
  ])
})

it.each([
  ['RoleControl', 'search'],
  ['Bank', 'delete'],
  ['Bank', 'constructor'],
  ['constructor', 'search'],
  ['__proto__', 'toString'],
])('knows no %s.%s', async (model, method) => expect(await findAction(model, method)).toBeUndefined())
