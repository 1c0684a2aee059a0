import { isUtf8 } from 'node:buffer'
import compress from '@fastify/compress'
import helmet from '@fastify/helmet'
import multipart from '@fastify/multipart'
import files from '@fastify/static'
import fastify, { type FastifyInstance, type FastifyReply } from 'fastify'
import { stopSending } from '../areas/access/sendKept.ts'
import { malformed, takesTooMuch } from '../core/appError.ts'
import type { Service } from '../core/call.ts'
import { readJson } from '../core/readJson.ts'
import { addDeclaredRoutes } from './declaredRoutes.ts'
import { addDemoCheckoutRoutes } from './demoCheckoutRoutes.ts'
import { addEntityRoutes } from './entityRoutes.ts'
import { countBody, holdsTooMuch, sizeOf } from './limitBodies.ts'
import { mostMegabytes } from './mostMegabytes.ts'
import { addPictureRoutes } from './pictureRoutes.ts'
import { readTexts } from './readTexts.ts'
import { demandSession } from './runCall.ts'
import { sendError, sendNotFound } from './sendError.ts'
import { addSessionRoutes } from './sessionRoutes.ts'
import { addStartPage } from './startPage.ts'

declare module 'fastify' {
  interface FastifyContextConfig {
    /** Bytes that this address reads from somebody without a session; 64 KB when absent. */
    mostFromStrangers?: number
    /** Whether the body is a list. All others are records. */
    takesList?: boolean
    /** Whether a record in the body is left for the handler to read. */
    isUnread?: boolean
  }
}

/** The HTTP side of the service: one address for the client's files and every call. */
export async function createServer(service: Service, clientFolder?: string): Promise<FastifyInstance> {
  const server = fastify({
    bodyLimit: mostMegabytes.body * 1024 * 1024,
    requestTimeout: 300_000, // for a slow phone's picture; who takes longer only holds a connection
    trustProxy: ['loopback', ...service.settings.trustProxy],
    exposeHeadRoutes: false,
    routerOptions: {
      ignoreTrailingSlash: true,
      ignoreDuplicateSlashes: true,
      caseSensitive: true,
      maxParamLength: 5000,
    },
  })
  server.setErrorHandler(sendError)
  server.setNotFoundHandler(sendNotFound)
  readEveryBody(server)
  await server.register(multipart, {
    limits: { fileSize: mostMegabytes.file * 1024 * 1024, fieldSize: 4 * 1024 * 1024, files: 1, fields: 20 },
  })
  await server.register(compress, { threshold: 2048, encodings: ['br', 'gzip'], brotliOptions: { params: { 1: 4 } } })
  await server.register(helmet, {
    // Phones and other servers' clients fetch from here; they prove themselves by their token, never by cookies.
    crossOriginResourcePolicy: { policy: 'cross-origin' },
    strictTransportSecurity: false,
    contentSecurityPolicy: {
      useDefaults: false,
      directives: {
        defaultSrc: ["'self'"],
        styleSrc: ["'self'", "'unsafe-inline'"],
        imgSrc: ["'self'", 'data:', 'blob:', 'https:'],
        fontSrc: ["'self'", 'data:'],
        connectSrc: ["'self'", 'https:', 'data:', 'blob:'],
        workerSrc: ["'self'", 'blob:'],
        scriptSrc: ["'self'", "'wasm-unsafe-eval'"],
        objectSrc: ["'none'"],
        baseUri: ["'self'"],
        frameAncestors: ["'self'"],
      },
    },
  })
  allowOtherOrigins(server)
  endConnections(server)
  server.addHook('onClose', () => stopSending(service))
  // Only users have so much to say; it is not even read from others.
  server.addHook('onRequest', async (request, reply) => {
    const size = sizeOf(request.headers)
    if (size > (request.routeOptions.config.mostFromStrangers ?? 64 * 1024))
      countBody(await demandSession(service, request), size, reply)
  })
  addSessionRoutes(server, service)
  addPictureRoutes(server, service)
  addDemoCheckoutRoutes(server, service)
  addDeclaredRoutes(server, service)
  addEntityRoutes(server, service)
  if (clientFolder) addStartPage(server, service, clientFolder)
  if (clientFolder)
    await server.register(files, {
      root: clientFolder,
      prefix: '/',
      preCompressed: true,
      // On a simulated phone anybody could clock from any place, so only a demo has one.
      allowedPath: (path) => service.settings.demo || !/simulatedDevice-/i.test(path),
      maxAge: '1h',
      setHeaders: keepBuiltFiles,
    })
  return server
}

