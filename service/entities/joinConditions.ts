import { tableOf } from '../../common/dictionary/dictionary.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { malformed } from '../core/appError.ts'
import type { Call, Row, Session } from '../core/call.ts'
import { columnTypes } from '../database/columnTypes.ts'
import { name, type Sql, sql } from '../database/sql.ts'
import { allOf, isLive, listOf, whereConditions } from './conditions.ts'
import { namedTo } from './read.ts'
import { canList, canPick, canRead, demand, demandFields, visibleFields } from './rights.ts'

/**
 * What the joins of a select list ask of a table's rows: a required one keeps those with a live partner that fits its
 * conditions. The partner's fields are not answered.
 */
export const joinConditions = (call: Call, table: Table, joins: unknown): Sql[] =>
  [joins ?? []].flat(2).flatMap((one) => readJoin(call, table, (one ?? {}) as Row))

function readJoin(call: Call, table: Table, asked: Row): Sql[] {
  const { model, type = 'belongsTo', target, attributes, where, required } = asked
  const other = typeof model === 'string' ? tableOf(model) : undefined
  if (!other || type !== 'belongsTo') throw malformed('Unknown join.', ['join'])
  const { foreignKey, targetKey = other.key.at(-1) } = (target ?? {}) as Row
  const [own, theirs] = [String(foreignKey), String(targetKey)]
  const { allowed, within } = findReach(call, other)
  demandFields([own], visibleFields(call.session, table))
  demandFields([theirs, ...listOf(attributes)], allowed)
  if (columnTypes[table.columns[own]!.type].sql !== columnTypes[other.columns[theirs]!.type].sql)
    throw malformed('Unknown join.', ['join'])
  const conditions = [...isLive(other), ...within, ...whereConditions(other, where, (field) => allowed.includes(field))]
  if (!(required ?? Boolean(where))) return []
  return [sql`${name(own)} in (select ${name(theirs)} from ${name(other.table)} where ${allOf(conditions)})`]
}

/** The fields and rows of a joined table that a user may ask about; 403 when there are none. */
function findReach(call: Call, table: Table): { allowed: string[]; within: Sql[] } {
  const { session } = call
  demand(Boolean(table.employee) || canPick(session, table))
  const isReader = isKeptToOwn(session, table) || canRead(session, table)
  return { allowed: visibleFields(session, table, isReader), within: offeredTo(call, table) }
}

/** Of rows about employees, who can't list them all has only his own. */
const isKeptToOwn = (session: Session, table: Table) => Boolean(table.employee) && !canList(session, table)

/** Rows that a user may pick from. */
export const offeredTo = (call: Call, table: Table): Sql[] =>
  isKeptToOwn(call.session, table) ? [sql`${name(table.employee!)} = ${call.session.employeeId}`] : namedTo(call, table)
