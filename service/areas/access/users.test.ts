/*
 * Signs in as different users of a test service and checks what each may read, change and grant,
 * what the audit log keeps of it, and how phones are bound to accounts. One service and one
 * administrator's session serve the whole run, so records made by one test are still there for the
 * next. Most steps go through the API; direct queries prepare or inspect what lies behind it. The
 * order matters in places: the last test may switch off the administrator that the others work
 * with.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import { buildRouteTree } from '../../../common/routes/routeTree.ts'
import { userSetup } from '../../../common/routes/userSetup.ts'
import type { Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
let admin: Caller
/**
 * Goes straight to the schema of the DEMO company, past rights, rules and audit. The type
 * parameter hides the imported `Row` here.
 */
const rows = <Row = any>(query: Sql) =>
  tested.service.database.transaction(tested.service.companies.list('DEMO')[0]!.schema, (db) => db.rows<Row>(query))
const userOf = async (login: string) => (await rows(sql`select * from usermst where user_login = ${login}`))[0]
/**
 * Fails at once when no role has the name, whereas `userOf` gives undefined for an unknown login.
 */
const roleOf = async (name: string) => (await rows(sql`select * from rolemst where role_name1 = ${name}`))[0].role_no
/**
 * Pairs a role with route numbers from the tree in the code, without asking whether the role holds
 * them. The result follows the order of the tree, not of `paths`; whoever needs a certain order
 * asks for one path at a time.
 */
const grantsOf = (role_no: number, paths: readonly string[]) =>
  buildRouteTree().flatMap(({ route_no, route_path }) => (paths.includes(route_path) ? [{ role_no, route_no }] : []))
/**
 * Adds and revokes in one request, so a test can check that a bad row spoils the whole of it.
 */
const authorize = (caller: Caller, create: object[], revoked: object[] = []) =>
  caller.put('/api/RoleRouteMap/UpdateAuth', { create, delete: revoked })
/**
 * Relies on the log listing its newest entry first.
 */
const newestAudit = async () => (await admin.post('/api/AuditHeader', { limit: 1 })).body.data.rows[0]

async function addRole(role_name1: string, paths: readonly string[]): Promise<number> {
  const { role_no } = (await admin.put('/api/Role', { role_name1 })).body
  // No permission is given, so routes that are new to the role get full rights; tests that need a
  // read-only grant lower it to '1' afterwards.
  await authorize(admin, grantsOf(role_no, paths))
  return role_no
}

/** A user with the demo's password. */
async function addUser(user_login: string, roles: number[], user_emp_id?: number): Promise<number> {
  const user = { user_login, user_login_name: user_login, user_email: 'u@b.example', user_roles: roles, user_emp_id }
  const { user_no } = (await admin.put('/api/User', user)).body
  // The password stored for admin is copied, so that `signIn` works for the new login too. This is
  // done in the database and leaves no audit entry.
  await rows(
    sql`update usermst set user_password = ${(await userOf('admin')).user_password} where user_no = ${user_no}`,
  )
  return user_no
}

beforeAll(async () => {
  tested = await openTestService()
  admin = await tested.signIn('admin')
})
afterAll(() => tested.close())

