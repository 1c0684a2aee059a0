import type { TokenReply } from '../../../common/actions/access/stationSignIn.ts'
import type { Service } from '../../core/call.ts'
import { logFault } from '../../core/logFault.ts'
import { networkOf } from '../../core/networkOf.ts'
import { sql } from '../../database/sql.ts'
import { signIn } from './sessions.ts'
import { slowDown } from './slowDown.ts'

/**
 * Signs a user in, unless he must wait for those who guess at passwords. Where his name has got in before, he doesn't
 * wait for strangers elsewhere, whichever service they ask.
 */
export async function enter(
  service: Service,
  address: string,
  companyId: number,
  login: string,
  password: string,
): Promise<TokenReply> {
  const { database } = service
  const name = `${companyId} ${login.toLowerCase()}`
  const network = networkOf(address)
  const tokens = await slowDown(name, address, () => signIn(service, companyId, login, password), {
    guess: password,
    isAtHome: async () =>
      (await database.rows(sql`select from kestrova.places where name = ${name} and network = ${network}`)).length > 0,
    onGuessing: (failures, from) =>
      void reportGuessing(
        service,
        companyId,
        login,
        `${failures} wrong passwords in a short time, the last from ${from}`,
      ),
  })
  await database.rows(sql`insert into kestrova.places (name, network) values (${name}, ${network})
    on conflict (name, network) do update set at = now() where places.at < now() - interval '1 day'`)
  return tokens
}

/** Names the user only if there is one: what else is typed as a name may be somebody's password. */
async function reportGuessing({ database, companies }: Service, companyId: number, login: string, what: string) {
  const company = companies.find(companyId)
  const find = () =>
    database.transaction(company!.schema, (db) =>
      db.row<{ user_login: string }>(sql`select user_login from usermst
        where lower(user_login) = lower(${login}) and user_sys_delete_flag = 0`),
    )
  const user = company && (await find().catch(() => undefined))
  logFault(what, undefined, { company, login: user?.user_login })
}
