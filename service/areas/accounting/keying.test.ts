/*
 * Enters journals, receipts, cash book entries and claims through the service as clerks do, and
 * checks what is posted, settled, numbered, refused or asked about. One service and one login
 * serve all tests, so what a test stores stays for the next: they add parties of their own and
 * compare counters with a value read before. Requests go through a signed-in caller, while `rows`
 * reads, and at times changes, the tables directly. An empty `answers` lets the service ask its
 * question, which comes as a 409; without that field none is asked. After each test the books must
 * be in order.
 */
import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest'
import { addDays, showDay } from '../../../common/rules/businessDays.ts'
import type { Row } from '../../core/call.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { addParty, numberOf, stored, today } from '../../testing/bookkeeping.ts'
import { expectBooksInOrder } from '../../testing/expectBooksInOrder.ts'
import { lineOf, openShop } from '../../testing/openShop.ts'
import { type Answer, type Caller, openTestService, type TestService } from '../../testing/openTestService.ts'
import { beginCompany, finishCompany } from '../companies/companies.ts'
import { asService } from '../companies/equipCompany.ts'
import { settleOlderCredits } from '../ledger/settle.ts'
import { accCashBookHandlers } from './accCashBookHandlers.ts'
import { createJournal } from './saveJournal.ts'

let test: TestService
/**
 * One session throughout. A test that needs a second device of the same login signs in as
 * "accounts" once more, because `isKeyedApart` tells devices by the session's family and not by
 * the user.
 */
let accounts: Caller
beforeAll(async () => {
  test = await openTestService()
  accounts = await test.signIn('accounts')
})
// Runs after tests that look at nothing but a status, too, so a refused request that left half a
// posting behind would show here. What a test changes by SQL has to pass it as well.
afterEach(() => expectBooksInOrder(test))
afterAll(() => test.close())

/**
 * Works in the schema of the company DEMO, which has to exist. A query given here passes no
 * handler: an update changes just the columns it names, and nothing is settled, numbered or asked
 * about by it. Tests use that to make an entry look older.
 */
const rows = (query: Sql) =>
  test.service.database.transaction(test.service.companies.list('DEMO')[0]!.schema, (db) => db.rows(query))
const account = (acct_code: string) => numberOf(accounts, 'Account', 'acct_no', { acct_code })
/**
 * The requests are under way before this is called, so they compete with each other. The results
 * keep the order of the list, whichever is answered first, and can be compared with expected
 * statuses by place.
 */
const statuses = async (answers: Promise<Answer>[]) => (await Promise.all(answers)).map(({ status }) => status)
/**
 * Reads the counters of every series in a fixed order, so that two readings can be compared as a
 * whole. A number wasted in another series than the expected one is noticed, too.
 */
const counters = () => rows(sql`select sref_cur from ref_no_stat order by sref_type1, sref_type2`)
/**
 * The last number that the series has given: the next document gets this plus 1. `types` holds
 * both parts of the series with a slash between, as in "AR/INV".
 */
const counter = async (types: string) => (await stored(accounts.get(`/api//RefNoStat/Refno/${types}`))).data.sref_cur
/**
 * `numbered('INV', 7)` is "INV000007". The padding to six digits also makes the order of such
 * texts that of their numbers, on which the sorted comparisons below rely.
 */
const numbered = (type: string, number: number) => type + String(number).padStart(6, '0')

/** The lines of the newest posting, debits positive. */
const lastPosting = async () =>
  Object.fromEntries(
    (
      await rows(sql`select acct_code, lg_debit - lg_credit as amount from ledger_detail
        join accountmst on acct_no = lg_acno where lg_transno = (select max(hd_transno) from ledger_header)`)
    ).map(({ acct_code, amount }) => [acct_code, amount]),
  )

// The camera control writes the type in capitals.
const png = 'data:image/PNG;base64,iVBORw0KGgoAAAANSUhEUg=='
/**
 * Declares itself a PNG, but holds the text of an SVG. Since the declared type is an accepted one,
 * a refusal has to come from looking at the content.
 */
const noImage = `data:image/png;base64,${btoa('<svg onload="alert(1)"/>')}`

