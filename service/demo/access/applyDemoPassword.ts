import { hashPassword } from '../../areas/access/passwords.ts'
import type { Service } from '../../core/call.ts'
import { raw, sql } from '../../database/sql.ts'

/**
 * Gives the demo users the password that the settings name, where it has changed since they were made: an old one that
 * everybody knows must not stand behind a new one. Whoever has chosen a password of his own keeps it.
 */
export async function applyDemoPassword({ companies, database, secretKey, settings }: Service): Promise<void> {
  const mark = secretKey.sign(`demo password ${settings.demoPassword}`)
  for (const { schema } of companies.list('DEMO')) {
    await database.transaction(schema, async (db) => {
      const state = await db.row<{ mark: string | null }>(
        sql`select obj_description('usermst'::regclass, 'pg_class') as mark`,
      )
      if (state?.mark === mark) return
      // They were all made with one hash, so only they share theirs with others.
      const users = await db.rows<{
        user_no: number
      }>(sql`update usermst set user_password = ${await hashPassword(settings.demoPassword)}
        where user_password in (select user_password from usermst group by user_password having count(*) > 1)
          returning user_no`)
      await db.run(sql`delete from tokens where tkn_user_no = any(${users.map(({ user_no }) => user_no)})`)
      await db.run(raw(`comment on table usermst is '${mark}'`))
    })
  }
}
