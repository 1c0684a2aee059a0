/*
 * Makes changes through the routes of sales, accounts, leave, tills, master records and time
 * sheets, then reads the audit log and compares its remarks word for word. Most tests follow one
 * path: a caller stores something, changes it, and told() turns the log entries of that module
 * into lines of who, what and remark, the oldest first. The service, its shop and the three
 * callers are shared by the tests, and so is the log. A test therefore searches by a reference,
 * name or code of its own, or takes a module that no earlier test has written to.
 */
import { randomUUID } from 'node:crypto'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { addParty, numberOf, stored, today } from '../../testing/bookkeeping.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { lineOf, openShop, type Shop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'
import { nameOlderSaves } from '../sales/audits.ts'

/**
 * Opened once for all tests. The callers differ on purpose: the log must name the login that made
 * the change, and the rights of each decide what it may read or store.
 */
let service: TestService
let shop: Shop
let admin: Caller
let accounts: Caller
let sales: Caller
beforeAll(async () => {
  service = await openTestService()
  shop = openShop(service)
  admin = await service.signIn('admin')
  accounts = await service.signIn('accounts')
  sales = await service.signIn('sales')
})
afterAll(() => service.close())

const list = async (entity: string, search: Row): Promise<Row[]> =>
  (await stored(admin.post(`/api/${entity}/`, search))).data.rows

/** What the log tells of a module, the oldest first: who, what and the remark as its reader gets it. */
async function told(module: string, remark = ''): Promise<string[]> {
  const rows = await list('AuditHeader', { module, remark })
  return rows
    .toReversed()
    .map((row) => [String(row.user_id).split(':')[1], row.business, row._display_remark ?? row.remark].join(' | '))
}

test('an owner finds who has lowered a paid invoice, from what, and all that it said', async () => {
  const [debtor, tea] = [await addParty(accounts, 'Debtor'), await shop.addProduct()]
  const header = { hd_type2: 'INV', hd_customer: debtor.no, hd_salesman: 1, hd_trandate: today() }
  // 200 × 10 + 1 × 7.77 makes 2,007.77, which the invoice rounds to five cents: 2,007.75, the sum
  // that the receipt below pays.
  const lines = [lineOf(tea, 200, 10), lineOf(tea, 1, 7.77)]
  const [invoice] = await stored(
    sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader: header, billDetail: lines }),
  )
  const [{ ra_no }] = await stored(debtor.receipt('2007.75', await debtor.open()))
  // The receipt is saved again under its own ra_no, now with an empty list in place of the open
  // invoices that it was first given.
  await stored(debtor.receipt('2007.75', [], { ra_no }))
  const other = await addParty(accounts, 'Debtor')
  const moved = { ...invoice, hd_customer: other.no }
  const changed = { billHeader: moved, billDetail: [lineOf(tea, 1, 0.05)] }
  await stored(accounts.put('/api/BillHeader/TaxInvoice/Update', changed))

  const number = invoice.hd_refno
  // One change of an invoice makes two entries, the state before and the state after. The move to
  // another debtor is told by the second one alone.
  expect(await told('inv', number)).toEqual([
    `sales | AR Modification - Insert | ${number} · 2,007.75`,
    `accounts | AR Modification - Modify | ${number} · 2,007.75 (Before)`,
    `accounts | AR Modification - Modify | ${number} · 0.05 (After, Debtor: ${debtor.code} : Party ${debtor.code} → ` +
      `${other.code} : Party ${other.code})`,
  ])
  // The first row of the list is the newest entry, that of the change. Its id_no is the key to the
  // images of the whole invoice, header and lines, as they were before and after.
  const [{ id_no }] = (await list('AuditHeader', { remark: number })) as [Row]
  expect(await list('AuditBillHeader', { id_no })).toMatchObject([
    { action: 'After', hd_amount: 0.05 },
    { action: 'Before', hd_amount: 2007.75, hd_refno: number, _display_hd_customer: `Party ${debtor.code}` },
  ])
  expect(await list('AuditBillDetail', { id_no, action: 'Before' })).toMatchObject([{ dt_qty: 200 }, { dt_qty: 1 }])

  const key = `${id_no as string}`
  // Sales may create an invoice but may not read or export these images. Even admin, who may read
  // them, can not add, change or delete one, so what an invoice once said stays as it was logged.
  const refused = [
    sales.post('/api/AuditBillHeader/', { id_no: key }),
    sales.post('/api/AuditBillDetail/Export', { id_no: key }),
    admin.put('/api/AuditBillHeader/', { id_no: key, action: 'Before', hd_amount: 0 }),
    admin.put(`/api/AuditBillHeader/1/${key}/Before/AR-BIL/${invoice.hd_transno}/AR/INV`, { hd_amount: 0 }),
    admin.delete(`/api/AuditBillHeader/1/${key}/Before/AR-BIL/${invoice.hd_transno}/AR/INV`),
  ]
  expect((await Promise.all(refused)).map(({ status }) => status)).toEqual(Array(5).fill(403))
})

