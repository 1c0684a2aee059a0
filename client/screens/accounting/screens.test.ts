import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { addDays, showDay } from '../../../common/rules/businessDays.ts'
import { modalHelper, modals } from '../../core/modals.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import type { ScreenClass } from '../../core/registry.ts'
import { entityResource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { route } from '../../core/router.ts'
import { observeScreen, type Screen, type ScreenContext } from '../../core/screen.ts'
import { today as clientToday } from '../../forms/dates.ts'
import { noteEdit } from '../../forms/edits.ts'
import { keepTyped } from '../../forms/typedTexts.ts'
import { failed, hintOf } from '../../forms/validation.ts'
import { findAction } from '../../resources/byName.ts'
import { addParty, changesBetween, numberOf, snapshotOf, stored, today } from '../../testing/bookkeeping.ts'
import { openShop, sql } from '../../testing/openShop.ts'
import { withRealService } from '../../testing/withRealService.ts'
import DocumentEntryCtrl from '../sales/DocumentEntryCtrl.ts'
import AgingCtrl from './AgingCtrl.ts'
import AgingMonthCtrl from './AgingMonthCtrl.ts'
import CashBookCtrl from './CashBookCtrl.ts'
import ClaimMemoCtrl from './ClaimMemoCtrl.ts'
import JournalCtrl from './JournalCtrl.ts'
import KnockOffInvoiceModalCtrl from './KnockOffInvoiceModalCtrl.ts'
import ReceiptAcknowledgeCtrl from './ReceiptAcknowledgeCtrl.ts'
import ReceiptAcknowledgeListingCtrl from './ReceiptAcknowledgeListingCtrl.ts'
import TypeSlideCtrl from './TypeSlideCtrl.ts'
import { readListItems } from './typeSlides.ts'

vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

const tooLong = 'x'.repeat(51)

const opened: Screen[] = []
afterEach(() => {
  for (const screen of opened.splice(0)) screen.close()
  modalHelper.close()
  vi.useRealTimers()
})

/** Opens a screen at a path with these keys behind it; a list gets a grid that only searches. */
async function open<Class extends ScreenClass>(
  Ctrl: Class,
  base: string,
  params: Record<string, string | number> = {},
  more: Partial<ScreenContext> = {},
) {
  const texts = Object.fromEntries(Object.entries(params).map(([key, value]) => [key, String(value)]))
  const path = [base, ...Object.values(texts)].join('/')
  location.hash = `#${path}`
  const screen: any = observeScreen(
    new Ctrl({ path, params: texts, keys: Object.keys(texts), member: 'Debtor', ...more }),
  )
  screen.register(screen.tableConfig?.tName, {
    awaitPermission() {},
    setPermission() {},
    awaitSearch() {},
    search: (values = {}) => screen.search(values),
  })
  opened.push(screen)
  await screen.open()
  return screen as InstanceType<Class>
}

/** Signs the clerk in, who has a new debtor with these journals. */
async function addDebtor(...journals: (readonly [type: string, amount: string])[]) {
  await real.signIn('accounts')
  const debtor = await addParty(await real.test.signIn('accounts'), 'Debtor')
  for (const [type, amount] of journals) await stored(debtor.journal(type, amount))
  return debtor
}

describe('a receipt', () => {
  const path = '/Accounting/Transaction/ReceiptAcknowledge'
  const slideOf = (opener: Screen) => open(KnockOffInvoiceModalCtrl, path, {}, { opener })
  async function begin(debtor_selectbox: number, amount_textbox: string) {
    const entry = await open(ReceiptAcknowledgeCtrl, path)
    entry.selectType((await readListItems('receive_type'))[1]!)
    Object.assign(entry.row, { debtor_selectbox, amount_textbox, desc_textarea: 'Paid' })
    return entry
  }

  it('counts in cents, and a credit note leaves the money received alone', async () => {
    const debtor = await addDebtor(['INV', '0.10'], ['INV', '30.20'], ['CDN', '30'])
    const entry = await begin(debtor.no, '.29')
    const slide = await slideOf(entry)
    for (const document of slide.invoiceList!) slide.knockOff(document, true)
    await slide.save('save')
    expect(notices.current?.text).toBe('Knock-off amount exceed keyed in amount!')
    entry.row.amount_textbox = '.3'
    await slide.save('save')
    expect([notices.current?.text, await debtor.open(), await debtor.balance()]).toEqual(['Record saved.', [], 0])
  })

  it('keeps what was typed when another clerk was quicker, and makes room for the next receipt though its print fails', async () => {
    const debtor = await addDebtor(['INV', '10'], ['INV', '20'])
    const entry = await begin(debtor.no, '')
    const slide = await slideOf(entry)
    const [first, second] = slide.invoiceList!
    for (const document of [first!, second!]) slide.knockOff(document, true)
    await stored(debtor.receipt('10', [first!]))
    await slide.save('print')
    expect([notices.current?.text, entry.isSaving]).toEqual([expect.stringContaining('No longer open'), false])

    slide.knockOff(first!, false)
    const { entry: former } = route
    await slide.save('print')
    expect([notices.current?.text, await debtor.balance(), route.entry, location.hash]).toEqual([
      expect.stringMatching(/^REC\d+ Record saved\. Device not supported\./),
      0,
      former + 1,
      expect.not.stringMatching(/\d$/),
    ])
  })

  it('keeps its knock-off when the slide is left by "Back", but not another debtor’s', async () => {
    const [debtor, other] = [await addDebtor(['INV', '10.01'], ['INV', '20']), await addDebtor(['INV', '5'])]
    const entry = await begin(other.no, '10.01')
    for (const { no } of [other, debtor]) {
      entry.row.debtor_selectbox = no
      entry.changed('debtor_selectbox')
      expect(entry.knockOff).toEqual([])
      const slide = await slideOf(entry)
      slide.knockOff(slide.invoiceList![0]!, true)
      slide.closeReceiptAcknowledgeModal()
    }
    expect(Object.values((await slideOf(entry)).newObject)).toEqual([true])
    await entry.save('save')
    expect((await debtor.open()).map(({ total }) => total)).toEqual([20])
  })

  it('goes on settling what it did when its debtor is emptied or mistaken, and then chosen again', async () => {
    const [debtor, other] = [await addDebtor(['INV', '10.01'], ['INV', '20']), await addDebtor(['INV', '5'])]
    const [{ ra_no }] = await stored(debtor.receipt('30.01', await debtor.open(), { ra_description: 'Paid' }))
    const entry = await open(ReceiptAcknowledgeCtrl, path, { ra_no })
    for (const [no, amount] of [
      [null, '0.00'],
      [other.no, '0.00'],
      [debtor.no, '30.01'],
    ] as const) {
      entry.row.debtor_selectbox = no
      entry.changed('debtor_selectbox')
      expect(entry.row.knockOffAmount).toBe(amount)
    }
    await entry.save('save')
    expect([notices.current?.text, await debtor.open()]).toEqual(['Record saved.', []])
  })

  it('needs no amount for documents that cancel each other out', async () => {
    const debtor = await addDebtor(['INV', '10.01'], ['CDN', '10.01'])
    const entry = await begin(debtor.no, '')
    const slide = await slideOf(entry)
    await slide.save('save')
    expect(notices.current?.text).toBe('Amount cannot be empty!')
    for (const document of slide.invoiceList!) slide.knockOff(document, true)
    await slide.save('save')
    expect([notices.current?.text, await debtor.open()]).toEqual(['Record saved.', []])
  })

  it('pays a credit back only by an amount that was typed: fees paid in advance are still the debtor’s', async () => {
    const debtor = await addDebtor()
    const [{ ra_no }] = await stored(debtor.receipt('360.05', [], { ra_description: 'Three months' }))
    await stored(debtor.journal('INV', '120.10'))
    const leftover = [expect.stringContaining('The credit is more'), -239.95]
    for (const amount of ['', '0', '100']) {
      const entry = await begin(debtor.no, amount)
      const slide = await slideOf(entry)
      for (const document of slide.invoiceList!) slide.knockOff(document, true)
      for (const screen of [slide, entry]) {
        Object.assign(notices, { current: undefined })
        await screen.save('save')
        expect([notices.current?.text, await debtor.balance()]).toEqual(leftover)
      }
    }

    const advance = await slideOf(await open(ReceiptAcknowledgeCtrl, path, { ra_no }))
    advance.knockOff(advance.invoiceList![0]!, true)
    await advance.save('save')
    expect([await debtor.open(), await debtor.balance()]).toMatchObject([[{ total: 239.95 }], -239.95])
    const refund = await slideOf(await begin(debtor.no, '-239.95'))
    refund.knockOff(refund.invoiceList![0]!, true)
    await refund.save('save')
    expect([await debtor.open(), await debtor.balance()]).toEqual([[], 0])
  })

  it('bears the day of its save, though the form was opened the day before', async () => {
    const debtor = await addDebtor()
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 86_400_000 })
    const entry = await begin(debtor.no, '5')
    vi.useRealTimers()
    const before = today()
    await entry.save('save')
    const [{ lg_transdate }] = (await debtor.open()) as [any]
    expect([before, today()]).toContain(lg_transdate)
  })

  it('stands in the list of the day also once it is corrected', async () => {
    const debtor = await addDebtor()
    const [{ ra_no }] = await stored(debtor.receipt('5', [], { ra_description: 'Paid' }))
    const entry = await open(ReceiptAcknowledgeCtrl, path, { ra_no })
    entry.row.amount_textbox = '6.01'
    await entry.save('save')
    const list = new ReceiptAcknowledgeListingCtrl({ path: `${path}Listing`, params: {}, keys: [] })
    const rows = vi.fn(
      async (values: Record<string, unknown>) =>
        (await entityResource('MiddleReceiptAck', []).search(values)).data.rows,
    )
    list.register(list.tableConfig.tName, { awaitPermission() {}, setPermission() {}, search: rows })
    opened.push(list)
    await list.open()
    expect(await rows.mock.results[0]!.value).toContainEqual(
      expect.objectContaining({ ra_no, ra_status: 2, ra_receipt_amount: 6.01 }),
    )
  })

  it('that was keyed by mistake is taken back by a 0, and its type can be corrected', async () => {
    const debtor = await addDebtor(['INV', '100'])
    const [{ ra_no }] = await stored(debtor.receipt('100', await debtor.open(), { ra_description: 'Paid' }))
    const corrected = async (typed: Record<string, unknown>) => {
      const entry = await open(ReceiptAcknowledgeCtrl, path, { ra_no })
      Object.assign(entry.row, typed)
      for (const name of Object.keys(typed)) entry.changed(name)
      await entry.save('save')
      return [notices.current?.text, entry.stored?.ra_type, await debtor.balance()]
    }
    const cash = (await readListItems('receive_type')).find(({ kind }) => kind === 'Cash')!.no
    await corrected({ receive_type_no: cash })
    expect(await corrected({ amount_textbox: '' })).toEqual(['Please key amount to proceed!', cash, 0])
    expect(await corrected({ amount_textbox: '0' })).toEqual(['Record saved.', cash, 100])
  })

  it('no longer begins with a type that was switched off, which stays with those that have it', async () => {
    const debtor = await addDebtor()
    const [{ ra_no, ra_type }] = await stored(debtor.receipt('5', [], { kind: 'CHQ', ra_cheque_refno2: '77' }))
    const admin = await real.test.signIn('admin')
    const use = (list_flag: number) => stored(admin.put(`/api/ListItem/${ra_type}`, { list_flag }))
    onTestFinished(() => use(1))
    await use(0)
    const entry = await open(ReceiptAcknowledgeCtrl, path)
    expect((await entry.types!).map(({ name }) => name)).toEqual(['Cash', 'Bank Transfer'])
    expect((await open(ReceiptAcknowledgeCtrl, path, { ra_no })).type!.name).toBe('Cheque')
  })

  it('shows its own documents switched on, until it gets another debtor', async () => {
    const debtor = await addDebtor(['INV', '100'], ['CDN', '30'])
    const [{ ra_no }] = await stored(debtor.receipt('70', await debtor.open(), { ra_description: 'Paid' }))
    const entry = await open(ReceiptAcknowledgeCtrl, path, { ra_no })
    expect((await slideOf(entry)).knockOffAmount).toBe(70)
    const other = await addDebtor()
    entry.row.debtor_selectbox = other.no
    entry.changed('debtor_selectbox')
    const saving = entry.save('save')
    await vi.waitFor(() => expect(notices.current?.text).toContain(`is stored already: ${debtor.code}`), 20_000)
    notyHelper.answer(notices.current!.buttons!.find(({ text }) => text === 'Yes')!)
    await saving
    expect([await debtor.balance(), (await debtor.open()).length, await other.balance()]).toEqual([70, 2, -70])
  })
})

