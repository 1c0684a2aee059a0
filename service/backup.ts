// `npm run backup <folder>` and `npm run restore <folder>`, with the settings of the service.
import { cp, mkdir, mkdtemp, readdir, rename, rm } from 'node:fs/promises'
import { dirname, join, resolve } from 'node:path'
import { readSettings } from './core/settings.ts'
import type { Database, Db } from './database/database.ts'
import { dumpSchema, loadSchema } from './database/dumpSchema.ts'
import { openDatabase } from './database/openDatabase.ts'
import { exists } from './database/placeDatabase.ts'
import { raw, sql } from './database/sql.ts'

const system = 'kestrova'
const ending = '.jsonl.gz'
const settings = readSettings()
const [command, given] = process.argv.slice(2)

/** Customers hold papers with numbers that the backup doesn't know. */
const numbering = `Documents made since this backup are lost, and their numbers would be given again. Before anybody sells, raise
each counter to the last number that a customer holds, for invoices by
PUT /api/BillControl/AR-BIL/I/INV {"bilctrl_cur_no":"6210"} (README, "Back up").`

try {
  if (!given) throw new Error(`Name the backup's folder: npm run ${command} <folder>`)
  console.log(await (command === 'restore' ? restore : backUp)(resolve(given)))
} catch (error) {
  console.error((error as Error).message)
  process.exitCode = 1
}

/** Saves all companies as they are at one moment, while they work on. The folder appears once it is whole. */
async function backUp(folder: string): Promise<string> {
  if (await exists(folder)) throw new Error(`${folder} exists already. Name a new folder.`)
  if (!(await exists(join(settings.dataDir, 'secret.key'))))
    throw new Error(`No service has worked in ${settings.dataDir}. Set DATA_DIR as for the service.`)
  const { database, place, close } = await openDatabase(settings, { isGuest: true })
  try {
    if (!(await hasCompanies(database))) throw new Error(`There is no company in the database ${place}.`)
    await mkdir(dirname(folder), { recursive: true })
    const partial = await mkdtemp(`${folder}.partial-`)
    try {
      const count = await dumpAll(database, partial)
      await copyFiles(settings.dataDir, partial)
      await rename(partial, folder)
      return `Companies of the database ${place} saved in ${folder}: ${count}`
    } finally {
      await rm(partial, { recursive: true, force: true })
    }
  } finally {
    await close()
  }
}

/** Each company is read in a transaction of its own, since one for all would run out of locks; all see one moment. */
function dumpAll(database: Database, folder: string): Promise<number> {
  return database.transaction(system, async (outer) => {
    const begin = sql`set transaction isolation level repeatable read, read only`
    await outer.run(begin)
    const { moment } = (await outer.row<{ moment: string }>(sql`select quote_literal(pg_export_snapshot()) as moment`))!
    await dumpSchema(outer, join(folder, system + ending))
    const companies = await outer.rows<{ schema: string }>(sql`select schema from companies`)
    for (const { schema } of companies)
      await database.transaction(schema, async (db) => {
        await db.run(sql`${begin}; set transaction snapshot ${raw(moment)}`)
        await dumpSchema(db, join(folder, schema + ending))
      })
    return companies.length
  })
}

/** Fills a database that has no company yet. The list of companies comes last: one that was cut short can be repeated. */
async function restore(folder: string): Promise<string> {
  if (!(await exists(join(folder, system + ending)))) throw new Error(`${folder} holds no backup.`)
  const { database, place, close } = await openDatabase(settings)
  try {
    if (await hasCompanies(database))
      throw new Error(`The database ${place} has companies already. Restore into a new data folder or database.`)
    await copyFiles(folder, settings.dataDir)
    const schemas = (await readdir(folder)).flatMap((file) => /^(company_\d+)\.jsonl\.gz$/.exec(file)?.[1] ?? [])
    const load = (db: Db, schema: string) => loadSchema(db, schema, join(folder, schema + ending))
    for (const schema of schemas) await database.rebuild(schema, (db) => load(db, schema))
    await database.rebuild(system, async (db) => {
      await load(db, system)
      const listed = await db.rows<{ schema: string }>(sql`select schema from companies order by id`)
      const lacking = listed.flatMap(({ schema }) => (schemas.includes(schema) ? [] : schema + ending))
      if (lacking.length) throw new Error(`${folder} is not whole: it lacks ${lacking.join(', ')}.`)
      // Until the database has counted its rows, an invoice for a big customer takes it minutes.
      await db.run(sql`analyze`)
    })
    const lost = await countLostFiles(database)
    const warning = lost ? `\nUploaded files that the backup lacks: ${lost}` : ''
    return `Companies restored to ${place}: ${schemas.length}${warning}\n${numbering}`
  } finally {
    await close()
  }
}

async function countLostFiles(database: Database): Promise<number> {
  let lost = 0
  for (const { path } of await database.rows<{ path: string }>(sql`select path from kestrova.files`))
    if (!(await exists(join(settings.dataDir, 'files', path)))) lost++
  return lost
}

async function hasCompanies(database: Database): Promise<boolean> {
  const [table] = await database.rows(sql`select where to_regclass('kestrova.companies') is not null`)
  return Boolean(table) && (await database.rows(sql`select from kestrova.companies limit 1`)).length > 0
}

async function copyFiles(from: string, to: string) {
  await cp(join(from, 'secret.key'), join(to, 'secret.key'))
  if (await exists(join(from, 'files'))) await cp(join(from, 'files'), join(to, 'files'), { recursive: true })
}
