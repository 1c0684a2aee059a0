import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Table } from '../../common/dictionary/table.ts'
import type { Call, Row, Service } from '../core/call.ts'
import { logFault } from '../core/logFault.ts'
import { deleteFlagOf } from '../database/schema.ts'
import { sql } from '../database/sql.ts'
import { isHeld } from './findFile.ts'

/** Where a file lies on the disk, or a picture's thumbnail. */
export const placeOf = (service: Service, path: string, isSmall = false): string =>
  join(service.settings.dataDir, 'files', path) + (isSmall ? '.thumbnail.jpg' : '')

/** Removes a file once the call has succeeded. */
export async function dropFile({ service, db, session }: Call, path: string): Promise<void> {
  const isKnown = await db.run(
    sql`delete from kestrova.files where path = ${path} and company_id = ${session.company.id}`,
  )
  if (!isKnown) return
  const places = [placeOf(service, path), placeOf(service, path, true)]
  db.afterCommit(
    () =>
      void Promise.all(places.map((place) => rm(place, { force: true }))).catch((error: Error) =>
        logFault('A file could not be removed', error, session),
      ),
  )
}

/** Removes the files that a record has given up, or leaves behind where it is deleted, unless another one holds them. */
export async function dropGivenUp(call: Call, table: Table, before: Row, after?: Row): Promise<void> {
  const kept = after && after[deleteFlagOf(table) ?? ''] !== 1 ? after : {}
  for (const [field, { type }] of Object.entries(table.columns)) {
    const path = before[field] as string | null
    if (type !== 'file' || !path || path === kept[field]) continue
    if (!(await isHeld(call, path, () => true))) await dropFile(call, path)
  }
}
