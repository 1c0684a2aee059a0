/*
 * Sets company_1 back to an older state by script, upgrades it, and compares tables, keys,
 * statistics and rights with what was read before. The single test is one sequence: a first
 * upgrade while two banks share a code, then a second after one of them is deleted. Direct queries
 * go through `rows`, which runs each in its own transaction on company_1. What a user would notice
 * is asked over HTTP.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { upgradeWhenUsed } from '../areas/companies/upgradeCompany.ts'
import { openTestService, type TestService } from '../testing/openTestService.ts'
import { type Sql, sql } from './sql.ts'

let service: TestService
beforeAll(async () => {
  service = await openTestService()
})
afterAll(() => service.close())

const rows = (query: Sql) => service.service.database.transaction('company_1', (db) => db.rows(query))

test('Data of an older version gets what is new; records that it let in twice keep nothing from starting', async () => {
  const sums = sql`select sum(hd_amount) as amount, sum(documents) as documents from document_days`
  const before = await rows(sums)
  const { database } = service.service
  // The index name ends in a hash of its definition, so it is looked up by pattern rather than
  // written down here.
  const [{ same } = { same: '' }] = (await rows(
    sql`select indexname as same from pg_indexes where schemaname = 'company_1' and tablename = 'bankmst'
      and indexname like '%_same_%'`,
  )) as { same: string }[]
  // A row in pg_statistic_ext_data exists only once the table was analyzed; creating statistics
  // alone leaves `counted` false.
  const statistics = sql`select stxname as name, exists (select from pg_statistic_ext_data where stxoid = oid) as counted
    from pg_statistic_ext where stxnamespace = 'company_1'::regnamespace and stxname like 'debtormst_%'`
  const texts = (await rows(statistics))[0]!.name as string
  const key = sql`select indexdef from pg_indexes where schemaname = 'company_1' and indexname = 'order_deliveries_pkey'`
  const keyed = await rows(key)
  // Each line makes one difference that updateTables has to find: a missing column, a sums table
  // lacking one, outdated statistics, a shorter key. The index bankmst_same_0123abcd carries a
  // name of the service's own pattern but a hash that no definition has. The real unique index
  // must go before the insert, since it compares lower(bank_code) and would refuse 'TWIN' after
  // 'Twin'.
  await database.script(`set search_path to company_1;
    comment on schema company_1 is null;
    alter table bankmst drop column bank_sorting; alter table document_days drop column hd_xtax;
    drop statistics ${texts}; create statistics debtormst_texts_old on (dbtr_code || dbtr_name1) from debtormst;
    alter table order_deliveries drop constraint order_deliveries_pkey, add primary key (dlv_no);
    drop index ${same}; create unique index bankmst_same_0123abcd on bankmst (bank_country_no) where bank_country_no = -1;
    insert into bankmst (bank_code, bank_name) values ('Twin', 'One'), ('TWIN', 'Other');
    delete from roleroutemap where route_no = (select route_no from routemst where route_path = '/Accounting/Master/Bank');
    delete from routemst where route_path = '/Accounting/Master/Bank';
    reset search_path`)

  const log = vi.spyOn(console, 'error').mockImplementation(() => {})
  await upgradeWhenUsed(service.service)
  await rows(sql`select`)
  // The database reports the repeated value as the index holds it, in lower case, hence "twin" for
  // 'Twin' and 'TWIN'.
  expect(log.mock.calls.flat().join()).toMatch(/bankmst.*twin/)
  log.mockClear()
  // document_days lacked a column, so it was dropped and filled again from its rows; equal sums
  // show that nothing was lost or counted twice.
  expect(await rows(sums)).toEqual(before)
  // Exactly one row: the old statistics are gone, and the new ones were analyzed at once because
  // debtormst already existed.
  expect(await rows(statistics)).toEqual([{ name: texts, counted: true }])
  expect(await rows(key)).toEqual(keyed)
  const [admin, accounts, staff] = await Promise.all(
    ['admin', 'accounts', 'staff'].map((login) => service.signIn(login)),
  )
  // Sorted by bank_no, so 'One' comes first. Its bank_sorting is there again, but empty.
  const twins = (await admin!.post('/api/Bank/', { bank_code: 'twin', orderColumn: 'bank_no' })).body.data.rows
  expect(twins).toMatchObject([{ bank_sorting: null }, { bank_name: 'Other' }])
  const statuses = await Promise.all(
    [admin!, accounts!, staff!].map(
      async (user) => (await user.get('/api/Role/Access/Route/%2FAccounting%2FMaster%2FBank')).body.data.length,
    ),
  )
  // The deleted route is back, and only the administrator may use it.
  expect(statuses).toEqual([1, 0, 0])

  // With one twin deleted, the unique index can be made. The log was cleared above, so any call
  // now comes from this second upgrade.
  await admin!.delete(`/api/Bank/${twins[0].bank_no}`)
  await upgradeWhenUsed(service.service)
  await rows(sql`select`)
  expect(log).not.toHaveBeenCalled()
  // 'TWIN' is still stored, and the new index refuses 'tWin' beside it.
  expect((await admin!.put('/api/Bank/', { bank_code: 'tWin', bank_name: 'Third' })).body).toMatchObject({
    code: 409,
    fields: ['bank_code'],
  })
  expect(await rows(sql`select from pg_indexes where indexname = 'bankmst_same_0123abcd'`)).toEqual([])
  log.mockRestore()
})