describe('an empty form', () => {
  const forms = [
    [JournalCtrl, 'accounts', '/Accounting/Transaction/DebtorJournal', 'hd_transdate', 'Debtor'],
    [CashBookCtrl, 'accounts', '/Accounting/Transaction/CashBook', 'trans_date', undefined],
    [DocumentEntryCtrl, 'sales', '/Inventory/Transaction/SalesOrder', 'hd_trandate', 'SalesOrder'],
  ] as const

  it.each(forms)(
    'that is opened abroad bears the day that it is at home: %o',
    async (Ctrl, login, path, field, member) => {
      vi.stubEnv('TZ', 'America/Vancouver')
      onTestFinished(() => void vi.unstubAllEnvs())
      await real.signIn(login)
      vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-31T20:00') })
      const screen: any = await open(Ctrl as ScreenClass, path, {}, { member })
      expect((screen.header ?? screen.row)[field]).toBe('2027-01-01')
    },
  )

  it.each(forms)('that stood open overnight bears the day, unless its user has chosen one: %o', async (...form) => {
    const [Ctrl, login, path, field, member] = form
    await real.signIn(login)
    vi.useFakeTimers({ toFake: ['Date', 'setInterval'], now: new Date('2026-12-31T23:59:59') })
    const entries = [1, 2].map(() => open(Ctrl as ScreenClass, path, {}, { member }))
    const [left, dated] = await Promise.all(entries)
    const recordOf = (screen: any) => screen.header ?? screen.row
    noteEdit(dated, recordOf(dated), field)
    vi.advanceTimersByTime(2000)
    expect([left, dated].map((screen) => recordOf(screen)[field])).toEqual(['2027-01-01', '2026-12-31'])
  })
})