describe('who may do what with a user', () => {
  // The order of these keys is the order of the statuses in the table below, as `Object.values`
  // follows it. The numbers are filled in later by `beforeAll`, after the table has been read, so
  // the table can't name them.
  const users = { own: 0, other: 0, stronger: 0 }
  const employees = { own: 0, other: 0 }
  let staffRole: number

  beforeAll(async () => {
    const add = async (entity: string, record: object) => (await admin.put(`/api/${entity}`, record)).body
    // A new department holds nobody but the two employees put there below, which lets a later test
    // name its whole list.
    const { dept_id } = await add('Department', { dept_code: 'NEW', dept_deptname: 'New' })
    // Needs employees in at least two branches: the first becomes that of the head, the second
    // that of the stranger.
    const [branch, elsewhere] = await rows(sql`select distinct emp_branchid as no from thp_employee order by 1`)
    const employ = async (emp_code: string, emp_deptid: number | null, emp_branchid: number) =>
      (await add('Employee', { emp_code, emp_firstname: emp_code, emp_deptid, emp_branchid })).emp_id
    // Three logins share this employee, so that they differ by their roles alone.
    const head = await employ('HEAD', dept_id, branch.no)
    employees.own = await employ('OWN', dept_id, branch.no)
    employees.other = await employ('OTHER', null, elsewhere.no)
    staffRole = await roleOf('Staff')
    users.own = await addUser('own', [staffRole], employees.own)
    users.other = await addUser('other', [staffRole], employees.other)
    // Belongs to the same employee as `own`: whoever reaches one reaches the other, and only the
    // rights of the role tell them apart.
    users.stronger = await addUser('stronger', [await roleOf('Cashier')], employees.own)
    const { user, userListing, byDepartment, byDepartmentListing, byBranchListing } = userSetup
    // The staff role is added because a caller may only change users whose rights he holds
    // himself; without it `own` would be refused as well.
    await addUser('department', [staffRole, await addRole('Department', [byDepartment, byDepartmentListing])], head)
    await addUser('branch', [staffRole, await addRole('Branch', [user, byBranchListing])], head)
    // The full listing outweighs the department listing, so this one reaches `other` too, but
    // still lacks the rights of `stronger`.
    await addUser('keeper', [staffRole, await addRole('Keeper', [user, userListing, byDepartmentListing])], head)
  })

  // Answers about a user of his own people, one of others, and one of his own who has a right that he lacks.
  test.each([
    ['admin', [200, 200, 200], [200, 200, 200]],
    ['keeper', [200, 200, 200], [200, 200, 403]],
    ['department', [200, 404, 200], [200, 404, 403]],
    ['branch', [200, 404, 200], [200, 404, 403]],
    ['reader', [200, 200, 200], [403, 403, 403]],
    ['staff', [403, 403, 403], [403, 403, 403]],
  ])('%s', async (login, reading, writing) => {
    const caller = await tested.signIn(login)
    // Asks about the three users at the same time; `Promise.all` still returns the statuses in
    // their order.
    const statuses = (send: (user: number) => Promise<{ status: number }>) =>
      Promise.all(Object.values(users).map(async (user) => (await send(user)).status))
    expect(await statuses((user) => caller.get(`/api/User/${user}`))).toEqual(reading)
    expect(await statuses((user) => caller.put(`/api/User/${user}`, { user_hphone: '1' }))).toEqual(writing)
    // These are GET requests, yet they act on the account and must answer as a change does. The
    // path stands in both arrays so that a failure names it.
    for (const path of ['User/UnlockDevice', 'User/Activation/Get', 'ResetPassword'])
      expect([path, await statuses((user) => caller.get(`/api/${path}/${user}`))]).toEqual([path, writing])
    // Deleting is tried only where it must be refused, since the users are needed for the next
    // login in the table.
    for (const [place, user] of Object.values(users).entries())
      if (writing[place] !== 200) expect((await caller.delete(`/api/User/${user}`)).status).toBe(writing[place])

    // Seven requests: three listings, each with its export, and the options, which are asked for a
    // user that some callers can't reach.
    const lists = await Promise.all([
      ...['', '/UserByDepartment', '/UserByBranch'].flatMap((path) =>
        ['', '/Export'].map((end) => caller.post(`/api/User${path}${end}`)),
      ),
      caller.get(`/api/SelectOptions/User?pk=${users.other}`),
    ])
    // Lists that the caller has no right to are skipped. The others must show `own`, and `other`
    // just when the caller could open that user.
    for (const { status, body } of lists.filter((list) => list.status !== 403)) {
      // Listings carry their rows in `data.rows`, the other answers directly in `data`.
      const logins = (body.data.rows ?? body.data).map(({ user_login }: any) => user_login)
      if (login !== 'staff')
        expect([status, logins.includes('own'), logins.includes('other')]).toEqual([200, true, reading[1] === 200])
    }
  })

  test('a head of department gives no stronger role, and no account to a stranger', async () => {
    const head = await tested.signIn('department')
    // Names no employee. For a caller confined to a department that is refused, as no employee of
    // his matches null.
    const user = { user_login: 'new', user_login_name: 'New', user_email: 'n@b.example', user_roles: [staffRole] }
    const administrator = await roleOf('Administrator')
    const { user_no: self, user_roles } = await userOf('department')
    // One reason each: no employee, a stranger's employee, a role with more rights, an own user
    // moved to a stranger, and a stronger role for himself. His own account is always within his
    // reach, so the last is stopped only by the check of the added role.
    const refused = [
      await head.put('/api/User', user),
      await head.put('/api/User', { ...user, user_emp_id: employees.other }),
      await head.put('/api/User', { ...user, user_emp_id: employees.own, user_roles: [await roleOf('Reader')] }),
      await head.put(`/api/User/${users.own}`, { user_emp_id: employees.other }),
      await head.put(`/api/User/${self}`, { user_roles: `${user_roles},${administrator}` }),
    ]
    expect(refused.map(({ status }) => status)).toEqual([403, 403, 403, 403, 403])
    // The missing role is noticed before rights and employee are looked at, hence 400 and not 403.
    const roleless = await head.put('/api/User', { ...user, user_emp_id: employees.own, user_roles: [] })
    expect([roleless.status, roleless.body.fields]).toEqual([400, ['user_roles']])
    // Nobody could sign in with it.
    const joined = await head.put('/api/User', { ...user, user_emp_id: employees.own, user_login: 'new:comer' })
    // Name and password are joined by a colon at sign-in, so a login can't hold one.
    expect([joined.status, joined.body.fields]).toEqual([400, ['user_login']])
    // The same user with a fitting employee and login passes, so the refusals above came from what
    // was altered.
    expect((await head.put('/api/User', { ...user, user_emp_id: employees.own })).status).toBe(200)
    // Asking for the stranger by `pk` doesn't bring him in: a chosen employee must still be within
    // reach. The two that remain are sorted by code.
    expect((await head.get(`/api/SelectWithDepartment/Employee?pk=${employees.other}`)).body.data).toMatchObject([
      { emp_code: 'HEAD', dept_deptname: 'New' },
      { emp_code: 'OWN' },
    ])
    // By the text that the list shows.
    const found = await head.get('/api/SelectWithDepartment/Employee?search=OWN : New : New')
    // Both employees are in the department New, so it is the word OWN that leaves one of them.
    expect(found.body.data.map((row: any) => row.emp_code)).toEqual(['OWN'])
  })
})

