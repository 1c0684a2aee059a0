/*
 * These tests make the schema of company 2 look as an older version might have left it, start
 * another service over the same database, and read back what the upgrade restored and what it left
 * alone. Starting only registers the outdated companies; the work is done when a schema is next
 * used, so the first query after a start waits for it. One service and one database serve all the
 * tests, and what a test changes stays for those after it. The later ones work with both companies
 * at once: two services that compete for an upgrade, the order by size, and a company that was
 * begun but not finished.
 */
import { afterAll, beforeAll, expect, inject, test } from 'vitest'
import { createService } from '../../createService.ts'
import { Database } from '../../database/database.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { runTimedJobs } from '../../runTimedJobs.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { openTestService, type TestService } from '../../testing/openTestService.ts'
import { beginCompany } from './companies.ts'
import { smallestFirst } from './smallestFirst.ts'

let tested: TestService
beforeAll(async () => {
  tested = await openTestService()
})
afterAll(() => tested.close())

/**
 * Runs in the schema of company 2, so table names need no prefix, and it is held up until an
 * upgrade that is due there has ended.
 */
const rows = (query: Sql) => tested.service.database.transaction('company_2', (db) => db.rows(query))
/**
 * The new service shares the Database object with the tested one, so queries through either meet
 * the upgrades that its start has registered.
 */
const startAgain = () => createService(tested.service.settings, tested.service.database)

/** Leaves the company with a till as another version might have, and starts again. */
async function startAfter(script: string) {
  // Both marks are needed. The comment on the schema differs from the version's print, which makes
  // the company outdated; without 'mends' the upgrade counts from 0, so that every step from 3 to
  // 14 runs again.
  await rows(
    raw(`${script}; comment on schema company_2 is 'older';
      update kestrova.companies set given = given - 'mends' where id = 2`),
  )
  // The script has to be committed by now, because a starting service looks for outdated companies
  // just once.
  await startAgain()
}
/**
 * Stands in raw SQL as a single value, so the name must belong to one role only; a second match
 * would make the statement fail.
 */
const role = (name: string) => `(select role_no from rolemst where role_name1 = '${name}')`
/**
 * Used after "in", so it may find many routes: a path that ends in % takes everything beneath it,
 * one without takes that route alone.
 */
const below = (path: string) => `(select route_no from routemst where route_path like '${path}')`
/**
 * Takes the grant away but leaves it noted in "given", as when the company itself withdraws it.
 */
const withdraw = (name: string, path: string) =>
  `delete from roleroutemap where role_no = ${role(name)} and route_no in ${below(path)}`
/**
 * One matching route is enough. The select names no columns, yet its rows still count.
 */
const holds = async (name: string, path: string) =>
  (await rows(raw(`select from roleroutemap where role_no = ${role(name)} and route_no in ${below(path)}`))).length > 0

