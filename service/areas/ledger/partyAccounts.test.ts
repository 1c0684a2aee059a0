/*
 * Tests where balances stand when parties, their accounts and their documents change, mostly
 * through the service's own calls as a signed-in user. The tests share one service and one
 * `accounts` caller, so balances of earlier tests stay in the books; `openParty` therefore
 * measures what the accounts gained since it was called. Some steps write straight to the tables
 * to set up a state, such as a low credit limit or an older date. Later tests cover post-dated
 * cheques, approvals, simultaneous changes and parties entered twice.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { addDays } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { name, sql } from '../../database/sql.ts'
import { addParty, numberOf, stored, today } from '../../testing/bookkeeping.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { openOldCompany } from '../../testing/openOldCompany.ts'
import { lineOf, openShop } from '../../testing/openShop.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'

let tested: TestService
let accounts: Caller
beforeAll(async () => {
  tested = await openTestService()
  accounts = await tested.signIn('accounts')
})
// The check of the books runs after each test, so one that meets its own expectations can still
// fail here.
afterEach(() => expectBooksInOrder(tested))
afterAll(() => tested.close())

/**
 * Keep these in ascending order: `read` sorts by code, and `held` and the expected amounts go by
 * place in this list.
 */
const codes = ['330-000', '340-000', '410-000']
const account = (acct_code: string) => numberOf(accounts, 'Account', 'acct_no', { acct_code })
const read = () =>
  openShop(tested).rows<{ balance: number }>(
    sql`select coalesce(acct_balance, 0) as balance from accountmst where acct_code = any(${codes}) order by acct_code`,
  )

/** A party whose account is the first of the codes, and what the accounts hold since then. */
async function openParty(side: 'Debtor' | 'Creditor') {
  const field = side === 'Debtor' ? 'dbtr_acno' : 'crdt_acno'
  // Read before the party is added, as the accounts may hold amounts of earlier tests.
  const before = await read()
  const party = await addParty(accounts, side, { [field]: await account(codes[0]!) })
  return {
    ...party,
    // Null is passed on as it is and takes the party's own account away, while a code is first
    // turned into the account's number.
    move: async (code: string | null) =>
      stored(accounts.put(`/api/${side}/${party.no}`, { [field]: code && (await account(code)) })),
    // Differences of decimal fractions are not exact in floating point, so they are rounded to
    // cents before they are compared.
    held: async () =>
      (await read()).map(({ balance }, place) => Math.round((balance - before[place]!.balance) * 100) / 100),
  }
}

test.each([
  ['Debtor', 1],
  ['Creditor', -1],
] as const)('The balance of a %s stands on his account, whatever comes after its change', async (side, sign) => {
  const { journal, move, held } = await openParty(side)
  // What a creditor is owed stands in the accounts as a negative amount, so the sign lets both
  // sides share the same figures. Adding 0 turns -0 into 0, which `toEqual` tells apart.
  const expectHeld = async (...amounts: number[]) =>
    expect((await held()).map((amount) => amount * sign + 0)).toEqual(amounts)
  // The account goes there and back while nothing is owed, so the invoice that follows must land
  // on the first one.
  await move(codes[1]!)
  await move(codes[0]!)
  const [older] = await stored(journal('INV', '100.01'))
  await expectHeld(100.01, 0, 0)
  await move(codes[1]!)
  await expectHeld(0, 100.01, 0)
  await stored(journal(side === 'Debtor' ? 'REC' : 'PYM', '40'))
  await expectHeld(0, 60.01, 0)
  // Sent along with a new amount, the stored record changes the first invoice instead of adding
  // one: 90 less the 40 paid leaves 50, then 95 leaves 55, and 30.5 leaves -9.5.
  const dated = { ...older, hd_transdate: today() }
  await stored(journal('INV', '90', dated))
  await expectHeld(0, 50, 0)
  await move(codes[2]!)
  await stored(journal('INV', '95', dated))
  await expectHeld(0, 0, 55)
  // He has paid too much now, and goes back to where he began.
  await stored(journal('INV', '30.5', dated))
  await move(codes[0]!)
  await expectHeld(-9.5, 0, 0)
  // Without an account of his own he stands on the company's.
  await move(null)
  await expectHeld(0, 0, 0)
})