describe('a journal', () => {
  // Debits are positive and the lines of each case add up to 0. A debtor's balance has the sign of
  // his line on 300-000, a creditor's the opposite one of 400-000: his invoice of 7 posts -7 there
  // and leaves a balance of 7, which is owed to him. A minus in the amount swaps both sides, and
  // ".5" needs no leading zero.
  it.each([
    ['Debtor', 'INV', '.5', { '300-000': 0.5, '500-000': -0.5 }, 0.5],
    ['Debtor', 'INV', '-12.30', { '300-000': -12.3, '500-000': 12.3 }, -12.3],
    ['Debtor', 'CDN', '7', { '300-000': -7, '510-000': 7 }, -7],
    ['Debtor', 'REC', '7', { '300-000': -7, '310-000': 7 }, -7],
    ['Creditor', 'INV', '7', { '400-000': -7, '600-000': 7 }, 7],
    ['Creditor', 'CDN', '7', { '400-000': 7, '610-000': -7 }, -7],
    ['Creditor', 'PYM', '7', { '400-000': 7, '310-000': -7 }, -7],
  ] as const)('posts a %s’s %s of %s', async (side, type, amount, lines, balance) => {
    // A party of its own for each case starts at 0, so the balance below is that of this one
    // journal.
    const party = await addParty(accounts, side)
    await stored(party.journal(type, amount))
    expect([await lastPosting(), await party.balance()]).toEqual([lines, balance])
  })

  // The first account of the record takes the place of the control account, 300-000 or 400-000,
  // for both types. The second takes the place of the returns account, and so shows in the credit
  // note alone: an invoice still goes to 500-000 or 600-000.
  it.each([
    ['Debtor', 'dbtr_', { INV: { '340-000': 7, '500-000': -7 }, CDN: { '340-000': -7, '520-000': 7 } }],
    ['Creditor', 'crdt_', { INV: { '340-000': -7, '600-000': 7 }, CDN: { '340-000': 7, '520-000': -7 } }],
  ] as const)('posts to the accounts that a %s’s record names', async (side, prefix, lines) => {
    const own = { [`${prefix}acno`]: await account('340-000'), [`${prefix}acno_cn`]: await account('520-000') }
    const { journal } = await addParty(accounts, side, own)
    for (const [type, expected] of Object.entries(lines)) {
      await stored(journal(type, '7'))
      expect(await lastPosting()).toEqual(expected)
    }
  })

  it('of a creditor settles anew once it is his on another day, or another’s', async () => {
    const [miller, grower] = [await addParty(accounts, 'Creditor'), await addParty(accounts, 'Creditor')]
    const open = async () =>
      (
        await rows(sql`select apar_refno1 as no from creditor_detail where apar_active = 1 and apar_balance <> 0
          and apar_dbcr_no in (${miller.no}, ${grower.no}) order by apar_dbcr_no, apar_refno1`)
      ).map(({ no }) => no)
    // Gives back what was typed together with the `hd_transno` that it got. Sent again with that
    // number, the same fields change the stored journal and add no new one.
    const write = async (type: string, reference: string, hd_transdate: string) => {
      const typed = { hd_refno1: reference, isCustomRefNo1: 1, hd_transdate }
      return { ...typed, hd_transno: (await stored(miller.journal(type, '10.01', typed)))[0].hd_transno }
    }
    const first = await write('INV', 'A', '2026-01-10')
    await write('INV', 'B', '2026-02-10')
    const payment = await write('PYM', 'P', '2026-02-15')
    // All three are for 10.01, so the payment covers exactly one bill, the older one: A of January
    // is paid and B is left.
    expect(await open()).toEqual(['B'])
    await stored(miller.journal('INV', '10.01', { ...first, hd_transdate: '2026-03-10' }))
    // Moved to March, A is now the younger of the two. The payment has to let go of it and take B,
    // although the payment itself wasn't touched.
    expect(await open()).toEqual(['A'])
    await stored(grower.journal('PYM', '10.01', payment))
    // Once the payment belongs to the other creditor, it can't pay this one's bills: both are open
    // again, and P lies open with its new owner, who comes last in the order by party.
    expect(await open()).toEqual(['A', 'B', 'P'])
  })

  it('takes the next number in place of none or of a previewed one, and never when it is changed', async () => {
    const { journal } = await addParty(accounts, 'Debtor')
    const last = await counter('AR/INV')
    const referenceOf = async (fields: Row) => (await stored(journal('INV', '1', fields)))[0]
    const first = await referenceOf({})
    // What `isCustomRefNo1` says decides here. With 1, a number that the counter has given already
    // is taken for a preview and replaced by the next, so the first one's number becomes `last +
    // 2`. With 0, "INV000001" is kept as it was typed. The last of these carries an `hd_transno`:
    // a change keeps the number that the journal has.
    const others = [
      await referenceOf({ hd_refno1: first.hd_refno1, isCustomRefNo1: 1 }),
      await referenceOf({ hd_refno1: 'INV000001', isCustomRefNo1: 0 }),
      await referenceOf({ hd_refno1: 'MINE-7', isCustomRefNo1: 1 }),
      await referenceOf({ hd_refno1: 'INV204711', isCustomRefNo1: 1 }),
      await referenceOf({ hd_transno: first.hd_transno, isCustomRefNo1: 1 }),
    ]
    expect([first, ...others].map(({ hd_refno1 }) => hd_refno1)).toEqual([
      numbered('INV', last + 1),
      numbered('INV', last + 2),
      'INV000001',
      'MINE-7',
      // It looks like one of ours, but no counter is there yet.
      'INV204711',
      numbered('INV', last + 1),
    ])
    // Six requests, but two numbers used: by the first journal and by the one that came with its
    // number. Neither typed numbers nor the change move the counter.
    expect(await counter('AR/INV')).toBe(last + 2)
  })

  it('never gets a number that somebody has typed', async () => {
    const { journal } = await addParty(accounts, 'Debtor')
    const last = await counter('AR/INV')
    // The 0 keeps this number as typed, one step ahead of what the counter gives next. The counter
    // itself stays at `last`.
    await stored(journal('INV', '1', { hd_refno1: numbered('INV', last + 2), isCustomRefNo1: 0 }))
    const saved = await Promise.all([1, 2, 3].map(() => stored(journal('INV', '1'))))
    const numbers: string[] = saved.map(([{ hd_refno1 }]) => hd_refno1)
    // The three are saved at one moment and may be numbered in any order, hence the sorting. They
    // get steps 1, 3 and 4: the typed step 2 is passed over, and the counter ends at 4.
    expect(numbers.toSorted()).toEqual([1, 3, 4].map((step) => numbered('INV', last + step)))
    expect(await counter('AR/INV')).toBe(last + 4)
  })

  it('gets a number of its own and its own answer when many are saved at one moment', async () => {
    const { no, journal } = await addParty(accounts, 'Debtor')
    const last = await counter('AR/INV')
    const saved = await Promise.all(Array.from({ length: 12 }, (_, n) => stored(journal('INV', String(n + 1)))))
    const { data } = await stored(accounts.get(`/api/DebtorJournalListing/?hd_vat_dbcr=${no}`))
    // The amounts 1 to 12 tie each answer to its request: `saved` is in the order of the requests,
    // and the listing is brought into the same order by amount. If two answers were mixed up, a
    // row would differ from its partner.
    expect(data.toSorted((one: any, other: any) => one.hd_amount - other.hd_amount)).toMatchObject(saved.flat())
    expect([new Set(data.map((row: Row) => row.hd_refno1)).size, await counter('AR/INV')]).toEqual([12, last + 12])
  })

  it('counts in its own series among others of the same moment, and keeps a typed reference', async () => {
    const [debtor, creditor] = [await addParty(accounts, 'Debtor'), await addParty(accounts, 'Creditor')]
    const [invoices, notes, bills] = [await counter('AR/INV'), await counter('AR/CDN'), await counter('AP/INV')]
    const preview = { hd_refno1: numbered('INV', invoices + 1), isCustomRefNo1: 1 }
    // Five at one moment in three series. Invoices to debtors and bills of creditors both look
    // like "INV…", yet count apart. Two requests carry the same preview, as when two forms were
    // opened before either was saved.
    const saved = await Promise.all(
      [
        debtor.journal('INV', '1', { hd_refno1: 'MINE', isCustomRefNo1: 1 }),
        debtor.journal('CDN', '2'),
        creditor.journal('INV', '3'),
        debtor.journal('INV', '4', preview),
        debtor.journal('INV', '5', preview),
      ].map(async (answer) => (await stored(answer))[0].hd_refno1 as string),
    )
    expect(saved.slice(0, 3)).toEqual(['MINE', numbered('CDN', notes + 1), numbered('INV', bills + 1)])
    // Which of the two gets the previewed number is open, but both numbers must be there, once
    // each. "MINE" has used none.
    expect(saved.slice(3).toSorted()).toEqual([1, 2].map((step) => numbered('INV', invoices + step)))
  })

  it('is refused without using a number', async () => {
    const { journal } = await addParty(accounts, 'Debtor')
    // Needs an entry with `hd_active` 9 among the data. Its `hd_transno` makes the last request
    // below a change of something cancelled, which conflicts with what is stored and so is a 409,
    // not a 400.
    const [cancelled] = await rows(sql`select hd_transno from middle_ledger_header where hd_active = 9`)
    const before = await counters()
    // Eleven requests that can't be right whatever is stored: five amounts that are 0, empty, no
    // plain number or finer than a cent, a type that debtors don't have, another ledger's type, a
    // day that isn't in the calendar, an unknown party, a false picture and a reference of 51
    // characters. The twelfth is the cancelled entry.
    expect(
      await statuses([
        ...['0.00', '12-3', '1.005', '1e3', ''].map((amount) => journal('INV', amount)),
        journal('PYM', '1'),
        journal('INV', '1', { hd_type1: 'AP' }),
        journal('INV', '1', { hd_transdate: '2025-02-30' }),
        journal('INV', '1', { hd_vat_dbcr: 99_999 }),
        journal('INV', '1', { hd_picture: noImage }),
        journal('INV', '1', { hd_refno1: 'x'.repeat(51) }),
        journal('INV', '1', cancelled),
      ]),
    ).toEqual([...Array(11).fill(400), 409])
    expect(await counters()).toEqual(before)
  })

  it('asks a clerk before a supplier’s bill of the same number and year is owed twice', async () => {
    const [miller, grower] = [await addParty(accounts, 'Creditor'), await addParty(accounts, 'Creditor')]
    // The number ends in two Thai digits for 8. It has to match "ht/88" below: neither the script
    // of the digits nor capitals make another number. The empty `answers` is what lets the service
    // ask at all.
    const bill = { hd_refno1: 'HT/๘๘', hd_transdate: '2026-03-02', answers: '' }
    await stored(miller.journal('INV', '70.05', bill))
    const again = { ...bill, hd_refno1: 'ht/88', hd_transdate: '2026-04-01' }
    const refused = await miller.journal('INV', '70.05', again)
    expect(refused).toMatchObject({ status: 409, body: { question: 'isNewBill', needsYes: true } })
    expect(refused.body.values).toEqual({ reference: 'HT/๘๘', date: '02/03/2026', amount: '70.05' })
    // One bill of 70.05, not two: the request that was asked about has stored nothing.
    expect(await miller.balance()).toBe(70.05)
    // His colleague types less of the number, or the signs between otherwise; a payment may be noted twice, too.
    const paid = { hd_refno1: 'Transfer', hd_transdate: '2026-03-05', answers: '' }
    await stored(miller.journal('PYM', '20', paid))
    const colleague = miller.keyedBy(await test.signIn('admin'))
    // Each of these lacks something that the first entry had, and is recognised by the rest: the
    // first by the end of the number with the same day and amount, the second by its number though
    // day and amount differ, the third by day and amount though it has no number.
    for (const [type, amount, more] of [
      ['INV', '70.05', { hd_refno1: '88', hd_transdate: bill.hd_transdate }],
      ['INV', '70.50', { hd_refno1: 'HT 88', hd_transdate: '2026-03-03' }],
      ['PYM', '20.00', { hd_transdate: '2026-03-05' }],
    ] as const)
      expect(await colleague.journal(type, amount, { ...more, answers: '' })).toMatchObject({ status: 409 })
    // The fees of each month or of one day, parts of a payment, and what takes a bill back are no such thing.
    for (const hd_transdate of ['2026-05-01', '2026-06-01']) {
      await stored(miller.journal('INV', '70.05', { hd_refno1: 'Rent', hd_transdate, answers: '' }))
      await stored(miller.journal('PYM', '70.05', { hd_refno1: 'Contract 4711', hd_transdate, answers: '' }))
    }
    const next = { ...bill, hd_refno1: 'HT/89' }
    await stored(miller.journal('INV', '70.05', next))
    // 40 and 30.05 make up the 70.05 of the bill. So each part passes, while a payment of the
    // whole under the same number, tried next, would pay the bill a second time.
    for (const part of ['40', '30.05']) await stored(miller.journal('PYM', part, next))
    // A reminder may come after New Year.
    for (const hd_transdate of [next.hd_transdate, '2027-01-11'])
      expect(await miller.journal('PYM', '70.05', { ...next, hd_transdate })).toMatchObject({ status: 409 })
    await stored(miller.journal('PYM', '20', paid))
    await stored(miller.journal('PYM', '25', paid))
    await stored(colleague.journal('PYM', '30', paid))
    // Makes the entries look a day old. Until then the same clerk could enter an equal payment
    // unasked, as the 20 above shows; now the one of 25 was entered apart from this one, and is
    // asked about.
    await rows(sql`update creditor_detail set apar_sys_add_date = apar_sys_add_date - interval '1 day'
      where apar_dbcr_no = ${miller.no}`)
    expect(await miller.journal('PYM', '25', paid)).toMatchObject({ status: 409 })
    // Where several are alike, more may be.
    await stored(miller.journal('PYM', '20', paid))
    // The minus takes the bill back. It bears the same number, day and size, and still must not be
    // held up, not even when a colleague enters it.
    await stored(colleague.journal('INV', '-70.05', bill))
    // A credit note comes by mail and on paper, too; others may bear the number of the same bill.
    for (const part of ['5', '6']) await stored(miller.journal('CDN', part, next))
    expect(await miller.journal('CDN', '5', { ...next, hd_transdate: '2026-04-02' })).toMatchObject({ status: 409 })
    // Others may have the same number, as may next year's, a payment and what a program means.
    await stored(grower.journal('INV', '1', again))
    await stored(miller.journal('INV', '1', { ...again, hd_transdate: '2027-01-01' }))
    await stored(miller.journal('PYM', '1', again))
    await stored(miller.journal('INV', '1', { ...again, answers: undefined }))
    await stored(miller.journal('INV', '1', { ...again, answers: 'isNewBill=yes' }))

    // Whose yes was stored, but got no answer, presses again: he isn't asked, and nothing is stored twice.
    const bought = { hd_type1: 'AP', hd_type2: 'INV', hd_vat_dbcr: miller.no, hd_amount: '2', ...again }
    // The bill as a program would send it, by hand and not by `journal`, since both presses need
    // the same idempotency key. They differ in `answers` alone.
    const press = (answers: string) =>
      accounts.put(
        '/api/MiddleLedgerHeader/CreditorJournal/New',
        { ...bought, answers },
        { 'idempotency-key': 'HT/88' },
      )
    const saved = await stored(press('isNewBill=yes'))
    // Without the key, the empty `answers` would bring the question again. The equal answer shows
    // that the key is looked at first and the first result is given back, with the same
    // `hd_transno`.
    expect(await stored(press(''))).toEqual(saved)
  })

  it('asks who pays a supplier the same again some days later, but not while bills or advances explain it', async () => {
    const { journal, balance } = await addParty(accounts, 'Creditor')
    const on = (hd_transdate: string) => ({ hd_transdate, answers: '' })
    await stored(journal('INV', '810.08', on('2026-03-31')))
    // Two halves are owed, which cash rounds up; nothing is left for a third.
    for (const day of ['2026-04-02', '2026-04-06']) await stored(journal('PYM', '405.05', on(day)))
    const asked = { status: 409, body: { question: 'isNewBill', values: { date: '06/04/2026', amount: '405.05' } } }
    // Two payments of 405.05 come to 810.10 against a bill of 810.08, so nothing is owed and a
    // third can't be for this bill. The question names the later of the two.
    expect(await journal('PYM', '405.05', on('2026-04-08'))).toMatchObject(asked)
    await stored(journal('PYM', '100', on('2026-04-08')))
    // As much as a week before, and with no bill open, but not asked about: the first 100 already
    // lies with the supplier as an advance.
    await stored(journal('PYM', '100', on('2026-04-15')))
    await stored(journal('INV', '200', on('2026-04-30')))
    // As much as the two payments in April, but a bill has been written since the last of them, so
    // there is something new to pay.
    await stored(journal('PYM', '405.05', on('2026-05-02')))
    // 810.08 and 200 are billed; 3 times 405.05 and 2 times 100 are paid. 1010.08 less 1415.15 is
    // -405.07.
    expect(await balance()).toBe(-405.07)
  })

  it('asks who pays a supplier what a colleague has noted by another date, until that is usual', async () => {
    const mine = await addParty(accounts, 'Creditor')
    const theirs = mine.keyedBy(await test.signIn('admin'))
    const on = (hd_transdate: string) => ({ hd_transdate, answers: '' })
    // Far more than the payments of 50.05 add up to. So it isn't a lack of debt that brings the
    // question, but the colleague's entry alone.
    await stored(mine.journal('INV', '500', on('2026-03-31')))
    await stored(theirs.journal('PYM', '50.05', on('2026-04-02')))
    const asked = { status: 409, body: { question: 'isNewBill', values: { date: '02/04/2026' } } }
    // Dated a day before the colleague's entry, it is still asked about, with the date that he has
    // given. The same amount for 4 April passes.
    expect(await mine.journal('PYM', '50.05', on('2026-04-01'))).toMatchObject(asked)
    await stored(mine.journal('PYM', '50.05', on('2026-04-04')))
    await stored(theirs.journal('PYM', '50.05', on('2026-04-05')))
  })

  it('asks a clerk before what a colleague has entered for a debtor is entered again, money also on the other screen', async () => {
    const mine = await addParty(accounts, 'Debtor')
    const theirs = mine.keyedBy(await test.signIn('admin'))
    const [day, next] = ['2026-03-02', '2026-04-02']
    const asked = { status: 409, body: { question: 'isNewBill', needsYes: true } }
    const former = { hd_refno1: 'OLD-231', hd_transdate: day, answers: '' }
    await stored(theirs.journal('INV', '1500.05', former))
    const again = await mine.journal('INV', '1500.05', former)
    expect(again).toMatchObject(asked)
    expect(again.body.values).toEqual({ reference: 'OLD-231', date: '02/03/2026', amount: '1,500.05' })
    // The next month's rent has the number of the same flat.
    await stored(mine.journal('INV', '1500.05', { ...former, hd_transdate: next }))
    // The same number and day as the colleague's invoice, but another amount, and no question:
    // with a debtor, the number alone doesn't make it the same invoice as it does with a
    // supplier's bill.
    await stored(mine.journal('INV', '1500.50', former))

    await stored(theirs.receipt('70.05', [], { ra_receipt_date: day }))
    expect(await mine.journal('REC', '70.05', { hd_transdate: day, answers: '' })).toMatchObject(asked)
    await stored(theirs.journal('REC', '80.05', { hd_transdate: day }))
    // The colleague's money was entered as a journal, not as a receipt. `demandOtherMoney` finds
    // it all the same, because `received` joins the journals of type "REC" to the receipts. In the
    // other direction, above, the journal asks its own question, `isNewBill`.
    const known = await mine.receipt('80.05', [], { ra_receipt_date: day, answers: '' })
    expect(known).toMatchObject({ status: 409, body: { question: 'isOtherMoney' } })
    await stored(mine.journal('REC', '70.05', { hd_transdate: day, answers: 'isNewBill=yes' }))
    // Nor is it asked about what the same clerk has just entered, unless another device may be that of somebody else.
    for (const _ of ['one', 'other']) await stored(mine.journal('REC', '90.05', { hd_transdate: day, answers: '' }))
    await stored(mine.journal('REC', '95.05', { hd_transdate: day, answers: '' }))
    // The same login, signed in once more, has a session of another family. The user is the same
    // and the entry is moments old, so it is the device that brings the question.
    const elsewhere = mine.keyedBy(await test.signIn('accounts'))
    expect(await elsewhere.journal('REC', '95.05', { hd_transdate: day, answers: '' })).toMatchObject(asked)
  })

  it('lets a creditor’s credits settle his oldest debts, again after a change', async () => {
    const { no, journal } = await addParty(accounts, 'Creditor')
    const open = async () =>
      (
        await rows(
          sql`select apar_balance from creditor_detail
            where apar_dbcr_no = ${no} and apar_active = 1 order by apar_transdate`,
        )
      ).map(({ apar_balance }) => apar_balance)
    await stored(journal('INV', '50.05', { hd_transdate: '2025-02-01' }))
    const [older] = await stored(journal('INV', '100', { hd_transdate: '2025-01-01' }))
    await stored(journal('PYM', '120', { hd_transdate: '2025-03-01' }))
    // Sorted by date, the bill of January comes first though it was entered second. The 120 pays
    // its 100 and 20 of the 50.05, which leaves 30.05.
    expect(await open()).toEqual([0, 30.05, 0])
    await stored(journal('INV', '90', { ...older, hd_transdate: '2025-01-01' }))
    // The January bill now takes 90, so 30 of the payment goes to the other one: 50.05 less 30 is
    // 20.05. Changing a bill has to spread the payment anew, or 10 would stay with nothing to pay.
    expect(await open()).toEqual([0, 20.05, 0])
    await stored(journal('CDN', '25', { hd_transdate: '2025-04-01' }))
    // Of the 25, 20.05 pays what was left. The other 4.95 stays open as a credit, below 0.
    expect(await open()).toEqual([0, 0, 0, -4.95])
  })

  it('of a creditor settles the bills whose numbers it bears, then the oldest', async () => {
    const { no, journal } = await addParty(accounts, 'Creditor')
    const open = async () =>
      Object.fromEntries(
        (
          await rows(sql`select apar_refno1 as bill, apar_balance as left from creditor_detail
            where apar_dbcr_no = ${no} and apar_balance <> 0`)
        ).map(({ bill, left }) => [bill, left]),
      )
    // The first one is held back: its goods came broken.
    for (const [hd_refno1, amount, day] of [
      ['RP-99', '1000', 2],
      ['RP-101', '500.05', 3],
      ['RP/102', '70', 4],
      ['RP-๑๐๓', '60', 5],
    ] as const)
      await stored(journal('INV', amount, { hd_refno1, hd_transdate: `2025-01-0${day}` }))
    // Named in small letters and without the dash, and still the bill's number. With the note of
    // 10, which names the bill in its second reference, this makes up the 500.05, while the older
    // RP-99 stays as it is.
    await stored(journal('PYM', '490.05', { hd_refno1: 'rp 101' }))
    await stored(journal('CDN', '10', { hd_refno1: 'CN-7', hd_refno2: 'RP-101' }))
    expect(await open()).toEqual({ 'RP-99': 1000, 'RP/102': 70, 'RP-๑๐๓': 60 })
    await stored(journal('PYM', '131', { hd_refno1: 'RP-102 + RP-103' }))
    // The two named bills take 70 and 60 of the 131, the second one though its number is written
    // in Thai digits. The 1 that is left goes to the oldest open bill, RP-99.
    expect(await open()).toEqual({ 'RP-99': 999 })
    // Its own number looks like a bill's.
    await stored(journal('INV', '30', { hd_refno1: '8', hd_transdate: '2025-01-06' }))
    await stored(journal('CDN', '9', { hd_refno1: 'CN-8' }))
    // The credit note's "CN-8" is its own number and doesn't mean bill 8, so its 9 went to the
    // oldest bill: 999 less 9 is 990.
    expect(await open()).toEqual({ 'RP-99': 990, 8: 30 })
    // Nor does a payment for January mean a bill "2027".
    await stored(journal('INV', '20', { hd_refno1: '2027', hd_transdate: '2025-01-07' }))
    await stored(journal('PYM', '30', { hd_refno1: 'Jan 2027; 8' }))
    // The text names bill 8, which takes all 30. The 2027 after the name of a month is read as a
    // year; had it been read as the bill, part of the 30 would be gone from there. Standing alone,
    // as in the next payment, 2027 is the bill.
    expect(await open()).toEqual({ 'RP-99': 990, 2027: 20 })
    await stored(journal('PYM', '20', { hd_refno1: '2027' }))
    for (const hd_refno1 of ['50123', '50124', '501', '502'])
      await stored(journal('INV', '25', { hd_refno1, hd_transdate: '2025-01-07' }))
    // Each pays two bills of 25. A comma without a space parts two numbers, also in "501,502",
    // which could be read as one amount. And 501 must not be found in 50123, of which it is the
    // beginning.
    for (const hd_refno2 of ['50123,50124', '501,502']) await stored(journal('PYM', '50', { hd_refno2 }))
    expect(await open()).toEqual({ 'RP-99': 990 })

    const [bill] = await stored(journal('INV', '40', { hd_refno1: 'RP-1010', hd_transdate: '2025-01-06' }))
    const [payment] = await stored(journal('PYM', '40', { hd_refno1: 'Transfer RP-101' }))
    // RP-101 is paid already, and RP-1010 only begins like it. So the payment names no open bill
    // and goes to the oldest: 990 less 40.
    expect(await open()).toEqual({ 'RP-99': 950, [bill.hd_refno1]: 40 })
    // Its number was typed wrong.
    await stored(journal('PYM', '40', { ...payment, hd_refno1: bill.hd_refno1 }))
    expect(await open()).toEqual({ 'RP-99': 990 })
    await stored(journal('INV', '50', { hd_refno1: 'RP-104', hd_transdate: '2025-01-08' }))
    const [credit] = await stored(journal('CDN', '50', { hd_refno1: 'CN-9' }))
    // "CN-9" names no bill, so the 50 went to RP-99, although an open bill of just this amount is
    // there. An equal amount is no reason to choose a bill.
    expect(await open()).toEqual({ 'RP-99': 940, 'RP-104': 50 })
    // Its bill is added later.
    await stored(journal('CDN', '50', { ...credit, hd_refno2: 'RP-104' }))
    expect(await open()).toEqual({ 'RP-99': 990 })
  })

  it('of a creditor settles anew where an older version had passed over its number', async () => {
    const { no, journal } = await addParty(accounts, 'Creditor')
    for (const [at, number] of ['B-1', 'B-2', 'B-3'].entries())
      await stored(journal('INV', `${at + 5}0`, { hd_refno1: number, hd_transdate: `2025-01-0${at + 1}` }))
    for (const [amount, number] of [
      ['60', 'B-2'],
      ['30', 'P-7'],
      ['70', 'B-3'],
    ] as const) {
      const [{ hd_refno1 }] = await stored(journal('PYM', amount))
      // Written past the handlers, so that the new numbers don't settle anything yet. The payments
      // were saved without a typed number and have gone to the oldest bills.
      await rows(sql`update creditor_detail set apar_refno1 = ${number}
        where apar_dbcr_no = ${no} and apar_refno1 = ${hd_refno1}`)
    }
    const open = sql`select apar_refno1 as bill, apar_balance as left from creditor_detail
      where apar_dbcr_no = ${no} and apar_balance <> 0`
    // By age alone, 160 paid against bills of 50, 60 and 70 leaves 20 on the youngest, B-3.
    expect(await rows(open)).toEqual([{ bill: 'B-3', left: 20 }])
    // The second round must change nothing. By their numbers, 60 goes to B-2 and 70 to B-3; the 30
    // of P-7 names no bill and goes to the oldest, B-1, of which 20 stays open.
    for (const _ of ['once', 'twice']) {
      await test.service.database.transaction(test.service.companies.list('DEMO')[0]!.schema, settleOlderCredits)
      expect(await rows(open)).toEqual([{ bill: 'B-1', left: 20 }])
    }
  })

  it('of a creditor that is lowered leaves open what it no longer pays, not an older bill that came late', async () => {
    const { no, journal } = await addParty(accounts, 'Creditor')
    const open = () =>
      rows(sql`select apar_refno1 as bill, apar_balance as left from creditor_detail
        where apar_dbcr_no = ${no} and apar_balance <> 0 order by apar_refno1`)
    const write = async (type: string, amount: string, hd_refno1: string, hd_transdate: string) =>
      (await stored(journal(type, amount, { hd_refno1, hd_transdate })))[0]
    const first = await write('INV', '100', 'A', '2025-01-10')
    await write('INV', '50.05', 'B', '2025-01-11')
    const payment = await write('PYM', '150.05', 'P', '2025-01-20')
    await write('INV', '60', 'LATE', '2025-01-02')
    await stored(journal('PYM', '140', { ...payment, hd_transdate: '2025-01-20' }))
    // The payment has 10.05 less to give, and takes it back from B, the last bill it had paid.
    // LATE has the oldest date, but was entered after the payment: if all were spread anew by
    // date, LATE would be paid and other bills would open again.
    expect(await open()).toEqual([
      { bill: 'B', left: 10.05 },
      { bill: 'LATE', left: 60 },
    ])
    // What its bill no longer takes goes to the oldest.
    await stored(journal('INV', '99.99', { ...first, hd_transdate: '2025-01-10' }))
    // A now needs 0.01 less. That cent is free money and goes to the oldest open bill, so LATE
    // falls to 59.99 and B keeps its 10.05.
    expect(await open()).toEqual([
      { bill: 'B', left: 10.05 },
      { bill: 'LATE', left: 59.99 },
    ])
    // The corrected bill is still the older one.
    await stored(journal('PYM', '130', { ...payment, hd_transdate: '2025-01-20' }))
    // Another 10 less is taken from B again: 10.05 and 10 make 20.05. Bills of 99.99, 50.05 and 60
    // less the 130 leave 80.04, which is the sum of both rows.
    expect(await open()).toEqual([
      { bill: 'B', left: 20.05 },
      { bill: 'LATE', left: 59.99 },
    ])
  })
})