test('a screen comes back with the right that it had, and a bad grant saves and audits nothing', async () => {
  const { user, userListing } = userSetup
  const bank = '/Accounting/Master/Bank'
  const reader = await roleOf('Reader')
  const own = await addRole('Own', [user, userListing, bank])
  // Taken path by path to keep this order. The last pair names a grant that the role was not
  // given.
  const [readOnly, full, never] = [user, bank, `${bank}Listing`].map((path) => grantsOf(own, [path])[0])
  // Lowered before it is revoked, so that there is a right other than the full one to come back.
  await admin.put(`/api/RoleRouteMap/${own}/${readOnly!.route_no}`, { role_permission: '1' })
  const [standard] = grantsOf(reader, [user])
  await authorize(admin, [], [standard!, readOnly!, full!])
  const last = await newestAudit()
  expect(last).toMatchObject({ module: 'RoleRouteMap', business: 'Delete', user_id: '127.0.0.1:admin' })
  // Each bad row travels with a good one. The comparison of the newest audit entry below shows
  // that the good one wasn't logged on its own.
  for (const bad of [
    { ...full, route_no: -1 },
    { ...full, role_no: 9999 },
  ])
    expect((await authorize(admin, [full!, bad])).status).toBe(400)
  // Role 9999 doesn't exist, so fewer roles are found than were named and the answer is 400.
  expect((await admin.put(`/api/User/${(await userOf('staff')).user_no}`, { user_roles: '9999' })).status).toBe(400)
  // The row itself is fine; this caller may not write grants.
  expect((await authorize(await tested.signIn('reader'), [standard!])).status).toBe(403)
  // Four refused requests later the newest entry is still the revocation.
  expect(await newestAudit()).toEqual(last)

  // The page says beforehand what comes back.
  const shownFor = async (role: number, path: string) =>
    (await admin.get(`/api/Role/Menu/CheckAuth/${role}`)).body.data.find((row: Row) => row.route_path === path)
      .role_permission
  const all = async () => [
    await shownFor(reader, user),
    await shownFor(own, user),
    await shownFor(own, bank),
    await shownFor(own, `${bank}Listing`),
  ]
  // Everything is revoked at this point, so these are the rights that would return; null stands
  // for the grant that never was.
  expect(await all()).toEqual(['1', '1', '2', null])
  await authorize(admin, [standard!, readOnly!, full!, never!])
  // The new grant starts with full rights, '2', while the others come back as announced.
  expect(await all()).toEqual(['1', '1', '2', '2'])
  await admin.delete(`/api/RoleRouteMap/${own}/${readOnly!.route_no}`)
  // Asks for full rights on a grant that was read-only when it went; the earlier right wins.
  await authorize(admin, [{ ...readOnly!, role_permission: '2' }])
  expect(await shownFor(own, user)).toBe('1')
})