describe('a journal', () => {
  const path = '/Accounting/Transaction/DebtorJournal'

  it('is stored once when its answer is lost', async () => {
    const debtor = await addDebtor()
    const entry = await open(JournalCtrl, path)
    root.preventInjector = true
    entry.selectType({ code: 'INV', name: 'Invoice' })
    // What is typed until a save has ended is lost when that was refused, so it doesn't wait for the number.
    const release = real.keepBack(/RefNo/i)
    await entry.save()
    release()
    await expect.poll(() => entry.row.hd_refno1).toMatch(/^INV\d{6}$/)
    Object.assign(entry.row, { debtor_selectbox: debtor.no, hd_amount: '-5.05' })
    real.intercept = (_, pass) => pass().then(() => undefined)
    await entry.save()
    real.intercept = undefined
    await entry.save()
    expect([notices.current?.text, await debtor.balance()]).toEqual([`${entry.row.hd_refno1} Record saved.`, -5.05])
  })

  it.each([
    ['Debtor', 'INV', 5.05, 'Debtor owes more'],
    ['Debtor', 'CDN', 5.05, 'Debtor owes less'],
    ['Debtor', 'REC', -5.05, 'Debtor owes more'],
    ['Creditor', 'INV', 5.05, 'You owe more'],
    ['Creditor', 'CDN', 5.05, 'You owe less'],
  ] as const)(
    'of a %s says beside its amount what it does to the balance: %s %d',
    async (member, code, amount, told) => {
      await real.signIn('accounts')
      const party = await addParty(await real.test.signIn('accounts'), member)
      const entry = await open(JournalCtrl, path.replace('Debtor', member), {}, { member })
      entry.selectType({ code, name: code })
      Object.assign(entry.row, { [`${member.toLowerCase()}_selectbox`]: party.no, hd_amount: String(amount) })
      expect(entry.fields.find(({ id }) => id === 'hd_amount')!.options!.beside).toBe(told)
      await entry.save()
      expect(await party.balance()).toBe(told.endsWith('more') ? 5.05 : -5.05)
    },
  )

  it('asks before it is stored for a day that only a slip in the year explains, once for a box of old papers', async () => {
    const debtor = await addDebtor()
    const [lastYear, nextYear] = [addDays(today(), -363), addDays(today(), 363)]
    const write = async (hd_transdate: string, answer?: string) => {
      const entry = await open(JournalCtrl, path)
      entry.selectType({ code: 'INV', name: 'Invoice' })
      Object.assign(entry.row, { debtor_selectbox: debtor.no, hd_amount: '5.05', hd_transdate })
      const saving = entry.save()
      if (answer) {
        await expect.poll(() => notices.current?.text).toBe(`The date is ${showDay(hd_transdate)}. Is the year right?`)
        notyHelper.answer(notices.current!.buttons!.find(({ text }) => text === answer)!)
      }
      await saving
      return debtor.balance()
    }
    expect(await write(nextYear, 'No')).toBe(0)
    expect(await write(lastYear, 'No')).toBe(0)
    expect(await write(lastYear, 'Yes')).toBe(5.05)
    expect(await write(lastYear)).toBe(10.1)
    expect(await write(addDays(today(), -250))).toBe(15.15)
  })

  it.each([
    ['accounts', false, 1],
    ['reader', true, 0],
  ])('asks %s for a type only with the right to save', async (login, isReadOnly, slides) => {
    await real.signIn(login)
    expect([(await open(JournalCtrl, path)).isReadOnly, modals.open.length]).toEqual([isReadOnly, slides])
  })
})