test.each([
  ['Debtor', 'dbtr_acno_cn'],
  ['Creditor', 'crdt_acno_cn'],
] as const)('A %s’s credit notes go to no account on which balances stand', async (side, field) => {
  // Another creditor's balance account is enough to close 410-000 to credit notes, for debtors as
  // well as creditors.
  await addParty(accounts, 'Creditor', { crdt_acno: await account(codes[2]!) })
  const party = await addParty(accounts, side, { [field]: await account('520-000') })
  const save = async (values: Row) => accounts.put(`/api/${side}/${party.no}`, values)
  for (const code of ['300-000', '400-000', codes[2]!])
    expect(await save({ [field]: await account(code) }), code).toMatchObject({ status: 400, body: { fields: [field] } })
  // The conflict also arises from the other side: the party's balance is to go where his credit
  // notes already go. The answer names the credit notes' field, because `partyRule` checks that
  // one before the balance account.
  const own = { [field.replace('_cn', '')]: await account('520-000') }
  expect(await save(own)).toMatchObject({ status: 400, body: { fields: [field] } })
  // Who has such a one from before keeps it until it is changed.
  const control = await account('400-000')
  // Written straight to the table, since the service has just refused this very account.
  await openShop(tested).rows(sql`update ${name(`${side.toLowerCase()}mst`)} set ${name(field)} = ${control}
    where ${name(field.replace('acno_cn', 'no'))} = ${party.no}`)
  // The unchanged account is sent along with a new name. `partyRule` looks at the credit notes'
  // account only when it or the balance account differs from what is stored, so this must pass.
  await stored(save({ [field]: control, [field.replace('acno_cn', 'name1')]: 'Lim' }))
  await stored(save({ [field]: null }))
})

test('A party’s balance stands on no account of income, expenses or money, and nothing else goes where it stands', async () => {
  const admin = await tested.signIn('admin')
  const tax = await numberOf(admin, 'TaxGroup', 'vat_no', { vat_code: 'ST5' })
  const supplier = await addParty(accounts, 'Creditor')
  // The first two entries try to put a party's balance on an unfit account. The last two go the
  // other way and try to point a tax group and a bill control at accounts on which balances stand.
  const places = [
    [admin, `/api/Creditor/${supplier.no}`, 'crdt_acno', ['910-100', '600-000', '310-000']],
    [admin, `/api/Debtor/${(await addParty(accounts, 'Debtor')).no}`, 'dbtr_acno', ['500-000', '320-000']],
    [admin, `/api/TaxGroup/${tax}`, 'vat_acno', ['300-000', '400-000']],
    [admin, '/api/BillControl/AR-BIL/I/INV', 'bilctrl_gl_acc', ['300-000']],
  ] as const
  for (const [caller, path, field, refused] of places)
    for (const code of refused) {
      const answer = await caller.put(path, { [field]: await account(code) })
      expect(answer, `${field} ${code}`).toMatchObject({ status: 400, body: { fields: [field] } })
    }
  // The supplier refused three times above is accepted with a fitting account, so the refusals
  // were due to the accounts and not to the caller or the field.
  await stored(accounts.put(`/api/Creditor/${supplier.no}`, { crdt_acno: await account('410-000') }))
})

test('Whoever enters later who has sent a customer reads that his invoices so far count for nobody', async () => {
  const shop = openShop(tested)
  const [debtor, lamp] = [await shop.addDebtor({ dbtr_term: 1 }), await shop.addProduct()]
  const setSource = async (dbtr_source: number | null) =>
    (await stored(accounts.put(`/api/Debtor/${debtor}`, { dbtr_source }))).notice
  const buy = () => {
    const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: today() }
    return stored(
      accounts.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail: [lineOf(lamp, 1, 96.35)] }),
    )
  }
  expect(await setSource(1), 'before he has bought').toBeUndefined()
  expect((await buy())[0].hd_source).toBe(1)
  // Taking the source away tells nothing, and neither does giving back the 1 that the invoice
  // carries. Only a source that differs from a stored invoice's, as the 2 below, brings the
  // notice.
  for (const none of [null, 1]) expect(await setSource(none)).toBeUndefined()
  expect(await setSource(2)).toHaveLength(1)
})

