import type { ReportDebtor, ReportStore } from '../../../common/actions/periodreports/codeLookUps.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { codesOf, displayOf } from '../../database/schema.ts'
import type { Sql } from '../../database/sql.ts'
import { findOptions } from '../../entities/getOptions.ts'

/**
 * Number, code and name are all that a report's reader sees of an entity that is otherwise closed to him. `typedIn` is
 * the field of the request with the typed text.
 */
export function lookUp(entity: string, code: string, typedIn = code) {
  const table = tableOf(entity)!
  const columns = [...table.key, ...displayOf(table), ...codesOf(table)]
  return (call: Call, { orderColumn, search, ...request }: Row, seen?: readonly Sql[]) => {
    const asked = { ...request, search: request[typedIn] ?? search, orderColumn: orderColumn ?? code }
    return findOptions(call, table, asked, columns, seen)
  }
}

export const storeLookUp: Handlers<typeof ReportStore> = { getRow: lookUp('Store', 'st_code') }
export const debtorLookUp: Handlers<typeof ReportDebtor> = { getRow: lookUp('Debtor', 'dbtr_code') }
