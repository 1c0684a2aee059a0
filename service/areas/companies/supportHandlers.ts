/*
 * Serves the support console: staff sign in, look up clients and upgrade the companies of a
 * client. A sign-in hands out a random token and stores only a hash of it, made together with the
 * staff entry, next to the caller's address. The later calls bring the token back, and checkAccess
 * has to accept it before they touch any company. Each accepted call also restarts the 30 minutes,
 * so the session row is the state that the calls share.
 */
import { createHash, timingSafeEqual } from 'node:crypto'
import type { SupportResource } from '../../../common/actions/companies/companyRegistration.ts'
import { AppError, notFound, notSignedIn } from '../../core/appError.ts'
import type { Call, Handlers, Service } from '../../core/call.ts'
import { logFault } from '../../core/logFault.ts'
import { sql } from '../../database/sql.ts'
import { upgradeCompany } from './upgradeCompany.ts'
import { hashToken, randomToken } from '../access/passwords.ts'
import { slowDown } from '../access/slowDown.ts'

/**
 * Every call of the console proves itself. The sign-in ends after 30 minutes without one, or once the settings no longer
 * have its name and password.
 */
async function checkAccess({ service, address }: Call, access: string | null | undefined) {
  // The call brings a token but doesn't say whose it is, so there is one candidate hash for each
  // staff entry. With no staff in the settings the list is empty and matches no session.
  const hashes = staffOf(service).map((one) => hashAccess(access ?? '', one))
  // One statement both checks and renews the session. Signed in at 10:00, a call at 10:20 moves
  // the end to 10:50; a call at 10:51 would then find no row. The address must be the one that
  // signed in.
  const [known] = await service.database.rows(sql`update kestrova.support_sessions set at = now()
    where access_hash = any(${hashes}) and address = ${address} and at > now() - interval '30 minutes' returning at`)
  // An unknown token, another address and an expired session all end here alike, with no row
  // updated.
  if (!known) throw notSignedIn()
}

/** Support staff, each as "name:password". */
const staffOf = ({ settings }: Service) =>
  settings.supportUsers
    .split(',')
    .map((one) => one.trim())
    .filter(Boolean)

/**
 * The staff entry is part of what is hashed, so changing a password or removing a name in the
 * settings ends the sessions opened with it: their stored hashes can no longer be computed.
 */
const hashAccess = (access: string, staff: string) => hashToken(`${access} ${staff}`)

/**
 * timingSafeEqual throws when the lengths differ. Hashing both sides first gives it 32 bytes each,
 * whatever was typed, and its duration doesn't tell how much of the text was right.
 */
const isSame = (a: string, b: string) =>
  timingSafeEqual(createHash('sha256').update(a).digest(), createHash('sha256').update(b).digest())

export const supportHandlers: Handlers<typeof SupportResource> = {
  // Asks for no token, so it also answers before the sign-in.
  getAddress: async ({ address }) => ({ ip: address }),

  login({ service, address }, { supportUser, supportPasswd }) {
    // Not run here but handed to slowDown below, together with the address. A failed attempt shows
    // itself by throwing.
    const tryIt = async () => {
      // Name and password are compared as one text in the form of the settings: "ann" and "x1"
      // must equal the entry "ann:x1". Entries are separated by commas, so neither part can
      // contain one.
      const known = staffOf(service).find((one) => isSame(one, `${supportUser}:${supportPasswd}`))
      if (!known) throw notSignedIn('Username or Password incorrect!')
      const access = randomToken()
      // The matched entry goes into the hash, just as checkAccess will compute it. The time is
      // left to the table's default; without a time the session would never pass the check.
      await service.database.rows(
        sql`insert into kestrova.support_sessions (access_hash, address) values (${hashAccess(access, known)}, ${address})`,
      )
      return { access }
    }
    return slowDown('support', address, tryIt, {
      onGuessing: (failures, from) => logFault(`${failures} wrong passwords of support staff, the last from ${from}`),
    })
  },

  // Tells the console whether its token still holds, and by asking prolongs the session.
  async construct(call, { access }) {
    await checkAccess(call, access)
    return { result: true }
  },

  async getClientSelectOptions(call, { access, search, limit }) {
    await checkAccess(call, access)
    // One client may have several companies, and is known by each of their names.
    const clients = new Map<string, string[]>()
    // Companies with the same custId are gathered into one list of names, so that a client appears
    // once, and a search for any of its names finds it.
    for (const { custId, name } of call.service.companies.list())
      clients.set(custId, [...(clients.get(custId) ?? []), name])
    const rows = [...clients].map(([comp_custid, names]) => ({ comp_custid, comp_name: names.join(', ') }))
    const typed = search?.toLowerCase() ?? ''
    // An empty search is contained in every text and so keeps all clients. The limit comes after
    // sorting, so it cuts the end of the alphabetical list; null becomes undefined, which slices
    // nothing off.
    return {
      data: rows
        .filter(({ comp_custid, comp_name }) => `${comp_custid} ${comp_name}`.toLowerCase().includes(typed))
        .sort((a, b) => a.comp_name.localeCompare(b.comp_name))
        .slice(0, limit ?? undefined),
    }
  },

  async upgrade(call, { access, custId }) {
    await checkAccess(call, access)
    const companies = call.service.companies.list(custId)
    // Without this an unknown custId would skip the loop and be reported as a success.
    if (!companies.length) throw notFound()
    const unfinished: string[] = []
    // The companies are upgraded one after another. A failure is caught and logged for its own
    // company, so the remaining ones still get their turn.
    for (const company of companies) {
      // Support is called when something is amiss, so the mark "up to date" isn't trusted.
      const isWhole = await call.service.database
        .beforeOthers(company.schema, () => upgradeCompany(call.service, company, true))
        .catch((error: unknown) => logFault('The upgrade failed', error, { company }))
      // After a caught failure isWhole is what logFault returned, so that has to stay falsy for
      // the company to be listed here.
      if (!isWhole) unfinished.push(company.name)
    }
    // Thrown only after the loop, so that the message can name each company left incomplete, not
    // just the first.
    if (unfinished.length)
      throw new AppError(409, 'upgrade_failed', 'The upgrade of {{fields}} is not complete.', unfinished)
    return { result: true }
  },
}