test('Whoever sets an account inactive to which debtors still pay is asked first', async () => {
  const second = await stored(accounts.put('/api/Account/', { acct_code: 'B2', acct_name1: 'Merbok 2', acct_type: 2 }))
  const close = async (no: number, answers: string) =>
    (await accounts.put(`/api/Account/${no}`, { acct_activate: 0, answers })).status
  const standard = await account('310-000')
  // No debtor names the second account yet, so it closes without a question. The standard one is
  // asked about, as debtors without a bank account of their own pay to it.
  expect([await close(second.acct_no, ''), await close(standard, '')]).toEqual([200, 409])
  await stored(accounts.put(`/api/Account/${second.acct_no}`, { acct_activate: 1 }))
  await addParty(accounts, 'Debtor', { dbtr_bank_acno: second.acct_no })
  // Once a debtor names the account, the same request is answered with 409 until the answer
  // `isClosed=yes` comes along.
  expect([await close(second.acct_no, ''), await close(second.acct_no, 'isClosed=yes')]).toEqual([409, 200])
})

test('An invoice that waits after a change of account comes back to the new one when its change is denied', async () => {
  const shop = openShop(tested)
  const { no, move, held, receipt } = await openParty('Debtor')
  const sales = await tested.signIn('sales')
  const tea = await shop.addProduct()
  const billHeader = { hd_type2: 'INV', hd_customer: no, hd_salesman: 1, hd_trandate: today() }
  const [invoice] = await stored(
    sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail: [lineOf(tea, 3, 10)] }),
  )
  await move(codes[1]!)
  await stored(receipt('5'))
  expect(await held()).toEqual([0, invoice.hd_amount - 5, 0])
  // Saved again it stays where it was posted, and nothing has to be moved once more.
  const countMoves = () => shop.rows(sql`select count(*) from ledger_header where hd_type2 = 'MOV'`)
  // Counted after the change of account, so that only a move caused by saving again would make a
  // difference.
  const moves = await countMoves()
  const [same] = await stored(
    sales.put('/api/BillHeader/TaxInvoice/Update', { billHeader: invoice, billDetail: [lineOf(tea, 3, 10)] }),
  )
  expect([await countMoves(), await held()]).toEqual([moves, [0, invoice.hd_amount - 5, 0]])
  // With a limit of 1 the larger invoice below has to wait for approval instead of being posted at
  // once.
  await shop.rows(sql`update debtormst set dbtr_limit = 1 where dbtr_no = ${no}`)
  const billDetail = [lineOf(tea, 4, 10)]
  await stored(sales.put('/api/BillHeader/TaxInvoice/Update', { billHeader: same, billDetail }))
  // While the change waits, the invoice counts for nothing and only the receipt of 5 is left, on
  // the account to which the party has moved.
  expect(await held()).toEqual([0, -5, 0])
  const { data } = await stored(accounts.get('/api/BillRequestApproval/GetListing'))
  // The blank after the number keeps it from matching a longer number that begins with the same
  // characters.
  const request = data.find(({ req_desc }: Row) => String(req_desc).startsWith(`${invoice.hd_refno} `))
  await stored(accounts.put('/api/BillRequestApproval/updateDenyStatus', request))
  // The denial brings back the invoice as it was before the change, with its old amount but on the
  // second account, not on the first where it was originally posted.
  expect(await held()).toEqual([0, invoice.hd_amount - 5, 0])
})