describe('a stored document', () => {
  type Opened = [Ctrl: ScreenClass, path: string, keys: Record<string, string | number>, storedAmount: () => unknown]
  const documents: Record<string, () => Promise<Opened>> = {
    async receipt() {
      const debtor = await addDebtor()
      const [{ ra_no }] = await stored(debtor.receipt('-1', [], { ra_description: 'Refund' }))
      return [ReceiptAcknowledgeCtrl, 'ReceiptAcknowledge', { ra_no }, async () => Math.abs(await debtor.balance())]
    },
    async journal() {
      const debtor = await addDebtor()
      const [{ hd_transno }] = await stored(debtor.journal('INV', '1'))
      return [JournalCtrl, 'DebtorJournal', { hd_transno, hd_type1: 'AR', hd_type2: 'INV' }, debtor.balance]
    },
    async 'incomplete entry'() {
      await real.signIn('accounts')
      const accounts = await real.test.signIn('accounts')
      const find = async (search = {}) => (await stored(accounts.post('/api/MiddleLedgerHeader/', search))).data.rows[0]
      const { hd_transno } = await find()
      return [CashBookCtrl, 'CashBook', { hd_transno }, async () => (await find({ hd_transno })).hd_amount]
    },
  }
  const save = (entry: any, amount: string) => {
    Object.assign(entry.row, { amount_textbox: amount, hd_amount: amount })
    return entry.buttons.find(({ isMain }: any) => isMain).press()
  }

  it.each(Object.keys(documents))('%s: of two clerks the later must open it again', async (kind) => {
    const [Ctrl, name, keys, storedAmount] = await documents[kind]!()
    const openIt = () => open(Ctrl, `/Accounting/Transaction/${name}`, keys)
    const [first, second] = [await openIt(), await openIt()]
    await save(first, '20.01')
    await save(second, '30')
    expect([notices.current?.text, await storedAmount()]).toEqual([expect.stringContaining('Somebody else'), 20.01])
    await save(await openIt(), '30')
    expect(await storedAmount()).toBe(30)
  })

  it('is the same after it was opened and saved', async () => {
    const debtor = await addDebtor()
    const creditor = await addParty(await real.test.signIn('accounts'), 'Creditor')
    const past = { hd_transdate: '2026-02-01', hd_has_sst: 1 }
    const [older] = await stored(creditor.journal('PYM', '-5.05', past))
    const keyed = { ra_receipt_date: '2026-02-01', ra_description: 'Paid' }
    const [cheque] = await stored(debtor.receipt('10', [], { ...keyed, kind: 'CHQ' }))
    const entries = [
      await documents.journal!(),
      await documents['incomplete entry']!(),
      [JournalCtrl, 'CreditorJournal', { hd_transno: older.hd_transno, hd_type1: 'AP', hd_type2: 'PYM' }],
      [ReceiptAcknowledgeCtrl, 'ReceiptAcknowledge', { ra_no: cheque.ra_no }],
    ] as const
    const before = await snapshotOf(real.test)
    for (const [Ctrl, name, keys] of entries) {
      const entry: any = await open(Ctrl, `/Accounting/Transaction/${name}`, keys, {
        member: name.replace('Journal', ''),
      })
      await entry.buttons.find(({ isMain }: any) => isMain).press()
      expect(notices.current?.text).toMatch(/(saved|Updated)\.$/)
    }
    expect(changesBetween(before, await snapshotOf(real.test))).toEqual([])
  })

  it.each([
    [ReceiptAcknowledgeCtrl, 'ReceiptAcknowledge', { ra_no: 999_999 }, 'ReceiptAcknowledgeListing'],
    [JournalCtrl, 'DebtorJournal', { hd_transno: 999_999, hd_type1: 'AR', hd_type2: 'INV' }, 'DebtorJournalListing'],
    [CashBookCtrl, 'CashBook', { hd_transno: 999_999 }, 'IncompleteCashBook'],
  ] as const)('leads to its listing when there is none of that number', async (Ctrl, name, keys, listing) => {
    await real.signIn('accounts')
    await open(Ctrl as ScreenClass, `/Accounting/Transaction/${name}`, keys)
    expect([location.hash, notices.current?.text]).toEqual([`/Accounting/Transaction/${listing}`, 'Data not found.'])
  })

  it.each(Object.keys(documents))('%s: is asked for without waiting for the right', async (kind) => {
    const [Ctrl, name, keys] = await documents[kind]!()
    const isRead = () => real.asked.some(({ path }) => /MiddleReceiptAck|JournalListing|MiddleLedgerHeader/.test(path))
    let wasRead = false
    real.intercept = async ({ path }, pass) => {
      if (path.includes('/Role/Access/')) wasRead = await vi.waitUntil(isRead, 20_000).catch(() => false)
      return pass()
    }
    const entry: any = await open(Ctrl, `/Accounting/Transaction/${name}`, keys)
    expect([wasRead, entry.isReadOnly]).toEqual([true, false])
  })
})

