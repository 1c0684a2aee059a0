import { stampNames, stamps, userDefined, userDefinedNames } from './columns.ts'
import type { Table } from './table.ts'

/** What tells one kind from another; what is given replaces what `master` would make. */
type Master = Partial<Table> & Pick<Table, 'entity' | 'table' | 'prefix'>

/**
 * A plain kind of master record: code, two names, its own `columns` and the mark of records in use, all in the form's
 * first group.
 */
export function master({ columns = {}, prefix, ...given }: Master): Table {
  const [code, name1, name2, flag] = ['code', 'name1', 'name2', 'flag'].map((name) => prefix + name) as [
    string,
    string,
    string,
    string,
  ]
  const key = `${prefix}no`
  const own = Object.keys(columns).filter((name) => name !== key)
  const shown = [code, name1, name2, ...own, flag]
  return {
    prefix,
    key: [key],
    columns: {
      [key]: { type: 'serial' },
      [code]: { type: 'code', required: true, quick: true },
      [name1]: { type: 'text', required: true, quick: true },
      [name2]: { type: 'text' },
      ...columns,
      [flag]: { type: 'flag', initial: 1, quick: true },
      ...userDefined(prefix),
      [`${prefix}sorting`]: { type: 'integer' },
      ...stamps(prefix),
    },
    groups: {
      General: shown,
      'User Defined': userDefinedNames(prefix),
      System: [key, `${prefix}sorting`, ...stampNames(prefix)],
    },
    list: [
      code,
      name1,
      ...own.filter((name) => columns[name]!.quick || columns[name]!.to || columns[name]!.choices),
      flag,
    ],
    search: [code, name1, ...own.filter((name) => columns[name]!.to || columns[name]!.choices), flag],
    ...given,
  }
}