test('what is keyed for the books is told with its total, and with the former one once it has changed', async () => {
  const [debtor, creditor] = [await addParty(accounts, 'Debtor'), await addParty(accounts, 'Creditor')]
  const [receipt] = await stored(debtor.receipt('1500.05'))
  // The name holds a comma and brackets, which a remark also uses to separate and enclose its
  // changes. It must come through whole.
  const other = await addParty(accounts, 'Debtor', { dbtr_name1: 'Bala, Sons (KL)' })
  // With its ra_no a receipt is changed and not added. This save moves the debtor and the date at
  // an equal amount, so the remark gives the amount once and the changes in brackets. The next one
  // changes the amount alone, which is told as 1,500.05 → 0.50 without brackets.
  await stored(other.receipt('1500.05', [], { ra_no: receipt.ra_no, ra_receipt_date: '2026-02-01' }))
  await stored(other.receipt('0.5', [], { ra_no: receipt.ra_no, ra_receipt_date: '2026-02-01' }))
  const [[claim], [bill]] = await Promise.all([
    stored(debtor.journal('INV', '10')),
    // Those of one moment are stored together, each for its own user.
    stored(creditor.journal('INV', '20', { hd_refno1: `B-${creditor.code}`, isCustomRefNo1: 1 })),
  ])
  // The hd_transno of the stored bill makes this a change of it, from 20.00 to 19.99, where the
  // call without one above made a new bill.
  await stored(creditor.journal('INV', '19.99', { hd_transno: bill.hd_transno }))
  const memo = { cm_type: 'PRC', cm_debtor: debtor.no, cm_amount: '.99', cm_reason: 1, cm_remark: 'Odd' }
  const [note] = await stored(accounts.put('/api/MiddleClaimMemo/Create/New', memo))
  const midLgHeader = {
    hd_type2: 'BANK',
    hd_transdate: today(),
    hd_amount: '75',
    hd_desc1: 'Fuel',
    hd_refno1: `F-${creditor.code}`,
    hd_bank_acc: await numberOf(accounts, 'Account', 'acct_no', { acct_code: '310-000' }),
  }
  const [fuel] = await stored(accounts.put('/api/MiddleLedgerHeader/CashBook/Create', { midLgHeader }))
  // The update finds its entry by middleTransno, and the amount may turn negative: 75.00 → -7.50.
  const less = {
    midLgHeader: { ...midLgHeader, hd_amount: '-7.5' },
    cashbookDetail: { middleTransno: fuel.hd_transno },
  }
  await stored(accounts.put('/api/MiddleLedgerHeader/CashBook/Update', less))

  // Each entry is a module, the reference to search for, and the expected rows, in which # stands
  // for that reference. Amounts are told with two decimals and a separator for thousands, whatever
  // was typed: '.99' becomes 0.99. Dates are told day first, so today's yyyy-mm-dd is turned round
  // for the comparison.
  for (const [module, reference, ...rows] of [
    [
      'MiddleReceiptAck',
      receipt.ra_post_ref,
      'Insert | # · 1,500.05',
      `Modify | # · 1,500.05 (Debtor: ${debtor.code} : Party ${debtor.code} → ${other.code} : Bala, Sons (KL), ` +
        `Receipt Date: ${today().split('-').toReversed().join('/')} → 01/02/2026)`,
      'Modify | # · 1,500.05 → 0.50',
    ],
    ['DebtorJournal', claim.hd_refno1, 'Insert | # · 10.00'],
    ['CreditorJournal', bill.hd_refno1, 'Insert | # · 20.00', 'Modify | # · 20.00 → 19.99'],
    ['MiddleClaimMemo', note.reference, 'Insert | # · 0.99'],
    ['CashBook', midLgHeader.hd_refno1, 'Insert | # · 75.00', 'Modify | # · 75.00 → -7.50'],
  ] as const)
    expect(await told(module, reference)).toEqual(rows.map((row) => `accounts | ${row.replace('#', reference)}`))
})

