/*
 * Runs two services on one database and checks that what one does holds at the other:
 * registration, invoice numbers, sign-in, logout, support access and withdrawn rights. Where the
 * other may learn of a change a moment later, the test polls.
 */
import { expect, test } from 'vitest'
import type { OwnService, SignedIn } from '../../bench/ownService.ts'
import { sql } from '../../service/database/sql.ts'
import { expectBooksInOrder } from '../../service/testing/expectBooksInOrder.ts'
import { openBusiness, provideDatabase, start } from './machines.ts'

const askBanks = async (service: OwnService, { headers }: SignedIn) =>
  (await service.send('POST', '/api/Bank/', {}, headers)).status

test('Two services on one database are one system', async () => {
  const given = await provideDatabase()
  const env = { ...given.env, SUPPORT_USERS: 'help:me please' }
  // No PORT is given, so each finds its own, while database and data folder are shared.
  const [one, other] = await Promise.all([start(env), start(env)])
  const owner = await one.register('Gaharu')
  await expect.poll(() => askBanks(other, owner)).toBe(200)

  const invoice = await openBusiness(other, owner)
  const numbers = await Promise.all(Array.from({ length: 60 }, (_, place) => invoice(place % 2 ? one : other)))
  // Odd places went to one, even places to the other; sorted, the numbers must be 1 to 60 without
  // gap or duplicate.
  expect(numbers.toSorted((a, b) => a - b)).toEqual(Array.from({ length: 60 }, (_, place) => place + 1))
  await expectBooksInOrder({ service: given }, 'Gaharu')

  const leaving = await one.signIn(owner.id)
  // Both accept the session first, so the later 401 comes from the logout.
  expect([await askBanks(one, leaving), await askBanks(other, leaving)]).toEqual([200, 200])
  await one.send('GET', '/Logout', undefined, leaving.headers)
  await expect.poll(() => askBanks(other, leaving)).toBe(401)

  const support = { supportUser: 'help', supportPasswd: 'me please' }
  const { access } = (await one.send('POST', '/public/api/Support/Login', support)).body
  expect((await other.send('GET', `/public/api/Support/Clients/SelectOptions?access=${access}`)).status).toBe(200)

  // A right that was withdrawn while a service heard nothing.
  expect(await askBanks(other, owner)).toBe(200)
  await given.database.script(`delete from company_${owner.id}.roleusermap`)
  // Cuts the connections of both services; pg_backend_pid() spares the one that runs this query.
  await given.database.rows(
    sql`select pg_terminate_backend(pid) from pg_stat_activity
      where backend_type = 'client backend' and pid <> pg_backend_pid()`,
  )
  await expect.poll(() => askBanks(other, owner)).toBe(403)
})
