import { setImmediate } from 'node:timers/promises'
import { configure } from 'mobx'
import { afterAll, afterEach, beforeAll, beforeEach, vi } from 'vitest'
import type { Company } from '../../service/core/call.ts'
import { firstPassword, foundCompany } from '../../service/testing/foundCompany.ts'
import { type Caller, openTestService, type TestService } from '../../service/testing/openTestService.ts'
import { notyHelper } from '../core/notices.ts'
import { keepSession } from '../core/session.ts'
import { type Answer, type Asked, fakeBrowser } from './fakeBrowser.ts'
import { kept } from './memoryKeyval.ts'

export type { Caller }

export interface RealService {
  /** The service itself, to prepare what a screen finds and to read what it stored. */
  test: TestService
  /** What the screens have asked in this test. */
  asked: Asked[]
  /** Signs a demo user in on this device; "Kestrova Trading" unless another company is named. */
  signIn(login: string, company?: string): Promise<void>
  /** Makes a company as a registration does. Answers its administrator, whom `signInOwner` signs in on this device. */
  found(name: string): Promise<Caller>
  signInOwner(): Promise<void>
  /** Stands between screen and service until the test ends, to lose, delay or break an answer; `pass` gets the real one. */
  intercept?: (request: Asked, pass: () => Promise<Answer>) => Answer | Promise<Answer>
  /** Keeps back what is asked at a path until the answer is called. */
  keepBack(path: RegExp): () => void
}

/**
 * Call once at the top of a screen's test file, beside `vi.mock('idb-keyval', …)`: its screens then talk to a service of
 * their own on a copy of the demo.
 */
export function withRealService(env: Record<string, string> = {}): RealService {
  configure({ enforceActions: 'never' })
  let founded = ''
  const real = {
    async signIn(login, company = 'Kestrova Trading') {
      const { service, anyone } = real.test
      const { id } = service.companies.list('DEMO').find(({ name }) => name === company)!
      const client_secret = `${login}:${service.settings.demoPassword}`
      const { body } = await anyone.post('/oauth/token', {
        grant_type: 'client_credentials',
        client_id: id,
        client_secret,
      })
      await keepSession(id, body, login)
    },
    found(name) {
      founded = name
      return foundCompany(real.test, name)
    },
    async signInOwner() {
      const [{ id }] = real.test.service.companies.list(founded) as [Company]
      const client = { grant_type: 'client_credentials', client_id: id, client_secret: `admin:${firstPassword}` }
      await keepSession(id, (await real.test.anyone.post('/oauth/token', client)).body, 'admin')
    },
    keepBack(path) {
      let release = () => {}
      const released = new Promise<void>((resolve) => (release = resolve))
      real.intercept = async (request, pass) => {
        if (path.test(request.path)) await released
        return pass()
      }
      return release
    },
  } as RealService

  // A screen may ask for more than its test waits for.
  const underWay: Promise<Response>[] = []

  beforeAll(async () => {
    real.test = await openTestService(env)
  })
  beforeEach(() => {
    kept.clear()
    real.intercept = undefined
    real.asked = fakeBrowser((request) => {
      const pass = () => {
        const answer = forward(real.test, request)
        underWay.push(answer)
        return answer
      }
      return real.intercept ? real.intercept(request, pass) : pass()
    })
  })
  afterEach(async () => {
    do {
      await Promise.allSettled(underWay.splice(0))
      // An answer may lead to the next call.
      await setImmediate()
    } while (underWay.length)
    notyHelper.close()
    vi.unstubAllGlobals()
  })
  afterAll(() => real.test.close())
  return real
}

async function forward({ server }: TestService, { method, path, headers, body }: Asked): Promise<Response> {
  // A request writes the fields and files of a form as a browser does.
  const sent = new Request('http://service.test', { method, headers, body: body || null })
  const payload = body ? Buffer.from(await sent.arrayBuffer()) : undefined
  const reply = await server.inject({
    method: method as 'GET',
    url: path,
    headers: Object.fromEntries(sent.headers),
    payload,
  })
  return new Response(reply.body || null, { status: reply.statusCode, statusText: reply.statusMessage })
}
