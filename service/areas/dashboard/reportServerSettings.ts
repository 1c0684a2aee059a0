import { reportServerSetup } from '../../../common/actions/dashboard/dashboard.ts'
import { forbidden } from '../../core/appError.ts'
import type { Session } from '../../core/call.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { passwordName } from '../../entities/readReportServer.ts'
import type { SavingRule } from '../../entities/rules.ts'

/** The report server's settings that a user may know: only who may change the password sees that there is one. */
export function knownSettings({ rights }: Session): Sql {
  if (!rights.has(reportServerSetup)) return raw('false')
  const maySetUp = rights.get(reportServerSetup) === 'full'
  return sql`(qelt_name <> ${passwordName} or ${maySetUp} and qelt_secret is not null)`
}

/** The settings of the report server have their own call, which keeps the password secret. */
export const settingRule: SavingRule = {
  within: ({ session }) => sql`(qelt_name not like 'kv_api_%' or ${knownSettings(session)})`,
  follow({ address }, after, before) {
    if (address && [after, before].some((row) => String(row?.qelt_name).startsWith('kv_api_'))) throw forbidden()
  },
}