test('leave, its approvers and the set-up of a till are told by name, with the days so far', async () => {
  const hr = await service.signIn('hr')
  // Builds the name in the form that the log uses, the code, a colon and the full name. concat_ws
  // leaves out a last name that is null, where joining with || would make the whole name null.
  const [cashier] = await shop.rows<{ id: number; name: string }>(sql`
    select emp_id as id, emp_code || ' : ' || concat_ws(' ', emp_firstname, emp_lastname) as name
    from thp_employee join usermst on user_emp_id = emp_id where user_login = 'cashier'`)
  const { id, name } = cashier!
  const budget = { budget_emp_no: id, budget_approval_no: 3, budget_number: 14 }
  const { budget_no } = await stored(hr.put('/api/ApprovalBudget/', budget))
  // Half days must survive, so 14 → 10.5 is told without padding. The flag is named but its value
  // is not given. The deletion below repeats the last number, 10.5, since the record itself is
  // gone by then.
  await stored(hr.put(`/api/ApprovalBudget/${budget_no}`, { budget_number: 10.5, budget_flag: 0 }))
  await stored(hr.delete(`/api/ApprovalBudget/${budget_no}`))
  expect(await told('ApprovalBudget', name)).toEqual([
    `hr | Insert | ${name} · 14 · EL : Emergency Leave`,
    `hr | Modify | ${name} · 14 → 10.5 · EL : Emergency Leave (Active Flag)`,
    `hr | Delete | ${name} · 10.5 · EL : Emergency Leave`,
  ])

  const period = { dateFrom: '2045-01-01', dateTo: '2045-12-31' }
  const generate = () =>
    hr.put('/api/ApprovalBudget/Leave/Adjustment/Generate', { ...period, approval: [1], leaveScheme: [1, 2, 3] })
  const generated = (await stored(generate())).data
  // Puts wrong days on one employee behind the back of the service, which logs nothing of it.
  // Generating once more then has something to put right.
  await shop.rows(sql`update approval_budget set budget_number = 99, budget_generated = 99, budget_balance = 99
    where budget_emp_no = ${id} and budget_start_date = '2045-01-01'`)
  await stored(generate())
  // Each run is told as a single entry however many budgets it makes, and the search by its period
  // finds just these two. The first names five budgets and counts the others: of 12 it would end
  // in '; +7'. The second opens with the employee whose 99 went back to the generated days, and
  // the semicolon after him shows that more follow.
  const [first, second, ...more] = await told('ApprovalBudget', '01/01/2045 – 31/12/2045')
  const days = generated.find((row: Row) => row.emp_display_name === name).budget_number
  expect(first).toMatch(new RegExp(`; \\+${generated.length - 5}$`))
  expect(second).toContain(`31/12/2045: ${name} · 99 → ${days} · AL : Annual Leave; `)
  expect(more).toEqual([])

  const { header, detail } = await stored(admin.get('/api/ApprovalApproverControl/Entry/1'))
  // Keeps the levels there are and adds one that a given employee approves. That is what the log
  // tells as By Employees.
  const levels = [...detail, { apvctrlm_by_emp_defines: [id] }]
  const chain = `/api/ApprovalApproverControl/Create/${header.apvctrl_no}`
  await stored(admin.put(chain, { header: { approval_grp_no: 1, apvctrl_active: 0 }, detail: levels }))
  // The same save a second time changes nothing. It is still logged, but with no fields in
  // brackets.
  await stored(admin.put(chain, { header: { approval_grp_no: 1, apvctrl_active: 0 }, detail: levels }))
  expect((await told('ApprovalApproverControl')).slice(-2)).toEqual([
    'admin | Modify | LEAVE : Leave (Active Flag, By Employees)',
    'admin | Modify | LEAVE : Leave',
  ])

  const at = '/api/PosCashRegister'
  const choices: Row[] = (await stored(admin.get('/api/PosCashReg/BankAccCode'))).data
  const banks = choices.map(({ acct_no }) => acct_no)
  // The log tells a bank account by code and name, not by the acct_no that the mapping stores, so
  // the expected texts are built from the same list that a user chooses from.
  const [former, now] = choices.map(({ acct_code, acct_name1 }) => `${acct_code as string} : ${acct_name1 as string}`)
  const store_no = await shop.insert('storemst', 'st_no', { st_code: 'KSK', st_name1: 'Kiosk' })
  const mapping = { store_no, debtor_no: await shop.addDebtor(), account_no: banks[0] }
  const [{ mv_no }] = await stored(admin.put(`${at}/storeMapDebtorCreate`, mapping))
  await stored(admin.put(`${at}/storeMapDebtorUpdate`, { ...mapping, mv_no, account_no: banks[1] }))
  const counter = { store_no, cr_no: 77, counter_name: 'Front', device_id: randomUUID() }
  const [{ cr_id }] = await stored(admin.put(`${at}/RegisterNew`, counter))
  const device_id = randomUUID()
  // The counter passes to a new device, and the request names the one that has held it so far. The
  // log says that the device has changed but shows neither id.
  await stored(admin.put(`${at}/TakeOver`, { cr_id, device_id, held_by: counter.device_id }))
  expect([await told('MappingValue'), await told('PosCashRegmst')]).toEqual([
    ['admin | Insert | KSK : Kiosk', `admin | Modify | KSK : Kiosk (Bank Account: ${former} → ${now})`],
    ['admin | Insert | 77 : Front', 'admin | Modify | 77 : Front (Device)'],
  ])

  // The till is opened, and the sale made, from the device that has taken over. The payment refers
  // to the opened session by tcr_no, not to the register by cr_id.
  const [{ tcr_no }] = await stored(admin.put(`${at}/OpenCounter`, { tcr_id: cr_id, tcr_open_amt: '1', device_id }))
  const sale = {
    billHeader: { hd_trandate: today() },
    billDetail: [{ dt_prdcode: await shop.addProduct(), dt_qty: 100, dt_price: 10 }],
    pymtDetail: { pymt_cashreg_id: tcr_no, pymt_type: 1, pymt_bil_amount: 1000, pymt_received_amt: 1000 },
    device_id,
  }
  // 100 × 10 makes 1,000.00. A sale from a till is logged under the same module and in the same
  // words as an invoice from the office.
  const [bill] = await stored(admin.put('/api/mobilePOS/Create', sale))
  expect(await told('inv', bill.hd_refno)).toEqual([`admin | AR Modification - Insert | ${bill.hd_refno} · 1,000.00`])
})

