import type { Told } from '../../../common/actions/replies.ts'
import type { Call } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'

const isOpen =
  'A clock station is signed in as "{{login}}". Once that ends, it only keeps its clocks until somebody else signs in there.'

/** Names the clock stations of some users who may soon open none: nobody stands there who would tell the office. */
export async function tellStations({ db }: Call, whose: Sql): Promise<Told[]> {
  const users = await db.rows<{ login: string }>(sql`
    select distinct user_login as login from tokens join usermst on user_no = tkn_user_no
    where tkn_is_station = 1 and tkn_refresh_expire_date > now() and ${whose}`)
  return users.map((values) => ({ text: isOpen, values }))
}
