/*
 * Tries transactions against a real database: lost connections, failed statements, deadlocks,
 * unanswered commits and old instants. The tests share two counters and run in order, so the
 * deadlock test counts on the earlier ones having left both at 0.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestService, type TestService } from '../testing/openTestService.ts'
import { type Db, UnknownFate } from './database.ts'
import { sql } from './sql.ts'

let service: TestService
beforeAll(async () => {
  service = await openTestService()
  await service.service.database.script(
    'create table kestrova.counters (id integer primary key, value integer not null); insert into kestrova.counters values (1, 0), (2, 0)',
  )
})
afterAll(() => service.close())

const run = <T>(work: (db: Db) => Promise<T>) => service.service.database.transaction('kestrova', work)
const valueOf = async (id: number) =>
  (await run((db) => db.row<{ value: number }>(sql`select value from counters where id = ${id}`)))!.value

test('A connection that is lost in the middle of a call fails that call alone', async () => {
  const lost = run(async (db) => {
    await db.run(sql`update counters set value = 99 where id = 1`)
    const { pid } = (await db.row<{ pid: number }>(sql`select pg_backend_pid() as pid`))!
    // Goes through the pool on another connection, since the transaction keeps its own until it
    // ends.
    await service.service.database.rows(sql`select pg_terminate_backend(${pid})`)
    await new Promise((resolve) => setTimeout(resolve, 100))
    return db.run(sql`update counters set value = 100 where id = 1`)
  })
  await expect(lost).rejects.toThrow()
  expect(await valueOf(1)).toBe(0)
})

test('Work that passes over a failed statement is not taken for stored', async () => {
  const followed: string[] = []
  const work = run(async (db) => {
    db.afterCommit(() => followed.push('told'))
    await db.run(sql`update counters set value = 99 where id = 1`)
    // The caught error still leaves the transaction aborted, so the database answers the commit
    // with ROLLBACK. That answer becomes the error below, and `afterCommit` work is not run.
    await db.run(sql`select 1 / 0`).catch(() => {})
  })
  await expect(work).rejects.toThrow('nothing of it is stored')
  expect([await valueOf(1), followed]).toEqual([0, []])
})

test('Two calls that wait for each other both succeed', async () => {
  const raise = (first: number, second: number) =>
    run(async (db) => {
      await db.run(sql`update counters set value = value + 1 where id = ${first}`)
      // The pause lets each call lock its first row before it asks for the other's. The one that
      // the database undoes is run again from its start, so each counter is raised once by each
      // call.
      await new Promise((resolve) => setTimeout(resolve, 100))
      await db.run(sql`update counters set value = value + 1 where id = ${second}`)
    })
  await Promise.all([raise(1, 2), raise(2, 1)])
  expect([await valueOf(1), await valueOf(2)]).toEqual([2, 2])
})

test('A commit that is not answered is told from one that is refused', async () => {
  // The last statement travels with the commit. Ending the connection leaves the commit
  // unanswered, hence `UnknownFate`, while a division by zero is answered and keeps its own code.
  await expect(run(async (db) => db.atEnd(sql`select pg_terminate_backend(pg_backend_pid())`))).rejects.toThrow(
    UnknownFate,
  )
  await expect(run(async (db) => db.atEnd(sql`select 1 / 0`))).rejects.toMatchObject({ code: '22012' })
})

// The zone's offset in 1890 has seconds, so `toJSON` gives null and the parser of `pg` has to step
// in.
test('An instant from before standard time is read like any other', async () => {
  const row = await run(async (db) => {
    await db.run(sql`set local time zone 'Asia/Kuala_Lumpur'`)
    return db.row(sql`select timestamptz '1890-03-05T08:00Z' as at`)
  })
  expect(row).toEqual({ at: '1890-03-05T08:00:00.000Z' })
})