describe('what was keyed by mistake', () => {
  it.each([
    ['Debtor', 'INV', 'REC'],
    ['Creditor', 'INV', 'PYM'],
  ] as const)('is taken back by a 0, and leaves the %s as he was', async (side, ...types) => {
    const { no, journal, balance } = await addParty(accounts, side)
    // Compares the open items with their due dates, so that an item which comes back with the
    // right balance but a new term is noticed. The side is one of the two fixed words above, and
    // picks the table.
    const items = () =>
      rows(sql`select apar_refno1, apar_balance, apar_duedate
      from ${raw(`${side.toLowerCase()}_detail`)} where apar_dbcr_no = ${no} and apar_balance <> 0`)
    const [invoice] = await stored(journal('INV', '30.05', { hd_transdate: '2026-02-01' }))
    const before = [await items(), await balance()]
    for (const type of types) {
      // Dated a month before the real invoice and far larger. With a creditor, the payment of 615
      // settles his invoice by itself, which the 0 has to undo.
      const [mistake] = await stored(journal(type, '615', { hd_transdate: '2026-01-01' }))
      // Makes sure that the mistake had an effect at all. Otherwise the comparison after the 0
      // would prove nothing.
      expect(await balance()).not.toBe(before[1])
      await stored(journal(type, '0', { hd_transno: mistake.hd_transno, hd_transdate: '2026-01-01' }))
      expect([await items(), await balance()]).toEqual(before)
    }
    // Typed in again, it is due as it was.
    await stored(journal('INV', '0.00', { ...invoice, hd_transdate: '2026-02-01' }))
    await stored(journal('INV', '30.05', { ...invoice, hd_transdate: '2026-02-01' }))
    expect([await items(), await balance()]).toEqual(before)
  })

  it('lets go of what it has settled, whatever kind of money it was', async () => {
    const { journal, receipt, open, balance } = await addParty(accounts, 'Debtor')
    await stored(journal('INV', '100'))
    const owed = await open()
    const [{ ra_no }] = await stored(receipt('615', owed))
    // The same invoice is sent again with each change. The receipt itself is what holds it, so it
    // isn't refused as settled, and each kind of money has to let go of it and take it anew.
    for (const kind of ['CSH', 'CHQ']) await stored(receipt('615', owed, { ra_no, kind }))
    // A receipt of 0 can't pay an invoice of 100. The documents have to be left out in the same
    // change, as the next request does.
    expect((await receipt('0', owed, { ra_no })).status).toBe(400)
    await stored(receipt('0', [], { ra_no }))
    expect([await open(), await balance()]).toEqual([owed, 100])
    await stored(receipt('0', [], { ra_no }))
    // The receipt was set to 0 twice and is still the same one: it takes a real amount and the
    // invoice again. No `answers` is sent, so no question comes in between.
    await stored(receipt('100', owed, { ra_no }))
    expect([await open(), await balance()]).toEqual([[], 0])
  })

  it('is no number for new money later on: that would count in a month that has passed', async () => {
    const [tried, other] = [await addParty(accounts, 'Debtor'), await addParty(accounts, 'Debtor')]
    const ra_receipt_date = addDays(today(), -40)
    const [{ ra_no }] = await stored(tried.receipt('20.01', [], { ra_receipt_date }))
    // Keeps the receipt's number and its day of 40 days ago. What differs is its party or its
    // amount, and that decides whether it is a correction.
    const change = (party: typeof tried, amount: string, answers?: string) =>
      party.receipt(amount, [], { ra_no, ra_receipt_date, answers })
    const question = { status: 409, body: { question: 'isCorrection', needsYes: true } }
    // The second half of a fee, or somebody else's.
    for (const [party, amount] of [
      [tried, '40.02'],
      [tried, '-20.02'],
      [other, '20.01'],
    ] as const)
      expect(await change(party, amount, '')).toMatchObject(question)
    for (const amount of ['19', '0']) await stored(change(tried, amount, ''))
    // Here 0 is stored. `demandSameDocument` asks nothing then, as it needs an amount on both
    // sides, so this question needs a rule of its own: money put into an emptied receipt is new
    // money under an old date.
    expect(await change(tried, '50', '')).toMatchObject(question)
    expect([await tried.balance(), await other.balance()]).toEqual([0, 0])
    // Taken back by mistake, or keyed for the wrong one.
    await stored(change(tried, '19', 'isCorrection=yes'))
    await stored(change(other, '19', 'isCorrection=yes'))
    expect([await tried.balance(), await other.balance()]).toEqual([0, -19])
  })

  it.each(['Receipt', 'Debtor', 'Creditor'] as const)(
    'is no %s for the next party: typed over it, the former is lost',
    async (form) => {
      const side = form === 'Creditor' ? form : 'Debtor'
      const [former, next] = [await addParty(accounts, side), await addParty(accounts, side)]
      // One way to save for the three forms: a receipt with no documents, or an invoice journal.
      const save = ({ journal, receipt }: typeof former, amount: string, sent: Row = {}) =>
        form === 'Receipt' ? receipt(amount, [], sent) : journal('INV', amount, sent)
      // A receipt answers with `ra_no`, a journal with the other two, so what doesn't belong to
      // the form is undefined here. `change` then picks what makes the next save a change of the
      // stored document.
      const [{ ra_no, hd_transno, hd_refno1 }] = await stored(save(former, '90'))
      const before = await former.balance()
      const change = form === 'Receipt' ? { ra_no } : { hd_transno, hd_refno1 }
      const asked = await save(next, '125.15', { ...change, answers: '' })
      expect(asked).toMatchObject({ status: 409, body: { question: 'isCorrection', needsYes: true } })
      // The question came before anything was written: the former party still has his 90, and the
      // next one nothing.
      expect([await former.balance(), await next.balance()]).toEqual([before, 0])
      await stored(save(next, '90', { ...change, answers: 'isCorrection=yes' }))
      // The whole document has moved, not a copy of it. `before` is -90 for a receipt and 90 for
      // an invoice, so the same comparison serves the three forms.
      expect([await former.balance(), await next.balance()]).toEqual([0, before])
    },
  )

  it('is neither the next cheque nor the next month of the same party', async () => {
    const question = { status: 409, body: { question: 'isCorrection', needsYes: true } }
    const { receipt } = await addParty(accounts, 'Debtor')
    const cheque = (ra_cheque_refno2: string, days: number, ra_no?: number) =>
      receipt('500', [], {
        kind: 'CHQ',
        ra_cheque_refno2,
        ra_cheque_date: addDays(today(), days),
        answers: '',
        ...(ra_no && { ra_no }),
      })
    const [{ ra_no }] = await stored(cheque('700101', 25))
    // The amount is the same, but both the number and the day are another cheque's. The two
    // changes that follow show that a new number alone, or a later day alone, passes.
    expect(await cheque('700102', 55, ra_no)).toMatchObject(question)
    // One that was mistyped, or is put off.
    for (const [number, days] of [
      ['700110', 25],
      ['700110', 55],
    ] as const)
      await stored(cheque(number, days, ra_no))

    for (const side of ['Debtor', 'Creditor'] as const) {
      const { journal, balance } = await addParty(accounts, side)
      const save = (amount: string, days: number, sent: Row = {}) =>
        journal('INV', amount, { hd_refno1: 'Rent', hd_transdate: addDays(today(), days), answers: '', ...sent })
      const [{ hd_transno }] = await stored(save('3000', -31))
      // The same number, "Rent", and the same amount, but a later day: `demandSameDocument` asks
      // because of `typed.day > day`.
      expect(await save('3000', 0, { hd_transno })).toMatchObject(question)
      // The day goes back from 31 to 33 days ago, and the amount changes while the number stays.
      // Another paper would need a new number as well as a new amount, so this counts as a
      // correction.
      await stored(save('3100.05', -33, { hd_transno }))
      await stored(save('3100.05', 0, { hd_transno, answers: 'isCorrection=yes' }))
      // Three saves have gone through, and the balance holds just the last amount: each has
      // changed the one entry.
      expect(await balance()).toBe(3100.05)
    }
  })

  it('is not the same party’s next paper either: a stack of bills lies in no order of days', async () => {
    const question = { status: 409, body: { question: 'isCorrection', needsYes: true } }
    const { journal, balance } = await addParty(accounts, 'Creditor')
    const { receipt } = await addParty(accounts, 'Debtor')
    const [{ hd_transno }] = await stored(journal('INV', '1240', { hd_refno1: 'HF-301' }))
    const [{ ra_no }] = await stored(receipt('1240', [], { ra_cheque_refno2: 'HF-301' }))
    const over = async (number: string, amount: string) => [
      await journal('INV', amount, { hd_transno, hd_refno1: number, hd_transdate: addDays(today(), -3), answers: '' }),
      await receipt(amount, [], { ra_no, ra_cheque_refno2: number, answers: '' }),
    ]
    // The day is an earlier one, so it doesn't ask. But number and amount differ at once, 301
    // against 298 and 1240 against 655.30, which is what `isOtherPaper` stands for. After it, one
    // of the two changes at a time and both forms take it.
    expect(await over('HF-298', '655.30')).toMatchObject([question, question])
    // What was mistyped, in the one or the other.
    for (const [number, amount] of [
      ['HF-301', '1235.30'],
      ['HF-310', '1235.30'],
    ] as const)
      for (const reply of await over(number, amount)) expect(reply.status).toBe(200)
    expect(await balance()).toBe(1235.3)
  })
})

