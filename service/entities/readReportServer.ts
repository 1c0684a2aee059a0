import type { Service } from '../core/call.ts'
import type { Db } from '../database/database.ts'
import { sql } from '../database/sql.ts'

export const passwordName = 'kv_api_htaccess_password'

export interface ReportServer {
  /** Address with scheme, host and port. */
  address: string
  /** Folder of the version in use. */
  version: string
  custId: string
  databasePort: string
  /** Header of the stored sign-in. */
  authorization: string
}

const patterns = new Map([
  ['kv_api_host', /^(?:(https?):\/\/)?((?:[\w.-]{1,253}|\[[\da-f:.]+\])(?::\d{1,5})?)\/?$/i],
  ['kv_api_port', /^\d{1,5}$/],
])

/**
 * The address is a host and a port, with HTTPS where it says so: with a path, the service could be sent to fetch any
 * picture that it can reach.
 */
export const isSoundSetting = (name: string, value: string): boolean =>
  !value || (patterns.get(name)?.test(value) ?? true)

/** The company's report server as it was set up; undefined when there is none. */
export async function readReportServer(service: Service, db: Db): Promise<ReportServer | undefined> {
  const rows = await db.rows<{ qelt_name: string; qelt_action_value: string | null; qelt_secret: string | null }>(
    sql`select qelt_name, qelt_action_value, qelt_secret from qel_setting where qelt_name like 'kv_api_%'`,
  )
  const value = (name: string) => rows.find(({ qelt_name }) => qelt_name === name)?.qelt_action_value ?? ''
  if (!value('kv_api_host') || [...patterns.keys()].some((name) => !isSoundSetting(name, value(name)))) return undefined
  const secret = rows.find(({ qelt_name }) => qelt_name === passwordName)?.qelt_secret
  const password = (secret && service.secretKey.decrypt(secret)) ?? ''
  const port = value('kv_api_port')
  const [, scheme = 'http', host] = patterns.get('kv_api_host')!.exec(value('kv_api_host'))!
  return {
    address: `${scheme}://${host}${port ? `:${port}` : ''}`,
    version: value('kv_api_version'),
    custId: value('kv_api_custid'),
    databasePort: value('kv_api_db_port'),
    authorization: `Basic ${Buffer.from(`${value('kv_api_htaccess_username')}:${password}`).toString('base64')}`,
  }
}
