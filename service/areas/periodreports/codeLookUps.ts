import type { ReportDebtor, ReportStore } from '../../../common/actions/periodreports/codeLookUps.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { displayOf } from '../../database/schema.ts'
import { name, names, sql } from '../../database/sql.ts'
import { allOf, hasWords, isLive, whereConditions } from '../../entities/conditions.ts'

/**
 * Number, code and name are all that a report's reader sees of an entity that is otherwise closed to him. `typedIn` is
 * the field of the request with the typed text.
 */
export function lookUp(entity: string, code: string, typedIn = code) {
  const table = tableOf(entity)!
  const columns = [...table.key, ...displayOf(table)]
  return async ({ db }: Call, request: Row & { where?: Row | null; limit?: number | null }) => {
    const typed = request[typedIn] as string | undefined
    const where = allOf([
      ...isLive(table),
      ...whereConditions(table, request.where, (field) => table.key.includes(field)),
      ...(typed ? [hasWords(table, typed, columns)] : []),
    ])
    return {
      data: await db.rows(
        sql`select ${names(columns)} from ${name(table.table)} where ${where} order by ${name(code)}
          limit ${request.limit ?? null}`,
      ),
    }
  }
}

export const storeLookUp: Handlers<typeof ReportStore> = { getRow: lookUp('Store', 'st_code') }
export const debtorLookUp: Handlers<typeof ReportDebtor> = { getRow: lookUp('Debtor', 'dbtr_code') }
