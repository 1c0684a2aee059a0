/*
 * Turns the dictionary's description of a table into the rows from which the client draws its
 * entry forms, search fields and listings. Each exported function finds the table by name, drops
 * the fields that are left out for the session, and builds rows that carry their options as JSON.
 * The form's group rows and field rows are asked for separately and fit together only by group
 * number, so both must count the groups of `formOf` alike. Nothing is kept between calls: what a
 * row says depends on the dictionary and the session alone.
 */
import { tableNamed, tableOf } from '../../../common/dictionary/dictionary.ts'
import type { ComponentRow } from '../../../common/actions/access/roleControl.ts'
import { figureRuleOf } from '../../../common/dictionary/figureRuleOf.ts'
import { formOf, unreadFieldsOf } from '../../../common/dictionary/formOf.ts'
import { longestOf } from '../../../common/dictionary/longestOf.ts'
import type { Column, ColumnType, Table } from '../../../common/dictionary/table.ts'
import { modulesOf } from '../../../common/routes/masterData.ts'
import { notFound } from '../../core/appError.ts'
import type { Row, Session } from '../../core/call.ts'
import { activeFlagOf, displayOf, orderOf } from '../../database/schema.ts'
import { canSet, canWrite, isLeftOut } from '../../entities/rights.ts'

/** Tabs of a table's entry form. */
export function groupRows(session: Session, name: string): ComponentRow[] {
  const table = find(name)
  // A group's number is its place in the whole form, counted before any group is dropped. If the
  // second of three groups is left out entirely, the rows carry 1 and 3, and `fieldRows` gives the
  // remaining fields the same numbers.
  return Object.entries(formOf(table)).flatMap(([title, fields], index) =>
    fields.every((field) => isLeftOut(session, table, field))
      ? []
      : { cg_group_no: index + 1, ComponentGroup: { cg_group_name: title } },
  )
}

/** Fields of a table's entry form, in form order. */
export function fieldRows(session: Session, name: string): ComponentRow[] {
  const table = find(name)
  return Object.values(formOf(table)).flatMap((fields, group) =>
    fieldsFor(session, table, fields).map((field) => describe(session, table, field, group + 1)),
  )
}

/** Search fields of a table's listing. */
export const searchRows = (session: Session, name: string): ComponentRow[] => {
  const table = find(name)
  // A table without search fields of its own is searched by the first four fields of its listing.
  // With neither, `fieldsFor` gets undefined and there are no rows.
  return fieldsFor(session, table, table.search ?? table.list?.slice(0, 4)).map((field) => {
    const column = table.columns[field]!
    // A point in time is sought by its day.
    const columns = { [field]: column.type === 'dateTime' ? { ...column, type: 'date' as const } : column }
    // The copied table holds just this one column, so the changed type reaches `describe` while
    // the dictionary's own entry stays as it is.
    return describe(session, { ...table, columns }, field, undefined, true)
  })
}

/** Columns of a table's listing. */
export const columnRows = (session: Session, name: string): ComponentRow[] => {
  const table = find(name)
  // Buttons change records, so whoever can't write to the table gets its listing without them.
  const buttons = canWrite(session, table) ? Object.entries(table.rowButtons ?? {}) : []
  return [
    ...fieldsFor(session, table, table.list).map((field) => describe(session, table, field)),
    ...buttons.map(([field, type]) => drawButton(table, field, type)),
  ]
}

const fieldsFor = (session: Session, table: Table, fields: readonly string[] = []) =>
  fields.filter((field) => !isLeftOut(session, table, field))

const drawButton = ({ table }: Table, field: string, type: string): ComponentRow => ({
  cp_fieldname: field,
  Component: {
    cp_tablename: table,
    cp_fieldname: field,
    cp_type: type,
    cp_options: null,
    cp_mandatory: 0,
    cp_readonly: 0,
    cp_quickmode: 0,
    cp_listing: 1,
  },
})

/**
 * An unknown name ends the request here, so the callers can rely on having a table.
 */
function find(name: string): Table {
  const table = tableNamed(name)
  if (!table) throw notFound()
  return table
}

function describe(session: Session, table: Table, field: string, group?: number, isSearch = false): ComponentRow {
  const column = table.columns[field]!
  // Choices win over the type: a text column that has them becomes a select list, not a text
  // field.
  const control = controls[column.choices ? 'word' : column.type]
  // Starts with what the control gives and adds what the column asks for. `initial` is compared
  // with undefined, so that 0, false or an empty text still reaches the form.
  const options = {
    ...control.options?.(column, session, isSearch),
    ...(column.required === 'new' && { mandatoryNew: true }),
    ...(column.initial !== undefined && { initial: column.initial }),
    ...(column.notBefore && { notBefore: column.notBefore }),
    ...(column.needsYear && { needsYear: true }),
    ...(column.shortYears && { shortYears: column.shortYears }),
    ...(column.opens && {
      chains: column.opens.map((target) => ({ target, ifBlankDisable: true, ifBlankClear: true })),
    }),
  }
  // A serial is read-only for everybody, whatever `canSet` says. Group numbers start at 1, so the
  // test of `group` fails only where none was given, as in listings and searches.
  return {
    cp_fieldname: field,
    Component: {
      cp_tablename: table.table,
      cp_fieldname: field,
      cp_type: control.type,
      cp_options: Object.keys(options).length ? JSON.stringify(options) : null,
      cp_mandatory: column.required ? 1 : 0,
      cp_readonly: !canSet(session, column) || column.type === 'serial' ? 1 : 0,
      cp_quickmode: column.quick && !unreadFieldsOf(table).includes(field) ? 1 : 0,
      cp_listing: 0,
      ...(group && { ComponentGroupMap: { cg_group_no: group } }),
    },
  }
}