// Has to run before the other tests that write banks, because the list at its end is compared in
// full length.
test('each write of a master record leaves one header with the names of the changed fields, not the texts in them', async () => {
  const { body: bank } = await admin.put('/api/Bank', { bank_code: 'AUD', bank_name: 'Audited' })
  // Sends the whole record back, but only the officer differs, so only that field may be named.
  await admin.put(`/api/Bank/${bank.bank_no}`, { ...bank, bank_officer: 'a secret' })
  // The code differs from the stored one in case alone and counts as taken. The refusal must leave
  // no header, which is why three entries are expected and not four.
  expect((await admin.put('/api/Bank', { bank_code: 'aud', bank_name: 'Twice' })).status).toBe(409)
  await admin.delete(`/api/Bank/${bank.bank_no}`)
  expect((await admin.post('/api/AuditHeader', { module: 'Bank' })).body.data.rows).toMatchObject([
    { business: 'Delete', remark: 'AUD : Audited' },
    { business: 'Modify', remark: 'AUD : Audited (bank_officer)' },
    { business: 'Insert', remark: 'AUD : Audited' },
  ])
})

test('whoever only reads a screen gives it to others to be read, not to be written', async () => {
  const bank = '/Accounting/Master/Bank'
  const { user, userListing } = userSetup
  const own = await addRole('Bank reader', [user, userListing, bank])
  const [reading, writing] = [await addRole('Reads banks', [bank]), await addRole('Writes banks', [bank])]
  // Lowers the caller's own grant and that of the first role to be given; the second role keeps
  // full rights.
  for (const { role_no, route_no } of [...grantsOf(own, [bank]), ...grantsOf(reading, [bank])])
    await admin.put(`/api/RoleRouteMap/${role_no}/${route_no}`, { role_permission: '1' })
  await addUser('bankreader', [own])
  const caller = await tested.signIn('bankreader')
  // The role's number makes each login unique. No employee is needed, as this caller isn't
  // confined to some.
  const give = async (role: number) =>
    (
      await caller.put('/api/User', {
        user_login: `with${role}`,
        user_login_name: 'New',
        user_email: 'new@b.example',
        user_roles: [role],
      })
    ).status
  // Reading what he reads himself may be passed on; '2' on a screen where he holds '1' may not.
  expect([await give(reading), await give(writing)]).toEqual([200, 403])
})

