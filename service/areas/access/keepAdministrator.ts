import { userSetup } from '../../../common/routes/userSetup.ts'
import { AppError } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { holdersOf } from './readRights.ts'

/** Call it after a write: undoes that if no active user is left who may change grants. */
export async function keepAdministrator({ db, session }: Call): Promise<void> {
  // Of two who each take away one administrator, the second waits here and then sees what the first has done.
  await db.run(sql`select pg_advisory_xact_lock(hashtext('administrators'), ${session.company.id})`)
  const administrator = await db.row(sql`${holdersOf(userSetup.grants)} limit 1`)
  if (!administrator)
    throw new AppError(409, 'last_administrator', 'At least one active user must keep the right to authorize roles.')
}
