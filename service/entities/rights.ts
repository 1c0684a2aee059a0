import { tables } from '../../common/dictionary/dictionary.ts'
import type { Column, Table } from '../../common/dictionary/table.ts'
import { modulesOf } from '../../common/routes/masterData.ts'
import { userSetup } from '../../common/routes/userSetup.ts'
import { forbidden, malformed } from '../core/appError.ts'
import type { Row, Session } from '../core/call.ts'
import { activeFlagOf, codesOf, deleteFlagOf, displayOf, orderOf } from '../database/schema.ts'
import { type PartRight, ruleOf } from './rules.ts'

/** What a user, or a single role, opens and does without. */
export type Rights = Pick<Session, 'rights' | 'leftOut'>

/** Routes of a table's own screens. */
const screensOf = (table: Table, kinds: readonly string[]) =>
  modulesOf(table.entity).flatMap((module) => kinds.map((kind) => `${module}/${table.entity}${kind}`))

const editorsOf = ({ editors = [], writers }: Table) =>
  writers === 'administrators' ? [...editors, userSetup.grants] : editors

/** Those whose holders open whole records. */
const readers = new Map(
  tables.map((table) => [table.entity, [...screensOf(table, ['']), ...editorsOf(table), ...(table.readers ?? [])]]),
)

/** Those whose holders get the columns of the listing. */
const listers = new Map(
  tables.map((table) => [table.entity, [...screensOf(table, ['Listing']), ...(table.listers ?? [])]]),
)

/**
 * A record can be picked by whoever opens a form that refers to it. Colleagues only there: departments, which everybody
 * may read, name some of them too.
 */
const pickers = new Map(
  tables.map(({ entity }) => [
    entity,
    [
      ...new Set(
        tables
          .filter((table) => Object.values(table.columns).some(({ to, readOnly }) => to === entity && !readOnly))
          .flatMap(({ entity }) => [...readers.get(entity)!, ...listers.get(entity)!])
          .filter((route) => route !== '*' || entity !== 'Employee'),
      ),
    ],
  ]),
)

/** Fields by which the select lists of forms narrow what they offer, each after its entity. */
const filters = new Set(
  tables
    .flatMap((table) => Object.values(table.columns))
    .flatMap(({ to, only, offers }) => Object.keys({ ...only, ...offers }).map((field) => `${to} ${field}`)),
)

const holds = (session: Rights, routes: readonly string[] = []) =>
  routes.some((route) => route === '*' || session.rights.has(route))

/** Whether he may open whole records, with their files. */
export const canOpen = (session: Rights, table: Table): boolean =>
  table.writers === 'own' || holds(session, readers.get(table.entity))

/** What his screens give him of a table, read-only or not. */
const partRightsOf = ({ rights }: Rights, { entity }: Table): PartRight[] =>
  Object.entries(ruleOf(entity).partRights ?? {}).flatMap(([route, right]) => (rights.has(route) ? right : []))

/** Whether he is kept to the records of his own people. The table's own form and listing together reach all. */
export const isConfined = (session: Rights, table: Table): boolean =>
  partRightsOf(session, table).some(({ confines }) => confines) &&
  !['', 'Listing'].every((kind) => holds(session, screensOf(table, [kind])))

export const canRead = (session: Rights, table: Table): boolean =>
  canOpen(session, table) && !isConfined(session, table)

export const canList = (session: Rights, table: Table): boolean =>
  canRead(session, table) ||
  holds(session, listers.get(table.entity)) ||
  partRightsOf(session, table).some(({ lists }) => lists)

/** Whether one who is confined has the listing of all beside. */
export const holdsListing = (session: Rights, table: Table): boolean =>
  isConfined(session, table) && holds(session, listers.get(table.entity))

/** The same, or another screen that must find everybody. */
export const canListAll = (session: Rights, table: Table): boolean =>
  holdsListing(session, table) ||
  (isConfined(session, table) && partRightsOf(session, table).some(({ lists, confines }) => lists && !confines))

export const canPick = (session: Rights, table: Table): boolean =>
  canOpen(session, table) ||
  canList(session, table) ||
  holds(session, pickers.get(table.entity)) ||
  holds(session, table.pickers)

/**
 * With `fields`: may he change these? Some screens write single columns of a table that is otherwise closed to them.
 */