test('a record of others is told by them, with its figures also when it comes and goes', async () => {
  const tea = await shop.addProduct({ prdt_code: 'TEA-7', carton: 99.9 })
  // A price of a product for a debtor has no name of its own, so the log puts those of both
  // together: LANE : Gaharu Lane : TEA-7 : Tea. As the price is what matters in it, creating and
  // deleting the record tell it too, with – for the side on which there is none.
  const price = { pre_debtor_no: await shop.addDebtor({ dbtr_code: 'LANE' }), pre_product_no: tea, pre_price: 9.99 }
  const { pre_no } = await stored(admin.put('/api/CustPreplanmst/', price))
  await stored(admin.put(`/api/CustPreplanmst/${pre_no}`, { pre_price: 0.01 }))
  await stored(admin.delete(`/api/CustPreplanmst/${pre_no}`))
  await stored(admin.put('/api/ProductPriceCategorymst/', { ppc_category_no: 2, ppc_product_no: tea, ppc_price: 1.25 }))
  // The carton came into being with the product, at 99.9, so its number is looked up by product
  // and unit before its price is changed.
  const carton = await numberOf(admin, 'Repack', 'repk_no', { repk_product_no: tea, repk_unit: 'CTN' })
  await stored(admin.put(`/api/Repack/${carton}`, { repk_price: 9.95 }))
  const lane = 'LANE : Gaharu Lane : TEA-7 : Tea'
  expect([await told('CustPreplanmst'), await told('ProductPriceCategorymst'), await told('Repack')]).toEqual([
    [
      `admin | Insert | ${lane} (Price: – → 9.99)`,
      `admin | Modify | ${lane} (Price: 9.99 → 0.01)`,
      `admin | Delete | ${lane} (Price: 0.01 → –)`,
    ],
    ['admin | Insert | A : Dealer : TEA-7 : Tea (Price: – → 1.25)'],
    ['admin | Modify | TEA-7 : Tea : CTN (Price: 99.90 → 9.95)'],
  ])
})

