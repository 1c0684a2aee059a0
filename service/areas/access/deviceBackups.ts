import { forbidden } from '../../core/appError.ts'
import type { Row, Service } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { hashToken, randomToken } from './passwords.ts'

/** It names all companies of its user and holds his session, so none of it opens without the phone's secret. */
const fields = ['comps', 'lastComp', 'sn', 'uuid', 'bt', 'mset', 'localMenus', 'apiHost']

/** Gives a phone a new secret at sign-in. What was kept under the old one is gone: it may be another user's session. */
export async function issueDeviceSecret(service: Service, uuid: string): Promise<string> {
  const secret = randomToken()
  await service.database.rows(sql`insert into kestrova.devices (uuid, secret_hash, snapshot)
    values (${uuid}, ${hashToken(secret)}, '{}')
    on conflict (uuid) do update set secret_hash = excluded.secret_hash, snapshot = '{}'`)
  return secret
}

/**
 * The phone's backup; nothing without its secret. Each company at which its user clocks knows the phone's identifier from
 * his clocks, and none is to learn of the others.
 */
export async function readBackup(service: Service, uuid: string, secret: string): Promise<Row> {
  const [device] = await service.database.rows<{ snapshot: Row }>(
    sql`select snapshot from kestrova.devices where uuid = ${uuid} and secret_hash = ${hashToken(secret)}`,
  )
  // An older version has sealed only a part.
  const { closed, ...open } = device?.snapshot ?? {}
  const text = typeof closed === 'string' ? service.secretKey.decrypt(closed) : undefined
  return text ? { ...open, ...(JSON.parse(text) as Row) } : open
}

/** Replaces the phone's backup, empty fields included, so that a sign-out isn't undone by older values. */
export async function writeBackup(service: Service, sent: Row, secret: string): Promise<Row> {
  const kept: Row = Object.fromEntries(fields.map((field) => [field, sent[field] ?? null]))
  const snapshot = JSON.stringify({ closed: service.secretKey.encrypt(JSON.stringify(kept)) })
  const [stored] = await service.database.rows(
    sql`update kestrova.devices set snapshot = ${snapshot}
      where uuid = ${String(sent.uuid)} and secret_hash = ${hashToken(secret)} returning uuid`,
  )
  if (!stored) throw forbidden()
  return kept
}