describe('an entry of the cash book on a slow line', () => {
  async function begin() {
    const accounts = await real.test.signIn('accounts')
    await real.signIn('accounts')
    const entry = await open(CashBookCtrl, '/Accounting/Transaction/CashBook')
    entry.selectType({ code: 'BANK', name: 'Bank' })
    const [bank] = (await stored(accounts.get('/api/Account/BankAccCode/'))).data
    const [rental] = (await stored(accounts.get('/api/Account/ExpensesAccCode/?acct_name1=Rental'))).data
    Object.assign(entry.row, { amount_textbox: '108', bank_acc_selectbox: bank.acct_no })
    const release = real.keepBack(/Account.\d+$/)
    entry.row.expenses_acc_selectbox = rental.acct_no
    return { entry, release, coming: entry.chooseAccount() }
  }

  it('keeps the tax code that is chosen before that of its account has come', async () => {
    const { entry, release, coming } = await begin()
    entry.row.taxcode_selectbox = 999
    release()
    await coming
    expect(entry.row.taxcode_selectbox).toBe(999)
  })

  it('is saved with the tax code of its account, not as incomplete', async () => {
    const { entry, release } = await begin()
    const saving = entry.addCashBookEntry()
    release()
    await saving
    expect(notices.current?.text).toBe('Record Saved.')
  })
})

it('tells the number of a cash entry where another window has taken the one that stood there', async () => {
  const accounts = await real.test.signIn('accounts')
  await real.signIn('accounts')
  const [cash] = (await stored(accounts.get('/api/Account/CashAccCode/'))).data
  const [rental] = (await stored(accounts.get('/api/Account/ExpensesAccCode/?acct_name1=Rental'))).data
  const write = async () => {
    const entry = await open(CashBookCtrl, '/Accounting/Transaction/CashBook')
    entry.selectType({ code: 'CASH', name: 'Cash' })
    const accountsOf = { cash_acc_selectbox: cash.acct_no, expenses_acc_selectbox: rental.acct_no }
    Object.assign(entry.row, { amount_textbox: '12.35', ...accountsOf })
    await entry.chooseAccount()
    return entry
  }
  const [first, second] = [await write(), await write()]
  const number = first.row.refno_textbox
  expect([number, second.row.refno_textbox]).toEqual([expect.stringMatching(/\d{6}$/), number])
  await first.addCashBookEntry()
  expect(notices.current?.text).toBe('Record Saved.')
  await second.addCashBookEntry()
  const next = number.replace(/\d+$/, (digits: string) => String(Number(digits) + 1).padStart(6, '0'))
  await vi.waitFor(() => expect(notices.current?.text).toBe(`${next} Record Saved.`))
})