test('limits, prices, roles and logins are told from what to what, but no salary and nothing that a reader does without', async () => {
  const debtor = await shop.addDebtor({ dbtr_code: 'SAT', dbtr_term: 1, dbtr_limit: 5000 })
  await stored(
    accounts.put(`/api/Debtor/${debtor}`, {
      dbtr_limit: 50000.5,
      dbtr_name1: 'Lane & Sons',
      dbtr_email: 'l@lane.example',
    }),
  )
  const roles = async (name: string) => String(await numberOf(admin, 'Role', 'role_no', { role_name1: name }))
  const [staff, books, reader] = [await roles('Staff'), await roles('Accounts'), await roles('Reader')]
  // user_roles is a list of role numbers joined by commas. The log must turn each number into its
  // name, so adding one role reads Staff → Staff, Accounts.
  const user = { user_login: 'temp', user_login_name: 'Temp', user_email: 'temp@log.example', user_roles: staff }
  const { user_no } = await stored(admin.put('/api/User/', user))
  await stored(admin.put(`/api/User/${user_no}`, { user_roles: `${staff},${books}` }))
  await stored(admin.put(`/api/User/${user_no}`, { user_roles: staff, user_login: 'tempo' }))
  const { emp_id } = await stored(admin.put('/api/Employee/', { emp_code: 'PAY1', emp_firstname: 'Ann' }))
  // Both fields are changed in one save but told differently: the salary by its label alone, the
  // date with its former and new value, where – stands for no date.
  await stored(admin.put(`/api/Employee/${emp_id}`, { emp_maxsalary: 9000, emp_datejoined: '2025-03-02' }))

  const product = await shop.addProduct({ prdt_code: 'HID', prdt_min_price: 7 })
  // Hides the minimum price of products from the role Reader. Once a field is hidden from a role,
  // the log names it without its figures, even when admin is the one who reads. The ordinary
  // price, changed in the same save, keeps 10.00 → 8.00.
  const hidden = { role_no: reader, cp_tablename: 'productmst', cp_fieldname: 'prdt_min_price' }
  await stored(admin.put('/api/RoleComponentMap/', hidden))
  await stored(admin.put(`/api/Product/${product}`, { prdt_min_price: 1, prdt_price: 8 }))
  // Keeps the remark of changes alone. An Insert row does not hold the separator, so split gives
  // one piece, slice(1) leaves nothing of it, and flatMap drops the row.
  const modified = async (module: string, text: string) =>
    (await told(module, text)).flatMap((row) => row.split(' | Modify | ').slice(1))
  expect(await modified('Debtor', 'SAT')).toEqual(['SAT : Lane & Sons (Limit: 5,000.00 → 50,000.50, Name 1, Email)'])
  // The search for 'temp' still finds the second entry, as 'tempo' contains it. The name at the
  // start of a remark is the one after the change.
  expect(await modified('User', 'temp')).toEqual([
    'temp : Temp (Roles: Staff → Staff, Accounts)',
    'tempo : Temp (Roles: Staff, Accounts → Staff, Login: temp → tempo)',
  ])
  expect(await modified('Employee', 'PAY1')).toEqual(['PAY1 : Ann (Max Salary, Date Joined: – → 02/03/2025)'])
  expect(await modified('Product', 'HID')).toEqual(['HID : Tea (Min Price, Price: 10.00 → 8.00)'])
})

