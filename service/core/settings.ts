import { isIP } from 'node:net'
import { resolve } from 'node:path'

/** Everything that can be set from outside, read once at the start. The README lists the same names. */
export interface Settings {
  port: number
  host: string
  dataDir: string
  /** PostgreSQL to use; the service's own embedded server when empty. */
  databaseUrl: string
  /** Address that links in mails begin with. */
  publicUrl: string
  /** Addresses and ranges of the proxies whose word on a caller's address is believed, beside this machine. */
  trustProxy: string[]
  /** Whether new companies may register. */
  registration: boolean
  /** Megabytes of the data folder's disk that uploads leave free. */
  keepFreeMb: number
  smtpUrl: string
  smsUrl: string
  /** Addresses of the main and the Thai server; this service when empty. */
  serverMy: string
  serverTh: string
  /** Tells a browser its public address as JSON with the field `ip`; this service when empty. */
  ipEchoUrl: string
  /** Support staff as "name:password" pairs, separated by commas. */
  supportUsers: string
  /** Where bills are paid, to whose account, and the key of its notices; absent unless all three are set. */
  checkout?: { url: string; merchant: string; secret: string }
  /** Address of street pictures for the map, with {z}, {x} and {y}, and their credit; no streets when empty. */
  mapTiles: { url: string; credit: string }
  demo: boolean
  demoPassword: string
}

export function readSettings(env: NodeJS.ProcessEnv = process.env): Settings {
  const port = Number(env.PORT || 8080)
  // What is neither yes nor no is refused by `findMistakes`.
  const readSwitch = (text: string | undefined) => [true, false][['1', '0'].indexOf(text || '1')]
  const host = env.HOST || '127.0.0.1'
  const { CHECKOUT_URL: url, CHECKOUT_MERCHANT: merchant, CHECKOUT_SECRET: secret } = env
  return {
    port,
    host,
    dataDir: resolve(env.DATA_DIR || 'data'),
    databaseUrl: env.DATABASE_URL ?? '',
    publicUrl: (env.PUBLIC_URL || `http://${host.includes(':') ? `[${host}]` : host}:${port}`).replace(/\/+$/, ''),
    trustProxy: (env.TRUST_PROXY ?? '').split(/[\s,]+/).filter(Boolean),
    registration: readSwitch(env.REGISTRATION)!,
    keepFreeMb: Number(env.KEEP_FREE_MB || 500),
    smtpUrl: env.SMTP_URL ?? '',
    smsUrl: env.SMS_URL ?? '',
    serverMy: (env.SERVER_MY ?? '').replace(/\/+$/, ''),
    serverTh: (env.SERVER_TH ?? '').replace(/\/+$/, ''),
    ipEchoUrl: env.IP_ECHO_URL ?? '',
    supportUsers: env.SUPPORT_USERS ?? '',
    checkout: url && merchant && secret ? { url, merchant, secret } : undefined,
    mapTiles: { url: env.MAP_TILES_URL ?? '', credit: env.MAP_TILES_CREDIT ?? '' },
    demo: readSwitch(env.DEMO)!,
    demoPassword: env.DEMO_PASSWORD || defaultDemoPassword,
  }
}

/** A sentence for each setting that can't be meant so. None repeats a value, which may hold a password. */
export function findMistakes(settings: Settings): string[] {
  const { port, keepFreeMb, trustProxy, databaseUrl, smtpUrl, publicUrl, serverMy, serverTh, smsUrl } = settings
  const isSwitch = (value: boolean | undefined) => value !== undefined
  const isAddress = (text: string) => !text || (/^https?:/.test(text) && URL.canParse(text))
  const address = 'a whole address like https://erp.example'
  const demands: [setting: string, isMet: boolean, wanted: string][] = [
    ['PORT', Number.isInteger(port) && port >= 0 && port < 65_536, 'a number like 8080'],
    ['REGISTRATION', isSwitch(settings.registration), '0 or 1'],
    ['DEMO', isSwitch(settings.demo), '0 or 1'],
    ['KEEP_FREE_MB', keepFreeMb >= 0, 'a number like 500'],
    [
      'TRUST_PROXY',
      trustProxy.every((range) => isIP(range.replace(/\/\d+$/, ''))),
      'addresses like 10.0.0.7, 10.1.0.0/16',
    ],
    ['DATABASE_URL', /^$|^postgres(ql)?:/.test(databaseUrl), 'like postgres://user:password@host/database'],
    ['SMTP_URL', !smtpUrl || (/^smtps?:/.test(smtpUrl) && URL.canParse(smtpUrl)), 'like smtps://user:password@host'],
    ['PUBLIC_URL', !port || isAddress(publicUrl), address], // left out, it holds the port
    ['SERVER_MY', isAddress(serverMy), address],
    ['SERVER_TH', isAddress(serverTh), address],
    ['SMS_URL', isAddress(smsUrl), address],
  ]
  return demands.flatMap(([setting, isMet, wanted]) => (isMet ? [] : [`${setting} must be ${wanted}.`]))
}

/** Whether the service is meant for this machine alone: it listens nowhere else, and no proxy gives it another name. */
export const isLocal = ({ host, publicUrl }: Settings): boolean =>
  [host, URL.canParse(publicUrl) && new URL(publicUrl).hostname].every((name) =>
    ['127.0.0.1', '::1', '[::1]', 'localhost'].includes(name || ''),
  )

/** Known to everyone who reads the README, so a service with it answers this machine only. */
export const defaultDemoPassword = 'kestrova-demo'