export function canWrite(session: Rights, table: Table, fields: readonly string[] = []): boolean {
  if (table.writers === 'own') return true
  if (table.writers === 'calls') return false
  const isFull = (route: string) => session.rights.get(route) === 'full'
  return [...screensOf(table, ['']), ...editorsOf(table)].some(isFull) || isPartEditor(session, table, fields)
}

/** Whether one of his screens is there to change just these fields. */
export const isPartEditor = ({ rights }: Rights, { entity }: Table, fields: readonly string[]): boolean =>
  Object.entries(ruleOf(entity).partRights ?? {}).some(
    ([route, { changes = [] }]) =>
      rights.get(route) === 'full' && fields.length > 0 && fields.every((field) => changes.includes(field)),
  )

/** Whether he may delete a file that a column of the table holds. */
export const canDeleteFile = (session: Rights, table: Table, column: string): boolean =>
  canWrite(session, table, [column]) ||
  Object.entries(ruleOf(table.entity).partRights ?? {}).some(
    ([route, { deletesFiles }]) => deletesFiles && session.rights.get(route) === 'full',
  )

/** Whether he may set a column of a table that he may write. */
export const canSet = ({ rights }: Rights, { readOnly, deciders }: Column): boolean =>
  !readOnly && (!deciders || [...deciders, userSetup.grants].some((route) => rights.get(route) === 'full'))

/** Whether a user's roles leave a field out for him. */
export const isLeftOut = ({ leftOut }: Rights, { table }: Table, field: string): boolean =>
  leftOut.has(`${table} ${field}`)

const isListed = (session: Rights, table: Table, field: string) =>
  !table.columns[field]?.unlisted && !isLeftOut(session, table, field)

/** Takes out of a record what is left out for a user, with the texts that stand for it. */
export function withoutLeftOut(session: Rights, table: Table, record: Row): Row {
  const shown = Object.entries(record).filter(([field]) => !isLeftOut(session, table, field.replace(/^_display_/, '')))
  return session.leftOut.size ? Object.fromEntries(shown) : record
}

/** Ends the call with 403 unless the answer is yes. */
export function demand(allowed: boolean): void {
  if (!allowed) throw forbidden()
}

/**
 * Fields that a select list shows, searches and may ask about. Whoever only picks from a table sees what names its
 * records, whether they are in use and what lists sort them into, nobody's religion or salary; who only lists it,
 * what its listing shows, too.
 */
export function visibleFields(session: Rights, table: Table, isReader = canRead(session, table)): string[] {
  const listsAll = canList(session, table) && (!isConfined(session, table) || canListAll(session, table))
  const listed = listsAll ? columnsOfList(table) : []
  const naming = [
    ...table.key,
    ...displayOf(table),
    ...codesOf(table),
    orderOf(table),
    ...(ruleOf(table.entity).picked ?? []),
  ]
  const isForPicking = (field: string, type: string) =>
    naming.includes(field) ||
    listed.includes(field) ||
    field.endsWith('_name2') ||
    [activeFlagOf(table), deleteFlagOf(table)].includes(field) ||
    filters.has(`${table.entity} ${field}`) ||
    (['reference', 'choice', 'word'].includes(type) && Boolean(table.list?.includes(field)))
  return Object.entries(table.columns)
    .filter(([field, { type }]) => type !== 'secret' && (isReader || isForPicking(field, type)))
    .map(([field]) => field)
    .filter((field) => naming.includes(field) || isListed(session, table, field))
}

const columnsOfList = ({ list = [], search = [] }: Table) => [...list, ...search]

/** The table as a user's lists know it: for who is no reader it has only the columns that a listing needs. */
export function listedTo(session: Rights, table: Table): Table {
  const isReader = canRead(session, table)
  if (isReader && !session.leftOut.size && !Object.values(table.columns).some(({ unlisted }) => unlisted)) return table
  const shown = isReader ? Object.keys(table.columns) : [...visibleFields(session, table), ...columnsOfList(table)]
  const columns = shown.flatMap((field) => (isListed(session, table, field) ? [[field, table.columns[field]!]] : []))
  return {
    ...table,
    columns: Object.setPrototypeOf(Object.fromEntries(columns), null),
    list: table.list?.filter((field) => !isLeftOut(session, table, field)),
  }
}

/** Ends the call with 400 unless all fields are among the allowed ones. */
export function demandFields(fields: readonly string[], allowed: readonly string[]): void {
  const unknown = fields.filter((field) => !allowed.includes(field))
  if (unknown.length) throw malformed(`Unknown field ${unknown[0]}.`, unknown)
}