test('A company from before the books gets its bills posted and what is new, and keeps what it changed', async () => {
  const stock = sql`select sum(summst_prdt_stock) as stock from summary_prdt_movement_by_store`
  // Read before anything is dropped, to show that posting the old bills afterwards does not move
  // their stock a second time.
  const before = await rows(stock)
  // With "given" null there is no note of what the company ever received, so the upgrade has to
  // tell what is new from what was removed on purpose. Tables, a column, balances, accounts and
  // grants go in one script, because the later steps build on the tables that the first ones
  // create again.
  await startAfter(`
    update kestrova.companies set given = null where id = 2;
    drop table ledger_header, ledger_detail, debtor_detail, creditor_detail, settlements,
      middle_ledger_header, middle_receipt_ack, middle_claim_memo;
    update accountmst set acct_balance = null; update debtormst set dbtr_balance = null;
    update creditormst set crdt_balance = null; alter table merc_movement drop column move_posting;
    update bill_header set hd_acc_no = (select acct_no from accountmst where acct_code = '300-000')
      where hd_type2 = 'POS';
    delete from qel_setting where qelt_no = 29; delete from accountmst where acct_code = '530-000';
    delete from open_company_map; delete from open_accountmst;
    update companymst set comp_custid = null, comp_name = 'Kestrova Detail';
    update qel_widget set widget_mobile = 0;
    update qel_setting set qelt_action_value = '7' where qelt_no = 25;
    update accountmst set acct_sys_delete_flag = 1 where acct_code = '980-000';
    ${withdraw('Staff', '/Approval/Transaction/%')}; ${withdraw('Sales', '/Reports/Order/%')}`)

  await expectBooksInOrder(tested, 'Kestrova Retail')
  // The debtors' account must equal the sum of what the debtors owe. The script set both to null,
  // and an account still without a balance would give a gap of null, not 0.
  const debts = sql`select (select acct_balance from accountmst where acct_code = '300-000') - sum(dbtr_balance) as gap
    from debtormst`
  expect(await rows(debts)).toEqual([{ gap: 0 }])
  expect(await rows(stock)).toEqual(before)
  expect(await rows(sql`select from merc_movement where move_transno is not null and move_posting is null`)).toEqual([])
  // Setting 25 keeps the company's own 7, while 29, whose row was gone, returns with its standard
  // 20.
  expect(await rows(sql`select qelt_action_value from qel_setting where qelt_no in (25, 29) order by qelt_no`)).toEqual(
    [{ qelt_action_value: '7' }, { qelt_action_value: '20' }],
  )
  // A row that is missing altogether is supplied again; one that only bears the deletion flag was
  // deleted by the company and stays so.
  expect(
    await rows(
      sql`select acct_code from accountmst where acct_code in ('530-000', '980-000') and acct_sys_delete_flag = 0`,
    ),
  ).toEqual([{ acct_code: '530-000' }])
  // The three tables are joined without a condition between them, so a single row proves one match
  // in each: one open account, the customer id filled in again, and one widget switched on for
  // mobiles.
  expect(
    await rows(sql`select opa_code, comp_custid, widget_name from open_accountmst, companymst, qel_widget
      where comp_id = 1 and widget_mobile = 1`),
  ).toEqual([{ opa_code: 'MAIN', comp_custid: 'DEMO', widget_name: 'Time Attendance' }])
  // The service that was already running hears of the new name only some time after the upgrade,
  // hence the poll.
  await expect.poll(() => tested.service.companies.find(2)?.name).toBe('Kestrova Detail')
  // The approvers' screens came to the staff later; the two others were theirs, and were withdrawn.
  expect([
    await holds('Staff', '/Approval/Transaction/%'),
    await holds('Staff', '/Approval/Transaction/LeaveListing'),
    await holds('Sales', '/Reports/Order/%'),
  ]).toEqual([true, false, false])
})

test('Each standard record and grant is given once, also to a renamed role, and none in a menu that was closed', async () => {
  // Strikes the routes from the role's noted grants too, so that the upgrade takes them for new
  // ones. At least one other route must remain noted: jsonb_agg over nothing is null, and
  // jsonb_set would then turn the whole of "given" into null.
  const neverGiven = (name: string, path: string) => `
    update kestrova.companies set given = jsonb_set(given, '{roles,${name},routes}', (
      select jsonb_agg(no) from jsonb_array_elements(given #> '{roles,${name},routes}') no
        where no::integer not in ${below(path)}))
    where id = 2; ${withdraw(name, path)}`
  await startAfter(`
    update kestrova.companies set given = jsonb_set(given, '{records}',
      (given -> 'records') - 'GlobalSetting 100 8 90000000');
    delete from global_setting where glob_grp_id = 100 and glob_no in (8, 9);
    update accountmst set acct_code = '975-000' where acct_code = '970-000';
    ${neverGiven('Cashier', '/MobilePOS/MobilePosEntry')}; update rolemst set role_name1 = 'Till'
      where role_name1 = 'Cashier';
    ${neverGiven('Sales', '/Inventory/Transaction/TaxInvoice')}; ${withdraw('Sales', '/Inventory/Transaction%')}`)
  // Both rows were deleted, but only 8 was struck from the noted records. So 8 is given as new,
  // and 9 counts as deleted by the company.
  expect(await rows(sql`select glob_no from global_setting where glob_grp_id = 100 and glob_no in (8, 9)`)).toEqual([
    { glob_no: 8 },
  ])
  // The account lives on as 975-000 and its record is still noted as given, so no second one
  // appears under the old code.
  expect(await rows(sql`select from accountmst where acct_code = '970-000'`)).toEqual([])
  expect(await rows(sql`select from rolemst where role_name1 = 'Cashier'`)).toEqual([])
  // The till's new screen reaches the role under its new name. Sales was never given the tax
  // invoice either, but has lost all of that menu, and so gets nothing in it.
  expect([await holds('Till', '/MobilePOS/MobilePosEntry'), await holds('Sales', '/Inventory/Transaction%')]).toEqual([
    true,
    false,
  ])
})

