/*
 * Checks translateLabel against a small word list, then holds the real word lists and the column
 * exceptions against the dictionary's tables, so a new column or label can fail here without any
 * change to the translation code.
 */
import { describe, expect, it } from 'vitest'
import { tables } from '../dictionary.ts'
import { textsOf } from '../textsOf.ts'
import { byColumn } from './byColumn.ts'
import { th } from './th.ts'
import { translateLabel } from './translateLabel.ts'
import { zh } from './zh.ts'

describe('translateLabel', () => {
  // "Branch Code 12" sheds its 12, then "Branch" fills "… Code".
  const words = { Address: 'ที่อยู่', Branch: 'สาขา', 'Tax Code': 'รหัสภาษีอากร', '… Code': 'รหัส…', 'Percent Price': 'ราคาเป็น %' }
  it.each([
    ['Address', 'ที่อยู่'],
    ['Address 2', 'ที่อยู่ 2'],
    ['Percent Price B', 'ราคาเป็น % B'],
    ['Branch Code', 'รหัสสาขา'],
    ['Branch Code 12', 'รหัสสาขา 12'],
    ['Tax Code', 'รหัสภาษีอากร'],
    ['Shelf Code', undefined],
    ['constructor', undefined],
  ])('%s', (text, translation) => {
    expect(translateLabel(text, words)).toBe(translation)
  })

  it('makes exceptions for columns that exist', () => {
    const columns = new Set(tables.flatMap((table) => Object.keys(table.columns)))
    expect(Object.keys(byColumn).filter((column) => !columns.has(column))).toEqual([])
  })

  it.each(Object.entries({ th, zh }))('knows every text of the dictionary in %s', (_, words) => {
    const texts = new Set(tables.flatMap((table) => Object.values(textsOf(table))))
    // Exceptions in byColumn don't count here: their English texts need a translation in both
    // lists too.
    expect([...texts].filter((text) => !translateLabel(text, words))).toEqual([])
  })
})
