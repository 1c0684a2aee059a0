import { forbidden } from '../../core/appError.ts'
import type { Row, Service } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { hashToken, randomToken } from './passwords.ts'

/** Fields of a phone's backup that anybody may see who knows the phone. */
const openFields = ['comps', 'lastComp', 'sn', 'uuid']
/** The others hold its session, so they are stored encrypted, as the text `closed`. */
const closedFields = ['bt', 'mset', 'localMenus', 'apiHost']

const pick = (record: Row, fields: readonly string[]): Row =>
  Object.fromEntries(fields.map((field) => [field, record[field] ?? null]))

/** Gives a phone a new secret at sign-in. What was kept under the old one is gone: it may be another user's session. */
export async function issueDeviceSecret(service: Service, uuid: string): Promise<string> {
  const secret = randomToken()
  await service.database.rows(sql`insert into kestrova.devices (uuid, secret_hash, snapshot)
    values (${uuid}, ${hashToken(secret)}, '{}')
    on conflict (uuid) do update set secret_hash = excluded.secret_hash, snapshot = '{}'`)
  return secret
}

/** The phone's backup; without its secret only what is no secret. */
export async function readBackup(service: Service, uuid: string, secret: string): Promise<Row> {
  const [device] = await service.database.rows<{ snapshot: Row; is_proved: boolean }>(
    sql`select snapshot, secret_hash = ${hashToken(secret)} as is_proved from kestrova.devices where uuid = ${uuid}`,
  )
  const { closed, ...open } = device?.snapshot ?? {}
  const text = device?.is_proved && typeof closed === 'string' ? service.secretKey.decrypt(closed) : undefined
  return text ? { ...open, ...(JSON.parse(text) as Row) } : open
}

/** Replaces the phone's backup, empty fields included, so that a sign-out isn't undone by older values. */
export async function writeBackup(service: Service, sent: Row, secret: string): Promise<Row> {
  const open = pick(sent, openFields)
  const closed = pick(sent, closedFields)
  const snapshot = JSON.stringify({ ...open, closed: service.secretKey.encrypt(JSON.stringify(closed)) })
  const [stored] = await service.database.rows(
    sql`update kestrova.devices set snapshot = ${snapshot}
      where uuid = ${String(sent.uuid)} and secret_hash = ${hashToken(secret)} returning uuid`,
  )
  if (!stored) throw forbidden()
  return { ...open, ...closed }
}
