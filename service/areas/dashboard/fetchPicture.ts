/*
 * Gets one dashboard picture for a user, from the company's report server or drawn here. The
 * transaction settles which of the two applies and reads what it needs; the server is asked only
 * afterwards, so a slow reply holds no transaction open. An unknown company, a missing right, a
 * failed request and an unsuitable reply all end as undefined.
 */
import type { Service } from '../../core/call.ts'
import type { Language } from '../../core/mailTexts.ts'
import { sql } from '../../database/sql.ts'
import { type ReportServer, readReportServer } from '../../entities/readReportServer.ts'
import { readRights } from '../access/readRights.ts'
import { drawGraph, readableGraphs } from './reportGraphs.ts'

export interface Picture {
  bytes: Buffer
  mimeType: string
}

/** A picture of the company's report server. Without one, the service draws the graphs itself. */
export async function fetchPicture(
  service: Service,
  kind: 'graph' | 'note',
  companyId: number,
  userNo: number,
  name: string,
  language: Language,
): Promise<Picture | undefined> {
  const company = service.companies.find(companyId)
  if (!company) return undefined
  const found = await service.database.transaction(company.schema, async (db) => {
    const server = await readReportServer(service, db)
    if (server) {
      const user = await db.row<{ user_login: string }>(sql`select user_login from usermst where user_no = ${userNo}`)
      return user && { server, login: user.user_login }
    }
    // Rights are read at each fetch, so an address handed out earlier stops working once the right
    // is gone. A name that isn't a number becomes NaN, which is not among the graphs.
    const isReadable = kind === 'graph' && readableGraphs((await readRights(db, userNo)).rights).includes(Number(name))
    return isReadable ? drawGraph(db, company, Number(name), language) : undefined
  })
  // A string is a finished SVG; an object holds what askServer needs.
  if (typeof found === 'string') return { bytes: Buffer.from(found), mimeType: 'image/svg+xml' }
  return found && askServer(found.server, found.login, kind, name, language)
}

/** Asks with the stored sign-in, which never leaves the service. */
async function askServer(
  server: ReportServer,
  user_login: string,
  kind: 'graph' | 'note',
  name: string,
  language: Language,
): Promise<Picture | undefined> {
  const query = new URLSearchParams({
    user_login,
    api_id: server.custId,
    dashboard: '1',
    dashGraphNo: name,
    api_dbport: server.databasePort,
  })
  const path =
    kind === 'graph'
      ? `/${encodeURIComponent(server.version)}/modules/kestrova_dynamic/kestrova_report_api.php?${query}`
      : `/KestrovaNotes/Files/${encodeURIComponent(server.custId)}/${encodeURIComponent(name)}`
  // A redirect counts as a failure, so the sign-in is not carried to another address. The time
  // limit covers reading the body too, not only the wait for the headers.
  const reply = await fetch(server.address + path, {
    headers: { Authorization: server.authorization, 'Accept-Language': language },
    redirect: 'error',
    signal: AbortSignal.timeout(15_000),
  }).catch(() => undefined)
  const mimeType = reply?.headers.get('content-type') ?? ''
  if (!reply?.ok || !mimeType.startsWith('image/')) return undefined
  const bytes = await readBody(reply).catch(() => undefined)
  return bytes && { bytes, mimeType }
}

const mostBytes = 20 * 1024 * 1024

/** The whole body; undefined when no picture can be as large as it is. */
async function readBody(reply: Response): Promise<Buffer | undefined> {
  const parts: Uint8Array[] = []
  let size = 0
  // A reply without a body makes this loop throw, which the caller turns into undefined.
  for await (const part of reply.body as unknown as AsyncIterable<Uint8Array>) {
    // Counting the parts as they arrive stops a large body early, whatever length its headers
    // claim.
    size += part.length
    if (size > mostBytes) return undefined
    parts.push(part)
  }
  return Buffer.concat(parts)
}
