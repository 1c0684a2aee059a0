import { get, set } from 'idb-keyval'
import initSqlJs, { type Database as Connection } from 'sql.js'
import engine from 'sql.js/dist/sql-wasm-browser.wasm?url'
import { openStore } from './openStore.ts'

export type DatabaseResult = { result: true } | { result: false; error: unknown }

const fileName = 'qel.db'
const files = openStore('sql', 'files')

const migrations = [
  { rev_id: 1, sql: 'create table custid_options (user_no INTEGER, custid TEXT)', data: [] },
  { rev_id: 2, sql: 'create table bearer_tokens (expiry_date DATETIME, token TEXT)', data: [] },
]

/** The device's SQL store. It works in memory, on a file that the device keeps. */
export const Database = {
  /** Kept from the first opening on. */
  connection: undefined as Connection | undefined,

  open: (): Promise<DatabaseResult> => report(connect),

  /** The connection stays, for whoever else uses it. */
  close: (): Promise<DatabaseResult> => Promise.resolve({ result: true }),

  /** Runs the migrations that are newer than the store, oldest first. The first one that fails ends the run. */
  upgrade: (): Promise<DatabaseResult> =>
    report(async () => {
      const connection = await connect()
      connection.run('create table if not exists db_versions (rev_id INTEGER PRIMARY KEY, created_on DATETIME)')
      const current = Number(connection.exec('select max(rev_id) from db_versions')[0]?.values[0]?.[0])
      try {
        for (const { rev_id, sql, data } of migrations.filter((migration) => migration.rev_id > current)) {
          connection.run(sql, data)
          connection.run('insert or replace into db_versions values (?, ?)', [rev_id, new Date().toISOString()])
        }
      } finally {
        await set(fileName, connection.export(), files)
      }
    }),
}

/** Brings the SQL store up to date, without anybody waiting for it. */
export const initDatabase = (): void => void Database.upgrade()

async function connect(): Promise<Connection> {
  const [sql, file] = await Promise.all([initSqlJs({ locateFile: () => engine }), get<Uint8Array>(fileName, files)])
  return (Database.connection ??= new sql.Database(file))
}

const report = (work: () => Promise<unknown>): Promise<DatabaseResult> =>
  work().then(
    () => ({ result: true }),
    (error: unknown) => ({ result: false, error }),
  )
