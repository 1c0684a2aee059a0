/*
 * Checks that a schema upgrade survives a failure and a restart, with the file store mocked. The
 * steps share one store and build on each other, so their order matters.
 */
import { expect, it, vi } from 'vitest'
import { Database, initDatabase } from './Database.ts'

vi.mock('idb-keyval', () => import('../testing/memoryKeyval.ts'))
vi.mock('sql.js/dist/sql-wasm-browser.wasm?url', () => ({ default: 'node_modules/sql.js/dist/sql-wasm.wasm' }))

const read = (sql: string) => Database.connection?.exec(sql)[0]?.values.flat()

it('runs each migration once, stops at one that fails and goes on from there in a later run', async () => {
  expect(await Database.open()).toEqual({ result: true })
  Database.connection!.run('create table bearer_tokens (in_the_way TEXT)')
  expect(await Database.upgrade()).toMatchObject({
    result: false,
    error: { message: 'table bearer_tokens already exists' },
  })

  // Dropping the connection makes the next opening read the saved file, which shows that migration
  // 1 was stored although migration 2 failed.
  Database.connection = undefined
  await Database.open()
  expect(read('select rev_id from db_versions')).toEqual([1])
  Database.connection!.run("drop table bearer_tokens; insert into custid_options values (7, 'DEMO')")
  initDatabase()
  // `initDatabase` hands back no promise, so its outcome has to be polled for.
  await expect.poll(() => read('select rev_id from db_versions')).toEqual([1, 2])
  expect([await Database.upgrade(), await Database.close()]).toEqual([{ result: true }, { result: true }])
  expect(read("select name from pragma_table_info('bearer_tokens')")).toEqual(['expiry_date', 'token'])
  expect(read('select * from custid_options')).toEqual([7, 'DEMO'])
})