describe('a receipt', () => {
  it('holds what it knocks off until it releases it, and leaves the rest of its money open', async () => {
    const { journal, receipt, open } = await addParty(accounts, 'Debtor')
    const [invoice] = await stored(journal('INV', '100', { hd_refno1: 'I' }))
    await stored(journal('CDN', '30', { hd_refno1: 'C' }))
    // The receipt pays 100 less 30, so 10.01 of its 80.01 is left. The `ra_reserve_reference` that
    // was sent is not used: the answer names the two documents that were really knocked off.
    const [first] = await stored(receipt('80.01', await open(), { kind: 'CSH', ra_reserve_reference: 'forged' }))
    expect(first).toMatchObject({ ra_status: 1, ra_reserve_reference: 'I, C', user_login_name: 'Kavitha Raman' })
    expect(await lastPosting()).toEqual({ '300-000': -80.01, '320-000': 80.01 })
    // The rest of the money is an open item by itself, with a key that ends in "-CN" like a credit
    // note's. That is how another receipt can use it later on.
    expect(await open()).toMatchObject([{ total: 10.01, keyField: expect.stringMatching(/-CN$/) }])
    // Asked for with the receipt's number, the list holds the documents that it has settled, too,
    // marked by "1". The form needs them to offer them again when the receipt is changed.
    const held = await open(`&ra_no=${first.ra_no}`)
    expect(held.map(({ total, lg_userdefine7 }) => [total, lg_userdefine7])).toEqual([
      [100, '1'],
      [30, '1'],
    ])
    // Neither the amount nor the number of an invoice may change while a receipt holds it, and the
    // refusal names that receipt. Its description may, and has to reach the open item as well.
    const refused = [journal('INV', '90', invoice), journal('INV', '100', { ...invoice, hd_refno1: 'J' })]
    for (const answer of refused) expect((await answer).body).toMatchObject({ code: 409, fields: [first.ra_post_ref] })
    await stored(journal('INV', '100', { ...invoice, hd_desc1: 'Ice, not rice' }))
    expect(await rows(sql`select apar_desc1 from debtor_detail where apar_active = 1 and apar_refno1 = 'I'`)).toEqual([
      { apar_desc1: 'Ice, not rice' },
    ])

    const [changed] = await stored(receipt('100', held.slice(0, 1), { ra_no: first.ra_no }))
    // All 100 now goes to the invoice, and the status is 2 where it was 1 with money left. The
    // receipt keeps its number, and the credit note is free again.
    expect(changed).toMatchObject({ ra_status: 2, ra_post_ref: first.ra_post_ref, ra_reserve_reference: 'I' })
    await stored(receipt('100', [], { ra_no: first.ra_no }))
    await stored(journal('INV', '135', invoice))
    // Now its own money is knocked off by another.
    await stored(receipt('5', await open()))
    // 135 is owed, and against it stand the credit note of 30 and the 100 of the first receipt,
    // which knocks off nothing any more. So 5 settles all of them. After that the first receipt
    // can't be changed, because the second one holds its money.
    expect([await open(), (await receipt('1', [], { ra_no: first.ra_no })).status]).toEqual([[], 409])
  })

  it('is refused without using a number', async () => {
    const [mine, other] = [await addParty(accounts, 'Debtor'), await addParty(accounts, 'Debtor')]
    for (const type of ['INV', 'CDN']) await stored(mine.journal(type, '10'))
    const [invoice, credit] = await mine.open()
    // Needs a receipt with `ra_status` 3 among the data. It takes no change, which the last of the
    // requests tries.
    const [posted] = await rows(sql`select ra_no from middle_receipt_ack where ra_status = 3 limit 1`)
    const before = await counters()
    // The first four contradict themselves or name what doesn't exist: 400. The others may look
    // right on the screen, but don't fit what is stored: another party's invoice, an outdated
    // total, the same invoice twice, a credit note sent as an invoice and the receipt that takes
    // no change: 409.
    expect(
      await statuses([
        mine.receipt('9.99', [invoice!]),
        mine.receipt('10', [credit!]),
        mine.receipt('10', [], { ra_reserve: 'nonsense;' }),
        mine.receipt('10', [], { ra_type: 99_999 }),
        other.receipt('10', [invoice!]),
        mine.receipt('10', [{ ...invoice!, total: 9 }]),
        mine.receipt('20', [invoice!, invoice!]),
        mine.receipt('10', [{ ...credit!, keyField: credit!.keyField.replace('CN', 'INV') }]),
        mine.receipt('10', [], posted),
      ]),
    ).toEqual([400, 400, 400, 400, 409, 409, 409, 409, 409])
    expect(await counters()).toEqual(before)
  })

  it('names which of its invoices a colleague has settled meanwhile', async () => {
    const mine = await addParty(accounts, 'Debtor')
    for (const amount of ['10', '20', '30']) await stored(mine.journal('INV', amount))
    // Read before the invoice of 20 is settled, as a screen that was opened earlier. The refusal
    // must name that one and not the other two, so that the clerk knows which to take out.
    const open = await mine.open()
    await stored(mine.receipt('20', [open[1]!]))
    const refused = await mine.receipt('60', open)
    expect(refused).toMatchObject({ status: 409, body: { fields: [open[1]!.lg_refno1] } })
  })

  it('asks a clerk before money on account that a colleague has entered these days is credited twice', async () => {
    const { receipt, journal, open, keyedBy } = await addParty(accounts, 'Debtor')
    const asked = { status: 409, body: { question: 'isOtherMoney', needsYes: true } }
    const byColleague = keyedBy(await test.signIn('admin')).receipt
    const day = addDays(today(), -6)
    // One debtor may stand for all guests: their deposits differ only in what was written beside them.
    const guests = ['Anna,\nroom 5', 'Ben']
    const deposits = []
    for (const ra_description of guests)
      deposits.push(...(await stored(byColleague('100.05', [], { ra_receipt_date: day, ra_description, answers: '' }))))
    // The receipts are another user's and 6 days old, which is within the 13 days. There are two
    // of them, but of one day, so the amount isn't usual yet: that takes two days, or four
    // receipts.
    const again = await receipt('100.05', [], { answers: '' })
    expect(again).toMatchObject(asked)
    const [anna, ben] = deposits.map(({ ra_post_ref }) => `${ra_post_ref} (${showDay(day)}, `)
    // The newest comes first, because the query sorts by `ra_posting` downwards. The line break in
    // Anna's description has become a space, so that the question stays on one line.
    expect(again.body.values).toEqual({ receipts: `${ben}Ben), ${anna}Anna, room 5)` })
    // Another amount, what pays an invoice, the next week's money, what a program means and what the same clerk enters
    // day by day are no such money.
    await stored(receipt('100.50', [], { answers: '' }))
    await stored(byColleague('100.05', [], { answers: 'isOtherMoney=yes' }))
    await stored(byColleague('100.05', [], { answers: '' }))
    await stored(journal('INV', '100.05'))
    const invoice = (await open()).find(({ keyField }) => keyField.endsWith('-INV'))!
    await stored(receipt('100.05', [invoice], { answers: '' }))
    await stored(receipt('100.05', [], { ra_receipt_date: addDays(today(), -13), answers: '' }))
    await stored(receipt('100.05', [], { answers: 'isOtherMoney=yes' }))
    await stored(receipt('100.05'))
  })

  it('asks no second cashier about each pupil of a school whose fees are equal and stand with one debtor', async () => {
    const { keyedBy } = await addParty(accounts, 'Debtor')
    const [one, other] = [keyedBy(accounts), keyedBy(await test.signIn('admin'))]
    const statuses = []
    for (const [cashier, pupil] of [
      [one, 1],
      [one, 2],
      [one, 3],
      [other, 4],
      [one, 5],
      [other, 4],
    ] as const)
      statuses.push((await cashier.receipt('250', [], { ra_description: `Pupil ${pupil}`, answers: '' })).status)
    // The second cashier's first receipt finds three of a colleague's, fewer than `many`, and is
    // asked about. The first cashier then enters a fourth, and from there on the amount is usual
    // for this day: the same receipt passes. The first cashier is never asked, as the user and the
    // session are the same.
    expect(statuses).toEqual([200, 200, 200, 409, 200, 200])
  })

  it('asks a clerk who enters a debtor of a list twice, but not about what is owed, deposits and several cheques', async () => {
    // Each call has a debtor of its own with one invoice, and enters the receipts one after the
    // other on account, not against the invoice. That is the case for `isBeyondDebt`, since the
    // same clerk on the same device gets no question by the other two ways.
    const enter = async (owed: string, amounts: string[], sent: Row[] = []) => {
      const { journal, receipt } = await addParty(accounts, 'Debtor')
      await stored(journal('INV', owed))
      const answers = []
      for (const [i, amount] of amounts.entries())
        answers.push((await receipt(amount, [], { answers: '', ...sent[i] })).status)
      return answers
    }
    // After the first receipt the balance is 0, which is at most 264.40 less 1, and no invoice
    // came since: the second would pay for nothing.
    expect(await enter('264.40', ['264.40', '264.40'])).toEqual([200, 409])
    // Some do their books on two days of a month, and find a transfer on the bank's next list again.
    for (const [ago, status] of [
      [1, 409],
      [17, 409],
      [30, 200],
    ] as const) {
      // The 0.01 that stays owed makes no difference, as `isBeyondBalance` looks for a gap of at
      // least 1. Of the three days, 1 and 17 lie within `watched`, which is 27, and 30 doesn't.
      const earlier = { ra_receipt_date: addDays(today(), -ago) }
      expect(await enter('264.41', ['264.40', '264.40'], [earlier])).toEqual([200, status])
    }
    // After the first half 132.20 is still owed. That is more than 131.20, so the second half is
    // not beyond the balance.
    expect(await enter('264.40', ['132.20', '132.20'])).toEqual([200, 200])
    // The first 100 leaves the balance at -90. Below -1 a debtor counts as having money on account
    // anyway, and further deposits bring no question.
    expect(await enter('10', ['100', '100', '100'])).toEqual([200, 200, 200])
    // A course that is paid ahead is paid once; the next child's is entered at once, or told by another name.
    const payAgain = async (ra_description: string, minutes: number) => {
      const { no, receipt } = await addParty(accounts, 'Debtor')
      await stored(receipt('100', [], { ra_description: 'Ten lessons' }))
      // Moves the time of entry back, because the rule for equal descriptions needs a receipt
      // older than `interrupted`. After the 100 the balance is -100; less the receipt's own open
      // -100 that is 0, so this money may be the very receipt that is entered again.
      await rows(sql`update middle_receipt_ack
        set ra_sys_add_date = ra_sys_add_date - ${minutes}::int * interval '1 minute' where ra_dbcr_no = ${no}`)
      return (await receipt('100', [], { ra_description, answers: '' })).status
    }
    expect(await payAgain('ten lessons', 11)).toBe(409)
    for (const [text, minutes] of [
      ['ten lessons', 0],
      ['Ten lessons, Mei', 11],
    ] as const)
      expect(await payAgain(text, minutes), text).toBe(200)
    // What a phone has kept since a day without a connection may have been entered on another device meanwhile.
    expect(await enter('264.40', ['264.40', '264.40'], [{}, { ra_receipt_date: addDays(today(), -2) }])).toEqual([
      200, 409,
    ])
    // What came back is paid back once; two returns of the same goods are two.
    expect(await enter('-264.40', ['-264.40', '-264.40'])).toEqual([200, 409])
    // With an amount below 0, `isBeyondBalance` turns the sign of the balance. After the first
    // half 132.20 is still to be paid back, more than 131.20, so the second half passes, while the
    // full sum a second time is asked about.
    expect(await enter('-264.40', ['-132.20', '-132.20'])).toEqual([200, 200])
    const cheques = ['778812', '778813'].map((ra_cheque_refno2) => ({ kind: 'CHQ', ra_cheque_refno2 }))
    // The second cheque finds the first one with another number. `isBeyondDebt` wants the same
    // reference on both, so it doesn't ask although nothing is owed any more.
    expect(await enter('1200', ['1200', '1200'], cheques)).toEqual([200, 200])

    // A daily buyer pays the round sum.
    const { journal, receipt } = await addParty(accounts, 'Debtor')
    // The second 50 meets an invoice that was written after the first, and 49.95 is owed. Either
    // is enough for no question: 49.95 isn't beyond the balance either, being above 49.
    for (const owed of ['50', '49.95']) {
      await stored(journal('INV', owed))
      await stored(receipt('50', [], { answers: '' }))
    }
  })

  it('asks a bookkeeper who comes every second week, but not about who pays as much each week', async () => {
    const byColleague = async (days: number[]) => {
      const { keyedBy, receipt } = await addParty(accounts, 'Debtor')
      const colleague = keyedBy(await test.signIn('admin'))
      for (const ago of days) await stored(colleague.receipt('453.60', [], { ra_receipt_date: addDays(today(), -ago) }))
      return (await receipt('453.60', [], { answers: '' })).status
    }
    // Of the two, only the receipt of 11 days ago lies within 27 days. So the amount isn't usual,
    // and being a colleague's of the last 13 days it is asked about.
    expect(await byColleague([41, 11])).toBe(409)
    // One day past `longest`. The debtor has money on account by then, so the longer span for what
    // exceeds his debt doesn't apply either.
    expect(await byColleague([14])).toBe(200)
    // Both days lie within the 27, and two different days make the amount usual. The next case, 13
    // and 6, passes for the same reason, though both are within the 13 days.
    expect(await byColleague([14, 7])).toBe(200)
    expect(await byColleague([13, 6])).toBe(200)
  })

  it('asks before a cheque that was entered when it was handed over is credited again when the bank has it', async () => {
    const { receipt } = await addParty(accounts, 'Debtor')
    const enter = (ra_cheque_refno2: string, more?: Row) =>
      receipt('2520', [], { kind: 'CHQ', ra_cheque_refno2, answers: '', ...more })
    // 30 days lie beyond both spans, so neither a colleague's entry nor a paid debt could bring
    // the question below. It has to come from the cheque's number, which is compared whatever the
    // date is.
    const handedOver = { ra_receipt_date: addDays(today(), -30), ra_cheque_date: today() }
    // "City Bank" has no four digits in a row, so `isNumber` doesn't take it for a number and it
    // is never compared as one.
    for (const number of ['778812', 'City Bank']) await stored(enter(number, handedOver))
    expect(await enter('778812')).toMatchObject({ status: 409, body: { question: 'isOtherMoney' } })
    // The next month's cheque has another number, or only the name of the same bank.
    for (const number of ['778813', 'City Bank']) await stored(enter(number))
  })

  it('takes deposits that one debtor holds for all for different money where they bear different customers’ codes', async () => {
    const [one, other] = ['HIRE-1041', 'HIRE-1042']
    // Both codes must belong to debtors in the table. A stored receipt is dropped from `same` when
    // its reference and the new one are the codes of two different debtors; with unknown codes the
    // count would stay below 2, and the receipts would be taken for alike.
    for (const dbtr_code of [one, other]) await addParty(accounts, 'Debtor', { dbtr_code })
    const { receipt, keyedBy } = await addParty(accounts, 'Debtor')
    const colleague = keyedBy(await test.signIn('admin'))
    const enter = async (ra_cheque_refno2: string) =>
      (await receipt('100', [], { ra_cheque_refno2, answers: '' })).status
    await stored(colleague.receipt('100', [], { ra_cheque_refno2: one, ra_receipt_date: addDays(today(), -20) }))
    // For the first code, the one receipt left is 20 days old, past the 13 days for a colleague's.
    // For the second it is of these days, and is asked about. The receipt with the other code is
    // left out each time, or the two days together would make the amount usual.
    await stored(colleague.receipt('100', [], { ra_cheque_refno2: other }))
    // Who comes back after weeks leaves another one; the same day's may have been entered already.
    expect([await enter(one), await enter(other)]).toEqual([200, 409])
  })

  it('asks before an invoice is paid by cash that a colleague has entered on account before it was written', async () => {
    const { receipt, journal, open, keyedBy } = await addParty(accounts, 'Debtor')
    const enter = keyedBy(await test.signIn('admin')).receipt
    /** A clerk pays today's invoice. His colleague has entered as much before it, on account or for an older one. */
    const pay = async (amount: string, isApplied: boolean) => {
      if (isApplied) await stored(journal('INV', amount))
      await stored(enter(amount, isApplied ? [(await open()).at(-1)!] : [], { answers: '' }))
      await stored(journal('INV', amount))
      return (await receipt(amount, [(await open()).at(-1)!], { answers: '' })).status
    }
    // In the first case the colleague's money pays nothing yet, so it may be meant for this
    // invoice, although it was entered before. In the second it has settled an older invoice, and
    // the new one, written later on the same day, waits for other money. The amounts differ so
    // that the first case leaves the second alone.
    expect([await pay('260.05', false), await pay('312.10', true)]).toEqual([409, 200])
  })

  it('asks a clerk before a transfer that a colleague has entered pays the next rent, too', async () => {
    const colleague = await test.signIn('admin')
    const [sales, product] = [await test.signIn('sales'), await openShop(test).addProduct()]
    const cod = await numberOf(accounts, 'Term', 'term_no', { term_code: 'COD' })
    /** Two open invoices of 485.05, of which a colleague's receipt has paid the first. The clerk enters as much for the second. */
    const enter = async (names: (string | undefined)[], more?: Row) => {
      const party = await addParty(accounts, 'Debtor', more)
      const write = async (hd_name1?: string) => {
        const billHeader = { hd_type2: 'INV', hd_customer: party.no, hd_trandate: today(), hd_name1 }
        const billDetail = [lineOf(product, 1, 485.05)]
        await stored(sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail }))
      }
      for (const name of names) await write(name)
      const [first] = await party.open()
      await stored(party.keyedBy(colleague).receipt('485.05', [first!], { answers: '' }))
      const pay = async (answers: string) => party.receipt('485.05', [(await party.open()).at(-1)!], { answers })
      return { ...party, write, pay }
    }
    const tenant = await enter([undefined, undefined])
    // Both invoices were there when the colleague's receipt was entered, so its posting is higher
    // than that of the one to be paid now: the transfer may be the same.
    expect(await tenant.pay('')).toMatchObject({ status: 409, body: { question: 'isOtherMoney', needsYes: true } })
    await stored(tenant.pay('isOtherMoney=yes'))
    // What is invoiced since then, such as each day's bread, was not paid by that transfer. Nor is it asked about guests
    // who share a debtor: their invoices bear their names, or are paid at once.
    await tenant.write()
    await stored(tenant.pay(''))
    // Paying Ben's invoice finds a receipt that has settled Anna's. The invoices to be paid bear
    // exactly one name, it isn't among the settled ones, and the receipt is passed over.
    await stored((await enter(['Anna', 'Ben'])).pay(''))
    await stored((await enter([undefined, undefined], { dbtr_term: cod })).pay(''))
    // A property manager's invoices bear the names of his houses, the same ones each month.
    expect((await (await enter(['Lime Court 1', 'Lime Court 1'])).pay('')).status).toBe(409)
    const houses = await enter(['Lime Court 1', 'Lime Court 2', 'Lime Court 3'])
    // 970.10 is twice 485.05, for the two houses still open, and goes on account. The two invoices
    // bear two names, so `guest` stays empty and can't rule the receipt out.
    await stored(houses.keyedBy(colleague).receipt('970.10', [], { answers: '' }))
    const invoices = (await houses.open()).slice(0, 2)
    expect((await houses.receipt('970.10', invoices, { answers: '' })).status).toBe(409)
    // A journal's remark tells what it is for, not whose it is.
    const { journal, open, receipt, keyedBy } = await addParty(accounts, 'Debtor')
    for (const hd_desc1 of ['Rent May', 'Rent June']) await stored(journal('INV', '485.05', { hd_desc1 }))
    const [may, june] = await open()
    await stored(keyedBy(colleague).receipt('485.05', [may!], { answers: '' }))
    expect((await receipt('485.05', [june!], { answers: '' })).status).toBe(409)
  })

  it('asks two who share a login before a transfer that was entered on another day counts again', async () => {
    const payAgain = async (ago: number, isDeposit = false, isLater = true, caller = accounts) => {
      const { no, journal, open, receipt, keyedBy } = await addParty(accounts, 'Debtor')
      // Two invoices, so that 1349.05 is still owed after the first payment. Otherwise a deposit
      // would be asked about because it exceeds the debt, and the login would not be what is
      // tested.
      for (const garage of [1, 2]) await stored(journal('INV', '1349.05', { hd_desc1: `Garage ${garage}` }))
      const pay = async (days: number, enter = receipt) => {
        const paid = isDeposit ? [] : (await open()).slice(0, 1)
        return enter('1349.05', paid, { ra_receipt_date: addDays(today(), -days), answers: '' })
      }
      await stored(pay(4))
      // Makes the first entry a day old, past the 12 hours of `isEnteredApart`. Without it the
      // same user on the same device counts as one sitting.
      if (isLater)
        await rows(sql`update middle_receipt_ack set ra_sys_add_date = ra_sys_add_date - interval '1 day'
          where ra_dbcr_no = ${no}`)
      return (await pay(ago, keyedBy(caller).receipt)).status
    }
    // The same receipt date, and entered on another day: asked about, whether it pays an invoice
    // or goes on account.
    expect([await payAgain(4), await payAgain(4, true)]).toEqual([409, 409])
    // A couple has the same money in mind, he on the laptop and she on the tablet.
    const tablet = await test.signIn('accounts')
    // Nothing is made older here. The tablet is a second sign-in, so `isKeyedApart` asks because
    // the family of its session differs.
    expect([await payAgain(4, false, false, tablet), await payAgain(4, true, false, tablet)]).toEqual([409, 409])
    // Whoever has two transfers on one list sees both, and the next one bears another date.
    expect([await payAgain(4, false, false), await payAgain(0), await payAgain(0, true)]).toEqual([200, 200, 200])
  })

  it('asks before the transfer that has paid the last month pays the next one, which was invoiced since', async () => {
    const colleague = await test.signIn('admin')
    const [sales, product] = [await test.signIn('sales'), await openShop(test).addProduct()]
    const cod = await numberOf(accounts, 'Term', 'term_no', { term_code: 'COD' })
    // The former receipt has settled an invoice, and the new one was written after it. So of the
    // three ways that a receipt can count, only the one with the month between both invoices is
    // left.
    const payNext = async (daysApart: number, more?: Row) => {
      const { no, open, receipt, keyedBy } = await addParty(accounts, 'Debtor', more)
      const write = (ago: number) => {
        const billHeader = { hd_type2: 'INV', hd_customer: no, hd_trandate: addDays(today(), -ago) }
        return stored(
          sales.put('/api/BillHeader/TaxInvoice/Create', { billHeader, billDetail: [lineOf(product, 1, 599.05)] }),
        )
      }
      await write(daysApart)
      await stored(keyedBy(colleague).receipt('599.05', await open(), { ra_receipt_date: addDays(today(), -3) }))
      await write(0)
      return (await receipt('599.05', await open(), { answers: '' })).status
    }
    // With 28 days between them, today less 21 is not before the former invoice's day, and the
    // question comes, also where the terms are cash on delivery. With 7 days it is before that
    // day, and there is none.
    expect([await payNext(28), await payNext(28, { dbtr_term: cod }), await payNext(7)]).toEqual([409, 409, 200])
  })

  it('may be 0 where documents cancel each other out, and let them go again', async () => {
    const { journal, receipt, open, balance } = await addParty(accounts, 'Debtor', { dbtr_acc_active: 0 })
    for (const type of ['INV', 'CDN']) await stored(journal(type, '10.01'))
    const both = await open()
    // A 0 needs documents that add up to 0. Neither none at all nor one side alone does; 10.01 and
    // -10.01 together do.
    const refused = [receipt('0', []), receipt('0', both.slice(0, 1)), receipt('0', both.slice(1))]
    expect(await statuses(refused)).toEqual([400, 400, 400])
    const [{ ra_no }] = await stored(receipt('0', both))
    expect([await open(), await balance()]).toEqual([[], 0])
    await stored(receipt('0', [], { ra_no }))
    // Both come back just as they were listed before, though the receipt of 0 still exists. It
    // merely holds nothing any more.
    expect(await open()).toEqual(both)
  })

  it('moves to the day that it is given by a change', async () => {
    const { no, receipt } = await addParty(accounts, 'Debtor')
    const [{ ra_no }] = await stored(receipt('20.01'))
    const ra_receipt_date = addDays(today(), -5)
    await stored(receipt('20.01', [], { ra_no, ra_receipt_date }))
    // Exactly one active item, with the new day: the change has moved the item and left none
    // behind on the old day.
    expect(
      await rows(sql`select apar_transdate from debtor_detail where apar_active = 1 and apar_dbcr_no = ${no}`),
    ).toEqual([{ apar_transdate: ra_receipt_date }])
  })

  it('that takes money back is owed at once: who has sent a bad cheque gets no new term', async () => {
    const { receipt, open } = await addParty(accounts, 'Debtor')
    await stored(receipt('-20.01', [], { kind: 'CHQ' }))
    // The money paid back is a debt of 20.01 with no days left. An invoice written today would
    // have the debtor's term instead.
    expect(await open()).toMatchObject([{ total: 20.01, days_left: 0 }])
  })

  it('frees no credit before the day of its cheque', async () => {
    const { no, journal, receipt, open } = await addParty(accounts, 'Debtor', { dbtr_limit: 100 })
    const sales = await test.signIn('sales')
    const isOver = async (amount: number) =>
      (await stored(sales.get(`/api/checkCreditLimit/1/${no}/${today()}/${amount}/AR-BIL/INV/0`))).body.status
    await stored(journal('INV', '80.01'))
    const cheque = { kind: 'CHQ', ra_cheque_date: addDays(today(), 2) }
    const [{ ra_no }] = await stored(receipt('80.01', await open(), cheque))
    // The cheque is dated two days ahead, so the 80.01 still counts against the limit of 100
    // although the invoice is knocked off: 19.99 more is just within it, 20 is 0.01 over.
    expect([await isOver(19.99), await isOver(20)]).toEqual([0, 1])
    // Only a cheque waits for its day.
    const due = { ra_cheque_date: today() }
    for (const paid of [due, { ...due, ra_receipt_date: addDays(today(), -1) }, { kind: 'TRF' }]) {
      // What `paid` holds goes over the fields of `cheque`, so the transfer still carries the
      // future cheque date and must not wait for it. The invoice is let go of here and the money
      // lies on account, which leaves the same room: the full 100.
      await stored(receipt('80.01', [], { ...cheque, ra_no, ...paid }))
      expect([await isOver(100), await isOver(100.01)]).toEqual([0, 1])
    }
  })

  it('settles each invoice once when 32 clerks reach for the same ones', async () => {
    const { journal, receipt, open, balance } = await addParty(accounts, 'Debtor')
    for (let invoice = 0; invoice < 8; invoice++) await stored(journal('INV', '10'))
    const invoices = await open()
    // The eight invoices make four pairs, and `n % 4` lets eight requests reach for each pair at
    // one moment. One of each eight can win, which makes 4 stored and 28 refused. A pair settled
    // twice would leave the balance below 0.
    const answers = await statuses(
      Array.from({ length: 32 }, (_, n) => receipt('20', invoices.slice((n % 4) * 2).slice(0, 2))),
    )
    expect(answers.toSorted((a, b) => a - b)).toEqual([...Array(4).fill(200), ...Array(28).fill(409)])
    expect([await open(), await balance()]).toEqual([[], 0])
  })
})

