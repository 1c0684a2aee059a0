/*
 * Checks the demo companies through the HTTP API of one test service that all the tests share.
 * Each test signs in as a demo user and compares the answers with fixed expectations, in most
 * cases once for each company. The last test changes a company's state and adds the companies
 * again, so it stands behind those that read what the first start made.
 */
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { tables } from '../../common/dictionary/dictionary.ts'
import { modulesOf } from '../../common/routes/masterData.ts'
import type { Row } from '../core/call.ts'
import { sql } from '../database/sql.ts'
import { type Caller, openTestService, type TestService } from '../testing/openTestService.ts'
import { addDemoCompanies } from './addDemoCompanies.ts'

let test: TestService
beforeAll(async () => {
  test = await openTestService()
})
afterAll(() => test.close())

const companies = ['Kestrova Trading', 'Kestrova Retail']

/**
 * Any status but 200 fails the test here, with the entity's name in the message, so callers can
 * rely on having rows.
 */
async function rowsOf(caller: Caller, entity: string, fields: Row = {}): Promise<Row[]> {
  const { status, body } = await caller.post(`/api/${entity}/`, fields)
  expect(status, entity).toBe(200)
  return body.data.rows
}

it.each(companies)('%s has records of every kind that screens keep', async (company) => {
  const reader = await test.signIn('reader', company)
  // Names are gathered instead of stopping at the first, so that a failure lists all the kinds
  // without records. One row is enough to prove a kind, and entities without a module are passed
  // over.
  const empty: string[] = []
  for (const { entity } of tables)
    if (modulesOf(entity).length && !(await rowsOf(reader, entity, { limit: 1 })).length) empty.push(entity)
  expect(empty).toEqual([])
})

// Each line holds a login, the modules of its sidebar in order, a route and the right to it, where
// undefined stands for no right.
it.each<[string, string, string, string | undefined]>([
  [
    'admin',
    'Accounting Approval Billing Documents HumanResource Inventory MobilePOS Reports SetupUtilities Support',
    '/SetupUtilities/UserSetup/User',
    '2',
  ],
  [
    'sales',
    'Accounting Approval HumanResource Inventory Reports SetupUtilities',
    '/Inventory/Transaction/SalesOrder',
    '2',
  ],
  [
    'cashier',
    'Approval HumanResource Inventory MobilePOS Reports SetupUtilities',
    '/Accounting/Master/Debtor',
    undefined,
  ],
  [
    'accounts',
    'Accounting Approval HumanResource Inventory Reports SetupUtilities',
    '/Accounting/Transaction/CashBook',
    '2',
  ],
  ['hr', 'Approval HumanResource Reports SetupUtilities', '/HumanResource/Master/Employee', '2'],
  ['staff', 'Approval HumanResource Reports', '/HumanResource/Master/Employee', undefined],
  [
    'reader',
    'Accounting Approval Billing Documents HumanResource Inventory MobilePOS Reports SetupUtilities Support',
    '/Accounting/Master/Debtor',
    '1',
  ],
])('lets %s in with a fitting role', async (login, modules, route, right) => {
  const caller = await test.signIn(login)
  const { body } = await caller.get('/api/Role/Sidebar')
  // Joined into one text, the routes are compared for order and completeness at once; slice drops
  // the leading slash.
  expect(body.data.map(({ Route }: { Route: Row }) => String(Route.route_path).slice(1)).join(' ')).toBe(modules)
  // The route is itself a path, so its slashes are encoded to keep it a single part of the
  // address.
  const access = await caller.get(`/api/Role/Access/Route/${encodeURIComponent(route)}`)
  expect(access.body.data[0]?.role_permission).toBe(right)
})