it('takes cash to the bank without a tax code, says so in names, and shows the entry again read-only', async () => {
  const accounts = await real.test.signIn('accounts')
  await real.signIn('accounts')
  const path = '/Accounting/Transaction/CashBook'
  const entry = await open(CashBookCtrl, path)
  entry.selectType({ code: 'CASH', name: 'Cash' })
  const [cash] = (await stored(accounts.get('/api/Account/CashAccCode/'))).data
  const [bank] = (await stored(accounts.get('/api/Account/BankAccCode/'))).data
  const chosen = { cash_acc_selectbox: cash.acct_no, expenses_acc_selectbox: bank.acct_no }
  Object.assign(entry.row, { amount_textbox: '50.05', taxcode_selectbox: 1, ...chosen })
  for (const { options } of [...entry.fields, ...entry.advancedFields]) (options?.afterSelected as () => void)?.()
  const course = `${cash.acct_name1} → ${bank.acct_name1}`
  await vi.waitFor(() => expect(entry.course).toBe(course))
  const besideAmount = () => entry.fields.find(({ id }) => id === 'amount_textbox')!.options.beside
  expect(besideAmount()).toMatch(/^Paid/)
  entry.row.amount_textbox = '-50.05'
  expect([entry.course, besideAmount()]).toEqual([`${bank.acct_name1} → ${cash.acct_name1}`, 'Received'])
  entry.row.amount_textbox = '50.05'
  // Its field has gone with the choice of a bank.
  keepTyped(entry.row, 'taxcode_selectbox', { text: '8' })
  await entry.addCashBookEntry()
  expect([notices.current?.text, entry.gst.gstamount]).toEqual(['Record Saved.', '0.00'])
  const [{ hd_transno }] = (await stored(accounts.post('/api/MiddleLedgerHeader/', { hd_transdate: today() }))).data
    .rows
  const again = await open(CashBookCtrl, path, { hd_transno })
  await vi.waitFor(() => expect(again.course).toBe(`${course} · Completed`))
  expect([again.isReadOnly, again.row.amount_textbox]).toEqual([true, '50.05'])
})

it('says beside an advance to a supplier, and beside a refund, that the cash book takes it off no account', async () => {
  const accounts = await real.test.signIn('accounts')
  await real.signIn('accounts')
  const entry = await open(CashBookCtrl, '/Accounting/Transaction/CashBook')
  const [prepaid] = (await stored(accounts.get('/api/Account/ExpensesAccCode/?acct_name1=Prepayments'))).data
  entry.row.creditor_selectbox = 1
  expect(entry.consequence).toBe("Not taken off this creditor's bills · Without these it is not in the books yet")
  Object.assign(entry.row, { expenses_acc_selectbox: prepaid.acct_no, taxcode_selectbox: 1 })
  expect(entry.consequence).toBe("Not taken off this creditor's bills")
  entry.row.creditor_selectbox = null
  expect(entry.consequence).toBe('')
  // Nor does what it pays back lower what a customer has to get.
  const [returns] = (await stored(accounts.get('/api/Account/ExpensesAccCode/?acct_name1=Sales Returns'))).data
  entry.row.expenses_acc_selectbox = returns.acct_no
  await entry.chooseAccount()
  entry.row.taxcode_selectbox = 1
  expect(entry.consequence).toBe("Not taken off any debtor's credit")
  entry.row.amount_textbox = '-9.05'
  expect(entry.consequence).toBe('')
})

it('keeps an entry whose account was typed over with a text that names none, though its panel is closed', async () => {
  const accounts = await real.test.signIn('accounts')
  await real.signIn('accounts')
  const entry = await open(CashBookCtrl, '/Accounting/Transaction/CashBook')
  entry.selectType({ code: 'BANK', name: 'Bank' })
  const [bank] = (await stored(accounts.get('/api/Account/BankAccCode/'))).data
  Object.assign(entry.row, { amount_textbox: '5', bank_acc_selectbox: bank.acct_no })
  keepTyped(entry.row, 'bank_acc_selectbox', { text: 'savign', fault: 'Data not found' })
  await entry.addCashBookEntry()
  expect([entry.isSaving, failed.get()?.field]).toEqual([false, 'bank_acc_selectbox'])
})

it.each(['CASH', 'BANK'])('marks a %s account that is gone in the field that shows it', async (code) => {
  await real.signIn('accounts')
  const entry = await open(CashBookCtrl, '/Accounting/Transaction/CashBook')
  entry.selectType({ code, name: code })
  Object.assign(entry.row, { amount_textbox: '5', cash_acc_selectbox: 999_999, bank_acc_selectbox: 999_999 })
  await entry.addCashBookEntry()
  const marked = entry.fields.filter(({ id }) => hintOf(entry.row, id)).map(({ title }) => title)
  expect(marked).toEqual([code === 'CASH' ? 'Cash Account' : 'Bank Account'])
})

