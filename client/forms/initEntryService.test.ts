/*
 * Feeds buildEntry with group and field rows made by hand, so that no service or device storage is
 * asked. The helpers fill in a plain row and derive new or stored from the keys; the tests then
 * read the tabs, the quick mode, the rules, the chains and the start values that come out of the
 * same pass over the fields.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { ComponentFields, ComponentRow } from '../../common/actions/access/roleControl.ts'
import { buildEntry } from './initEntryService.ts'

/**
 * The second group has no ComponentGroup and so makes no tab; the tabs are found by group number,
 * not by position.
 */
const groups: ComponentRow[] = [
  { cg_group_no: 1, ComponentGroup: { cg_group_name: 'General' } },
  { cg_group_no: 2 },
  { cg_group_no: 3, ComponentGroup: { cg_group_name: 'Tax' } },
]

/**
 * Without further arguments this is an optional, editable text field of group 1. Options are given
 * as an object but stored as JSON text, the form in which buildEntry has them read.
 */
const field = (
  name: string,
  rest: Partial<Omit<ComponentFields, 'cp_options'>> & { options?: object } = {},
  group = 1,
): ComponentRow => {
  const { options, ...component } = rest
  return {
    Component: {
      cp_tablename: 'accountmst',
      cp_fieldname: name,
      cp_type: 'text',
      cp_options: options ? JSON.stringify(options) : null,
      cp_mandatory: 0,
      cp_readonly: 0,
      cp_quickmode: 0,
      cp_listing: 0,
      ComponentGroupMap: { cg_group_no: group },
      ...component,
    },
  }
}

/**
 * A record counts as stored as soon as it has a key, so a test asks for one just by naming a key
 * field.
 */
const build = (fields: ComponentRow[], keys: string[] = []) =>
  buildEntry(groups, fields, { isNew: keys.length === 0, keys })

afterEach(() => vi.restoreAllMocks())

test('groups become tabs with their fields in order, the first one open', () => {
  const { tabDefs, quickComponents } = build([field('b', { cp_quickmode: 1 }, 3), field('a'), field('c', {}, 3)])
  expect(tabDefs.map(({ title, active, colDefs }) => [title, active, colDefs.map(({ id }) => id)])).toEqual([
    ['General', true, ['a']],
    ['Tax', false, ['b', 'c']],
  ])
  // A quick field is added to both places: b stays in its Tax tab as well.
  expect(quickComponents).toMatchObject([{ title: 'Quick Mode', active: true, colDefs: [{ id: 'b' }] }])
  expect(build([field('a')]).quickComponents).toEqual([])
})

test.each([
  ['always mandatory', { cp_mandatory: 1 }, { isRequiredNew: true, isRequiredStored: true }],
  [
    'mandatory when new',
    { cp_mandatory: 1, options: { mandatoryNew: true } },
    { isRequiredNew: true, isRequiredStored: false },
  ],
  [
    'never mandatory',
    { cp_mandatory: 1, options: { mandatoryNew: 'no' } },
    { isRequiredNew: false, isRequiredStored: false },
  ],
  ['not mandatory', { cp_mandatory: 2 }, { isRequiredNew: false, isRequiredStored: false }],
])('%s', (_, component, { isRequiredNew, isRequiredStored }) => {
  expect(build([field('a', component)]).rules.require.includes('a')).toBe(isRequiredNew)
  // The key 'no' matches no field on purpose. It makes the record stored, whereas the key 'a'
  // would make that field mandatory by itself and hide what mandatoryNew does.
  expect(build([field('a', component)], ['no']).rules.require.includes('a')).toBe(isRequiredStored)
})

test('fields that the service fills are marked but not required', () => {
  // The name contains 'sys', which keeps it out of the required fields although its column stays
  // mandatory.
  const { tabDefs, rules } = build([field('acct_sys_add_date', { cp_mandatory: 1 })])
  expect(tabDefs[0]?.colDefs[0]?.mandatory).toBe(true)
  expect(rules.require).toEqual([])
})

test('a stored record keeps its key, and shows what only a new record takes no more', () => {
  const fields = [
    field('acct_no'),
    field('login', { cp_readonly: 1, options: { isNew: true } }),
    field('first', { cp_mandatory: 1, cp_quickmode: 1, options: { isNew: true } }),
  ]
  // As a key, acct_no becomes mandatory and read-only but not required, since its own cp_mandatory
  // is 0. The isNew option opens the read-only login for new records only, while first, being
  // mandatory and editable, is dropped for a stored one.
  const stored = build(fields, ['acct_no'])
  expect(stored.tabDefs[0]?.colDefs).toMatchObject([
    { id: 'acct_no', mandatory: true, readonly: true },
    { id: 'login', readonly: true },
  ])
  // A field that isn't on screen can't be asked for.
  expect(stored.rules.require).toEqual([])
  expect(stored.quickComponents).toEqual([])

  const fresh = build(fields)
  expect(fresh.tabDefs[0]?.colDefs.map(({ id, readonly }) => [id, readonly])).toEqual([
    ['acct_no', false],
    ['login', false],
    ['first', false],
  ])
  expect(fresh.rules.require).toEqual(['first'])
})

test('rules, chains and start values follow from kinds and options', () => {
  const target = [{ target: 'task', ifBlankDisable: true }]
  const { rules, cpChains, initial } = build([
    field('mail', { options: { validation_type: 'email' } }),
    field('count', { cp_type: 'number', options: { initial: 0 } }),
    field('rate', { cp_type: 'decimal' }),
    field('job', { cp_type: 'select', options: { chains: target } }),
  ])
  // Neither count nor rate names a validation_type here, so their number check comes from their
  // kind. The match is partial because each format rule also carries the options of its column.
  expect(rules).toMatchObject({
    format: [
      { name: 'mail', type: 'email' },
      { name: 'count', type: 'number' },
      { name: 'rate', type: 'number' },
    ],
  })
  expect(cpChains).toEqual([{ root: 'job', target }])
  // A start value of 0 must survive: only an undefined one is passed over.
  expect(initial).toEqual({ count: 0 })
})

test('a row that cannot be read is left out and reported; the others stay', () => {
  const report = vi.spyOn(console, 'error').mockReturnValue()
  const broken = field('broken', { cp_mandatory: 1 })
  if (broken.Component) broken.Component.cp_options = '{"rows":'
  const { tabDefs, rules } = build([broken, field('stray', { cp_mandatory: 1 }, 9), {}, field('a')])
  expect(tabDefs[0]?.colDefs.map(({ id }) => id)).toEqual(['a'])
  expect(rules.require).toEqual([])
  // One report is for the unreadable options and one for group 9, which has no tab. The empty row
  // is skipped silently. Both failures come before any rule is added, so a field that is not shown
  // is not required either.
  expect(report).toHaveBeenCalledTimes(2)
  expect(report.mock.calls[0]?.[0]).toContain('accountmst.broken')
})