describe('the cash book', () => {
  const entry = { hd_type2: 'BANK', hd_transdate: '2025-06-01', hd_amount: '100.01', hd_refno2: 'tyres' }
  // Sends a whole entry, as the form does when it is completed; a test gives only what differs.
  // The tax amount of 99 is not what the service posts: it works the tax out itself. Left
  // undefined, `answers` lets no question come.
  const complete = async (header: Row = {}, detail: Row = {}, notes_value?: string, answers?: string) =>
    accounts.put('/api/LedgerHeader/CashBook/Create', {
      lgHeader: {
        ...entry,
        hd_tax_group: await numberOf(accounts, 'TaxGroup', 'vat_no', { vat_code: 'TX8' }),
        ...header,
      },
      cashbookDetail: {
        bankcashAcc: await account('310-000'),
        expensesAcc: await account('910-200'),
        vatAmt: 99,
        ...detail,
      },
      notesValues: { notes_value },
      answers,
    })
  const listed = async (search: Row) => (await stored(accounts.post('/api/MiddleLedgerHeader/', search))).data.rows

  it('keeps an incomplete entry unnumbered and unposted until it is completed, once', async () => {
    const last = await counter('GL/BANK')
    const midLgHeader = { ...entry, hd_bank_acc: await account('310-000'), hd_tax_group: 0, hd_picture: png }
    const [{ hd_transno }] = await stored(accounts.put('/api/MiddleLedgerHeader/CashBook/Create', { midLgHeader }))
    expect(await listed({ hd_transno })).toMatchObject([{ hd_refno1: 'BTEMP', hd_picture: png }])
    // The debtors' and creditors' journals lie in the same table, but the cash book lists only its
    // own, of type GL. A list leaves the picture out, while the search for one entry above brings
    // it.
    expect((await listed({})).map((row: Row) => [row.hd_type1, row.hd_picture])).toEqual(
      Array(4).fill(['GL', undefined]),
    )

    const { no: hd_vat_dbcr } = await addParty(accounts, 'Creditor')
    const [done] = await stored(complete({ hd_refno1: 'BANK000001', hd_vat_dbcr }, { middleTransno: hd_transno }, png))
    // The sent "BANK000001" has been replaced by the next number. The incomplete entry had used
    // none: it was called "BTEMP" until now.
    expect(done.hd_refno1).toBe(numbered('BANK', last + 1))
    // The 100.01 includes 8% tax: 100.01 times 8 / 108 is 7.41 rounded, and 92.60 is left for the
    // expense. The tax is taken out of the amount, not added, so the bank pays exactly what was
    // typed.
    expect(await lastPosting()).toEqual({ '310-000': -100.01, '910-200': 92.6, '350-000': 7.41 })
    expect((await listed({})).map((row: Row) => row.hd_transno)).not.toContain(hd_transno)
    // Whoever looks for it finds it again, with all that was keyed.
    for (const search of [
      { hd_refno2: 'tyres' },
      { hd_transdate: '2025-06-01', limit: 5 },
      { hd_vat_dbcr },
      { q: done.hd_refno1 },
    ])
      expect(await listed(search)).toContainEqual(
        expect.objectContaining({ hd_transno, _display_hd_active: 'Completed', hd_amount: 100.01 }),
      )
    expect(await listed({ hd_transno })).toMatchObject([{ hd_picture: png, _display_hd_bank_acc: 'Bank' }])
    // The entry is completed already. A second time would post the same payment again under
    // another number.
    expect((await complete({}, { middleTransno: hd_transno })).status).toBe(409)
  })

  it('lets an incomplete entry that was keyed by mistake go by a 0, which nothing else takes', async () => {
    const midLgHeader = { ...entry, hd_bank_acc: await account('310-000'), hd_tax_group: 0 }
    const [{ hd_transno }] = await stored(accounts.put('/api/MiddleLedgerHeader/CashBook/Create', { midLgHeader }))
    const isOffered = async () => (await listed({ limit: 100 })).some((row: Row) => row.hd_transno === hd_transno)
    const change = (hd_amount: string) =>
      accounts.put('/api/MiddleLedgerHeader/CashBook/Update', {
        midLgHeader: { ...midLgHeader, hd_amount },
        cashbookDetail: { middleTransno: hd_transno },
      })
    // A 0 can only withdraw an entry that is there and still incomplete. It can neither begin one
    // nor be posted, not even by completing that very entry.
    const nothing = { hd_amount: '0' }
    expect(
      await statuses([
        accounts.put('/api/MiddleLedgerHeader/CashBook/Create', { midLgHeader: { ...midLgHeader, ...nothing } }),
        complete(nothing),
        complete(nothing, { middleTransno: hd_transno }),
      ]),
    ).toEqual([400, 400, 400])
    expect(await isOffered()).toBe(true)
    await stored(change('0'))
    // It is gone from the list but not from the table: searched for by its number it is still
    // found, and an amount brings it back.
    expect([await isOffered(), (await listed({ hd_transno }))[0].hd_amount]).toEqual([false, 0])
    await stored(change('7.05'))
    expect(await isOffered()).toBe(true)
    await stored(change('0'))
  })

  it('makes no new entry of an incomplete one unasked: what was paid last week would be lost', async () => {
    const midLgHeader = { ...entry, hd_bank_acc: await account('310-000'), hd_tax_group: 0 }
    const [{ hd_transno }] = await stored(accounts.put('/api/MiddleLedgerHeader/CashBook/Create', { midLgHeader }))
    const cashbookDetail = { middleTransno: hd_transno }
    const change = (changed: Row, answers = '') =>
      accounts.put('/api/MiddleLedgerHeader/CashBook/Update', {
        midLgHeader: { ...midLgHeader, ...changed },
        cashbookDetail,
        answers,
      })
    const next = { hd_transdate: '2025-06-08', hd_amount: '93.05' }
    const question = { status: 409, body: { question: 'isCorrection', needsYes: true } }
    // A later day on a stored entry looks like the next payment typed over the last one.
    // Completing it asks the same as changing it, since both would overwrite what was noted.
    expect(await change(next)).toMatchObject(question)
    expect(await complete(next, cashbookDetail, undefined, '')).toMatchObject(question)
    expect(await listed({ hd_transno })).toMatchObject([{ hd_amount: 100.01 }])
    // The bill of what was only estimated has come.
    await stored(change({ hd_amount: '98.05', hd_refno2: 'T-77' }))
    await stored(change(next, 'isCorrection=yes'))
    // Nothing is asked here, though `answers` is empty: the yes has stored the new day and amount,
    // so completing changes neither.
    await stored(complete(next, cashbookDetail, undefined, ''))
  })

  it('asks who enters what a colleague has noted already: it would be spent twice', async () => {
    const paid = { ...entry, hd_transdate: '2025-06-12', hd_amount: '84.05', answers: '' }
    // Notes an incomplete entry. `answers` is taken out of the fields because it is sent beside
    // the entry, not in it.
    const note = async (caller: Caller, { answers, ...sent }: Row) => {
      const midLgHeader = { ...sent, hd_bank_acc: await account('310-000'), hd_tax_group: 0 }
      return caller.put('/api/MiddleLedgerHeader/CashBook/Create', { midLgHeader, answers })
    }
    const admin = await test.signIn('admin')
    // One clerk pays the same twice a day.
    for (const hd_desc1 of ['there', 'back']) await stored(note(admin, { ...paid, hd_desc1 }))
    const question = { status: 409, body: { question: 'isOtherPayment', needsYes: true } }
    expect(await note(accounts, paid)).toMatchObject(question)
    // Two may share a login.
    expect(await note(await test.signIn('admin'), paid)).toMatchObject(question)
    // Now even the one who noted them is asked, as his entries are of another day. He is asked
    // when noting and, below, when completing, so neither way leads past it.
    await rows(sql`update middle_ledger_header set hd_sys_add_date = hd_sys_add_date - interval '1 day'
      where hd_transdate = ${paid.hd_transdate}`)
    expect(await note(admin, paid)).toMatchObject(question)
    expect(await complete(paid, {}, undefined, '')).toMatchObject(question)
    // Whoever enters the slip of an evening is asked about what its payer has noted after midnight, but not about a fare
    // that costs as much the next day.
    const enterSlip = () => note(accounts, { ...paid, hd_transdate: '2025-06-11' })
    // Sets when the notes of this day were entered, by a clock 8 hours ahead of UTC. The notes are
    // dated the 12th and the slip the 11th, so the time alone decides whether they belong to the
    // same evening.
    const noteAt = (time: string) =>
      rows(sql`update middle_ledger_header set hd_sys_add_date = ${`${paid.hd_transdate} ${time}+08`}
        where hd_transdate = ${paid.hd_transdate}`)
    await noteAt('00:40')
    expect(await enterSlip()).toMatchObject({ body: { question: 'isOtherPayment', values: { day: '12/06/2025' } } })
    await noteAt('09:40')
    await stored(enterSlip())
    for (const other of [{ hd_amount: '84' }, { answers: 'isOtherPayment=yes' }, { hd_transdate: '2025-06-13' }])
      await stored(note(accounts, { ...paid, ...other }))
    // A fare costs as much each time.
    await stored(note(accounts, { ...paid, hd_desc1: 'home' }))
  })

  it('asks who enters the same words twice for a day, also for what is paid each week', async () => {
    const pay = (day: number, hd_desc1: string, answers = '') =>
      complete({ hd_transdate: `2025-07-${day}`, hd_amount: '640.05', hd_refno2: '', hd_desc1 }, {}, undefined, answers)
    for (const [day, words] of [
      [12, 'Wages Ali'],
      [12, 'Wages Bala'],
      [12, ''],
      [12, ''],
      [19, 'Wages Ali'],
    ] as const)
      await stored(pay(day, words))
    const question = { status: 409, body: { question: 'isOtherPayment', values: { description: 'Wages Ali' } } }
    // Neither the small letter nor the second space makes other words. The same wages a week
    // earlier brought no question, as they were for another day, and nor did two entries without
    // any words.
    expect(await pay(19, 'wages  Ali')).toMatchObject(question)
    // Two lorries fill up for the same amount: whoever has said so once isn't asked at each slip.
    await stored(pay(19, 'Wages Ali', 'isOtherPayment=yes'))
    // After the yes there are two alike on the 19th, and this is taken as usual: neither a third
    // there nor two on the 26th are asked about.
    for (const day of [19, 26, 26]) await stored(pay(day, 'Wages Ali'))
    // Nor is who has entered several such slips of a day, of whatever amounts.
    await stored(complete({ hd_transdate: '2025-07-12', hd_amount: '80', hd_refno2: '', hd_desc1: 'Diesel' }))
    for (const words of ['Diesel', 'diesel']) await stored(pay(12, words))
  })

  it('takes money from one bank or cash account to another, without a tax', async () => {
    const [bank, cash] = [await account('310-000'), await account('320-000')]
    const where = encodeURIComponent(JSON.stringify({ acct_no: { $ne: cash } }))
    const { data } = await stored(accounts.get(`/api/Account/ExpensesAccCode/?where=${where}`))
    const offered = data.map((row: Row) => row.acct_no)
    expect([offered.includes(bank), offered.includes(cash)]).toEqual([true, false])
    const sent = { bankcashAcc: cash, expensesAcc: bank }
    // The first sends no tax group, the second leaves the default one with tax in place. Both post
    // the whole 100.01 on the two accounts without a line for tax: nothing is bought when money is
    // moved.
    for (const tax of [{ hd_tax_group: 0 }, {}]) {
      await stored(complete({ hd_type2: 'CASH', ...tax }, sent))
      expect(await lastPosting()).toEqual({ '320-000': -100.01, '310-000': 100.01 })
    }
    // From the cash box to the cash box would post both sides to one account and move nothing.
    expect((await complete({ hd_type2: 'CASH' }, { ...sent, expensesAcc: cash })).status).toBe(400)
  })

  it('asks who enters from the other side what has moved already: the cash box would lack it', async () => {
    const [bank, cash] = [await account('310-000'), await account('320-000')]
    // The sign gives the direction: minus 512.05 from cash to bank is the same move as 512.05 from
    // bank to cash, seen from the other account.
    const move = (from: number, to: number, hd_amount: string, hd_transdate: string, answers = '') =>
      complete(
        { hd_type2: from === cash ? 'CASH' : 'BANK', hd_amount, hd_transdate },
        { bankcashAcc: from, expensesAcc: to },
        undefined,
        answers,
      )
    await stored(move(bank, cash, '512.05', '2025-06-13'))
    const question = { status: 409, body: { question: 'isOtherMove', needsYes: true } }
    // The same move, written from the cash box with a minus. It is recognised on the same day and
    // three days later, but a week later, on the 20th, it counts as a new one.
    for (const day of ['2025-06-13', '2025-06-16'])
      expect(await move(cash, bank, '-512.05', day)).toMatchObject(question)
    // What goes back in the evening, and next week's float, are other money.
    await stored(move(cash, bank, '512.05', '2025-06-13'))
    await stored(move(cash, bank, '-512.05', '2025-06-20'))
    await stored(move(cash, bank, '-512.05', '2025-06-13', 'isOtherMove=yes'))
  })

  it('asks who pays out of the income: takings typed without their minus would lower it', async () => {
    const enter = async (hd_amount: string, answers: string) =>
      complete({ hd_amount }, { expensesAcc: await account('500-000') }, undefined, answers)
    // A plus pays out, and 500-000 is the account that invoices are credited to. So a plus there
    // takes income away, which is asked about, while the minus brings takings in and isn't.
    expect(await enter('47.35', '')).toMatchObject({ status: 409, body: { question: 'isPaidOut', needsYes: true } })
    await stored(enter('-47.35', ''))
    await stored(enter('47.35', 'isPaidOut=yes'))
  })

  it('asks who pays out what a customer has to get for his returned goods: his credit would stay, to be paid again', async () => {
    const pay = async (hd_amount: string, answers = '') =>
      complete({ hd_amount }, { expensesAcc: await account('510-000') }, undefined, answers)
    // An unusual amount, so that no other test's credit is as large by chance. The question needs
    // a customer who has to get exactly this: 0.05 more or 1 less finds nobody.
    await stored((await addParty(accounts, 'Debtor')).journal('CDN', '99249.05'))
    expect(await pay('99249.05')).toMatchObject({ status: 409, body: { question: 'isOtherRefund', needsYes: true } })
    await stored(pay('99249.05', 'isOtherRefund=yes'))
    // Nobody has just so much to get, though somebody may have more; and what is received pays nobody back.
    for (const amount of ['99249.10', '99248.05', '-99249.05']) await stored(pay(amount))
  })

  it('asks who pays a customer back what the cash book has paid out, unless that was taken back, and the other way round', async () => {
    const pay = async (hd_amount: string, answers?: string) =>
      complete({ hd_amount, hd_transdate: today() }, { expensesAcc: await account('510-000') }, undefined, answers)
    const guest = await addParty(accounts, 'Debtor')
    const payBack = (amount: string, answers = '') => guest.receipt(amount, [], { answers })
    await stored(pay('1480.35'))
    // `demandOtherPayout` finds the cash book's entry of the same size within its 27 days. With a
    // plus it returns at once, and 1480.30 finds no equal entry: those are the next two.
    expect(await payBack('-1480.35')).toMatchObject({
      status: 409,
      body: { question: 'isOtherPayout', needsYes: true },
    })
    for (const amount of ['1480.35', '-1480.30']) await stored(payBack(amount))
    // This receipt is newer than the cash book's entry, so it explains it. From now on that entry
    // no longer counts, and the next customer's equal refund passes unasked.
    await stored(payBack('-1480.35', 'isOtherPayout=yes'))
    await stored((await addParty(accounts, 'Debtor')).receipt('-1480.35', [], { answers: '' }))
    await stored(pay('-1480.35'))
    // The yes answers another question, about the guest's own equal refund before. That the
    // request goes through shows that `isOtherPayout` isn't asked: the minus entry has taken the
    // cash book's payment back.
    await stored(payBack('-1480.35', 'isOtherMoney=yes'))
    // Nor does the cash book pay out what a receipt has.
    expect(await pay('1480.30', '')).toMatchObject({ status: 409, body: { question: 'isOtherPayout', needsYes: true } })
    // The question before this came from `demandOtherReceipt`, which found the receipt of
    // -1480.30. No receipt has paid back 1480.40.
    await stored(pay('1480.40', ''))
  })

  it('asks a clerk who pays a supplier here, or is paid by him, although his account has it: it would stay owed', async () => {
    const [baker, miller] = [await addParty(accounts, 'Creditor'), await addParty(accounts, 'Creditor')]
    await stored(miller.journal('INV', '70.05'))
    const pay = (creditor: { no: number }, answers?: string, header: Row = {}, detail: Row = {}) =>
      complete({ hd_vat_dbcr: creditor.no, ...header }, detail, undefined, answers)
    const before = await counter('GL/BANK')
    const question = { question: 'isFurtherMoney', needsYes: true }
    // A "no" is no answer that lets it pass: it brings the same question as none at all. The
    // counter is compared afterwards, as the question has to come before a number is taken.
    for (const answers of ['', 'isFurtherMoney=no'])
      expect(await pay(miller, answers)).toMatchObject({ status: 409, body: question })
    expect(await counter('GL/BANK')).toBe(before)
    await stored(pay(miller, 'isFurtherMoney=yes'))
    // A bonus that is paid out would be taken off the next bill, too.
    await stored(baker.journal('CDN', '9.05'))
    // The other direction: the baker's account says that he owes 9.05, and here it comes in
    // through the cash book. His account would still have it and take it off again.
    expect(await pay(baker, '', { hd_amount: '-9.05' })).toMatchObject({ status: 409, body: question })
    // What comes back while bills are open, or only changes its place, pays none; nor does a program wait for a question.
    await stored(pay(miller, '', { hd_amount: '-5.01' }))
    await stored(pay(miller, '', {}, { expensesAcc: await account('320-000') }))
    await stored(pay(miller))
    await stored(pay(baker, ''))
    // Entries of the cash book name the supplier but don't touch his account. Both balances are
    // what the journals made them, even after the ones that were confirmed, which is why the
    // question is needed.
    expect([await miller.balance(), await baker.balance()]).toEqual([70.05, -9.05])
  })

  it('works the tax of an incomplete entry out anew when its amount or its group changes', async () => {
    const groupOf = (vat_code: string) => numberOf(accounts, 'TaxGroup', 'vat_no', { vat_code })
    const first = { ...entry, hd_bank_acc: await account('310-000'), hd_tax_group: await groupOf('TX8') }
    const [{ hd_transno }] = await stored(
      accounts.put('/api/MiddleLedgerHeader/CashBook/Create', { midLgHeader: first }),
    )
    const taxes = []
    // The changes add up in `first`: the third still has the 50.01 of the second. The taxes are
    // 7.41 of 100.01, 3.70 of 50.01, each at 8 / 108, and 0 for the exempt group.
    for (const changed of [{}, { hd_amount: '50.01' }, { hd_tax_group: await groupOf('EP') }]) {
      Object.assign(first, changed)
      const sent = { midLgHeader: first, cashbookDetail: { middleTransno: hd_transno } }
      await stored(accounts.put('/api/MiddleLedgerHeader/CashBook/Update', sent))
      taxes.push((await listed({ hd_transno }))[0].hd_vat_amt)
    }
    expect(taxes).toEqual([7.41, 3.7, 0])
  })

  it('takes no tax from an amount that is exempt, whatever rate was left in its group', async () => {
    const hd_tax_group = await numberOf(accounts, 'TaxGroup', 'vat_no', { vat_code: 'EP' })
    const setRate = (vat_rate: number) => accounts.put(`/api/TaxGroup/${hd_tax_group}`, { vat_rate })
    await stored(setRate(6))
    const { data } = await stored(accounts.get(`/api/vatOptions/TaxGroup?pk=${hd_tax_group}`))
    // The group has a stored rate of 6, but what the form is offered is 0. The posting must agree
    // with it: two lines and no tax.
    expect(data[0]).toMatchObject({ vat_no: hd_tax_group, vat_rate: 0 })
    await stored(complete({ hd_tax_group }))
    expect(await lastPosting()).toEqual({ '310-000': -100.01, '910-200': 100.01 })
    // The company is shared by the tests, so the rate is set back.
    await stored(setRate(0))
  })

  it('takes no control account, no cash account for the bank and no tax on sales', async () => {
    const offered = (await stored(accounts.get('/api/Account/ExpensesAccCode/'))).data.map((row: Row) => row.acct_code)
    // Filters the short list and not the offered one, so the result has a fixed order and other
    // accounts don't matter. The control accounts 300-000 and 400-000 are missing from it: they
    // are posted to through debtors and creditors.
    expect(['300-000', '310-000', '400-000', '910-200'].filter((code) => offered.includes(code))).toEqual([
      '310-000',
      '910-200',
    ])
    expect(
      await statuses([
        complete({}, { expensesAcc: await account('300-000') }),
        complete({}, { bankcashAcc: await account('320-000') }),
        complete({ hd_tax_group: await numberOf(accounts, 'TaxGroup', 'vat_no', { vat_code: 'ST5' }) }),
        complete({ hd_tax_group: 0 }),
        complete({ hd_type2: 'GOLD' }),
      ]),
    ).toEqual(Array(5).fill(400))
  })
})