describe('roles that may only read, and fields that they do without', () => {
  const keyOf = ({ role_no, route_no }: { role_no: number; route_no: number }) => `${role_no}/${route_no}`

  test('a grant becomes read-only for those signed in, is logged, and the last administrator keeps his', async () => {
    const bank = '/Accounting/Master/Bank'
    const role = await addRole('Banks', [bank, `${bank}Listing`])
    await addUser('teller', [role])
    // Signed in before the grant changes, so the answers below show that a running session feels
    // it.
    const teller = await tested.signIn('teller')
    const { bank_no } = (await teller.put('/api/Bank', { bank_code: 'RO', bank_name: 'Before' })).body
    const [grant] = grantsOf(role, [bank])
    const path = `/api/RoleRouteMap/${keyOf(grant!)}`
    // Whether the menu offers a new record beside the list.
    const offersNew = async () =>
      (await teller.get('/api/Role/Menu/Grid/')).body.data.find(
        ({ Route }: { Route: Row }) => Route.route_path === `${bank}Listing`,
      ).hasTwin
    expect(await offersNew()).toBe(true)

    // The teller holds no right to the grants, not even to lower his own.
    expect((await teller.put(path, { role_permission: '1' })).status).toBe(403)
    // The second argument of `expect` names the value that failed.
    for (const wrong of ['3', '']) expect((await admin.put(path, { role_permission: wrong })).status, wrong).toBe(400)
    expect((await admin.put(path, { role_permission: '1' })).status).toBe(200)
    expect(await offersNew()).toBe(false)
    // The log names role and path, and gives the permissions in words: '2' is Full Rights, '1' is
    // Read Only.
    expect(await newestAudit()).toMatchObject({
      module: 'RoleRouteMap',
      business: 'Modify',
      remark: `Banks : ${bank} (role_permission: Full Rights → Read Only)`,
    })
    // Both requests are already under way when the array is built; they are awaited together.
    const written = [
      teller.put('/api/Bank', { bank_code: 'N', bank_name: 'New' }),
      teller.delete(`/api/Bank/${bank_no}`),
    ]
    expect((await Promise.all(written)).map(({ status }) => status)).toEqual([403, 403])
    // Reading still works, and the record is neither renamed nor deleted.
    expect((await teller.get(`/api/Bank/${bank_no}`)).body.bank_name).toBe('Before')

    const administrators = grantsOf(await roleOf('Administrator'), [userSetup.grants])[0]!
    const own = `/api/RoleRouteMap/${keyOf(administrators)}`
    // Lowering and revoking are both refused, since nobody else could then hand out grants. They
    // run in turn, so the second meets the grant unchanged.
    expect([await admin.put(own, { role_permission: '1' }), await admin.delete(own)]).toMatchObject([
      { status: 409 },
      { status: 409 },
    ])
  })

  test('a field is left out of forms, lists and answers for who has no other role that shows it, and stays as it was', async () => {
    const bank = '/Accounting/Master/Bank'
    const without = await addRole('Short', [bank, `${bank}Listing`])
    // Three further roles: one without a bank screen, one with only the listing, and one with the
    // form and nothing hidden.
    const [elsewhere, listing, whole] = [
      await addRole('Elsewhere', ['/MyProfile']),
      await addRole('Listing', [`${bank}Listing`]),
      await addRole('Whole', [bank]),
    ]
    const user_no = await addUser('short', [without])
    const short = await tested.signIn('short')
    const { bank_no } = (await admin.put('/api/Bank', { bank_code: 'LO', bank_name: 'Left', bank_userdefine1: 'Siti' }))
      .body
    const leaveOut = (cp_fieldname: string) =>
      admin.put('/api/RoleComponentMap', { role_no: without, cp_tablename: 'bankmst', cp_fieldname })
    // The code of a bank can't be left out, the user-defined field can.
    expect([(await leaveOut('bank_code')).status, (await leaveOut('bank_userdefine1')).status]).toEqual([400, 200])

    // Looks in three places: the fields of the form, the single record and the listing.
    const sees = async () => [
      (await short.get('/api/Role/DataEntry/bankmst')).body.data.some(
        ({ cp_fieldname }: { cp_fieldname: string }) => cp_fieldname === 'bank_userdefine1',
      ),
      (await short.get(`/api/Bank/${bank_no}`)).body.bank_userdefine1,
      (await short.post('/api/Bank', { bank_code: 'LO' })).body.data.rows[0].bank_userdefine1,
    ]
    // Undefined means that the key is missing from the answer; a null there would fail.
    expect(await sees()).toEqual([false, undefined, undefined])
    // The hidden field is sent along on purpose: the rest is saved, and the answer doesn't mention
    // it.
    const changed = await short.put(`/api/Bank/${bank_no}`, { bank_name: 'Mine', bank_userdefine1: 'Me' })
    expect([changed.status, changed.body.bank_name, 'bank_userdefine1' in changed.body]).toEqual([200, 'Mine', false])
    // Replaces the whole set of roles, so `without` is named each time. The numbers are sent
    // joined by commas, as in "5,6,7".
    const hold = (...roles: number[]) => admin.put(`/api/User/${user_no}`, { user_roles: roles.join() })
    // The listing has no such column.
    await hold(without, elsewhere, listing)
    expect(await sees()).toEqual([false, undefined, undefined])
    await hold(without, elsewhere, whole)
    // The form role shows the field again. It holds "Siti" and not "Me", so the earlier attempt to
    // write it was ignored.
    expect(await sees()).toEqual([true, 'Siti', 'Siti'])
  })

  test('nor does anybody learn a field that is left out by its name, its file or the catalogue', async () => {
    const [form, catalogue] = ['/Inventory/Master/Product', '/Reports/Product/Catalog']
    const employees = '/HumanResource/Master/Employee'
    const cart = '/Inventory/Transaction/CartOrder/ListOfProducts'
    const order = '/Inventory/Transaction/SalesOrder'
    const role_no = await addRole('Discreet', [form, catalogue, cart, order, employees])
    await addUser('discreet', [role_no])
    const discreet = await tested.signIn('discreet')
    // The file is uploaded for the employee screen and its path then stored in a field of an
    // employee, which ties the right to the file to that field.
    const { filePath } = (
      await admin.upload('/api/FileUpload', { routePath: employees }, 'contract.pdf', Buffer.from('%PDF-1.4'))
    ).body
    const { emp_id } = (
      await admin.put('/api/Employee', {
        emp_code: 'DIS',
        emp_firstname: 'Dora',
        emp_gender: 'F',
        emp_religionid: (await admin.get('/api/SelectOptions/Religion?limit=1')).body.data[0].religion_no,
        emp_document1: filePath,
      })
    ).body
    // Counts the telling fields in four answers and tries the download, so it can be asked before
    // and after the fields are hidden.
    const told = async () => {
      const [employee, catalogued, sold, priced, file] = [
        await discreet.get(`/api/Employee/${emp_id}`),
        await discreet.get('/api/Product/ProductCatalog/1'),
        await discreet.get('/api/Product/DefaultProductList'),
        await discreet.get('/api/Product/WithTaxGroup/1'),
        await discreet.put('/api/FileDownload', { path: filePath }),
      ]
      const fields = [employee.body, catalogued.body.data[0], sold.body.data[0], priced.body].flatMap(Object.entries)
      // Matches a part of the key, so fields that show the same value under a longer name are
      // counted too.
      const found = fields.filter(([field, value]) => /gender|religion|min_price/.test(field) && value !== null)
      return [found.length, file.status]
    }
    // Proves that there is something to hide; without it the zero below would say nothing.
    expect(await told()).toEqual([7, 200])
    for (const cp_fieldname of ['emp_gender', 'emp_religionid', 'emp_document1'])
      await admin.put('/api/RoleComponentMap', { role_no, cp_tablename: 'thp_employee', cp_fieldname })
    await admin.put('/api/RoleComponentMap', { role_no, cp_tablename: 'productmst', cp_fieldname: 'prdt_min_price' })
    // The file now answers 404, which doesn't even tell that it exists.
    expect(await told()).toEqual([0, 404])
  })
})