test('What was deleted although the system or another record needs it comes back, beside what has its code now', async () => {
  const area = (code: string, name: string, isDeleted: 0 | 1) =>
    `insert into areamst (area_code, area_name1, area_sys_delete_flag) values ('${code}', '${name}', ${isDeleted})`
  // Finds the area by its name, since three of them share a code but for its case. Only areas with
  // an address are needed by another record: Quay has none and stays deleted.
  const address = (name: string) =>
    `insert into deltoadressmst (dlto_code, dlto_area_no) select '${name}', area_no from areamst where area_name1 = '${name}'`
  // The second SO is inserted after the update that flags by name, or it would be flagged as well.
  // The order header is what makes the deleted VO needed.
  await startAfter(`
    ${area('HARBOUR-NORTH-OLD-20', 'Old', 1)}; ${area('Harbour-North-Old-20', 'Older', 1)};
    ${area('HARBOUR-NORTH-OLD-20', 'New', 0)}; ${area('PIER', 'Pier', 1)}; ${area('QUAY', 'Quay', 1)};
    ${address('Old')}; ${address('Older')}; ${address('Pier')};
    update approvalmst set approval_sys_delete_flag = 1 where approval_no in (3, 10001);
    insert into ord_header (hd_doc, hd_transno, hd_type1, hd_type2, hd_trandate, hd_customer, hd_active)
      values ('AR-ORD', 1, 'AR', 'VO', '2026-01-04', 1, 9);
    insert into bill_control (bilctrl_doc, bilctrl_type, bilctrl_name) values ('AR-ORD', 'U', 'UNUSED');
    update bill_control set bilctrl_sys_delete_flag = 1 where bilctrl_name in ('VO', 'PO', 'PINV', 'SO', 'UNUSED');
    insert into bill_control (bilctrl_doc, bilctrl_type, bilctrl_name) values ('AR-ORD', 'X', 'SO');
    delete from invdoc_status where idocstat_type2 = 'POS'`)
  const areas = await rows(sql`select area_name1, area_code, area_no from areamst where area_sys_delete_flag = 0
    and area_name1 in ('Old', 'Older', 'New', 'Pier', 'Quay') order by area_name1`)
  // Sorted by name, New comes first and is skipped; the numbers of the other two are part of their
  // new codes.
  const [, old, older] = areas.map(({ area_no }) => Number(area_no))
  // A code taken by a live area, in whatever case, is cut to make room for the area's number
  // within 20 characters. For number 12, 17 characters are kept and "-12" follows:
  // HARBOUR-NORTH-OLD-12. Pier's code is free and stays.
  expect(areas.map(({ area_name1, area_code }) => [area_name1, area_code])).toEqual([
    ['New', 'HARBOUR-NORTH-OLD-20'],
    ['Old', `${'HARBOUR-NORTH-OLD-20'.slice(0, 19 - String(old).length)}-${old}`],
    ['Older', `${'Harbour-North-Old-20'.slice(0, 19 - String(older).length)}-${older}`],
    ['Pier', 'PIER'],
  ])
  expect(
    await rows(sql`select approval_no from approvalmst where approval_no in (3, 10001)
    and approval_sys_delete_flag = 0`),
  ).toEqual([{ approval_no: 10001 }])
  // Another type of sales order has taken the place of the first.
  expect(
    await rows(sql`select bilctrl_name from bill_control where bilctrl_sys_delete_flag = 1 order by bilctrl_name`),
  ).toEqual([{ bilctrl_name: 'SO' }, { bilctrl_name: 'UNUSED' }])
  expect(await rows(sql`select idocstat_code from invdoc_status where idocstat_type2 = 'POS'`)).toEqual([
    { idocstat_code: 'Confirmed' },
  ])
})

test('What was mended once is left to the company from then on, also where its backup is restored', async () => {
  const change = `update qel_widget set widget_mobile = 0`
  const kept = sql`select widget_mobile from qel_widget where widget_component_tag = 'kv-wgt-time-attendance'`
  await startAfter(change)
  expect(await rows(kept)).toEqual([{ widget_mobile: 1 }])
  // This time 'mends' is kept, so the company is outdated but lacks no step, and the widget stays
  // as it was set.
  await rows(raw(`${change}; comment on schema company_2 is 'older'`))
  await startAgain()
  expect(await rows(kept)).toEqual([{ widget_mobile: 0 }])
})