describe('a claim', () => {
  // Always sends an amount of 999. A claim for goods must ignore it, while one for an amount takes
  // it.
  const claim = (caller: Caller, fields: Row) =>
    caller.put('/api/MiddleClaimMemo/Create/New', { cm_reason: 1, cm_remark: 'Torn', cm_amount: '999', ...fields })

  it('credits goods that he never bought at the debtor’s price with tax, and only returned ones come back', async () => {
    const sales = await test.signIn('sales')
    const debtor = await addParty(accounts, 'Debtor', { dbtr_price_category: 7 })
    await rows(sql`update productmst set "prdt_price_F" = 3.335 where prdt_no = 2`)
    const moved = async () =>
      (await rows(sql`select sum(move_qty) from merc_movement where move_product_no = 2`))[0]!.sum
    const before = (await moved()) as number
    // Three pieces at 3.335 make 10.005, and with tax each claim credits 10.51. Both together give
    // -21.02. The sent price of 1 and amount of 999 play no part. The stock rises by 3 and not by
    // 6, since the damaged pieces don't come back.
    for (const cm_type of ['RTN', 'DMG'])
      await stored(claim(sales, { cm_type, cm_debtor: debtor.no, cm_product_no: 2, cm_qty: '3', cm_price: 1 }))
    expect([await debtor.balance(), await moved()]).toEqual([-21.02, before + 3])
    const listedOn = async (date: string) =>
      (await stored(sales.get(`/api/ClaimMemoListing/?dbtr_no=${debtor.no}&date=${date}`))).data
    const data = await listedOn('')
    expect(data).toMatchObject([
      { list_name1: 'Damaged Goods', qty_amt: '3 / 10.51' },
      { list_name1: 'Goods Returned' },
    ])
    // By its own day the claim is found again, unchanged, and another day gives an empty list
    // instead of all.
    expect([(await listedOn(data[0].hd_trandate))[0], await listedOn('2020-01-01')]).toEqual([data[0], []])
  })

  it('for an amount needs the credit note’s right', async () => {
    const debtor = await addParty(accounts, 'Debtor')
    const fields = { cm_type: 'RBT', cm_debtor: debtor.no, cm_qty: '' }
    // Two logins lack the right, and that is told before the fields matter: 403. Accounts may, but
    // neither with an unknown reason nor for returned goods without a product: 400. Only the last
    // one is stored.
    expect(
      await statuses([
        claim(await test.signIn('sales'), fields),
        claim(await test.signIn('reader'), fields),
        claim(accounts, { ...fields, cm_reason: 999 }),
        claim(accounts, { ...fields, cm_type: 'RTN', cm_qty: '1' }),
        claim(accounts, fields),
      ]),
    ).toEqual([403, 403, 400, 400, 200])
    const { data } = await stored(accounts.get(`/api/DirectRefundListing/?dbtr_no=${debtor.no}`))
    expect(data).toMatchObject([{ list_name1: 'Rebate', apar_amount: 999, apar_desc1: 'Torn' }])
  })
})