describe.each(companies)('%s', (company) => {
  it('ties every user to an employee whose requests somebody with a login decides', async () => {
    const admin = await test.signIn('admin', company)
    const users = await rowsOf(admin, 'User')
    const employees = new Map((await rowsOf(admin, 'Employee')).map((employee) => [employee.emp_id, employee]))
    // A user is stuck without an employee, or when no user belongs to the employee's direct
    // superior. An employee whose emp_parentid is null has nobody above and passes.
    const stuck = users.filter((user) => {
      const employee = employees.get(user.user_emp_id)
      const isTop = employee?.emp_parentid === null
      return !employee || (!isTop && !users.some((other) => other.user_emp_id === employee.emp_parentid))
    })
    // The count also keeps the next check from passing on an empty list.
    expect(users).toHaveLength(7)
    expect(stuck).toEqual([])
  })

  it('has the rows that screens ask for by number', async () => {
    const staff = await test.signIn('staff', company)
    const settings = await Promise.all(
      [1, 24, 25, 26, 27, 28, 29].map((number) => staff.get(`/api/QelSetting/${number}`)),
    )
    // The expected list is as long as the answers, so a failure shows by its place which number is
    // absent.
    expect(settings.map(({ status }) => status)).toEqual(settings.map(() => 200))
    expect(Number(settings[0]!.body.qelt_define1)).toBeGreaterThan(0)
    expect((await staff.get('/api/QelWidget/4')).body.widget_component_tag).toBe('kv-wgt-kv-dashboard')
    expect((await staff.get('/api/Company/1')).body.comp_name).toBe(company)
    expect((await staff.get('/api/Approval/10000')).body.approval_grp_no).toBe(2)
    expect((await staff.get('/api/Approval/10001')).body.approval_grp_no).toBe(3)
  })

  it('can number documents, count them and sell at a till', async () => {
    const admin = await test.signIn('admin', company)
    const statuses = await rowsOf(admin, 'InventoryDocumentStatus')
    // A document type counts as covered when one status row carries both its document and its
    // name; a match of one alone is not enough.
    const isCounted = ({ bilctrl_doc, bilctrl_name }: Row) =>
      statuses.some((status) => status.idocstat_type1 === bilctrl_doc && status.idocstat_type2 === bilctrl_name)
    const types = await rowsOf(admin, 'BillControl')
    // The temporary type must be the single one without a status: a second one fails this, and so
    // does a status for TMP.
    expect(types.filter((type) => !isCounted(type))).toEqual([
      expect.objectContaining({ bilctrl_doc: 'TMP', bilctrl_type: 'M', bilctrl_name: 'TMP' }),
    ])
    const stores = await rowsOf(admin, 'Store')
    const mapped = await rowsOf(admin, 'MappingValue')
    // Compares numbers only: there must be as many mappings with both keys filled as there are
    // stores.
    expect(mapped.filter(({ mv_target_key1, mv_target_key2 }) => mv_target_key1 && mv_target_key2)).toHaveLength(
      stores.length,
    )
  })
})

it('gives the companies different settings, so that documents can be made in every way', async () => {
  const names = [
    'allow_connect_kv_api',
    'repacking',
    'bill_discount',
    'product_minimum_price',
    'INV_CUS_BIL_ORD_BILL_TAX',
  ]
  const settingsIn = async (company: string) => {
    const rows = await rowsOf(await test.signIn('sales', company), 'GlobalSetting')
    // The values are joined in the order of the names, so 11110 means that all but the last are
    // on. A setting that is not found adds nothing, and the shorter text fails the comparison.
    return names.map((name) => rows.find(({ glob_name }) => glob_name === name)?.glob_var_value).join('')
  }
  expect(await settingsIn('Kestrova Trading')).toBe('11110')
  expect(await settingsIn('Kestrova Retail')).toBe('00001')
})

it('makes good a first start that was cut short', async () => {
  // Puts company 2 into the state of an unfinished start, so that the second run below has
  // something to make good.
  await test.service.database.rows(sql`update kestrova.companies set is_whole = false where id = 2`)
  await addDemoCompanies(test.service)
  // Equal lists show that the second run neither lost a company nor added one twice.
  expect(test.service.companies.list('DEMO').map(({ name }) => name)).toEqual(companies)
  const admin = await test.signIn('admin', 'Kestrova Retail')
  // An exact count, because roles left over from the first run beside new ones would pass a test
  // for mere presence.
  expect(await rowsOf(admin, 'Role')).toHaveLength(8)
})
