/*
 * Checks against a real service what a user is told, on the next page, about entries whose save
 * got no answer. A test lets `begin` sign in and create a debtor, spoils a save through
 * `real.intercept`, then lets `openPage` run `settleEntries` and press buttons. The outcome is
 * compared twice: the notices shown, and the amounts the service has stored. Between pages the
 * entry lives in the in-memory `kept`, under `unanswered`, which `wait` ages.
 */
import { expect, it, vi } from 'vitest'
import { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import { addParty, numberOf, today } from '../../testing/bookkeeping.ts'
import { kept } from '../../testing/memoryKeyval.ts'
import { type RealService, withRealService } from '../../testing/withRealService.ts'
import { forgetUser } from '../../core/logout.ts'
import { notices, notyHelper } from '../../core/notices.ts'
import { EntryId } from '../../core/RequestId.ts'
import { resource } from '../../core/resource.ts'
import { settleEntries } from '../../core/settleEntries.ts'

// Vitest hoists this above the imports, so the client's storage and `kept` are one module, and a
// test can read or age what the client wrote.
vi.mock('idb-keyval', () => import('../../testing/memoryKeyval.ts'))
const real = withRealService()

/** Signs the clerk in. Answers how she saves a receipt of a new debtor, and how much is stored of him. */
async function begin() {
  await real.signIn('accounts')
  const clerk = await real.test.signIn('accounts')
  const { no } = await addParty(clerk, 'Debtor')
  const ra_type = await numberOf(clerk, 'ListItem', 'list_id', { list_type: 'receive_type', list_code: 'TRF' })
  return {
    /** What happens to the save on its way decides `intercept`; nothing happens to any other call. */
    save: async (intercept?: RealService['intercept'], ra_receipt_amount = '12.35') => {
      const receipt = { ra_type, ra_receipt_date: today(), ra_dbcr_no: no, ra_receipt_amount }
      // Set for this one save and cleared below, or the lookups of the next page would be lost as
      // well.
      real.intercept = intercept
      await resource(AccCashBook)
        .saveReceiptAcknowledge(receipt, new EntryId('/Accounting/Transaction/ReceiptAcknowledge'))
        .catch(() => undefined)
      real.intercept = undefined
    },
    // Asks the service rather than the client, so a save whose answer was lost still counts.
    amounts: async () => {
      const { body } = await clerk.post('/api/MiddleReceiptAck/', { ra_dbcr_no: no })
      return body.data.rows.map((row: { ra_receipt_amount: number }) => row.ra_receipt_amount)
    },
  }
}

/** Opens the next page, whose user presses these buttons. Answers what he was told. */
async function openPage(...buttons: string[]): Promise<string[]> {
  const told: string[] = []
  // Not awaited yet: it cannot finish before the buttons below are pressed.
  const settling = settleEntries()
  for (const text of buttons) {
    await vi.waitFor(() => expect(notices.current?.buttons).toBeDefined(), 20_000)
    told.push(notices.current!.text)
    notyHelper.answer(notices.current!.buttons!.find((button) => button.text === text)!)
  }
  await settling
  return told
}

/** Time passes before the user is back. */
function wait(days: number) {
  // Needs a kept entry. Moving its time back leaves the clock alone, so `today()` still fits:
  // `wait(4)` takes 345,600,000 ms off `at`.
  const [entry] = kept.get('unanswered') as [{ at: number }]
  entry.at -= days * 86_400_000
}

/**
 * `pass` hands the request to the service, so the entry is stored although the client hears
 * nothing. `loseRequest` never calls it, so nothing is stored.
 */
const loseAnswer: RealService['intercept'] = (_request, pass) => pass().then(() => undefined)
const loseRequest: RealService['intercept'] = () => undefined

it('tells that an entry is stored whose page ended before the answer came, and takes the same again for another', async () => {
  const { save, amounts } = await begin()
  await save(loseAnswer)
  expect(await openPage('Ok')).toEqual([expect.stringMatching(/^ReceiptAcknowledge REC\d+, .*: This was saved\./)])
  // The same values under a new `EntryId` are a second receipt, not a repeat, hence 12.35 twice.
  await save()
  expect([await openPage(), await amounts()]).toEqual([[], [12.35, 12.35]])
})

it('offers to save what never arrived until that is done, or given up for certain', async () => {
  const { save, amounts } = await begin()
  // Who has two devices must see which one it is.
  const asks = [expect.stringMatching(/^ReceiptAcknowledge, .*, 12\.35: This was not saved\. Save it now\?/)]
  const deletes = [
    expect.stringContaining('This was not saved. Save it now?'),
    expect.stringMatching(/^Do you want to delete ReceiptAcknowledge, /),
  ]
  await save(loseRequest)
  // The connection was gone over a long weekend.
  wait(4)
  // The pages open in order. No and No keep the entry, so the second page asks again; Yes saves
  // it, and the third has nothing to ask.
  expect([await openPage('No', 'No'), await openPage('Yes'), await openPage()]).toEqual([deletes, asks, []])
  await save(loseRequest, '7.05')
  expect([await openPage('No', 'Yes'), await openPage()]).toEqual([deletes, []])
  expect(await amounts()).toEqual([12.35])
})

it('tells whoever gives up an entry that it has arrived while he was asked', async () => {
  const { save, amounts } = await begin()
  let arrive: () => unknown = () => undefined
  // Keeps the request under way: `void` gives the client no answer, while `arrive` can deliver it
  // later.
  await save((_request, pass) => void (arrive = pass))
  let asked = 0
  real.intercept = async (_request, pass) => {
    // The first call finds nothing, so the user is asked. The save lands just before the second
    // call, which therefore finds it.
    if (++asked === 2) await arrive()
    return pass()
  }
  expect(await openPage('No', 'Ok')).toEqual([
    expect.stringContaining('not saved'),
    expect.stringContaining('This was saved.'),
  ])
  expect(await amounts()).toEqual([12.35])
})

it('asks nothing about a save for whose answer another tab still waits', async () => {
  const held = new Set<string>()
  // Stands in for the browser's Web Locks: a name counts as held while its work runs, and `query`
  // reports it to the other page.
  const request = async (name: string, _options: object, work: () => Promise<unknown>) => {
    held.add(name)
    await work()
    held.delete(name)
  }
  vi.stubGlobal('navigator', {
    languages: ['en'],
    onLine: true,
    locks: { request, query: async () => ({ held: [...held].map((name) => ({ name })) }) },
  })
  const { save, amounts } = await begin()
  let goOn = () => {}
  const saving = save(async (sent, pass) => {
    // Only the save itself is held up; other requests pass.
    if (sent.method === 'PUT') await new Promise<void>((done) => (goOn = done))
    return pass()
  })
  await vi.waitFor(() => expect(kept.get('unanswered')).toHaveLength(1))
  expect(await openPage()).toEqual([])
  goOn()
  await saving
  expect([await openPage(), await amounts(), held.size]).toEqual([[], [12.35], 0])
})

it('says nothing of what was answered, be it refused', async () => {
  const { save, amounts } = await begin()
  await save()
  // Two decimal points make the service refuse it. A refusal is an answer too, so no question
  // remains.
  await save(undefined, '12.345.6')
  expect([await openPage(), await amounts()]).toEqual([[], [12.35]])
  // Nobody has read yet why this one was refused, and its form is gone.
  await save(loseAnswer, '12.345.6')
  // Yes sends it again and it is refused again, now with a warning. The entry stays until it is
  // given up below.
  expect(await openPage('Yes')).toEqual([expect.stringContaining('Save it now?')])
  expect([notices.current?.type, await amounts()]).toEqual(['warning', [12.35]])
  expect([(await openPage('No', 'Yes')).length, await openPage()]).toEqual([2, []])
})

it('leaves the next user nothing of it, and tells its own one when he is back', async () => {
  const { save } = await begin()
  await save(loseRequest, '77.05')
  // The next one comes while it is looked for, and then while its own user is asked.
  real.intercept = async (_request, pass) => {
    real.intercept = undefined
    const answer = await pass()
    await real.signIn('sales')
    return answer
  }
  expect([await openPage(), notices.current?.buttons]).toEqual([[], undefined])
  await real.signIn('accounts')
  const settling = settleEntries()
  await vi.waitFor(() => expect(notices.current?.buttons).toBeDefined(), 20_000)
  // `openPage` would press a button here. Instead the user leaves with the question open, which
  // must close it and let `settling` end.
  await forgetUser()
  await settling
  expect(notices.current?.buttons).toBeUndefined()
  await real.signIn('sales')
  expect([await openPage(), JSON.stringify([...kept])]).toEqual([[], expect.not.stringContaining('77.05')])
  await real.signIn('accounts')
  // The amount is no longer on the device, so he can only be told to enter it again.
  expect(await openPage('Ok')).toEqual([expect.stringContaining('This was not saved. Please enter it again.')])
})

it('waits for the service, and does not know any more after two weeks', async () => {
  const { save } = await begin()
  await save(loseAnswer)
  // Without an answer the page ends silently and the entry stays for a later one.
  real.intercept = () => undefined
  expect(await openPage()).toEqual([])
  real.intercept = undefined
  // The receipt was in fact stored, yet at this age the notice no longer claims either way, and Ok
  // ends the matter.
  wait(14)
  expect(await openPage('Ok')).toEqual([expect.stringContaining('It is not known whether this was saved.')])
  expect(await openPage()).toEqual([])
})
