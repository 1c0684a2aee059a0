import { describe, expect, it } from 'vitest'
import { checkDictionary } from './checkDictionary.ts'
import { tables } from './dictionary.ts'
import type { Table } from './table.ts'

const shelf: Table = {
  entity: 'Shelf',
  table: 'shelfmst',
  prefix: 'shelf_',
  key: ['shelf_no'],
  columns: {
    shelf_no: { type: 'serial' },
    shelf_code: { type: 'code', required: true },
    shelf_parent: { type: 'reference', to: 'Shelf', only: { shelf_code: 'A' } },
  },
  groups: { General: ['shelf_code', 'shelf_parent'] },
  list: ['shelf_code'],
  editors: ['/Shelves'],
}

describe('checkDictionary', () => {
  it('finds the dictionary sound', () => {
    expect(checkDictionary(tables)).toEqual([])
  })

  const { shelf_code, ...others } = shelf.columns
  const long = `shelf_${'ช'.repeat(20)}`
  it.each<[string, Partial<Table>, string]>([
    ['an unknown column in a list', { list: ['shelf_cod'] }, 'shelfmst.shelf_cod: named in list, but no such column'],
    [
      'an unknown column in a group',
      { groups: { General: ['shelf_code', 'shelf_x'] } },
      'shelfmst.shelf_x: named in group "General", but no such column',
    ],
    ['an unknown key', { key: ['toString'] }, 'shelfmst.toString: named in key, but no such column'],
    [
      'a field shown twice',
      { groups: { General: ['shelf_code'], More: ['shelf_code'] } },
      "shelfmst.shelf_code: more than once in the form's groups",
    ],
    [
      'a required field that no form shows',
      { groups: { General: ['shelf_parent'] } },
      'shelfmst.shelf_code: required, but in no group',
    ],
    [
      'a name that PostgreSQL would cut',
      { columns: { ...shelf.columns, [long]: { type: 'text' } } },
      `shelfmst.${long}: name longer than 63 bytes`,
    ],
    [
      'an unknown entity',
      { columns: { shelf_code: shelf_code!, ...others, shelf_parent: { type: 'reference', to: 'Rack' } } },
      'shelfmst.shelf_parent: refers to the unknown entity "Rack"',
    ],
    [
      'a condition on a column that the other entity lacks',
      { columns: { ...shelf.columns, shelf_parent: { type: 'reference', to: 'Shelf', only: { rack_no: 1 } } } },
      'shelfmst.shelf_parent: offers only rows by "rack_no", which Shelf does not have',
    ],
    [
      'a choice without words',
      { columns: { ...shelf.columns, shelf_kind: { type: 'choice' } } },
      'shelfmst.shelf_kind: choices and type do not fit',
    ],
    [
      'a table without a screen',
      { editors: undefined },
      'shelfmst: nobody can write it, since the routes in masterData.ts lack Shelf',
    ],
    ['own rows without an owner', { writers: 'own' }, 'shelfmst: rows of their own users need an owner column'],
  ])('names %s', (_, change, fault) => {
    expect(checkDictionary([{ ...shelf, ...change }])).toEqual([fault])
  })

  it('names tables that stand in for each other', () => {
    expect(checkDictionary([shelf, { ...shelf, entity: 'Rack' }])).toEqual(['shelfmst: two tables have this name'])
    expect(checkDictionary([shelf, { ...shelf, table: 'rackmst' }])).toEqual(['Shelf: two tables are of this entity'])
  })

  it('asks for no form where only calls write', () => {
    expect(checkDictionary([{ ...shelf, groups: undefined, writers: 'calls' }])).toEqual([])
  })
})