it('finds each document by the number that its paper bears, whatever day is asked for', async () => {
  const [debtor, creditor] = [await addParty(accounts, 'Debtor'), await addParty(accounts, 'Creditor')]
  const [receipt] = await stored(debtor.receipt('5.05', [], { kind: 'CHQ', ra_cheque_refno2: `CQ-${debtor.code}` }))
  // The day asked for is years before the receipt. A number, whether the receipt's own or its
  // cheque's, has to win over it, or whoever holds the paper would not find what is there. The
  // party's code in the number keeps it from matching another one.
  for (const number of [{ ra_post_ref: receipt.ra_post_ref }, { ra_cheque_refno2: `CQ-${debtor.code}` }]) {
    const asked = { ...number, ra_receipt_date: '2020-01-01' }
    const { data } = await stored(accounts.post('/api/MiddleReceiptAck/', asked))
    expect(data.rows).toMatchObject([{ ra_no: receipt.ra_no }])
  }
  for (const [side, party] of [
    ['Debtor', debtor],
    ['Creditor', creditor],
  ] as const) {
    const [{ hd_transno, hd_refno1 }] = await stored(party.journal('INV', '3.05', { hd_refno2: `PO-${party.code}` }))
    // "po-" finds what was stored as "PO-": capitals don't matter. The own number is asked for
    // together with the party.
    for (const number of [`hd_refno1=${hd_refno1}&hd_vat_dbcr=${party.no}`, `hd_refno2=po-${party.code}`]) {
      const { data } = await stored(accounts.get(`/api/${side}JournalListing/?hd_transdate=2020-01-01&${number}`))
      expect(data).toMatchObject([{ hd_transno }])
    }
  }
  const claim = { cm_type: 'RBT', cm_debtor: debtor.no, cm_amount: '1', cm_reason: 1, cm_remark: 'Torn' }
  const [{ reference }] = await stored(accounts.put('/api/MiddleClaimMemo/Create/New', claim))
  const claims = await stored(accounts.get(`/api/DirectRefundListing/?date=2020-01-01&reference=${reference}`))
  expect(claims.data).toMatchObject([{ reference, apar_amount: 1 }])

  const bill = {
    hd_doc: 'AP-BIL',
    hd_type1: 'AP',
    hd_type2: 'PINV',
    hd_customer: creditor.no,
    hd_store: 1,
    hd_trandate: today(),
  }
  const details = [{ dt_prdcode: 1, dt_qty: 1, dt_price: 7.35 }]
  const admin = await test.signIn('admin')
  const [{ hd_refno }] = await stored(
    admin.put('/api/BulkCreate/BillHeader', [{ ...bill, hd_yourno: 'HT/77', details }]),
  )
  const span = { crdt_no: creditor.no, date_from: today(), date_to: today() }
  // The supplier's number, in small letters, and our own both lead to the same bill, in the
  // listing of transactions as in that of products. What is shown is the supplier's number, as his
  // paper bears it.
  for (const number of ['ht/77', hd_refno]) {
    const listing = await stored(
      accounts.post('/api/Creditor/Search/CreditorTransactionListing', { ...span, APAR_REFNO1: number }),
    )
    const products = await stored(
      accounts.post('/api/Creditor/Search/CreditorProductPurchased', { ...span, hd_refno: number }),
    )
    expect([listing.data.rows, products.data]).toMatchObject([[{ apar_refno1: 'HT/77' }], [{ hd_refno: 'HT/77' }]])
  }
})

