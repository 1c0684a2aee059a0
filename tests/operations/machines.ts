import { spawnSync } from 'node:child_process'
import { mkdtemp, rm } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { expect, inject, onTestFinished } from 'vitest'
import { type OwnService, type SignedIn, startOwnService } from '../../bench/ownService.ts'
import { Database } from '../../service/database/database.ts'
import { startEmbeddedServer } from '../../service/database/embedded.ts'
import { removeData } from '../../service/testing/removeData.ts'
import { findFreePort, startScript } from '../startApp.ts'

export type Env = Record<string, string> & { DATA_DIR: string }

/** A folder for this test. All that is made here goes when the test ends, the last first. */
export async function makeFolder(): Promise<string> {
  const folder = await mkdtemp(join(inject('dataDir'), 'run-'))
  onTestFinished(() => removeData(folder).catch(() => rm(folder, { recursive: true, force: true })))
  return folder
}

/** Starts a service on a free port. */
export async function start(env: Env): Promise<OwnService> {
  const service = await startOwnService(startScript, { PORT: String(await findFreePort()), ...env })
  onTestFinished(() => service.stop())
  return service
}

/** A PostgreSQL that no service looks after: the settings that name it, and a way into it. */
export async function provideDatabase(): Promise<{ env: Env; database: Database }> {
  const { config, stop } = await startEmbeddedServer(await makeFolder())
  const database = new Database(config)
  onTestFinished(() => database.close().then(stop))
  const url = `postgres://${config.user}@${encodeURIComponent(config.host)}:${config.port}/${config.database}`
  return { env: { DATABASE_URL: url, DATA_DIR: await makeFolder() }, database }
}

/** Does what `npm run backup` or `npm run restore` does once the service is built. */
export function runTool(command: 'backup' | 'restore', folder: string, env: Env) {
  const { status, stdout, stderr } = spawnSync(
    process.execPath,
    [join(dirname(startScript), 'backup.js'), command, folder],
    {
      env: { ...process.env, DATABASE_URL: '', ...env },
      encoding: 'utf8',
      timeout: 120_000, // the test's own limit can't interrupt this wait
    },
  )
  return { status, said: stdout + stderr }
}

/** Sets a new company up by the standard calls, and answers how to write an invoice of 20.10 on any of its services. */
export async function openBusiness(service: OwnService, { headers }: SignedIn) {
  const put = async (on: OwnService, path: string, record: object) => {
    const { status, body } = await on.send('PUT', `/api/${path}`, record, headers)
    expect(status, JSON.stringify(body)).toBe(200)
    return body
  }
  const { st_no } = await put(service, 'Store/', { st_code: 'MAIN', st_name1: 'Main' })
  const product = { prdt_code: 'TEA', prdt_name1: 'ชา "Tea"\n', prdt_unit: 'PCS', prdt_price: 10.05 }
  const { prdt_no } = await put(service, 'Product/', product)
  const { dbtr_no } = await put(service, 'Debtor/', { dbtr_code: 'D1', dbtr_name1: 'Buyer', dbtr_term: 1 })
  await put(service, 'BillControl/AR-BIL/I/INV', { bilctrl_store: st_no })
  const stock = { move_date: '2026-01-01', move_store_no: st_no, move_product_no: prdt_no, move_qty: 500 }
  await put(service, 'MercMovement/', stock)
  return async (on: OwnService): Promise<number> => {
    const [header] = await put(on, 'BillHeader/TaxInvoice/Create', {
      billHeader: { hd_type2: 'INV', hd_customer: dbtr_no, hd_trandate: new Date().toISOString().slice(0, 10) },
      billDetail: [{ dt_prdcode: prdt_no, dt_qty: 2, dt_price: 10.05, promotion_price: 20.1 }],
    })
    return header.hd_transno
  }
}