it.each([
  [JournalCtrl, 'DebtorJournal', { hd_refno1: tooLong }, 'Bill Ref.: At most 50 characters.'],
  [JournalCtrl, 'DebtorJournal', { debtor_selectbox: 999_999 }, 'Debtor names a record that does not exist.'],
  [CashBookCtrl, 'CashBook', { refno_textbox: tooLong }, 'Ref No 1: At most 50 characters.'],
  [
    ReceiptAcknowledgeCtrl,
    'ReceiptAcknowledge',
    { refno2_textbox: tooLong.repeat(6) },
    'Ref No. 2 / Cheque No.: At most 255 characters.',
  ],
] as const)('%o: a refusal calls its field as this entry does', async (Ctrl, name, wrong, told) => {
  const debtor = await addDebtor()
  const entry: any = await open(Ctrl as ScreenClass, `/Accounting/Transaction/${name}`)
  const [type] = await entry.types
  entry.selectType(type)
  const row = { amount_textbox: '5', hd_amount: '5', debtor_selectbox: debtor.no, desc_textarea: 'Refused', ...wrong }
  Object.assign(entry.row, row, { bank_acc_selectbox: 1, cash_acc_selectbox: 1 })
  await (entry.save ?? entry.addCashBookEntry).call(entry)
  expect(notices.current?.text).toBe(told)
})

it('keeps the tax of an entry that is completed once the rate has changed, and shows it from then on', async () => {
  const shop = openShop(real.test)
  const accounts = await real.test.signIn('accounts')
  const hd_tax_group = await numberOf(accounts, 'TaxGroup', 'vat_no', { vat_code: 'TX8' })
  const hd_bank_acc = await numberOf(accounts, 'Account', 'acct_no', { acct_code: '310-000' })
  const midLgHeader = { hd_type2: 'BANK', hd_transdate: today(), hd_amount: '108', hd_bank_acc, hd_tax_group }
  const [{ hd_transno }] = await stored(accounts.put('/api/MiddleLedgerHeader/CashBook/Create', { midLgHeader }))
  await shop.rows(sql`update vatmst set vat_rate = 10 where vat_no = ${hd_tax_group}`)
  await real.signIn('accounts')
  const view = async () => {
    const entry = await open(CashBookCtrl, '/Accounting/Transaction/CashBook', { hd_transno })
    await vi.waitFor(() => expect([entry.rate, entry.gst.gstamount]).toEqual([10, '8.00']))
    return entry
  }
  const entry = await view()
  entry.row.expenses_acc_selectbox = await numberOf(accounts, 'Account', 'acct_no', { acct_code: '910-000' })
  await entry.addCashBookEntry()
  const posted =
    await shop.rows(sql`select lg_debit from ledger_detail join middle_ledger_header on hd_posting = lg_transno
    where hd_transno = ${hd_transno} and lg_debit > 0 order by 1`)
  expect(posted).toEqual([{ lg_debit: 8 }, { lg_debit: 100 }])
  await view()
  await shop.rows(sql`update vatmst set vat_rate = 8 where vat_no = ${hd_tax_group}`)
})

it('finds who is barred from buying, and goods no longer sold, wherever money or goods come back', async () => {
  await real.signIn('accounts')
  const accounts = await real.test.signIn('accounts')
  const debtor = await addParty(accounts, 'Debtor', { dbtr_acc_active: 0 })
  const admin = await real.test.signIn('admin')
  const product = await stored(admin.put('/api/Product/3', { prdt_active: 0 }))
  const screens: [ScreenClass, string, string][] = [
    [ReceiptAcknowledgeCtrl, '/Accounting/Transaction/ReceiptAcknowledge', 'accounts'],
    [JournalCtrl, '/Accounting/Transaction/DebtorJournal', 'accounts'],
    [ClaimMemoCtrl, '/Accounting/Transaction/CreditNote', 'accounts'],
    [ClaimMemoCtrl, '/Inventory/Transaction/ClaimMemo', 'sales'],
  ]
  for (const [Ctrl, path, login] of screens) {
    await real.signIn(login)
    const screen: any = await open(Ctrl, path)
    const find = async (id: string, typed: string) => {
      const { options } = screen.fields.find((one: { id: string }) => one.id === id)
      const { model, modelMethod, where, optId, fieldSearch = 'search' } = options
      const { data } = (await (await findAction(model, modelMethod))!({ where, [fieldSearch]: typed })) as {
        data: Record<string, unknown>[]
      }
      return data.map((row) => row[optId])
    }
    expect(await find('debtor_selectbox', debtor.code), path).toContain(debtor.no)
    if (path.startsWith('/Inventory'))
      expect(await find('product_selectbox', product.prdt_code)).toContain(product.prdt_no)
  }
})

