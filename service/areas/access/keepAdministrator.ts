import { userSetup } from '../../../common/routes/userSetup.ts'
import { AppError } from '../../core/appError.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { standingAdministrators } from './mayEnter.ts'
import { writingRoles } from './readRights.ts'

/**
 * Call it after a write: undoes that if nobody is left who may sign in and change grants. `lost`: the roles that the
 * write took from somebody, if it changed nothing else.
 */
export async function keepAdministrator({ db, session }: Call, lost?: readonly number[]): Promise<void> {
  const isHarmless =
    lost &&
    sql`select where not exists (
    select from ${writingRoles(sql`${userSetup.grants}`)} writing where role_no = any(${lost}))`
  if (isHarmless && (await db.row(isHarmless))) return
  // Of two who each take away one administrator, the second waits here and then sees what the first has done.
  await db.run(sql`select pg_advisory_xact_lock(hashtext('administrators'), ${session.company.id})`)
  const administrator = await db.row(sql`${standingAdministrators(session.userNo)} limit 1`)
  if (!administrator)
    throw new AppError(409, 'last_administrator', 'At least one active user must keep the right to authorize roles.')
}