test('changed fields are named as the screens of who reads the log name them', async () => {
  // Picks an employee who is not the manager already, or there would be no change to tell. Without
  // coalesce, a department with no manager would compare with null, match nobody and leave other
  // empty.
  const [department] = await shop.rows<{ dept_id: number; other: number }>(sql`select dept_id,
    (select max(emp_id) from thp_employee where emp_id <> coalesce(dept_managerid, 0)) as other
    from thp_department order by dept_id limit 1`)
  const { dept_id, other } = department!
  const managerOf = async () => (await stored(admin.get(`/api/Department/${dept_id}`)))._display_dept_managerid ?? '–'
  const former = await managerOf()
  // The name is a trap for the translation of field names. It has brackets of its own before those
  // with the changes, and 'constructor' is a property that each plain JavaScript object inherits,
  // so a careless lookup would find something for it.
  await stored(admin.put(`/api/Department/${dept_id}`, { dept_deptname: 'Bags (constructor)', dept_managerid: other }))
  const moved = `${former} → ${await managerOf()}`
  // One stored change is read in three languages, and # stands for the move from one manager to
  // the other, which is the same in each.
  for (const [language, remark] of [
    ['en', 'MGT : Bags (constructor) (Department Name, Manager: #)'],
    ['th', 'MGT : Bags (constructor) (ชื่อแผนก, ผู้จัดการ: #)'],
    ['zh', 'MGT : Bags (constructor) (部门名称, 经理: #)'],
  ] as const) {
    const heard = { 'accept-language': language }
    const search = { module: 'Department', id_no: dept_id, limit: 1 }
    const [row] = (await stored(admin.post('/api/AuditHeader/', search, heard))).data.rows
    // The key of an entry has three parts. The user_id holds a colon, so it is encoded for the
    // path.
    const whole = await stored(
      admin.get(`/api/AuditHeader/${row.id}/${row.id_no}/${encodeURIComponent(row.user_id)}`, heard),
    )
    // An export has the readable text in remark itself, whereas the list and the single entry keep
    // it apart in _display_remark.
    const [exported] = (await stored(admin.post('/api/AuditHeader/Export', search, heard))).data
    expect([row._display_remark, whole._display_remark, exported.remark]).toEqual(
      Array(3).fill(remark.replace('#', moved)),
    )
    // What is stored has the names of the fields and no language, so the translation is made at
    // each reading.
    expect(row.remark).toBe(`MGT : Bags (constructor) (dept_deptname, dept_managerid: ${moved})`)
  }
})

test('the log of an older version names its documents too, and keeps what nothing is left of', async () => {
  // Both inserts go as one statement: Postgres runs an insert inside with even if the rest does
  // not read from it. The entries of 'change' have images before and after, from which a number
  // and an amount can be taken. The entry 'gone' has none, so its old remark is all there is.
  const old = await openOldCompany(
    service,
    sql`with image as (insert into audit_bill_header
        (id_no, action, hd_doc, hd_transno, hd_type1, hd_type2, hd_refno, hd_amount)
      values ('change', 'Before', 'AR-BIL', 2, 'AR', 'INV', 'IV000002', 1050.8),
        ('change', 'After', 'AR-BIL', 2, 'AR', 'INV', 'IV000002', 0))
      insert into audit_header (id_no, user_id, ah_time, business, remark, module)
      select id_no, '10.0.0.1:bala', now(), 'AR Modification - Modify', remark, 'inv'
      from (values ('change', 'Before Insert'), ('change', 'After Insert'), ('gone', 'Before Insert')) saves (id_no, remark)`,
  )
  const remarks = async () =>
    (await old.rows(sql`select remark from audit_header where module in ('so', 'inv') order by id`)).map(
      ({ remark }) => remark,
    )
  const named = await remarks()
  expect([named[0], ...named.slice(-4)]).toEqual([
    'SO000001 · 284.00',
    'PS000001 · 10.05',
    'IV000002 · 1,050.80 (Before Insert)',
    'IV000002 · 0.00 (After Insert)',
    'Before Insert',
  ])
  // Naming the older saves a second time must leave them as they are, and not put a number in
  // front of a remark that already has one.
  await service.service.database.transaction(old.company.schema, nameOlderSaves)
  expect(await remarks()).toEqual(named)
  const heard = { 'accept-language': 'th' }
  // 'Before Insert' stays in the table as it was, but a reader gets it in his own language.
  const { data } = await stored((await old.signIn('admin')).post('/api/AuditHeader/', { id_no: 'gone' }, heard))
  expect(data.rows).toMatchObject([{ _display_remark: 'ก่อนแก้ไข' }])
})

