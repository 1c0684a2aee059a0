import type { Service } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { forgetExpired } from './sessions.ts'

/** Removes what has run out: at once, then every hour for as long as the service works. */
export function keepRemovingExpired(service: Service): void {
  const run = () =>
    void removeExpired(service).catch((error: Error) =>
      console.error('What has run out could not be removed:', error.message),
    )
  run()
  setInterval(run, 3_600_000).unref()
}

export async function removeExpired({ companies, database }: Service): Promise<void> {
  forgetExpired()
  await database.rows(sql`delete from kestrova.answers where at < now() - interval '1 day'`)
  // For some time a link still tells that it has run out, and one to a first password can ask for another.
  await database.rows(sql`delete from kestrova.links where expire_date < now() - interval '90 days'`)
  for (const { schema } of companies.list()) {
    await database.transaction(schema, async (db) => {
      await db.run(
        sql`delete from tokens where tkn_refresh_expire_date < now() or tkn_expire_date < now() and tkn_replace_date < now() - interval '1 minute'`,
      )
      await db.run(
        sql`update one_time_pwd set otp_flag = 0, otp_pwd = null where otp_pwd is not null and otp_expire_date < now()`,
      )
    })
  }
}
