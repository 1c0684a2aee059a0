import { createHash, timingSafeEqual } from 'node:crypto'
import type { SupportResource } from '../../../common/actions/companies/companyRegistration.ts'
import { AppError, notFound, notSignedIn } from '../../core/appError.ts'
import type { Handlers } from '../../core/call.ts'
import { updateCompany } from './companies.ts'
import { hashToken, randomToken } from '../access/passwords.ts'
import { forgetSessions } from '../access/sessions.ts'
import { slowDown } from '../access/slowDown.ts'

/** Signed-in support staff by the hash of their access value, with the time of their last call. */
const present = new Map<string, { address: string; at: number }>()
const idleMinutes = 30

/** Every call of the console proves itself; 30 minutes without one end the sign-in. */
function checkAccess(access: string | null | undefined, address: string) {
  const key = hashToken(access ?? '')
  const known = present.get(key)
  if (!known || known.address !== address || Date.now() - known.at > idleMinutes * 60_000) {
    present.delete(key)
    throw notSignedIn()
  }
  known.at = Date.now()
}

const isSame = (a: string, b: string) =>
  timingSafeEqual(createHash('sha256').update(a).digest(), createHash('sha256').update(b).digest())

export const supportHandlers: Handlers<typeof SupportResource> = {
  getAddress: async ({ address }) => ({ ip: address }),

  login: ({ service, address }, { supportUser, supportPasswd }) =>
    slowDown({ [`support ${supportUser.slice(0, 100)}`]: 3, [`support ${address}`]: 3 }, async () => {
      const staff = service.settings.supportUsers.split(',').filter(Boolean)
      if (!staff.some((one) => isSame(one.trim(), `${supportUser}:${supportPasswd}`)))
        throw notSignedIn('Username or Password incorrect!')
      const access = randomToken()
      present.set(hashToken(access), { address, at: Date.now() })
      return { access }
    }),

  async construct({ address }, { access }) {
    checkAccess(access, address)
    return { result: true }
  },

  async getClientSelectOptions({ service, address }, { access, search, limit }) {
    checkAccess(access, address)
    const clients = new Map(service.companies.list().map(({ custId, name }) => [custId, name]))
    const rows = [...clients].map(([comp_custid, comp_name]) => ({ comp_custid, comp_name }))
    const typed = search?.toLowerCase() ?? ''
    return {
      data: rows
        .filter(({ comp_custid, comp_name }) => `${comp_custid} ${comp_name}`.toLowerCase().includes(typed))
        .sort((a, b) => a.comp_name.localeCompare(b.comp_name))
        .slice(0, limit ?? undefined),
    }
  },

  async upgrade({ service, address }, { access, custId }) {
    checkAccess(access, address)
    const companies = service.companies.list(custId)
    if (!companies.length) throw notFound()
    const unfinished: string[] = []
    for (const company of companies) {
      // Support is called when something is amiss, so the mark "up to date" isn't trusted.
      const isWhole = await updateCompany(service.database, company, true).catch((error: Error) =>
        console.error(`${company.schema} could not be upgraded:`, error.message),
      )
      if (!isWhole) unfinished.push(company.name)
      forgetSessions(company)
    }
    if (unfinished.length)
      throw new AppError(409, 'upgrade_failed', 'The upgrade of {{fields}} is not complete.', unfinished)
    return { result: true }
  },
}
