import type { Database, Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'

/** Removes what has run out and belongs to no company's tables. */
export async function removeExpired(database: Database): Promise<void> {
  // "Retry..." may be pressed after the holidays, and clients ask for up to 13 days whether an entry is stored.
  await database.rows(sql`delete from kestrova.answers where at < now() - interval '14 days'`)
  await database.rows(sql`delete from kestrova.support_sessions where at < now() - interval '1 day'`)
  await database.rows(sql`delete from kestrova.places where at < now() - interval '90 days'`)
  // Refused ones stay until whoever sent them has been answered.
  await database.rows(sql`delete from kestrova.messages
    where next_try < now() - interval '1 hour' and is_refused or good_until < now() - interval '1 day'`)
  // For some time a link still tells that it has run out, and one to a first password can ask for another.
  await database.rows(sql`delete from kestrova.links where expire_date < now() - interval '90 days'`)
}

/** Removes a company's tokens and one-time passwords that have run out. */
export async function removeExpiredSignIns(db: Db): Promise<void> {
  // Replaced ones stay till then, too: they tell a copy that comes too late.
  await db.run(sql`delete from tokens where tkn_refresh_expire_date < now()`)
  await db.run(
    sql`update one_time_pwd set otp_flag = 0, otp_pwd = null where otp_pwd is not null and otp_expire_date < now()`,
  )
}