test('a module of the audit log is told in words, and who chooses one finds no other that holds its name', async () => {
  // The user "chooser" keeps these rows apart from what other tests have logged.
  await rows(sql`insert into audit_header (id_no, user_id, ah_time, module)
    select 1, 'chooser', now(), unnest(array['so', 'Source', 'Isolated'])`)
  const find = async (module: string) =>
    (await admin.post('/api/AuditHeader', { module, user_id: 'chooser' })).body.data.rows
  // "Source" and "Isolated" contain "so" as well, but an exact module shuts them out.
  expect(await find('so')).toMatchObject([{ module: 'so', _display_module: 'Sales Order' }])
  // No module is called "sol", so a part of the name is enough: "Isolated" has it, "Source"
  // doesn't.
  expect(await find('sol')).toMatchObject([{ module: 'Isolated' }])
})

test('a search of the audit log counts only some pages ahead, and says when there are more', async () => {
  // Dated a year back, so that they don't become the newest entry that other tests look at.
  await rows(sql`insert into audit_header (id_no, user_id, ah_time, module)
    select n, 'many', now() - interval '1 year', 'Many' from generate_series(1, 225) n`)
  const find = async (offset: number) =>
    (await admin.post('/api/AuditHeader', { module: 'Many', limit: 10, offset })).body.data
  // From the first page of 10 the count stops at 210 and reports more. From offset 200 the end is
  // near enough to be counted, which gives the true 225.
  expect(await find(0)).toMatchObject({ count: 210, hasMore: true })
  expect(await find(200)).toMatchObject({ count: 225, hasMore: false })
})

test('the audit log is found by a part of who made the change', async () => {
  await rows(sql`insert into audit_header (id_no, user_id, ah_time, module)
    values ('one', '10.0.0.7:Clerk17', now(), 'Bank'), ('two', '10.0.0.7:clerk1', now(), 'Bank')`)
  const find = async (search: Row) =>
    (await admin.post('/api/AuditHeader', search)).body.data.rows.map(({ id_no }: { id_no: string }) => id_no)
  // Case is ignored and a part suffices; "clerk1" is shorter than the search and stays out.
  expect(await find({ user_id: 'clerk17' })).toEqual(['one'])
  // The underscore is taken literally. As a wildcard of LIKE it would have found "Clerk17".
  expect(await find({ user_id: 'clerk_7' })).toEqual([])
  // A number names one record.
  expect(await find({ id_no: 'tw' })).toEqual([])
})

