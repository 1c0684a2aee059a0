import { mkdtemp } from 'node:fs/promises'
import { join } from 'node:path'
import pg from 'pg'
import { inject } from 'vitest'
import { startOwnService } from '../../bench/ownService.ts'
import { startEmbeddedServer } from '../../service/database/embedded.ts'
import { removeData } from '../../service/testing/removeData.ts'
import { findFreePort, startScript } from '../startApp.ts'

export const companies = ['Kestrova Trading', 'Kestrova Retail'] as const
export type Company = (typeof companies)[number]
export type Demo = Awaited<ReturnType<typeof startOwnDemo>>

/**
 * Starts a demo that no other journey works in. What those store would pass for data and so excuse English words, and
 * the walk may open a counter and read a message without getting in their way.
 */
export async function startOwnDemo() {
  const dataDir = await mkdtemp(join(inject('dataDir'), 'walk-'))
  const service = await startOwnService(startScript, {
    PORT: String(await findFreePort()),
    DATA_DIR: dataDir,
    DEMO: '1',
    DEMO_PASSWORD: 'kestrova-demo',
    SUPPORT_USERS: 'support:kestrova-support',
  })
  const database = new pg.Client((await startEmbeddedServer(dataDir)).config)
  await database.connect()
  const { rows: schemas } = await database.query('select name, schema from kestrova.companies')

  /** The rows of one statement in a company's tables. */
  async function ask(company: Company, statement: string): Promise<Record<string, unknown>[]> {
    const { schema } = schemas.find(({ name }) => name === company)
    const answers = await database.query(`set search_path = ${schema}; ${statement}`)
    return (answers as unknown as pg.QueryResult[])[1]!.rows
  }
  await ask(
    'Kestrova Retail',
    `insert into pos_cash_reg_start_close (tcr_id, tcr_pos_store_no, tcr_open_amt, tcr_opentime, tcr_open_userno)
     select cr_id, cr_store, 200, now(), user_no from pos_cash_regmst, usermst
     where cr_userdefine1 = 'NOT_MOBILE' and user_login = 'admin'`,
  )
  return {
    url: service.url,
    ask,
    async stop() {
      await database.end()
      await service.stop()
      await removeData(dataDir)
    },
  }
}
