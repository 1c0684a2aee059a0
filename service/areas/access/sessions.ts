import { isDeepStrictEqual } from 'node:util'
import type { TokenReply } from '../../../common/actions/access/stationSignIn.ts'
import { clockRoutes } from '../../../common/actions/attendance/clocks/clockRoutes.ts'
import { currencySign } from '../../../common/rules/currencySign.ts'
import { notSignedIn } from '../../core/appError.ts'
import type { Call, Company, Service, Session } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { today } from '../../database/today.ts'
import { hashToken, isPassword, randomToken } from './passwords.ts'
import { holdersOf, mayEnter } from './mayEnter.ts'
import { readRights } from './readRights.ts'
import type { Db } from '../../database/database.ts'
import { announce, type News } from '../../database/News.ts'

const accessSeconds = 3600
const refreshDays = 30

/** Signs a user in to one company; a wrong name and a wrong password look alike. */
export async function signIn(
  service: Service,
  companyId: number,
  login: string,
  password: string,
): Promise<TokenReply> {
  const company = service.companies.find(companyId)
  const user =
    company &&
    (await service.database.transaction(company.schema, (db) =>
      db.row<{ user_no: number; user_password: string | null }>(sql`
        select user_no, user_password from usermst
        where lower(user_login) = lower(${login}) and ${mayEnter}`),
    ))
  const isRight = await isPassword(password, user?.user_password)
  const tokens = company && user && isRight && (await issue(service, company, user.user_no, user.user_password))
  if (!tokens) throw notSignedIn('Login or Password is incorrect.')
  return tokens
}

/** Nothing when the password has been changed while it was checked. */
async function issue(service: Service, company: Company, userNo: number, password: string | null) {
  const access = randomToken()
  const refresh = randomToken()
  const stored = await service.database.transaction(company.schema, async (db) => {
    const isCurrent = await db.run(
      sql`select from usermst where user_no = ${userNo} and user_password = ${password} for no key update`,
    )
    if (!isCurrent) return undefined
    await db.run(sql`delete from tokens where tkn_user_no = ${userNo} and tkn_refresh_expire_date < now()`)
    return store(db, company, userNo, hashToken(randomToken()), access, refresh)
  })
  return stored && { access_token: access, refresh_token: refresh, expires_in: accessSeconds, ...stored }
}

/** Signs the clock station in that the caller opens: for clocking only, and beside his own sign-in. */
export async function signStationIn({ db, session }: Call): Promise<TokenReply> {
  const access = randomToken()
  const refresh = randomToken()
  const stored = await store(db, session.company, session.userNo, hashToken(randomToken()), access, refresh, true)
  return { access_token: access, refresh_token: refresh, expires_in: accessSeconds, ...stored }
}

/**
 * Keeps the hashes of new tokens. Name, currency and time zone are read anew: whoever has just changed the company asks
 * for tokens to learn them.
 */
async function store(
  db: Db,
  { id }: Company,
  userNo: number,
  family: string,
  access: string,
  refresh: string,
  isStation = false,
): Promise<Pick<TokenReply, 'company_name' | 'company_currency' | 'company_time_zone'>> {
  const stored = await db.row<{ company_name: string; company_time_zone: string; country: string | null }>(sql`
    insert into tokens (tkn_user_no, tkn_family, tkn_access, tkn_refresh,
      tkn_issue_date, tkn_expire_date, tkn_refresh_expire_date, tkn_is_station)
    values (${userNo}, ${family}, ${hashToken(access)}, ${hashToken(refresh)},
      now(), now() + ${accessSeconds} * interval '1 second', now() + ${refreshDays} * interval '1 day',
      ${Number(isStation)})
    returning (select name from kestrova.companies where id = ${id}) as company_name,
      (select time_zone from kestrova.companies where id = ${id}) as company_time_zone,
      (select cnty_code from companymst join countrymst on cnty_no = comp_country where comp_id = 1) as country`)
  const { company_name, company_time_zone, country } = stored!
  return { company_name, company_time_zone, company_currency: currencySign(country, company_time_zone) }
}

/**
 * Exchanges a refresh token for new tokens. A replaced one stays good until one of its successors has itself been used
 * to renew: until then the answer may have been lost. One that comes later is a copy in other hands, and ends the whole
 * sign-in.
 */
export async function renew(service: Service, companyId: number, refresh: string): Promise<TokenReply> {
  const company = service.companies.find(companyId)
  if (!company) throw notSignedIn()
  const access = randomToken()
  const next = randomToken()
  const renewed = await service.database.transaction(company.schema, async (db) => {
    await lockUser(db, sql`tkn_refresh = ${hashToken(refresh)}`)
    const old = await db.row<{
      tkn_id: number
      tkn_user_no: number
      tkn_family: string
      tkn_is_station: 0 | 1 | null
      is_late: boolean
    }>(sql`
      select tkn_id, tkn_user_no, tkn_family, tkn_is_station, exists (
          select from tokens later where later.tkn_family = old.tkn_family and later.tkn_id > old.tkn_id
            and later.tkn_replace_date is not null) as is_late
      from tokens old join usermst on user_no = tkn_user_no
      where tkn_refresh = ${hashToken(refresh)} and tkn_refresh_expire_date > now() and ${mayEnter}
        and (tkn_is_station is distinct from 1 or user_no in (${holdersOf(clockRoutes.station)}))`)
    if (!old) return undefined
    const { tkn_id, tkn_user_no, tkn_family, tkn_is_station, is_late } = old
    if (is_late) {
      await db.run(sql`delete from tokens where tkn_family = ${tkn_family}`)
      forgetSessions(db, company, tkn_user_no)
      return undefined
    }
    await db.run(sql`update tokens set tkn_replace_date = coalesce(tkn_replace_date, now()) where tkn_id = ${tkn_id}`)
    return store(db, company, tkn_user_no, tkn_family, access, next, tkn_is_station === 1)
  })
  if (!renewed) throw notSignedIn()
  return { access_token: access, refresh_token: next, expires_in: accessSeconds, ...renewed }
}