test("the audit log is searched by the company's day", async () => {
  // Two rows lie one minute either side of midnight at +08, the third at the next midnight. By the
  // day in UTC the search would find "after" instead of "early".
  await rows(sql`insert into audit_header (id_no, user_id, ah_time) values
    ('before', 'x', '2020-03-01 23:59+08'), ('early', 'x', '2020-03-02 00:01+08'),
      ('after', 'x', '2020-03-03 00:00+08')`)
  const { data } = (await admin.post('/api/AuditHeader', { ah_time: '2020-03-02' })).body
  expect(data.rows).toMatchObject([{ id_no: 'early' }])
})

test('a phone is free for a colleague once its user is unlocked, who may then bind another, or gone', async () => {
  // The steps build on each other: a phone number, a one-time password for it, and its
  // confirmation together with the device.
  const bind = async (login: string, user_device: string) => {
    const caller = await tested.signIn(login)
    await caller.put('/api/User/PhoneNumber', { user_hphone: '+60125550000', user_device_name: 'Phone' })
    await caller.put('/api/User/Device/ActivationOtp')
    const employee = (await userOf(login)).user_emp_id
    // The administrator looks the password up by employee, in place of reading the message.
    const inputOtp = (await admin.post('/api/OneTimePwd/FindOtpByEmployee', { employee })).body.data.otp_pwd
    return (await caller.put('/api/User/Device/ValidateOtp', { inputOtp, user_device })).body.result
  }
  const { user_no, user_device, user_device_changed: often } = await userOf('accounts')
  // The calls run in turn. The account already has a device: another is refused, the same one is
  // accepted again.
  expect([await bind('accounts', 'another'), await bind('accounts', user_device)]).toEqual([false, true])
  expect(await bind('sales', user_device)).toBe(false)
  await admin.get(`/api/User/UnlockDevice/${user_no}`)
  expect(await userOf('accounts')).toMatchObject({ user_device: null, user_device_changed: 0 })
  // The device is named without its value, while the counter is logged with both numbers.
  expect((await newestAudit()).remark).toBe(`accounts : Kavitha Raman (user_device, user_device_changed: ${often} → 0)`)
  expect(await bind('sales', user_device)).toBe(true)
  // Whoever comes first gets the phone: `accounts` is free to bind since the unlocking, and
  // `sales` is then refused the same one.
  expect([await bind('accounts', 'another'), await bind('sales', 'another')]).toEqual([true, false])
  await admin.put(`/api/User/${user_no}`, { user_active: 0 })
  // The same request that was just refused now succeeds, as the holder has been switched off.
  expect(await bind('sales', 'another')).toBe(true)
  expect((await userOf('accounts')).user_device).toBeNull()
})

test('the last administrator stays, also when two act at once', async () => {
  const { user_no } = await userOf('admin')
  const role = await roleOf('Administrator')
  // Five ways to lose the last administrator: switching off, another role, deleting the user,
  // deleting the role and revoking its grant. They run one after another, and each must leave him
  // in place for the next.
  const refused = [
    await admin.put(`/api/User/${user_no}`, { user_active: 0 }),
    await admin.put(`/api/User/${user_no}`, { user_roles: [await roleOf('Reader')] }),
    await admin.delete(`/api/User/${user_no}`),
    await admin.delete(`/api/Role/${role}`),
    await authorize(admin, [], grantsOf(role, [userSetup.grants])),
  ]
  expect(refused.map(({ status }) => status)).toEqual([409, 409, 409, 409, 409])

  // The right to the grants alone makes an administrator in this sense, so from here on there are
  // two.
  const secondRole = await addRole('Second', [userSetup.grants])
  await addUser('second', [secondRole])
  const second = await tested.signIn('second')
  await second.get('/api/MyProfile')
  // Either change alone would be allowed, because the other administrator remains; both together
  // would leave none.
  const both = await Promise.all([
    admin.put(`/api/User/${user_no}`, { user_active: 0 }),
    authorize(second, [], grantsOf(secondRole, [userSetup.grants])),
  ])
  // Exactly one must be refused, but which one is open, hence the sorting. If the first wins,
  // admin is switched off, so no test that needs him can follow.
  expect(both.map(({ status }) => status).toSorted((a, b) => a - b)).toEqual([200, 409])
})
