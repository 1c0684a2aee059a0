import type { PublicCompany } from '../../common/actions/companies/companyRegistration.ts'
import { deviceShell } from '../device/deviceShell.ts'
import { send } from './http.ts'
import { root } from './root.ts'
import { keepSession } from './session.ts'
import { localDBService } from './localDBService.ts'
import { askForTokens } from './tokens.ts'

export interface Company {
  id: number
  text: string
}

/** The calls that stand before a session. */
export const loginService = {
  /** Signs a user in to one company; the session is kept and carried from then on. */
  async login(company: number | string, username: string, password: string): Promise<void> {
    const device = root.isDeviceShell ? { device_uuid: await deviceShell.getDeviceId() } : undefined
    const reply = await askForTokens({
      grant_type: 'client_credentials',
      client_id: String(company),
      client_secret: `${username}:${password}`,
      ...device,
    })
    await keepSession(company, reply, username)
    if (reply.device_secret) await localDBService.keepBackupSecret(reply.device_secret)
  },

  /** Companies of a customer id at a server; at the one in use when none is given. */
  async getCompanies(customer: string, host?: string): Promise<Company[]> {
    const reply = await send<{ companies?: Company[] }>({
      method: 'GET',
      path: `/public/api/Companies/${encodeURIComponent(customer)}`,
      host,
    })
    return reply?.companies ?? []
  },

  /** Companies that everybody may choose at a server. */
  getPublicCompanies: (host: string): Promise<PublicCompany[]> =>
    send({ method: 'GET', path: '/public/api/SelectCompany?project=qel', host }),
}