test('A post-dated cheque counts in lists and forms from its own day on, as it does in the aging', async () => {
  const party = await openParty('Debtor')
  const listed = async (entity: string, search: Row = {}): Promise<Row[]> =>
    (await stored(accounts.post(`/api/${entity}/`, search))).data.rows
  const balancesOf = async () =>
    Object.fromEntries((await listed('Account')).map(({ acct_code, acct_balance }) => [acct_code, acct_balance ?? 0]))
  const before = await balancesOf()
  const shown = async () => {
    const balances = (await balancesOf()) as Record<string, number>
    const [total, ...accountsNow] = [
      Object.values(balances).reduce((sum, balance) => sum + balance, 0),
      ...[...codes.slice(0, 2), '310-000'].map((code) => balances[code]! - before[code]),
    ].map((amount) => Math.round(amount * 100) / 100 + 0)
    // Whoever adds up the ledger's lines until today gets the same.
    const lines = await openShop(tested).rows(sql`
      select acct_code, sum(lg_debit - lg_credit) as balance from ledger_detail join accountmst on acct_no = lg_acno
      where lg_active = 1 and lg_sysdate <= ${today()} group by 1`)
    expect(balances).toMatchObject(Object.fromEntries(lines.map(({ acct_code, balance }) => [acct_code, balance])))
    const aging = (await stored(accounts.post('/api/Debtor/Search/DebtorAgingListing'))).data
    // The same balance by four ways: the list, the party's own helper, the answer to a saved
    // record and the aging. A set of them has a single member only if they all agree.
    const parties = [
      (await listed('Debtor', { dbtr_no: party.no }))[0]!.dbtr_balance,
      await party.balance(),
      (await stored(accounts.put(`/api/Debtor/${party.no}`, { dbtr_name1: 'Lim' }))).dbtr_balance,
      aging.find(({ dbtr_no }: Row) => dbtr_no === party.no).total,
    ]
    // The total over all accounts has to be 0 each time, as every debit has its credit.
    return [total, new Set(parties), accountsNow]
  }
  await stored(party.journal('INV', '90000.40'))
  const cheque = { kind: 'CHQ', ra_cheque_date: addDays(today(), 3) }
  const [{ ra_no }] = await stored(party.receipt('1000', [], cheque))
  // The cheque is dated three days ahead, so its 1000 neither lowers the debt nor reaches 310-000
  // yet.
  expect(await shown()).toEqual([0, new Set([90_000.4]), [90_000.4, 0, 0]])
  await party.move(codes[1]!)
  expect(await shown()).toEqual([0, new Set([90_000.4]), [0, 90_000.4, 0]])
  // Sent with its `ra_no`, the same receipt now bears today's date and counts: 90,000.40 less
  // 1,000 leaves 89,000.40, and the 1,000 appears in 310-000.
  await stored(party.receipt('1000', [], { ...cheque, ra_no, ra_cheque_date: today() }))
  expect(await shown()).toEqual([0, new Set([89_000.4]), [0, 89_000.4, 1000]])
})

test('What is first posted by an approval or its completion counts from that day, its date stays', async () => {
  const shop = openShop(tested)
  const sales = await tested.signIn('sales')
  const { no } = await addParty(accounts, 'Debtor', { dbtr_limit: 1 })
  // Two different days in the past, one for the documents' own date and one for the day they were
  // entered, show which of them a posting has taken over by mistake.
  const [early, earlier] = [addDays(today(), -35), addDays(today(), -40)]
  const header = { hd_type2: 'INV', hd_customer: no, hd_salesman: 1, hd_trandate: earlier }
  const billDetail = [lineOf(await shop.addProduct(), 3, 10)]
  const [invoice] = await stored(sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader: header, billDetail }))
  const midLgHeader = {
    hd_type2: 'BANK',
    hd_transdate: earlier,
    hd_amount: '10.05',
    hd_refno1: 'Late',
    hd_bank_acc: await account('310-000'),
  }
  const [entry] = await stored(accounts.put('/api/MiddleLedgerHeader/CashBook/Create', { midLgHeader }))
  // Both documents were entered just now. Their day of entry is set back so that it can't be
  // confused with today, the day of posting.
  for (const table of ['bill_header', 'middle_ledger_header'])
    await shop.rows(sql`update ${name(table)} set hd_sys_add_date = ${early}
      where hd_transno in (${invoice.hd_transno}, ${entry.hd_transno})`)

  const { data } = await stored(accounts.get('/api/BillRequestApproval/GetListing'))
  const request = data.find(({ req_desc }: Row) => String(req_desc).startsWith(`${invoice.hd_refno} `))
  await stored(accounts.put('/api/BillRequestApproval/updateApproveStatus', request))
  const completed = {
    ...midLgHeader,
    hd_tax_group: await numberOf(accounts, 'TaxGroup', 'vat_no', { vat_code: 'TX8' }),
  }
  const cashbookDetail = {
    middleTransno: entry.hd_transno,
    bankcashAcc: midLgHeader.hd_bank_acc,
    expensesAcc: await account('910-200'),
  }
  await stored(
    accounts.put('/api/LedgerHeader/CashBook/Create', { lgHeader: completed, cashbookDetail, notesValues: {} }),
  )
  const posted = await shop.rows(sql`select hd_transdate, hd_sysdate from ledger_header
    where hd_active = 1 and (hd_vat_dbcr = ${no} and hd_type1 = 'AR' or hd_refno1 = 'Late')`)
  // One row is the approved invoice, the other the completed cash book entry. Both keep the
  // document's date but count from today.
  expect(posted).toEqual(Array(2).fill({ hd_transdate: earlier, hd_sysdate: today() }))
})

