import { modulesOf } from '../routes/masterData.ts'
import type { Column, Table } from './table.ts'

/**
 * Every fault of the dictionary in words, with table and column; empty when it is sound. The service refuses to start
 * on a fault.
 */
export function checkDictionary(tables: readonly Table[]): string[] {
  const entities = new Map(tables.map((table) => [table.entity, table]))
  return [
    ...repeated(tables.map((table) => table.entity)).map((entity) => `${entity}: two tables are of this entity`),
    ...repeated(tables.map((table) => table.table)).map((name) => `${name}: two tables have this name`),
    ...tables.flatMap((table) => [
      ...checkNames(table),
      ...checkGroups(table),
      ...Object.entries(table.columns).flatMap(([name, column]) =>
        checkColumn(column, entities).map((fault) => `${table.table}.${name}: ${fault}`),
      ),
    ]),
  ]
}

/** Every place that names columns names existing ones, and PostgreSQL keeps the names whole. */
function checkNames(table: Table): string[] {
  const places: Record<string, readonly string[]> = {
    key: table.key,
    list: table.list ?? [],
    search: table.search ?? [],
    display: table.display ?? [],
    order: table.order ? [table.order] : [],
    unique: (table.unique ?? []).flat(),
    indexes: (table.indexes ?? []).flat(),
    owner: table.owner ? [table.owner] : [],
    employee: table.employee ? [table.employee] : [],
    brief: table.brief ?? [],
    notBefore: Object.values(table.columns).flatMap((column) => column.notBefore ?? []),
    side: Object.values(table.columns).flatMap((column) => column.side ?? []),
    opens: Object.values(table.columns).flatMap((column) => column.opens ?? []),
    ...Object.fromEntries(Object.entries(table.groups ?? {}).map(([heading, names]) => [`group "${heading}"`, names])),
  }
  const unknown = Object.entries(places).flatMap(([place, names]) =>
    names
      .filter((name) => !Object.hasOwn(table.columns, name))
      .map((name) => `${table.table}.${name}: named in ${place}, but no such column`),
  )
  const long = [table.table, ...Object.keys(table.columns)].filter((name) => new TextEncoder().encode(name).length > 63)
  return [
    ...unknown,
    ...long.map((name) => `${table.table}.${name}: name longer than 63 bytes`),
    ...(table.key.length === 0 ? [`${table.table}: no key`] : []),
    ...(table.writers === 'own' && !table.owner
      ? [`${table.table}: rows of their own users need an owner column`]
      : []),
    ...((table.writers ?? 'routes') === 'routes' && !table.editors && !modulesOf(table.entity).length
      ? [`${table.table}: nobody can write it, since the routes in masterData.ts lack ${table.entity}`]
      : []),
  ]
}

/** A field stands in one place of the form, and the form can fill all that must be filled. */
function checkGroups(table: Table): string[] {
  const fields = Object.values(table.groups ?? {}).flat()
  const unreachable = Object.entries(table.columns).filter(
    ([name, column]) => column.required && !fields.includes(name),
  )
  return [
    ...repeated(fields).map((name) => `${table.table}.${name}: more than once in the form's groups`),
    ...(table.writers === 'calls' || (table.writers === 'administrators' && !table.groups)
      ? []
      : unreachable.map(([name]) => `${table.table}.${name}: required, but in no group`)),
  ]
}

function checkColumn(column: Column, entities: ReadonlyMap<string, Table>): string[] {
  const faults: string[] = []
  const isReference = column.type === 'reference' || column.type === 'references'
  const target = entities.get(column.to ?? '')
  if (isReference && !target) faults.push(`refers to the unknown entity "${column.to ?? ''}"`)
  if (!isReference && column.to) faults.push(`has a target, but is no reference`)
  if (target)
    for (const name of Object.keys({ ...column.only, ...column.offers }))
      if (!Object.hasOwn(target.columns, name))
        faults.push(`offers only rows by "${name}", which ${target.entity} does not have`)
  const isChosen = column.type === 'choice' || column.type === 'word'
  if (column.type !== 'text' && isChosen !== Boolean(column.choices?.length)) faults.push('choices and type do not fit')
  const kind = column.type === 'choice' ? 'number' : 'string'
  if (column.choices?.some(([value]) => typeof value !== kind)) faults.push(`choices must be of type ${kind}`)
  return faults
}

const repeated = (names: readonly string[]): string[] => [
  ...new Set(names.filter((name, i) => names.indexOf(name) !== i)),
]
