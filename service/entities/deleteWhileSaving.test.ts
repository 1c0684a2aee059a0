import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { lockBooks } from '../areas/ledger/lockBooks.ts'
import type { Db } from '../database/database.ts'
import { sql } from '../database/sql.ts'
import { addParty, today } from '../testing/bookkeeping.ts'
import { lineOf, openShop, type Shop } from '../testing/openShop.ts'
import { type Answer, type Caller, openTestService, type TestService } from '../testing/openTestService.ts'

let test: TestService
let admin: Caller
let shop: Shop

beforeAll(async () => {
  test = await openTestService()
  admin = await test.signIn('admin')
  shop = openShop(test)
})
afterAll(() => test.close())

type Send = () => Promise<Answer>

/** Lets calls run up to a lock that is held, one after the other, and then frees it. Answers their statuses. */
async function queueUp(hold: (db: Db) => Promise<unknown>, calls: Send[]): Promise<number[]> {
  const { database, companies } = test.service
  const waiting = sql`select from pg_stat_activity where datname = current_database() and wait_event_type = 'Lock'`
  const answers: Promise<Answer>[] = []
  await database.transaction(companies.list('DEMO')[0]!.schema, async (db) => {
    await hold(db)
    for (const send of calls) {
      answers.push(send())
      await expect.poll(() => database.rows(waiting), { timeout: 10_000 }).toHaveLength(answers.length)
    }
  })
  return (await Promise.all(answers)).map(({ status }) => status)
}

const order = (hd_customer: number, product: number) =>
  admin.put('/api/OrderHeader/SalesOrder/Create', {
    ordHeader: { hd_type2: 'SO', hd_customer, hd_trandate: today() },
    ordDetail: [lineOf(product, 1, 10)],
  })

/** Stock would keep it from being deleted. */
const addUnstocked = () =>
  shop.insert('productmst', 'prdt_no', { prdt_code: randomUUID().slice(0, 8), prdt_name1: 'Tea', prdt_unit: 'PCS' })

const pairs: Record<string, () => Promise<[save: Send, remove: Send]>> = {
  'an order and its debtor': async () => {
    const [debtor, product] = [await shop.addDebtor(), await shop.addProduct()]
    return [() => order(debtor, product), () => admin.delete(`/api/Debtor/${debtor}`)]
  },
  'an invoice and its product': async () => {
    const [hd_customer, product] = [await shop.addDebtor(), await addUnstocked()]
    const billHeader = { hd_type2: 'INV', hd_customer, hd_trandate: today() }
    return [
      () => admin.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail: [lineOf(product, 1, 10)] }),
      () => admin.delete(`/api/Product/${product}`),
    ]
  },
  'a journal and its debtor': async () => {
    const { no, journal } = await addParty(admin, 'Debtor')
    return [() => journal('INV', '10.01'), () => admin.delete(`/api/Debtor/${no}`)]
  },
}

it.each(Object.keys(pairs))('of %s, saved and deleted at one moment, the later is refused', async (name) => {
  expect(await queueUp(lockBooks, await pairs[name]!())).toEqual([200, 409])
  expect(await queueUp(lockBooks, (await pairs[name]!()).reverse())).toEqual([200, 409])
})

it('stores no debtor with a term that is being deleted', async () => {
  const { term_no } = (await admin.put('/api/Term/', { term_code: 'GOING', term_name1: 'Going' })).body
  const statuses = await queueUp(
    (db) => db.run(sql`select from termmst where term_no = ${term_no} for update`),
    [
      () => admin.delete(`/api/Term/${term_no}`),
      () => admin.put('/api/Debtor/', { dbtr_code: 'LATE', dbtr_name1: 'Late', dbtr_term: term_no }),
    ],
  )
  expect(statuses.filter((status) => status === 200)).toHaveLength(1)
})