interface Control {
  /** Kind of field that the client's forms know. */
  type: string
  /**
   * A control without options adds nothing, since spreading undefined gives no keys.
   */
  options?(column: Column, session: Session, isSearch: boolean): Row
}

const text = (more: Row = {}): Control => ({
  type: 'text',
  // `more` is spread last and wins over the column's own values. An e-mail column thus has its
  // length, perhaps an example, and the validation type.
  options: (column) => ({
    maxlength: longestOf(column),
    ...(column.example && { placeholder: column.example }),
    ...more,
  }),
})
const number = (decimals?: number): Control => ({
  type: 'decimal',
  // What `figureRuleOf` returns comes after `decimals` and replaces it where both set it. Keys
  // that stay undefined vanish when `describe` writes the JSON.
  options: (column) => ({
    align: 'right',
    decimals,
    ...figureRuleOf(column),
    mayBeEmpty: column.mayBeEmpty,
    zero: column.zero,
  }),
})

/** The control of each column type, with the options that it takes. */
const controls: Readonly<Record<ColumnType, Control>> = {
  serial: { type: 'text' },
  integer: number(0),
  decimal: number(),
  money: number(2),
  code: text(),
  text: text(),
  note: { type: 'textarea', options: (column) => ({ rows: 3, maxlength: longestOf(column) }) },
  html: { type: 'textarea', options: () => ({ editor: true }) },
  email: text({ validation_type: 'email' }),
  phone: text(),
  flag: { type: 'boolean' },
  date: { type: 'date', options: () => ({ dfFormat: 'DD/MM/YYYY' }) },
  dateTime: {
    type: 'datetime',
    options: (column) => ({ dfFormat: 'DD/MM/YYYY HH:mm', ...(column.readOnly && { isLocal: true }) }),
  },
  time: { type: 'time', options: () => ({ dfFormat: 'HH:mm' }) },
  reference: { type: 'select', options: pickFrom },
  references: { type: 'select', options: (...given) => ({ ...pickFrom(...given), multiple: true }) },
  choice: { type: 'select', options: chooseFrom },
  word: { type: 'select', options: chooseFrom },
  file: { type: 'fileupload' },
  picture: { type: 'picture' },
  secret: { type: 'password' },
}

/**
 * A select list of another entity's records, with an add button for those who may add one. A form offers those in use;
 * what no longer is can still be searched for.
 */
function pickFrom(column: Column, session: Session, isSearch: boolean): Row {
  const table = tableOf(column.to!)!
  const { entity } = table
  const active = activeFlagOf(table)
  // Later conditions replace earlier ones on the same column: `only` can override the active flag,
  // and `offers` can override both, but it counts on forms alone.
  const where: Row = { ...(active && { [active]: 1 }), ...column.only, ...(!isSearch && column.offers) }
  // Deleting it afterwards also removes a condition on this flag that came from `only`. `where` is
  // a new object, so the column keeps its own.
  if (active && isSearch) delete where[active]
  // Lowers the first letter alone: an entity `RoleRouteMap` gives `roleRouteMapEntryModal`, while
  // the path below keeps the capital.
  const short = entity.charAt(0).toLowerCase() + entity.slice(1)
  // Of a key with several columns the last one identifies the record. The add button needs both a
  // module for the entity and the right to write to the referenced table, not to the one whose
  // form is shown.
  return {
    allowClear: !column.required,
    model: entity,
    modelMethod: 'getSelectOptions',
    optId: table.key.at(-1),
    optText: displayOf(table),
    sorting: { column: orderOf(table), direction: 'ASC' },
    ...(Object.keys(where).length > 0 && { where }),
    ...(modulesOf(entity).length > 0 &&
      canWrite(session, table) && {
        modal: { name: `${short}EntryModal`, type: 'slide', path: `core/${entity}ModalEntryView` },
      }),
  }
}

function chooseFrom(column: Column, _session: Session, isSearch: boolean): Row {
  const offered = (column.choices ?? []).filter(([value]) => isSearch || !column.former?.includes(value))
  // The list is JSON within the JSON of `cp_options`, so it has to be parsed a second time.
  // Without choices it is an empty list.
  return { allowClear: !column.required, data: JSON.stringify(offered.map(([id, word]) => ({ id, text: word }))) }
}