it('keeps the accounts that postings name, and whatever has a balance', async () => {
  const debtor = await addParty(accounts, 'Debtor')
  await stored(debtor.journal('INV', '1'))
  // What a posting points to can neither get another code nor be deleted, nor can a debtor who
  // owes something. A new name for an account changes no reference, and is the one request that
  // passes.
  expect(
    await statuses([
      accounts.put(`/api/Account/${await account('530-000')}`, { acct_code: '530-999' }),
      accounts.delete(`/api/Account/${await account('610-000')}`),
      accounts.delete(`/api/Account/${await account('910-000')}`),
      accounts.delete(`/api/Debtor/${debtor.no}`),
      accounts.put(`/api/Account/${await account('500-000')}`, { acct_name1: 'Turnover' }),
    ]),
  ).toEqual([409, 409, 409, 409, 200])
})

it('books cash as cash, whatever language its receive type is called in', async () => {
  const admin = await test.signIn('admin')
  const cash = await numberOf(admin, 'ListItem', 'list_id', { list_type: 'receive_type', list_code: 'CSH' })
  const path = `/api/ListItem/${cash}`
  const added = { list_type: 'receive_type', list_code: 'WALLET', list_name1: '电子钱包' }
  // For a receive type, the remark is what says where the money goes, so it must be a word that
  // the service knows: a foreign or an empty one is refused, also for a new type. The name is
  // free, a new type may come without a remark, and other lists may have any.
  expect(
    await statuses([
      admin.put(path, { list_name1: '现金', list_remark: '现金' }),
      admin.put(path, { list_remark: '' }),
      admin.put(path, { list_name1: '现金', list_remark: 'Cash' }),
      admin.put('/api/ListItem/', { ...added, list_remark: '转账' }),
      admin.put('/api/ListItem/', added),
      admin.put('/api/ListItem/', { ...added, list_type: 'claim_memo_acc', list_remark: '客户要求' }),
    ]),
  ).toEqual([400, 400, 200, 400, 200, 200])
  await stored((await addParty(accounts, 'Debtor')).receipt('129.50', [], { kind: 'CSH' }))
  // The type has a new name by now, and its remark "Cash" still leads to 320-000.
  expect(await lastPosting()).toEqual({ '300-000': -129.5, '320-000': 129.5 })
})

it('moves the money of a corrected receipt from where it is, whatever its former type means by now', async () => {
  const admin = await test.signIn('admin')
  const type = { list_type: 'receive_type', list_code: 'VAN', list_name1: 'Van Collection', list_remark: 'Cash' }
  const { list_id } = await stored(admin.put('/api/ListItem/', type))
  const { receipt } = await addParty(accounts, 'Debtor')
  const [{ ra_no }] = await stored(receipt('50.05', [], { kind: 'VAN' }))
  // The receipt was entered while the type meant cash. From here on the same type means a
  // transfer, but the money of that receipt still lies in the cash box.
  await stored(admin.put(`/api/ListItem/${list_id}`, { list_remark: 'Transfer' }))
  const moneyIn = []
  for (const [kind, amount] of [
    ['VAN', '50.10'],
    ['TRF', '50.10'],
    ['CSH', '50.10'],
    ['VAN', '50.10'],
  ] as const) {
    await stored(receipt(amount, [], { kind, ra_no }))
    moneyIn.push(Object.keys(await lastPosting()).find((code) => code !== '300-000'))
  }
  // The same type gives two results. First it is unchanged on the receipt, so the new amount stays
  // with the cash account. After the receipt has been a transfer and cash again, the type is
  // chosen anew and leads to 310-000, as it means by now.
  expect(moneyIn).toEqual(['320-000', '310-000', '320-000', '310-000'])
})

it('saves the form of a counter that has gone on counting, but no format that numbers nothing', async () => {
  const path = '/api/RefNoStat/GL/CASH/ALL/999999'
  const last = await counter('GL/CASH')
  const save = (format: string) => accounts.put(path, { sref_flag_custom: 1, sref_custom_format: format })
  // A format without `{RUNNUM}` would give the same text to every document, and is refused. The
  // other is stored, and the count must be the same afterwards as before.
  expect(await statuses([save('C{YY}'), save('C{YY}-{RUNNUM}')])).toEqual([400, 200])
  expect((await stored(accounts.get(path))).sref_cur).toBe(last)
  await stored(accounts.put(path, { sref_flag_custom: 0 }))
})

it('raises a counter, as after a restore, but never sets it back', async () => {
  const admin = await test.signIn('admin')
  const { receipt } = await addParty(accounts, 'Debtor')
  const last = await counter('AR/REC')
  // Both requests succeed, but the second, which would go back by 40, has no effect: the next
  // receipt gets `last + 41`. A counter set back would give numbers that are in use.
  for (const sref_cur of [last + 40, last]) await stored(admin.put('/api/RefNoStat/AR/REC/ALL/0', { sref_cur }))
  expect((await stored(receipt('1.05')))[0].ra_post_ref).toBe(numbered('REC', last + 41))
})

it('keeps the books of a company that has only just registered, from number one', async () => {
  const { service } = test
  const registered = { custId: 'NEW', name: 'Newcomer', timeZone: 'Asia/Bangkok', isPublic: false }
  const company = await beginCompany(service, registered)
  await finishCompany(service, company)
  const saved = await asService(service, company, async (call) => {
    // The new company has no parties yet, so a debtor is written straight into the table. The
    // three saves below name him by this 1.
    await call.db.run(sql`insert into debtormst (dbtr_no, dbtr_code) values (1, 'A')`)
    const { saveClaimMemo, saveReceiptAcknowledge } = accCashBookHandlers
    const journal = { hd_type1: 'AR', hd_type2: 'INV', hd_vat_dbcr: 1, hd_transdate: today(), hd_amount: '9.99' }
    const receipt = { ra_type: 1, ra_dbcr_no: 1, ra_receipt_date: today(), ra_receipt_amount: '9' }
    const { write, item } = await createJournal(call, 'AR', journal)
    return [
      await write(call.db, [item]),
      await saveClaimMemo(call, { cm_type: 'PRC', cm_debtor: 1, cm_amount: '.99', cm_reason: 1, cm_remark: 'Odd' }),
      await saveReceiptAcknowledge(call, { ...receipt, ra_reserve: '1-INV=9.99;2-CN=0.99;' }),
    ].flat()
  })
  expect(saved[2]).toMatchObject({ ra_post_ref: 'REC000001', ra_reserve_reference: 'INV000001, CDN000001' })
  // Checks the books of this company by name, as it isn't the one that the other tests work in.
  await expectBooksInOrder(test, 'Newcomer')
})