test('While a company is brought along its users wait, and others come in; another service takes over from a killed one', async () => {
  const { database, settings } = tested.service
  const [place] = await database.rows<{ name: string }>(sql`select current_database() as name`)
  const config = { host: inject('databaseHost'), port: inject('databasePort'), user: 'kestrova', database: place!.name }
  // A pool of its own makes this Database act as another process would.
  const second = new Database({ ...config, max: 4 })
  const outdated = sql`select from pg_namespace where nspname in ('company_1', 'company_2')
    and obj_description(oid, 'pg_namespace') = 'older'`
  await database.script(`comment on schema company_1 is 'older'; comment on schema company_2 is 'older';
    update kestrova.companies set given = given - 'mends'`)
  await Promise.all([startAgain(), createService(settings, second)])
  const answered: string[] = []
  // A failed read is noted as 'killed' instead of rejecting, so the order of the answers can be
  // checked and nothing is left unhandled.
  const read = (from: Database, schema: string) =>
    from
      .transaction(schema, (db) => db.rows(sql`select from usermst`))
      .then(
        () => answered.push(schema),
        () => answered.push('killed'),
      )
  // Declared outside, because these reads can end only once the transaction below has released its
  // lock.
  let readings: Promise<unknown>[] = []
  await database.transaction('kestrova', async (db) => {
    // The upgrade of company 1 comes to a halt at this table, while that of company 2 goes
    // through.
    await db.run(sql`lock table company_1.company_payments`)
    readings = [read(database, 'company_1'), read(second, 'company_1')]
    await read(second, 'company_2')
    await read(database, 'company_2')
    // Finds and kills in one query the connection that waits for the locked table. The other
    // service waits its turn elsewhere, so exactly one row is expected; a poll that comes too
    // early kills nothing.
    const atWork = sql`select pg_terminate_backend(pid) from pg_stat_activity
      where datname = current_database() and wait_event = 'relation'`
    await expect.poll(() => database.rows(atWork)).toHaveLength(1)
    await expect.poll(() => answered).toEqual(['company_2', 'company_2', 'killed'])
  })
  await Promise.all(readings)
  await read(database, 'company_1')
  // The fourth answer is from the service that took over after the kill, the fifth from the read
  // just above.
  expect(answered.slice(3)).toEqual(['company_1', 'company_1'])
  expect(await database.rows(outdated)).toEqual([])
  await second.close()
  await expectBooksInOrder(tested)
})

test('Timed jobs, and so upgrades, begin with the company that has the least data', async () => {
  const { database } = tested.service
  // Rows of 1000 characters make 30,000 of them about 30 MB, enough to outweigh the rest of either
  // company.
  const fill = (schema: string, rows: number) =>
    database.script(`create table ${schema}.filler as select repeat('x', 1000) from generate_series(1, ${rows});
      analyze ${schema}.filler`)
  const order = async () => (await smallestFirst(tested.service)).map(({ id }) => id)
  await fill('company_1', 30_000)
  expect(await order()).toEqual([2, 1])
  await fill('company_2', 60_000)
  expect(await order()).toEqual([1, 2])
  await database.script('drop table company_1.filler; drop table company_2.filler')
})

test('A company that a kill left unfinished is never listed, and is cleared away', async () => {
  const { database } = tested.service
  // Only begins the company and never finishes it, which is the state that a kill would leave.
  const { schema } = await beginCompany(tested.service, {
    custId: 'CUT',
    name: 'Cut',
    timeZone: 'UTC',
    isPublic: false,
  })
  const isThere = async () => (await database.rows(sql`select from pg_namespace where nspname = ${schema}`)).length > 0
  const service = await startAgain()
  await runTimedJobs(service)
  // Another service may still be at work on it.
  expect([service.companies.list('CUT'), await isThere()]).toEqual([[], true])
  // Ages every company, so the two that remain also show that age alone clears nothing away.
  await database.rows(sql`update kestrova.companies set at = now() - interval '2 hours'`)
  await runTimedJobs(service)
  expect([service.companies.list().length, await isThere()]).toEqual([2, false])
})
