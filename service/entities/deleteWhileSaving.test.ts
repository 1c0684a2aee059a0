/*
 * Sends a save and the deletion of a record that it names at one moment, and checks that they do
 * not both succeed. A transaction holds a lock until both calls wait for it, and its end lets them
 * go on. The first test holds the lock of the books and tries both orders, the second locks the
 * single row that is to go. They share one service, caller and shop, opened before the first of
 * them.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { lockBooks } from '../areas/ledger/lockBooks.ts'
import type { Row } from '../core/call.ts'
import type { Db } from '../database/database.ts'
import { name, sql } from '../database/sql.ts'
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
  // Each session of this database that waits for a lock counts, so nothing else may wait there
  // meanwhile.
  const waiting = sql`select from pg_stat_activity where datname = current_database() and wait_event_type = 'Lock'`
  const answers: Promise<Answer>[] = []
  await database.transaction(companies.list('DEMO')[0]!.schema, async (db) => {
    await hold(db)
    for (const send of calls) {
      answers.push(send())
      // The next call is sent only when this one stands in the queue, which fixes their order. If
      // a call never waits for the lock, the poll times out and the test fails.
      await expect.poll(() => database.rows(waiting)).toHaveLength(answers.length)
    }
  })
  // Awaited after the transaction has ended: inside it, the answers would wait for a lock that it
  // still holds.
  return (await Promise.all(answers)).map(({ status }) => status)
}

const order = (hd_customer: number, product: number, more: Row = {}) =>
  admin.put('/api/OrderHeader/SalesOrder/Create', {
    ordHeader: { hd_type2: 'SO', hd_customer, hd_trandate: today(), ...more },
    ordDetail: [lineOf(product, 1, 10)],
  })

/** Stock would keep it from being deleted. */
const addUnstocked = () =>
  shop.insert('productmst', 'prdt_no', { prdt_code: randomUUID().slice(0, 8), prdt_name1: 'Tea', prdt_unit: 'PCS' })

/**
 * Each function lays its records when called and answers two calls that are not sent yet, the save
 * first.
 */
const pairs: Record<string, () => Promise<[save: Send, remove: Send]>> = {
  'an order and its debtor': async () => {
    const [debtor, product] = [await shop.addDebtor(), await shop.addProduct()]
    return [() => order(debtor, product), () => admin.delete(`/api/Debtor/${debtor}`)]
  },
  'an order and its area': async () => {
    const [debtor, product] = [await shop.addDebtor(), await shop.addProduct()]
    const code = randomUUID().slice(0, 8)
    const hd_area = await shop.insert('areamst', 'area_no', { area_code: code, area_name1: 'Harbour' })
    return [() => order(debtor, product, { hd_area }), () => admin.delete(`/api/Area/${hd_area}`)]
  },
  'an invoice and its product': async () => {
    const [hd_customer, product] = [await shop.addDebtor(), await addUnstocked()]
    const billHeader = { hd_type2: 'INV', hd_customer, hd_trandate: today() }
    return [
      () => admin.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail: [lineOf(product, 1, 10)] }),
      () => admin.delete(`/api/Product/${product}`),
    ]
  },
  'the first order of a type and that type': async () => {
    const [debtor, product] = [await shop.addDebtor(), await shop.addProduct()]
    // The order of these fields makes the path of the deletion, such as AR-ORD/S/1A2B3C4D. The
    // description is added apart, to stay out of it.
    const type = { bilctrl_doc: 'AR-ORD', bilctrl_type: 'S', bilctrl_name: randomUUID().slice(0, 8).toUpperCase() }
    await admin.put('/api/BillControl/', { ...type, bilctrl_desc: 'Van Order' })
    return [
      () => order(debtor, product, { hd_type2: type.bilctrl_name }),
      () => admin.delete(`/api/BillControl/${Object.values(type).join('/')}`),
    ]
  },
  'a journal and its debtor': async () => {
    const { no, journal } = await addParty(admin, 'Debtor')
    return [() => journal('INV', '10.01'), () => admin.delete(`/api/Debtor/${no}`)]
  },
}

it.each(Object.keys(pairs))('of %s, saved and deleted at one moment, the later is refused', async (name) => {
  expect(await queueUp(lockBooks, await pairs[name]!())).toEqual([200, 409])
  // The pair is made anew, as the first round has used up its records. Now the deletion goes
  // first, and the save is refused.
  expect(await queueUp(lockBooks, (await pairs[name]!()).reverse())).toEqual([200, 409])
})

it.each([
  ['termmst', 'term_no', { term_code: 'GOING', term_name1: 'Going' }, 'Term', 'Debtor', 'dbtr_term'],
  [
    'bussnaturemst',
    'bn_no',
    { bn_code: 'GOING', bn_name1: 'Going' },
    'BusinessNature',
    'Debtor',
    'dbtr_business_nature_multiple',
  ],
  [
    'approvalmst',
    'approval_no',
    { approval_code: 'GOING', approval_name1: 'Going' },
    'Approval',
    'ApprovalBudget',
    'budget_approval_no',
  ],
] as const)(
  'of %s, one that is being deleted is named by no new record',
  async (table, key, values, entity, user, field) => {
    const number = await shop.insert(table, key, values)
    // The number under test is laid over the sample, so `dbtr_term: 1` stays only where another
    // field is tested.
    const samples = {
      Debtor: { dbtr_code: randomUUID().slice(0, 8), dbtr_name1: 'Late', dbtr_term: 1 },
      ApprovalBudget: { budget_emp_no: 1, budget_number: 1 },
    }
    const statuses = await queueUp(
      (db) => db.run(sql`select from ${name(table)} where ${name(key)} = ${number} for update`),
      [
        () => admin.delete(`/api/${entity}/${number}`),
        () => admin.put(`/api/${user}/`, { ...samples[user], [field]: number }),
      ],
    )
    // Either call may win, so 200 can stand first or second. Two of them would mean a new record
    // that names a deleted one.
    expect(statuses.filter((status) => status === 200)).toHaveLength(1)
  },
)
