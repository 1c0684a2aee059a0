/*
 * Measures a second service process that holds a hundred companies: the time from launch to a
 * sign-in, before and after its data is altered, and how one company's heavy use slows another's
 * list. The data folder is filled before the first start and altered between the two, when no
 * process of its own runs on it. The neighbour figures come from the callback of the first start.
 */
import { randomBytes } from 'node:crypto'
import { mkdtemp, readFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { hashPassword } from '../service/areas/access/passwords.ts'
import { equipCompany } from '../service/areas/companies/equipCompany.ts'
import { readSettings } from '../service/core/settings.ts'
import { createService } from '../service/createService.ts'
import { openDatabase } from '../service/database/openDatabase.ts'
import { raw, sql } from '../service/database/sql.ts'
import { removeData } from '../service/testing/removeData.ts'
import { type Figure, percentile95, runClients, timeSearches } from './measure.ts'
import { type OwnService, ownPassword, startOwnService } from './ownService.ts'
import type { BenchService } from './startService.ts'

const companyCount = 100

/** A service of its own with many companies: its starts, and what one company notices of another. */
export async function measureOperations({ url }: BenchService): Promise<Figure[]> {
  const env = {
    PORT: String(Number(new URL(url).port) + 1),
    DATA_DIR: await mkdtemp(join(tmpdir(), 'kestrova-companies-')),
  }
  // The time is read before `then` runs, so the callback's work doesn't count. The service is
  // stopped before the promise settles, even after an error, because `outdate` and the next start
  // open the same folder.
  const timeStart = async (then: (service: OwnService) => Promise<unknown>) => {
    const start = performance.now()
    const service = await startOwnService(join(import.meta.dirname, '..', 'service', 'start.js'), env)
    try {
      // The company that would be last in line.
      await service.signIn(companyCount)
      const seconds = (performance.now() - start) / 1000
      await then(service)
      return seconds
    } finally {
      await service.stop()
    }
  }
  try {
    await addCompanies(env.DATA_DIR)
    const figures: Figure[] = []
    const usual = await timeStart(async (service) => figures.push(...(await measureNeighbours(service))))
    await outdate(env.DATA_DIR)
    const changed = await timeStart(async () => {})
    return [
      { name: 'Start with 100 companies, until a sign-in', value: usual, unit: 's', limit: { most: 5 } },
      { name: 'The same after a change of the dictionary', value: changed, unit: 's', limit: { most: 5 } },
      ...figures,
    ]
  } finally {
    await removeData(env.DATA_DIR)
  }
}

/** Several at once, where registrations would go one by one. */
async function addCompanies(dataDir: string) {
  const settings = readSettings({ DATA_DIR: dataDir, DEMO: '0' })
  const { database, close } = await openDatabase(settings)
  const service = await createService(settings, database)
  // Hashed once and stored for each company, as `signIn` uses the same password for all of them.
  const password = await hashPassword(ownPassword)
  // Index 0 becomes company 1 and index 99 company 100, the one that `timeStart` signs in to.
  await runClients(6, companyCount, (index) => {
    const id = index + 1
    const company = {
      id,
      custId: `C${id}`,
      name: `Firm ${id}`,
      schema: `company_${id}`,
      timeZone: 'UTC',
      isPublic: false,
    }
    return database.transaction(company.schema, async (db) => {
      await db.run(sql`insert into kestrova.companies (id, cust_id, name, schema, time_zone)
        values (${id}, ${company.custId}, ${company.name}, ${company.schema}, 'UTC')`)
      await equipCompany(service, db, company, { isNew: true })
      await db.run(sql`insert into usermst (user_login, user_password) values ('admin', ${password})`)
      await db.run(sql`insert into roleusermap (user_no, role_no) values (1, 1)`)
    })
  }).finally(close)
}

/**
 * Takes a column, the mark 'mends' and the schema's present comment from each company in turn, so
 * that the next start meets a hundred companies that differ from what the last one left.
 */
async function outdate(dataDir: string) {
  const { database, close } = await openDatabase({ databaseUrl: '', dataDir })
  for (let id = 1; id <= companyCount; id++)
    await database.rows(
      raw(`alter table company_${id}.bankmst drop column bank_sorting; comment on schema company_${id} is 'older';
        update kestrova.companies set given = given - 'mends' where id = ${id}`),
    )
  await close()
}

/** One company writes long lists over more connections than the service has, and fetches three files of 19 MB. */
async function measureNeighbours(service: OwnService): Promise<Figure[]> {
  const [busy, quiet] = [await service.signIn(1), await service.signIn(2)]
  const path = await service.upload(busy, randomBytes(19 * 2 ** 20))
  let isMeasuring = true
  let written = 0
  // The codes are counted up without an await in between, so the 40 writers never share one: one
  // call takes B1 to B100, the next B101 to B200.
  const write = async () => {
    const banks = Array.from({ length: 100 }, () => ({ bank_code: `B${++written}`, bank_name: 'Busy' }))
    const { status } = await service.send('PUT', '/api/BulkCreate/Bank', banks, busy.headers)
    if (status !== 200) throw new Error(`A write was answered with ${status}.`)
  }
  const download = async () => {
    const body = JSON.stringify({ path })
    const reply = await fetch(`${service.url}/api/FileDownload`, { method: 'PUT', headers: busy.headers, body })
    if (!reply.ok) throw new Error(`A download was answered with ${reply.status}.`)
    await reply.body!.pipeTo(new WritableStream())
  }
  const writers = Array.from({ length: 40 }, async () => {
    while (isMeasuring) await write()
  })
  // The downloads set the length of the measurement. When the last is done, or one fails, the flag
  // turns, and the writers and the timing loop stop after their current request.
  const downloads = Promise.all([download(), download(), download()]).finally(() => (isMeasuring = false))
  const times: number[] = []
  // One search per round, so that the flag is looked at after each. It is still true at the first
  // check, so the percentile has at least one time to work on.
  while (isMeasuring)
    times.push(...(await timeSearches(1, () => service.send('POST', '/api/Account/', { limit: 10 }, quiet.headers))))
  await Promise.all([downloads, ...writers])
  // VmHWM is the highest resident memory of the process in kB: 204800 gives 200 MB. It has to be
  // read while the service still runs, and counts as 0 if the file can't be read.
  const status = await readFile(`/proc/${service.pid}/status`, 'utf8').catch(() => '')
  const peak = Number(/VmHWM:\s+(\d+)/.exec(status)?.[1] ?? 0) / 1024
  return [
    {
      name: "A list beside another company's writes and downloads",
      value: percentile95(times),
      unit: 'ms',
      limit: { most: 200 },
    },
    { name: 'Most memory of the service meanwhile', value: peak, unit: 'MB', limit: { most: 300 } },
  ]
}