test('a time sheet tells who has typed which times and hours into it, and nothing of plain approvals', async () => {
  const hr = await service.signIn('hr')
  const worker = { emp_code: 'LOG1', emp_firstname: 'Ann', emp_lastname: 'Lim (KL), Bala', emp_deptid: 1 }
  const { emp_id } = await stored(admin.put('/api/Employee/', worker))
  const shift = { ws_employee: emp_id, ws_date: '2025-03-03', ws_day_type1: 93 }
  await stored(hr.put('/api/WorkSchedule/', { ...shift, ws_normal_start1: '09:00', ws_normal_end1: '18:00' }))
  const clocktimes = ['09:00:20', '19:01:45'].map((time) => ({
    data: { emp_code: 'LOG1', datetime: new Date(`2025-03-03T${time}+08:00`).toISOString() },
  }))
  const clocked = await stored(hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes }))
  const { time_id } = clocked.clocktimes[0].data
  const correct = (ts: Row) =>
    stored(hr.put('/api/TimeAttendance/Set/TimeAttendanceAdjustment', { ts: { time_id, ...ts }, ws: null }))
  // Times are compared and told by the minute. 09:00:20 → 09:00:00 is therefore not mentioned,
  // while 19:01:45 → 18:45:00 is told as 19:01 → 18:45.
  await correct({ time_checkin: '09:00:00', time_checkout: '18:45:00' })
  // A time that is taken away is told as –. A clock-out on another day than that of the sheet gets
  // its date in front, or 00:15 would look earlier than the shift.
  await correct({ time_checkin: null, time_checkout: '00:15:00', date_clockout: '2025-03-04' })
  const approve = (data: Row) =>
    hr.put('/api/TimeAttendance/ApprovalTimeAttendance', { type: 'approve', data: { time_id, ...data } })
  // Read before the approval: without a clock-in the sheet has 0 hours, which is where 0.00 → 9.50
  // starts.
  const { time_roundedtime } = (await list('TimeSheet', { time_id }))[0]!
  const board = await approve({ time_roundedtime: 9.5 })
  expect([time_roundedtime, board.status]).toEqual([0, 200])
  const named = 'hr | Modify | LOG1 Ann Lim (KL), Bala · 03/03/2025'
  expect(await told('TimeSheet', 'LOG1')).toEqual([
    `${named} (Clock-Out: 19:01 → 18:45)`,
    `${named} (Clock-In: 09:00 → –, Clock-Out: 18:45 → 04/03/2025 00:15)`,
    `${named} (Hours Rounded: 0.00 → 9.50)`,
  ])
})

test('whoever changes paid hours by a plan or a moved clock is named like one who types them', async () => {
  const hr = await service.signIn('hr')
  const worker = { emp_code: 'LOG2', emp_firstname: 'Bala', emp_deptid: 1 }
  const { emp_id } = await stored(admin.put('/api/Employee/', worker))
  const plan = { ws_day_type1: 93, ws_normal_start1: '09:00', ws_normal_end1: '18:00' }
  // Each time starts with the last digit of the day, so '3T09:00' becomes 09:00 on 3 March 2025,
  // in the time zone +08:00. The answer keeps the order of the times, which the destructuring
  // below relies on.
  const clock = async (...times: string[]) => {
    const clocktimes = times.map((time) => ({ data: { emp_code: 'LOG2', datetime: `2025-03-0${time}:00+08:00` } }))
    return (await stored(hr.put('/api/TimeSheet/Create', { type: 'qelkeyin', clocktimes }))).clocktimes
  }
  // Days that are planned late had no hours yet.
  const [, leaving, next] = await clock('3T09:00', '3T18:00', '4T09:00')
  for (const ws_date of ['2025-03-03', '2025-03-04'])
    await stored(hr.put('/api/WorkSchedule/', { ...plan, ws_employee: emp_id, ws_date }))
  // A rest of one hour inside the shift from 09:00 to 18:00 takes the paid hours from 9 to 8.
  // Nobody typed them, but hr is named, as its change of the plan is the cause.
  await stored(hr.put(`/api/WorkSchedule/${emp_id}/2025-03-03`, { ws_rest_start: '12:00', ws_rest_end: '13:00' }))
  // Hands the clock-out of 3 March to the time sheet of 4 March. The first day is left without an
  // end, so its hours fall from 8 to 0.
  const move = { clock_no: leaving.data.clock_no, clock_id: next.data.time_id }
  await stored(hr.put('/api/BulkUpdate/RawTimeSheet/', [move]))
  expect(await told('TimeSheet', 'LOG2')).toEqual([
    'hr | Modify | LOG2 Bala · 03/03/2025 (Hours Rounded: 9.00 → 8.00)',
    'hr | Modify | LOG2 Bala · 03/03/2025 (Hours Rounded: 8.00 → 0.00)',
  ])
})
