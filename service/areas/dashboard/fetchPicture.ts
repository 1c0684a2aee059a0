import type { Service } from '../../core/call.ts'
import type { Language } from '../../core/mailTexts.ts'
import { sql } from '../../database/sql.ts'
import { readReportServer } from './reportServerSettings.ts'
import type { PictureKind } from './signedPicture.ts'

export interface Picture {
  bytes: Buffer
  mimeType: string
}

/** Fetches a picture from the company's report server with the stored sign-in, which never leaves the service. */
export async function fetchPicture(
  service: Service,
  kind: PictureKind,
  companyId: number,
  userNo: number,
  name: string,
  language: Language,
): Promise<Picture | undefined> {
  const company = service.companies.find(companyId)
  if (!company) return undefined
  const found = await service.database.transaction(company.schema, async (db) => ({
    server: await readReportServer(service, db),
    user: await db.row<{ user_login: string }>(sql`select user_login from usermst where user_no = ${userNo}`),
  }))
  const { server, user } = found
  if (!server || !user) return undefined
  const query = new URLSearchParams({
    user_login: user.user_login,
    api_id: server.custId,
    dashboard: '1',
    dashGraphNo: name,
    api_dbport: server.databasePort,
  })
  const path =
    kind === 'graph'
      ? `/${encodeURIComponent(server.version)}/modules/kestrova_dynamic/kestrova_report_api.php?${query}`
      : `/KestrovaNotes/Files/${encodeURIComponent(server.custId)}/${encodeURIComponent(name)}`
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
  for await (const part of reply.body as unknown as AsyncIterable<Uint8Array>) {
    size += part.length
    if (size > mostBytes) return undefined
    parts.push(part)
  }
  return Buffer.concat(parts)
}