test('Two who change the account at one moment, while others save, leave the balance on one', async () => {
  const { journal, move, held } = await openParty('Debtor')
  await stored(journal('INV', '10'))
  // Each round adds three invoices of 1 and takes off .5, so four rounds add 10 to the first 10.
  for (let round = 0; round < 4; round++)
    await Promise.all([
      ...codes.map((code) => move(code)),
      ...codes.map(() => journal('INV', '1')),
      journal('REC', '.5'),
    ])
  // Which change of account comes last is open, hence the sorting: the whole 20 must stand on one
  // account, whichever it is, and nothing on the others.
  expect((await held()).toSorted((one, other) => one - other)).toEqual([0, 0, 20])
})

test('The update moves what an earlier change of account has left behind', async () => {
  // The statement gives every debtor another account without moving his balance, as the service
  // would have done.
  const old = await openOldCompany(
    tested,
    sql`update company_900.debtormst set dbtr_acno = (
      select acct_no from company_900.accountmst where acct_code = '340-000')`,
  )
  await expectBooksInOrder(tested, 'Rimau Trading')
  const balances = await old.rows<{ acct_balance: number }>(
    sql`select acct_balance from accountmst where acct_code in ('300-000', '340-000') order by acct_code`,
  )
  const owed = await old.rows<{ owed: number }>(sql`select sum(dbtr_balance) as owed from debtormst`)
  expect(balances.map(({ acct_balance }) => acct_balance)).toEqual([0, owed[0]!.owed])
  // Without debts the comparison above would hold even if nothing had been moved.
  expect(owed[0]!.owed).toBeGreaterThan(0)
})

test.each([
  ['Debtor', 'dbtr_'],
  ['Creditor', 'crdt_'],
] as const)('Whoever enters a %s a second time is asked whether it is somebody else', async (side, prefix) => {
  // An empty `answers` tells that the sender can be asked. Without the field, as in the case of
  // ZPAW-5, the record is stored without a question.
  const add = async (code: string, name1: string, off_tel: string | null, more: Row = { answers: '' }) => {
    const record = Object.entries({ code, name1, off_tel, term: 1 }).map(([field, value]) => [prefix + field, value])
    return (await accounts.put(`/api/${side}/`, { ...Object.fromEntries(record), ...more })).body.question
  }
  expect(await add('ZPAW-1', 'Anong Srisai', '+66 81-234 5678')).toBeUndefined()
  expect(await add('ZPAW-2', 'Somsak Wong', null)).toBeUndefined()
  // No order offers whom a shop has stopped.
  if (side === 'Debtor') {
    const stopped = await numberOf(accounts, side, 'dbtr_no', { dbtr_code: 'ZPAW-2' })
    await stored(accounts.put(`/api/Debtor/${stopped}`, { dbtr_acc_active: 0 }))
  }
  // The name is written in another script, so the telephone number has to give the match: +66
  // 81-234 5678 and 0812345678 are the same number. What is answered with a question is not
  // stored, so the code ZPAW-3 can be used again.
  expect(await add('ZPAW-3', 'อนงค์ ศรีใส', '0812345678')).toBe('isOther')
  // Capitals and extra blanks make no difference to a name, and a debtor who was stopped is still
  // found.
  expect(await add('ZPAW-3', ' somsak  wong', null)).toBe('isOther')
  // A name that only begins alike is another one, and 081 is merely the beginning of a stored
  // number, so neither leads to a question.
  expect(await add('ZPAW-3', 'Somsak Wongsa', '081')).toBeUndefined()
  expect(await add('ZPAW-4', 'Somsak Wong', null, { answers: 'isOther=yes' })).toBeUndefined()
  // Programs mean what they send.
  expect(await add('ZPAW-5', 'Somsak Wong', null, {})).toBeUndefined()
  // Whether Thai words have blanks between them is the writer's choice.
  expect(await add('ZPAW-6', 'กลุ่มผู้ใช้น้ำ บ้านแม่ริม', null)).toBeUndefined()
  expect(await add('ZPAW-7', 'กลุ่มผู้ใช้น้ำบ้านแม่ริม', null)).toBe('isOther')
  // So is "shop" or "Mr" before a name, but no "auntie".
  expect(await add('ZPAW-8', 'ร้าน ป้าน้อย', null)).toBeUndefined()
  expect(await add('ZPAW-9', 'ป้าน้อย', null)).toBe('isOther')
  expect(await add('ZPAW-9', 'ลุงน้อย', null)).toBeUndefined()
})
