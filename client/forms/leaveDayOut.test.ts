import { expect, test } from 'vitest'
import type { Screen } from '../core/screen.ts'
import { noteEdit } from './edits.ts'
import { leaveDayOut } from './leaveDayOut.ts'

test('a search for a party leaves out the day with which its list has opened, but not a chosen one', () => {
  const screen = { context: {} } as Screen
  const search = (values: Record<string, unknown>) => {
    leaveDayOut(screen, values, { day: 'date', party: 'debtor' })
    return values
  }
  expect(search({ date: '2027-01-14', debtor: 7 })).toEqual({ date: null, debtor: 7 })
  expect(search({ date: '2027-01-14', type: 3 })).toEqual({ date: '2027-01-14', type: 3 })
  const chosen = { date: '2027-01-14', debtor: 7 }
  noteEdit(screen, chosen, 'date')
  expect(search(chosen)).toEqual({ date: '2027-01-14', debtor: 7 })
})