/**
 * The content type follows the method, not the body: posts call themselves forms and may carry JSON, puts the other way
 * round.
 * So the text itself decides.
 */
function readEveryBody(server: FastifyInstance) {
  server.removeAllContentTypeParsers()
  server.addContentTypeParser('*', { parseAs: 'buffer' }, (request, body, done) => {
    if (!isUtf8(body as Buffer)) return done(malformed('The text is not in UTF-8.'))
    if (request.routeOptions.config.isUnread && body[0] === 0x7b) return done(null, { unread: body })
    const text = String(body).trim()
    if (!text) return done(null, {})
    // Taken for a record, a long list keeps the service busy for seconds; so it isn't even parsed.
    if (text.startsWith('[') && !request.routeOptions.config.takesList)
      return done(malformed('The body is not a record.'))
    if (holdsTooMuch(body as Buffer)) return done(takesTooMuch())
    if (text.startsWith('{') || text.startsWith('[')) {
      try {
        return done(null, readJson(text))
      } catch {
        return done(malformed('The body can not be read.'))
      }
    }
    if (!isUtf8(unescaped(body as Buffer))) return done(malformed('The text is not in UTF-8.'))
    done(null, readTexts(new URLSearchParams(text)))
  })
}

/** The bytes that a form stands for. */
const unescaped = (body: Buffer) => {
  const form = body.toString('latin1')
  if (!/%[89a-f]/i.test(form)) return body
  return Buffer.from(
    form.replace(/%([\da-f]{2})/gi, (_, hex: string) => String.fromCharCode(Number.parseInt(hex, 16))),
    'latin1',
  )
}

/** The device shell and clients that were served elsewhere call across origins. */
function allowOtherOrigins(server: FastifyInstance) {
  server.addHook('onRequest', async (request, reply) => {
    reply.header('Access-Control-Allow-Origin', '*')
    // It tells a device whose clock is wrong the time.
    reply.header('Access-Control-Expose-Headers', 'Date')
    if (request.method !== 'OPTIONS') return
    reply.header('Access-Control-Allow-Methods', 'GET, POST, PUT, DELETE')
    reply.header('Access-Control-Allow-Headers', 'Authorization, Content-Type, Idempotency-Key, Device-Secret')
    reply.header('Access-Control-Max-Age', '86400')
    await reply.code(204).send()
  })
}

/**
 * A connection waits for its client's next request, which would keep the service from stopping; so the last answers end
 * theirs.
 */
function endConnections(server: FastifyInstance) {
  let isClosing = false
  server.addHook('preClose', async () => {
    isClosing = true
  })
  server.addHook('onSend', async (_request, reply) => {
    if (isClosing) reply.header('Connection', 'close')
  })
}

/**
 * Built files carry a print of their content in their name, so they never change; the page itself is always asked for.
 * Texts are shown as they are kept and asked for beside that, so those of an update are there at the next start.
 */
function keepBuiltFiles(reply: FastifyReply, path: string) {
  if (/[/\\]assets[/\\]/.test(path)) void reply.header('Cache-Control', 'public, max-age=31536000, immutable')
  else if (/[/\\]translations[/\\]/.test(path))
    void reply.header('Cache-Control', 'public, max-age=60, stale-while-revalidate=3600')
  else if (path.endsWith('.html')) void reply.header('Cache-Control', 'no-cache')
}
