import type { Action, Resource } from '../../common/actions/action.ts'
import { declared } from '../../common/actions/declared.ts'
import type { Table } from '../../common/dictionary/table.ts'
import { AppError } from '../core/appError.ts'

/** Names the calls that write a table in place of its standard actions. Whoever has no right to them hears it there. */
export function refuseWritten({ entity, writers }: Table): void {
  const calls = writers === 'calls' ? writersOf.get(entity) : undefined
  if (calls) throw new AppError(403, 'own_calls', `${entity} is written by ${[...calls].join(', ')}.`)
}

/** Of each such table the calls, as "PUT /api/TimeSheet/Create". */
const writersOf = new Map<string, Set<string>>()
for (const { method, path, writes = [] } of Object.values<Record<string, Resource>>(declared)
  .flatMap<Resource>(Object.values)
  .flatMap<Action>(Object.values))
  for (const entity of writes) writersOf.set(entity, (writersOf.get(entity) ?? new Set()).add(`${method} ${path}`))
