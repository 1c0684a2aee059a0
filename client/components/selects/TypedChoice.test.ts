/*
 * Checks how a typed text becomes a chosen record, using `TypedChoice` with a real `Lookup` but a
 * plain object for the input. Calls are held back, so each test decides when they are answered and
 * in which order. The usual course is to type, to enter or leave, to await `settle()` so that the
 * call is there, and then to answer it. What came of it is read from `taken`, the ids in the order
 * they were taken, and from the text that the record still keeps.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { notices, notyHelper } from '../../core/notices.ts'
import { tellUnknown } from '../../core/tellUnknown.ts'
import { keepTyped, typedText } from '../../forms/typedTexts.ts'
import { findAction } from '../../resources/byName.ts'
import { holdCalls, settle } from '../../testing/holdCalls.ts'
import { Lookup } from './Lookup.ts'
import { type Box, TypedChoice } from './TypedChoice.ts'

/**
 * The held calls in the order they were made. Tests that go through several boxes use
 * `asked.at(-1)`, since calls of earlier rounds come before it.
 */
let asked: ReturnType<typeof holdCalls> = []
// Runs ahead of the first `holdCalls`, so nothing that it loads is held back.
beforeAll(async () => {
  await findAction('Bank', 'search')
})
beforeEach(() => {
  // Only these two are replaced; promises go on as usual, so the tests can await them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  asked = holdCalls()
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const bank = (bank_no: number, bank_code: string, bank_name: string) => ({ bank_no, bank_code, bank_name })
const maju = bank(2, 'ZM', 'Maju')
/**
 * All three names contain "Maju", but only id 2 is called exactly so, and it isn't the first. A
 * test that gets 2 for "maju" thus shows that the order of the answer didn't decide.
 */
const several = [bank(1, 'AM', 'Maju Jaya'), maju, bank(3, 'CM', 'Cahaya Maju')]

/** A select box without a page; `taken` are the records that were chosen. */
function openBox(isEmptied = false) {
  const record: Record<string, unknown> = {}
  const taken: unknown[] = []
  const held: Promise<unknown>[] = []
  const lookup = new Lookup({ model: 'Bank', optId: 'bank_no', optText: ['bank_code', 'bank_name'] })
  const box: Box = {
    record,
    field: 'bank',
    take: ({ id }) => {
      taken.push(id)
      // With `isEmptied` the field stays blank, as in a form that clears the box for the next
      // record.
      if (!isEmptied) record.bank = id
    },
    taken: () => {
      // Follows the same rule as the single select box: a filled field ends all waits, a blank one
      // lets earlier texts still arrive.
      if (!isEmptied) choice.giveUpAll()
      choice.drop()
    },
  }
  const choice = new TypedChoice(
    () => box,
    lookup,
    (work) => held.push(work),
  )
  const page = { activeElement: undefined as unknown }
  const input = { isConnected: true, ownerDocument: page, select: () => {} }
  // The input has the focus at first; a test takes it away by setting another value here.
  page.activeElement = input
  const type = (text: string) => {
    choice.change(text)
    keepTyped(record, 'bank', { text })
    lookup.search(text)
  }
  return { record, taken, held, lookup, choice, page, input, type, typed: () => typedText(record, 'bank') }
}

// Each row has the text, the answer, the ids taken and the text that is kept. A full name, a code
// or the start of "code : name" picks one of several, and "caha" is taken as the only hit. "maj"
// fits more than one, so it stays as a question.
test.each([
  ['maju', several, [2], undefined],
  ['cm', several, [3], undefined],
  ['ZM : Maj', several, [2], undefined],
  ['caha', [several[2]!], [3], undefined],
  // The list stays open for the next press.
  ['maj', several, [], { text: 'maj', isAsked: true }],
  ['none', [], [], { text: 'none', fault: 'Data not found' }],
])('Enter before the answer takes only what "%s" means', async (text, answer, taken, typed) => {
  const box = openBox()
  box.type(text)
  expect(box.choice.enter(text, box.input)).toBe(false)
  await settle()
  expect(box.taken).toEqual([])
  await asked[0]!.answer(answer)
  expect([box.taken, box.typed()]).toEqual([taken, typed])
  // The wait was handed over once as work to hold, so a pressed button can wait for it.
  expect(box.held).toHaveLength(1)
})

test('once the options have come, Enter takes the best of them, or what was pointed at', async () => {
  for (const [at, taken] of [
    [undefined, 2],
    [2, 3],
  ] as const) {
    const box = openBox()
    box.type('maju')
    // Fetches the options without Enter, so that they are there when Enter comes.
    void box.lookup.hurry()
    await settle()
    await asked.at(-1)!.answer(several)
    if (at) box.choice.point()
    // Without `at`, the first option is taken: id 2, although the answer began with id 1. With
    // `at` 2 it is the third option, id 3.
    expect(box.choice.enter('maju', box.input, at && box.lookup.options[at])).toBe(true)
    expect([box.taken, box.typed()]).toEqual([[taken], undefined])
  }
})

test.each([
  ['two that are called so', 'maju', [bank(4, 'DM', 'Maju'), maju]],
  ['several that show nothing of it', '0123', several],
])('Enter leaves the list open for a second press where the text means %s', async (_, text, found) => {
  for (const isLate of [false, true]) {
    const box = openBox()
    box.type(text)
    // Enter may come before the answer or after it. The two take different ways through `enter`
    // and must end in the same state.
    if (isLate) box.choice.enter(text, box.input)
    else void box.lookup.hurry()
    await settle()
    await asked.at(-1)!.answer(found)
    if (!isLate) expect(box.choice.enter(text, box.input)).toBe(false)
    expect([box.taken, box.typed()]).toEqual([[], { text, isAsked: true }])
    expect(notices.current?.text).toBe(`${text}: Please choose from the list.`)
    // The text has been asked about by now, so the doubt no longer counts and the first option is
    // taken.
    expect(box.choice.enter(text, box.input)).toBe(true)
    expect(box.taken).toEqual([found[0]!.bank_no])
  }
})

test('a question between the codes of a long list leaves those told that were not added', async () => {
  const say = (codes: string) => `${codes}: Not added`
  for (const isTypedOver of [true, false]) {
    tellUnknown('950', say)
    const box = openBox()
    box.type('0123')
    box.choice.enter('0123', box.input)
    await settle()
    await asked.at(-1)!.answer(several)
    expect(notices.current?.text).toBe('0123: Please choose from the list.')
    // The question stands where "950" was told. Another unknown code joins the earlier one, giving
    // "950, 0123"; closing the question brings back "950" alone.
    if (isTypedOver) tellUnknown('0123', say)
    else notyHelper.close()
    await settle()
    expect(notices.current?.text).toBe(say(isTypedOver ? '950, 0123' : '950'))
    notyHelper.close()
  }
})

test("a scanner's codes are taken in their order, whichever is answered first, and one that is unknown is told", async () => {
  const box = openBox(true)
  for (const code of ['AM', 'XX', 'CM']) {
    box.type(code)
    box.choice.enter(code, box.input)
    await settle()
  }
  // The answers come in reverse. Nothing is taken until the first code has its answer; then AM
  // gives 1, XX is told as unknown and CM gives 3.
  for (const [at, found] of [
    [2, [several[2]!]],
    [1, []],
    [0, [several[0]!]],
  ] as const) {
    expect(box.taken).toEqual([])
    await asked[at]!.answer([...found])
  }
  expect(box.taken).toEqual([1, 3])
  expect(notices.current?.text).toBe('XX: Data not found')
})

test('an answer that comes after a choice, or after the text was emptied, takes nothing', async () => {
  // `giveUpAll` ends every wait, the other two end that of the current text. Either way the late
  // answer finds its wait gone and stops there.
  for (const overtake of [
    (box: ReturnType<typeof openBox>) => box.choice.giveUpAll(),
    (box: ReturnType<typeof openBox>) => box.choice.point(),
    (box: ReturnType<typeof openBox>) => box.choice.change(''),
  ]) {
    const box = openBox()
    box.type('zm')
    box.choice.enter('zm', box.input)
    await settle()
    overtake(box)
    await asked.at(-1)!.answer([maju])
    expect(box.taken).toEqual([])
  }
})

test('Tab leads on once the record is taken, unless its user is in another field already, or back in this one', async () => {
  for (const where of ['waits', 'has left', 'is back']) {
    const box = openBox()
    const goOn = vi.fn()
    box.type('zm')
    box.choice.enter('zm', box.input, undefined, goOn)
    expect(box.choice.goOn).toBe(goOn)
    await settle()
    // The record is still taken, but the focus is no longer in the input, so `goOn` must not pull
    // the user away.
    if (where === 'has left') box.page.activeElement = undefined
    if (where === 'is back') box.choice.stay()
    // What he types now leads on no more: it corrects the text.
    expect(box.choice.goOn).toBe(where === 'is back' ? undefined : goOn)
    await asked.at(-1)!.answer([maju])
    expect([box.taken, goOn.mock.calls.length]).toEqual([[2], where === 'waits' ? 1 : 0])
  }
})

// For "maj" a single hit is taken, while two hits with neither called exactly so mark the text. An
// undefined answer stands for a failed call, sent below with status 500.
test.each([
  [[maju], [2], undefined],
  [several.slice(0, 1).concat(several[2]!), [], 'Please choose from the list.'],
  [undefined, [], 'Loading failed'],
])('a box that is left takes what is meant, or marks the text: %o', async (answer, taken, fault) => {
  const box = openBox()
  box.type('maj')
  box.choice.settle()
  await settle()
  await asked[0]!.answer(answer ?? [], answer ? 200 : 500)
  expect([box.taken, box.typed()?.fault]).toEqual([taken, fault])
  // What is marked is not sought again by every click.
  box.choice.settle()
  // The second call adds no work: the text is either gone, because it was taken, or has a fault
  // already.
  expect(box.held).toHaveLength(1)
})
