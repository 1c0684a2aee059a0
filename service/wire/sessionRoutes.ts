import type { FastifyInstance } from 'fastify'
import { endSession, findSession, renew, signIn } from '../accounts/sessions.ts'
import { badRequest } from '../core/appError.ts'
import type { Service } from '../core/call.ts'

/** Sign-in, renewal and sign-out. A stale or foreign authorisation header is passed over. */
export function addSessionRoutes(server: FastifyInstance, service: Service): void {
  server.post('/oauth/token', async (request) => {
    const sent = (request.body ?? {}) as Record<string, string | undefined>
    const companyId = Number(sent.client_id)
    if (sent.grant_type === 'refresh_token') return renew(service, companyId, withoutCompany(sent.refresh_token ?? '', companyId))
    if (sent.grant_type !== 'client_credentials') throw badRequest('Unknown grant type.', ['grant_type'])
    const [login = '', ...password] = (sent.client_secret ?? '').split(':')
    return signIn(service, companyId, login.trim(), password.join(':'))
  })

  server.get('/Logout', async (request) => {
    const session = await findSession(service, request.headers.authorization)
    if (session) await endSession(service, session)
    return {}
  })
}

/** The client keeps the company's number and a colon in front of its tokens. */
const withoutCompany = (token: string, companyId: number) => (token.startsWith(`${companyId}:`) ? token.slice(token.indexOf(':') + 1) : token)
