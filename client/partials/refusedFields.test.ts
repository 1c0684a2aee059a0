/*
 * Checks that refusals call a form's fields by the titles the form itself shows, and that the
 * fields made for sales documents are just those that some kind of document uses. The controllers
 * are built with an almost empty context, only to read their columns; the titles are translated
 * from the files on disk and compared with `labelFields`.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import type { ScreenContext } from '../core/screen.ts'
import ApprovalChangeDateRequestEntryCtrl from '../screens/approval/ApprovalChangeDateRequestEntryCtrl.ts'
import ApprovalLeaveRequestEntryCtrl from '../screens/approval/ApprovalLeaveRequestEntryCtrl.ts'
import DocumentEntryCtrl from '../screens/sales/DocumentEntryCtrl.ts'
import { entryKinds } from '../screens/sales/entryKinds.ts'
import { labelFields } from '../testing/labelRefusal.ts'
import { listFields } from './inventory/documentFields.ts'

const at = (member?: string): ScreenContext => ({ path: '', params: {}, keys: [], member })
const requests = [new ApprovalLeaveRequestEntryCtrl(at()), new ApprovalChangeDateRequestEntryCtrl(at())]

/** Forms that are written by hand, by the translation part that names their fields. */
const forms = {
  SalesDocument: Object.values(listFields(new DocumentEntryCtrl(at('SalesOrder')))).map(({ column }) => column),
  Approvals: requests.flatMap(({ tabDefs }) => tabDefs.flatMap(({ colDefs }) => colDefs)),
}

it.each(['en', 'th', 'zh'] as const)('refusals call the fields of a form as it does (%s)', (language) => {
  // A title without a translation stands for itself, as in the expected label for English texts
  // that have no entry.
  const named = Object.entries(forms).flatMap(([part, columns]) => {
    const texts = JSON.parse(
      readFileSync(join(import.meta.dirname, `../translations/${language}/${part}.json`), 'utf8'),
    )
    // What the service never hears of has no column's name.
    return columns.filter(({ id }) => id.includes('_')).map(({ id, title }) => [id, texts[title] ?? title])
  })
  const ids = named.map(([id]) => id)
  // For an id that occurs twice, `Object.fromEntries` keeps the last pair, so the title in the
  // later form is the one expected.
  expect(labelFields(ids, language)).toEqual(Object.fromEntries(named))
})

it('every field that is made for sales documents stands on the screen of one of them', () => {
  const shown = Object.values(entryKinds).flatMap((kind) => [...kind.debtorFields, ...kind.generalFields])
  // Sets disregard order and repeats, as kinds may share fields. The comparison works both ways: a
  // field that no kind shows fails, and so does a shown one that is not made.
  expect(new Set(Object.keys(listFields(new DocumentEntryCtrl(at('SalesOrder')))))).toEqual(new Set(shown))
})
