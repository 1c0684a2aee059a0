/*
 * Proves that saving a document again without edits changes nothing, even after the records it was
 * made from have changed. The test stores journals, receipts and a cash book entry, and collects
 * two lists of closures on the way: one saves the documents again, the other alters the parties.
 * The alterations run first, then a snapshot is taken, then the documents are saved again, and a
 * second snapshot must equal the first. That order matters, since a snapshot taken earlier would
 * also show the alterations.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { addDays } from '../../../common/rules/businessDays.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { addParty, numberOf, stored, today } from '../../testing/bookkeeping.ts'
import { changesBetween } from '../../testing/changesBetween.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'
import { snapshotOf } from '../../testing/snapshotOf.ts'

let tested: TestService
let accounts: Caller
beforeAll(async () => {
  tested = await openTestService()
  accounts = await tested.signIn('accounts')
})
afterAll(() => tested.close())

const account = (acct_code: string) => numberOf(accounts, 'Account', 'acct_no', { acct_code })
const term = (term_code: string) => numberOf(accounts, 'Term', 'term_no', { term_code })
/**
 * Runs a statement directly in the schema of the DEMO company, past the service's own endpoints
 * and their checks.
 */
const run = (query: Sql) =>
  tested.service.database.transaction(tested.service.companies.list('DEMO')[0]!.schema, (db) => db.run(query))

/** Everything that a party's record says of his documents. */
const own = async (prefix: string, [control, notes, bank, days]: [string, string, string, string]) => ({
  [`${prefix}acno`]: await account(control),
  [`${prefix}acno_cn`]: await account(notes),
  [`${prefix}bank_acno`]: await account(bank),
  [`${prefix}term`]: await term(days),
})

test('Documents saved again keep what their user did not change, whatever their records say today', async () => {
  // A bank account of the test's own, which it can switch off later while the documents still
  // point to it.
  const code = { acct_code: '311-000', acct_name1: 'Second Bank', acct_type: 2 }
  await stored((await tested.signIn('admin')).put('/api/Account/', code))
  const first: [string, string, string, string] = ['340-000', '520-000', '311-000', '14D']
  const parties = [
    { side: 'Debtor', prefix: 'dbtr_', types: ['INV', 'CDN', 'REC'] },
    { side: 'Creditor', prefix: 'crdt_', types: ['INV', 'CDN', 'PYM'] },
  ] as const
  const again: (() => Promise<unknown>)[] = []
  const changes: (() => Promise<unknown>)[] = []
  for (const { side, prefix, types } of parties) {
    const party = await addParty(accounts, side, await own(prefix, first))
    for (const type of types) {
      const [{ hd_transno }] = await stored(party.journal(type, '10.01', { hd_transdate: '2026-02-01' }))
      // Reads the document only when it is called, so it sends back what the service answers after
      // the alterations. The amount goes as text, as in the first save.
      again.push(async () => {
        const { data } = await stored(accounts.get(`/api/${side}JournalListing/?hd_transno=${hd_transno}`))
        await stored(party.journal(type, String(data[0].hd_amount), data[0]))
      })
    }
    // An older debt that no credit was left for.
    if (side === 'Creditor') await stored(party.journal('INV', '30', { hd_transdate: '2026-01-15' }))
    // Deferred, because the documents must first be stored under the old accounts and term.
    // Afterwards 340-000 becomes 330-000, for example, and 14D becomes 60D.
    changes.push(async () =>
      stored(accounts.put(`/api/${side}/${party.no}`, await own(prefix, ['330-000', '510-000', '310-000', '60D']))),
    )
    if (side !== 'Debtor') continue
    // The first holds the invoice; what was paid too much goes back with the last.
    for (const [kind, amount, cheque, total] of [
      ['TRF', '12.5', today(), 10.01],
      ['CSH', '3', today()],
      ['CHQ', '4.05', addDays(today(), 40)],
      ['TRF', '-2.49', today(), 2.49],
    ] as const) {
      // The cheque dated 40 days ahead is post-dated; the others carry today's date.
      const dates = { ra_receipt_date: addDays(today(), -3), ra_cheque_date: cheque }
      // The first receipt of 12.50 pays a document of 10.01 and leaves 2.49, which the refund of
      // -2.49 then picks by that total. The two in between name no total, so the filter finds
      // nothing and they knock off nothing.
      const held = (await party.open()).filter((one) => one.total === total).slice(0, 1)
      const [receipt] = await stored(party.receipt(amount, held, { kind, ...dates, ra_description: kind }))
      again.push(async () => {
        const { data } = await stored(accounts.post('/api/MiddleReceiptAck/', { ra_no: receipt.ra_no }))
        const [row] = data.rows
        await stored(
          accounts.put('/api/MiddleReceiptAck/Update', { ...row, ra_receipt_amount: String(row.ra_receipt_amount) }),
        )
      })
    }
  }
  // The entry uses both the bank account and the tax group that are altered further down.
  const cash = { hd_type2: 'BANK', hd_transdate: today(), hd_amount: '100.01', hd_refno2: 'tyres' }
  const taxed = {
    ...cash,
    hd_bank_acc: await account('311-000'),
    hd_tax_group: await numberOf(accounts, 'TaxGroup', 'vat_no', { vat_code: 'TX8' }),
  }
  const [entry] = await stored(accounts.put('/api/MiddleLedgerHeader/CashBook/Create', { midLgHeader: taxed }))
  again.push(async () => {
    const { data } = await stored(accounts.post('/api/MiddleLedgerHeader/', { hd_transno: entry.hd_transno }))
    const midLgHeader = { ...data.rows[0], hd_amount: String(data.rows[0].hd_amount) }
    const cashbookDetail = { middleTransno: entry.hd_transno }
    await stored(accounts.put('/api/MiddleLedgerHeader/CashBook/Update', { midLgHeader, cashbookDetail }))
  })

  // One after the other, and only now that every document is stored.
  for (const change of changes) await change()
  await run(sql`update termmst set term_days = term_days + 1`)
  // A new rate and a missing tax account would show in the cash book entry if saving it again
  // worked out its tax afresh.
  await run(sql`update vatmst set vat_rate = 9, vat_acno = null where vat_code = 'TX8'`)
  await run(sql`update accountmst set acct_activate = 0 where acct_code = '311-000'`)
  // Swaps the kinds: 'Cash' becomes 'Cheque' and whatever else there is becomes 'Cash'. A receipt
  // saved again therefore reads another kind than it was stored with.
  await run(sql`update listofvaluemst set list_remark = case list_remark when 'Cash' then 'Cheque' else 'Cash' end
    where list_type = 'receive_type'`)
  // Asked for by its number, the account must still be found although it is inactive.
  const bank = await stored(accounts.get(`/api/Account/BankAccCode/?pk=${taxed.hd_bank_acc}`))
  expect(bank.data[0]).toMatchObject({ acct_code: '311-000', acct_name1: 'Second Bank' })
  await expectBooksInOrder(tested)
  // Taken after the alterations, so that any difference found later comes from saving again.
  const before = await snapshotOf(tested)
  for (const save of again) await save()
  expect(changesBetween(before, await snapshotOf(tested))).toEqual([])
  await expectBooksInOrder(tested)
})
