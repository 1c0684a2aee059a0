import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestService, type TestService } from '../../testing/openTestService.ts'
import { differencesOf, snapshotOf } from '../../testing/snapshotOf.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService()
})
afterAll(() => tested.close())

test('A snapshot tells a changed record by what was changed', async () => {
  const admin = await tested.signIn('admin')
  const before = await snapshotOf(tested)
  await admin.put('/api/Bank/1', { bank_name: 'Another Name' })
  const after = await snapshotOf(tested)
  const options = { without: ['audit_header', 'audit_detail'] }
  expect(differencesOf(before, before, options)).toEqual([])
  expect(differencesOf(before, after, options)).toEqual(['bankmst: bank_name "Bank Teratai" → "Another Name"'])
})
