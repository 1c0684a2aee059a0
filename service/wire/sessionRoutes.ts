/*
 * Registers the calls that a client can make without a session: signing in, renewing, signing out,
 * listing companies and keeping a device's backup. A token request is first read against a fixed
 * shape, and then its grant type decides between renewal and a password. Signing in with a device
 * id also returns a device secret, and the backup calls pass on the secret found in a header.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify'
import type { InputOf } from '../../common/actions/action.ts'
import { issueDeviceSecret, readBackup, writeBackup } from '../areas/access/deviceBackups.ts'
import { enter } from '../areas/access/enter.ts'
import { endSession, renew } from '../areas/access/sessions.ts'
import { makeCode } from '../../common/rules/makeAlike.ts'
import { malformed } from '../core/appError.ts'
import type { Company, Row, Service } from '../core/call.ts'
import { readInput } from '../entities/readInput.ts'

const tokenRequest = {
  grant_type: 'text',
  client_id: 'integer',
  client_secret: 'exact?',
  refresh_token: 'text?',
  device_uuid: 'text?',
} as const

/** The calls that stand before a session. A stale or foreign authorisation header is passed over. */
export function addSessionRoutes(server: FastifyInstance, service: Service): void {
  server.post('/oauth/token', async (request) => {
    const sent = readInput(tokenRequest, (request.body ?? {}) as Row) as InputOf<typeof tokenRequest>
    const companyId = sent.client_id
    if (sent.grant_type === 'refresh_token')
      return renew(service, companyId, withoutCompany(sent.refresh_token ?? '', companyId))
    if (sent.grant_type !== 'client_credentials') throw malformed('Unknown grant type.', ['grant_type'])
    // The first colon ends the login, and later ones belong to the password: "admin:a:b" gives
    // "admin" and "a:b".
    const [sentLogin = '', ...password] = (sent.client_secret ?? '').split(':')
    const login = makeCode(sentLogin).slice(0, 100)
    // Checked before `enter`, so that an overlong id is refused before the password is tried.
    if ((sent.device_uuid?.length ?? 0) > 200) throw malformed('The device id is too long.', ['device_uuid'])
    const tokens = await enter(service, request.ip, companyId, login, password.join(':'))
    // `enter` has to succeed first: if it throws, no device secret is issued.
    return sent.device_uuid ? { ...tokens, device_secret: await issueDeviceSecret(service, sent.device_uuid) } : tokens
  })

  server.get('/Logout', async (request) => {
    await endSession(service, request.headers.authorization)
    return {}
  })

  // A given customer id is looked up without the filter on `isPublic` that the list without an id
  // applies.
  server.get('/public/api/Companies/:custId', async (request) =>
    offer(service.companies.list((request.params as { custId: string }).custId)),
  )
  // A browser that knows no customer id yet is offered what is open to everybody.
  server.get('/public/api/Companies/', async () => offer(service.companies.list().filter(({ isPublic }) => isPublic)))

  server.get('/public/api/storage/get/device/:uuid', (request) =>
    readBackup(service, (request.params as { uuid: string }).uuid, secretOf(request)),
  )
  // Fastify's own limit for this route and the one for strangers are both 1,048,576 bytes; the
  // smaller of two unequal limits would decide.
  const backup = { bodyLimit: 1024 * 1024, config: { mostFromStrangers: 1024 * 1024 } }
  server.post('/public/api/storage/set/device', backup, (request) =>
    writeBackup(service, (request.body ?? {}) as Row, secretOf(request)),
  )
}

/**
 * Callers here have no session, so just number and name leave the service.
 */
const offer = (companies: readonly Company[]) => ({ companies: companies.map(({ id, name }) => ({ id, text: name })) })

/** The client keeps the company's number and a colon in front of its tokens. */
const withoutCompany = (token: string, companyId: number) =>
  token.startsWith(`${companyId}:`) ? token.slice(token.indexOf(':') + 1) : token

const secretOf = (request: FastifyRequest) => String(request.headers['device-secret'] ?? '')