it('prices a new claim for its debtor as the service does, and a viewed one never', async () => {
  const path = '/Inventory/Transaction/ClaimMemo'
  const admin = await real.test.signIn('admin')
  const product_selectbox = await numberOf(admin, 'Product', 'prdt_no', { prdt_code: 'BEV-0002' })
  await stored(admin.put(`/api/Product/${product_selectbox}`, { prdt_price: 12.5, prdt_price_F: 3.33 }))
  const debtor = await addParty(admin, 'Debtor', { dbtr_price_category: 7 })
  await real.signIn('sales')
  const entry = await open(ClaimMemoCtrl, path)
  entry.selectType({ code: 'DMG', name: 'Damaged' })
  const amounts = []
  for (const typed of [{ product_selectbox }, { debtor_selectbox: debtor.no, quantity_textbox: '1.5' }]) {
    Object.assign(entry.row, typed, { reason_selectbox: 1, remark_textbox: 'Wet' })
    await entry.prdtCalulation()
    amounts.push(entry.row.amount_textbox)
  }
  await entry.save()
  expect([...amounts, await debtor.balance()]).toEqual(['13.13', '5.25', -5.25])

  root.ClaimMemoData = { transno: 5, debtor: debtor.no, product: product_selectbox, quantity: 2, amount: 1 }
  const view = (hd_transno: number) => open(ClaimMemoCtrl, path, { hd_transno, hd_type1: 'AR', hd_type2: 'CDN' })
  expect([(await view(5)).row.amount_textbox, (await view(6)).row.amount_textbox]).toEqual(['1.00', ''])
})

it('credits more goods than the last invoice has sold by the one before, as soon as their quantity is typed', async () => {
  const shop = openShop(real.test)
  const [admin, debtor, tea] = [await real.test.signIn('admin'), await shop.addDebtor(), await shop.addProduct()]
  const billHeader = { hd_type2: 'INV', hd_customer: debtor, hd_trandate: today() }
  for (const [dt_qty, dt_price] of [
    [3, 10],
    [1, 15.05],
    [1, 20],
  ])
    await stored(
      admin.put('/api/BillHeader/TaxInvoice/Create', {
        billHeader,
        billDetail: [{ dt_prdcode: tea, dt_qty, dt_price }],
      }),
    )
  await real.signIn('sales')
  const entry = await open(ClaimMemoCtrl, '/Inventory/Transaction/ClaimMemo')
  Object.assign(entry.row, { debtor_selectbox: debtor, product_selectbox: tea })
  await entry.prdtCalulation()
  expect([entry.row.amount_textbox, entry.piece]).toEqual(['20.00', 'PCS, 20.00'])
  for (const [quantity, ...told] of [
    ['2', '20.00', 'PCS, 10.00'],
    ['5', '65.05', 'PCS, 10.00 – 20.00'],
  ] as const) {
    entry.row.quantity_textbox = quantity
    entry.changed('quantity_textbox')
    await vi.waitFor(() => expect([entry.row.amount_textbox, entry.piece]).toEqual(told))
  }
  // His namesake is chosen in his place.
  entry.row.debtor_selectbox = await shop.addDebtor()
  await entry.prdtCalulation()
  expect(entry.piece).toBe('PCS, on no invoice')
})

it('runs the aging again on return, and shows a month’s documents though its debtor can’t be read', async () => {
  const path = '/Reports/DebtorReports/DebtorAging'
  const debtor = await addDebtor(['INV', '12.34'])
  await (await open(AgingCtrl, path)).search({ debtor: debtor.no, to_date: '2099-05-31' })
  const { bars } = (await open(AgingCtrl, path)).summary!
  const keys = { debtor: debtor.no, year: 2099, month: '05', day: 31, chart_year: 2098, chart_month: 11 }
  const params = { ...keys, target_due: 'undefined', use_document_date: 0 }
  expect(bars[6]).toEqual({
    label: '<= Nov 2098',
    value: 12.34,
    path: [path, 'Month', ...Object.values(params)].join('/'),
  })

  real.intercept = ({ path: asked }, pass) => (asked.includes('WithTaxGroup') ? [404, {}] : pass())
  const month = await open(AgingMonthCtrl, `${path}/Month`, params)
  expect([month.facts, month.bars.length]).toEqual([['-', 'November, 2098', 'Term: -', 'Limit: -'], 1])
})

it('runs the aging of the day when its user comes back to it the next morning', async () => {
  const path = '/Reports/DebtorReports/DebtorAging'
  const debtor = await addDebtor(['INV', '12.34'])
  await (await open(AgingCtrl, path)).search({ debtor: debtor.no, to_date: clientToday() })
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 86_400_000 })
  const morning = clientToday()
  expect((await open(AgingCtrl, path)).summary!.total).toBe(12.34)
  expect(root.pageBack.to_date).toBe(morning)
})

it('begins a row of documents at the type that its own user chose last', async () => {
  const path = '/Accounting/Transaction/CashBook'
  const begin = async (login: string) => {
    await real.signIn(login)
    return open(TypeSlideCtrl, path, {}, { opener: await open(CashBookCtrl, path), member: 'CashBook' })
  }
  const slide = await begin('accounts')
  slide.selectedType(slide.choices!.find(({ code }) => code === 'CASH')!)
  const slides = [slide, await begin('admin'), await begin('accounts')]
  expect(slides.map(({ likeliest }) => likeliest?.code)).toEqual(['CASH', 'BANK', 'CASH'])
})