/** Every other device of the company gets new tokens at its next call, and learns its name and currency with them. */
export async function renewOthers({ db, session }: Call): Promise<void> {
  await db.run(
    sql`update tokens set tkn_expire_date = now() where tkn_expire_date > now() and tkn_family <> ${session.family}`,
  )
  forgetSessions(db, session.company)
}

/** Nobody renews a sign-in while it is ended, which would leave him in. */
const lockUser = (db: Db, isToken: Sql) =>
  db.run(sql`select from usermst where user_no = (select tkn_user_no from tokens where ${isToken}) for no key update`)

interface Known {
  session: Session
  /** The company's midnight at the latest: somebody's last day may be over. */
  until: number
}

/** Sessions in use, so that a call costs no look-up of its user and rights. */
const known = new Map<string, Known>()
/** Raised whenever sessions are forgotten: what was read before that is not remembered after it. */
let changes = 0

/** The session of an authorisation header; undefined when it is missing, unknown, expired or ended. */
export async function findSession(service: Service, header: string | undefined): Promise<Session | undefined> {
  const { company, access } = readHeader(service, header)
  if (!company || !access) return undefined
  const key = `${company.id}:${hashToken(access)}`
  const remembered = known.get(key)
  // The company may have been renamed since.
  if (remembered && remembered.until > Date.now()) return { ...remembered.session, company }
  known.delete(key)
  const changesBefore = changes
  const found = await service.database.transaction(company.schema, async (db) => {
    const token = await db.row<{
      user_no: number
      user_login: string
      user_emp_id: number | null
      tkn_family: string
      tkn_is_station: 0 | 1 | null
      until: string
    }>(sql`
      select user_no, user_login, user_emp_id, tkn_family, tkn_is_station,
        least(tkn_expire_date, (${today} + 1)::timestamp at time zone ${company.timeZone}) as until
      from tokens join usermst on user_no = tkn_user_no
      where tkn_access = ${hashToken(access)} and tkn_expire_date > now() and ${mayEnter}`)
    return token && { token, ...(await readRights(db, token.user_no)) }
  })
  if (!found) return undefined
  const { token, rights, leftOut } = found
  const isStation = token.tkn_is_station === 1
  // Its sign-in is over, so that it keeps the clocks: refused, each would be lost.
  if (isStation && rights.get(clockRoutes.station) !== 'full') return undefined
  const session: Session = {
    company,
    userNo: token.user_no,
    login: token.user_login,
    employeeId: token.user_emp_id,
    rights: isStation ? new Map([...rights].filter(([route]) => route === clockRoutes.station)) : rights,
    isStation,
    leftOut,
    family: token.tkn_family,
  }
  if (changes === changesBefore && service.database.news.isHeard)
    known.set(key, { session: shareRights(session), until: Date.parse(token.until) })
  return session
}

/**
 * Sessions with the same rights keep one list of them. It takes up to 60 KB, colleagues have the same, and a program may
 * sign in for each of its calls.
 */
function shareRights(session: Session): Session {
  const others = [...known.values()].map((one) => one.session)
  // Each list is compared once, however many sessions have it.
  const share = <Field extends 'rights' | 'leftOut'>(field: Field): Session[Field] =>
    [...new Set(others.map((other) => other[field]))].find((list) => isDeepStrictEqual(list, session[field])) ??
    session[field]
  return { ...session, rights: share('rights'), leftOut: share('leftOut') }
}

/** Ends the sign-in of an authorisation header with all its renewals, also when its access token has run out. */
export async function endSession(service: Service, header: string | undefined): Promise<void> {
  const { company, access } = readHeader(service, header)
  if (!company || !access) return
  await service.database.transaction(company.schema, async (db) => {
    await lockUser(db, sql`tkn_access = ${hashToken(access)}`)
    const ended = await db.row<{ tkn_user_no: number }>(sql`
      delete from tokens where tkn_family = (select tkn_family from tokens where tkn_access = ${hashToken(access)})
      returning tkn_user_no`)
    if (ended) forgetSessions(db, company, ended.tkn_user_no)
  })
}

function readHeader(service: Service, header = '') {
  const [, companyId, access] = /^Bearer (\d+):(.+)$/.exec(header) ?? []
  return { company: service.companies.find(Number(companyId)), access }
}

/**
 * Once this transaction is stored, every service reads user and rights afresh at the next call of a company's sessions,
 * or of one user's: after roles, grants or users have changed.
 */
export function forgetSessions(db: Db, company: Company, userNo?: number): void {
  db.atEnd(announce('sessions', `${company.id} ${userNo ?? ''}`))
  db.afterCommit(() => forget(company.id, userNo))
}

/** Lets this service forget what others have changed. */
export function followSessions(news: News): void {
  news.on('sessions', (subject) => forget(...(subject?.split(' ').map(Number) ?? [])))
}

function forget(companyId?: number, userNo?: number) {
  changes++
  for (const [key, { session }] of known)
    if ((!companyId || session.company.id === companyId) && (!userNo || session.userNo === userNo)) known.delete(key)
}

/** Forgets sessions that have run out and were not asked for again. */
export function forgetExpired(): void {
  for (const [key, { until }] of known) if (until < Date.now()) known.delete(key)
}
