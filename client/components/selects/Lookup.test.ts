import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { findAction } from '../../resources/byName.ts'
import { holdCalls, settle } from '../../testing/holdCalls.ts'
import { Lookup, type LookupSource } from './Lookup.ts'

/** Requests of the lookup, oldest first, each answered by the test. */
let asked: ReturnType<typeof holdCalls> = []

// The list of calls is loaded when first needed, which would take real time.
beforeAll(async () => {
  await findAction('Bank', 'search')
})

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  asked = holdCalls()
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const banks: LookupSource = {
  model: 'Bank',
  optId: 'bank_no',
  optText: ['bank_code', 'bank_name'],
  sorting: { column: 'bank_code' },
  where: { bank_flag: 1 },
}
const maybank = { bank_no: 3, bank_code: 'MB', bank_name: 'Maybank' }
const texts = (lookup: Lookup) => lookup.options.map(({ text }) => text)
const query = (at: number) => Object.fromEntries(asked[at]?.url.searchParams ?? [])

test('lists rows of the service with the chosen one among them', async () => {
  const lookup = new Lookup(banks)
  void lookup.list('3,5')
  await settle()
  expect(asked[0]?.url.pathname).toBe('/api/SelectOptions/Bank')
  expect(query(0)).toMatchObject({
    limit: '20',
    where: '{"bank_flag":1}',
    orderColumn: 'bank_code',
    orderDirection: 'ASC',
  })
  expect(asked[0]?.url.searchParams.getAll('pk')).toEqual(['3', '5'])
  await asked[0]?.answer([maybank])
  expect(texts(lookup)).toEqual(['MB : Maybank'])
  expect(lookup.textOf(3)).toBe('MB : Maybank')
})

test('only the text that stands after a pause in typing is sought', async () => {
  const lookup = new Lookup(banks)
  for (const typed of ['m', 'ma', 'may']) {
    lookup.search(typed)
    vi.advanceTimersByTime(900)
    await settle()
  }
  expect(asked).toEqual([])
  vi.advanceTimersByTime(100)
  await settle()
  expect(asked).toHaveLength(1)
  expect(query(0)).toMatchObject({ search: 'may' })
})

test('a text that finds nothing is read in another way, of which only the option is taken that it surely means', async () => {
  const lookup = new Lookup({ ...banks, reread: (typed) => (typed === 'ทิ' ? 'mb' : undefined) })
  const seek = async (typed: string, ...answers: object[][]) => {
    const before = asked.length
    lookup.search(typed)
    const found = lookup.hurry()
    for (const [at, rows] of answers.entries()) {
      await settle()
      await asked[before + at]?.answer(rows)
    }
    return [
      (await found)?.map(({ text }) => text),
      asked.slice(before).map(({ url }) => url.searchParams.get('search')),
    ]
  }
  const other = { bank_no: 4, bank_code: 'MBX', bank_name: 'Mbx' }
  expect(await seek('ทิ', [], [other, maybank])).toEqual([['MB : Maybank'], ['ทิ', 'mb']])
  expect(await seek('ทิ', [], [other, { ...other, bank_no: 5 }])).toEqual([[], ['ทิ', 'mb']])
  expect(await seek('ทิ', [other])).toEqual([['MBX : Mbx'], ['ทิ']])
  expect(await seek('ท', [])).toEqual([[], ['ท']])
})

test('what is known is narrowed at once, and Enter spares the pause', async () => {
  const lookup = new Lookup({ ...banks, fieldSearch: 'code' })
  void lookup.list(undefined)
  await settle()
  await asked[0]?.answer([maybank, { bank_no: 4, bank_code: 'CI', bank_name: 'Cimb' }])
  lookup.search('CIM')
  expect(texts(lookup)).toEqual(['CI : Cimb'])
  void lookup.hurry()
  await settle()
  expect(query(1)).toMatchObject({ code: 'CIM' })
  const again = lookup.hurry()
  await asked[1]?.answer([maybank, { bank_no: 5, bank_code: 'CIM', bank_name: 'Other' }])
  expect([asked.length, (await again)?.map(({ id }) => id)]).toEqual([2, [5, 3]])
})

test('an answer that newer typing has overtaken is dropped', async () => {
  const lookup = new Lookup(banks)
  void lookup.list(undefined)
  await settle()
  lookup.search('x')
  void lookup.hurry()
  await settle()
  await asked[1]?.answer([maybank])
  await asked[0]?.answer([{ bank_no: 9, bank_code: 'OLD', bank_name: '' }])
  expect(texts(lookup)).toEqual(['MB : Maybank'])
})

test('without a first listing the user has to type, and a chosen value is asked for by its key', async () => {
  const lookup = new Lookup({ ...banks, defaultTrigger: false })
  await lookup.list(null)
  expect([asked.length, lookup.note]).toEqual([0, 'Type To Search'])
  void lookup.list(3)
  await settle()
  expect(query(0).where).toBe('{"bank_flag":1,"bank_no":3}')
  expect(query(0).pk).toBeUndefined()
})

test('a failed listing says so, and the text of a value that has no option is the value', async () => {
  const lookup = new Lookup(banks)
  void lookup.list(undefined)
  await settle()
  await asked[0]?.answer([], 403)
  expect(lookup.note).toBe('Loading failed')
  void lookup.recall('GONE')
  await settle()
  await asked[1]?.answer([])
  expect(lookup.textOf('GONE')).toBe('GONE')
})

test('twenty options may be the first of many, fixed ones are all there are', async () => {
  const lookup = new Lookup(banks)
  void lookup.list(undefined)
  await settle()
  const rows = Array.from({ length: 20 }, (_, at) => ({ bank_no: at + 1, bank_code: `B${at}`, bank_name: '' }))
  await asked[0]?.answer(rows)
  expect(lookup.hasMore).toBe(true)
  lookup.search('B1')
  void lookup.hurry()
  await settle()
  await asked[1]?.answer(rows.slice(0, 19))
  expect(lookup.hasMore).toBe(false)
  const fixed = new Lookup({ data: rows.map(({ bank_code: id }) => ({ id, text: id })) })
  await fixed.list(undefined)
  expect([fixed.options.length, fixed.hasMore]).toEqual([20, false])
})

test('an empty field takes the first option; a filled one keeps its value', async () => {
  const lookup = new Lookup({ ...banks, defaultValue: true })
  const record: Record<string, unknown> = { kept: 7 }
  void lookup.fill(record, 'bank')
  void lookup.fill(record, 'kept')
  await settle()
  await asked[0]?.answer([maybank])
  expect([record, asked.length]).toEqual([{ bank: 3, kept: 7 }, 1])
})

test('fixed rows are never asked for', async () => {
  const lookup = new Lookup({
    data: [
      { id: 0, text: 'None' },
      { id: 'A', text: 'Caf&#233;', hint: 'drinks' },
    ],
  })
  await lookup.list(undefined)
  expect(lookup.options.map(({ id, text }) => [id, text])).toEqual([
    [0, 'None'],
    ['A', 'Café'],
  ])
  lookup.search('DRINK')
  expect(texts(lookup)).toEqual(['Café'])
  expect([lookup.textOf(0), asked.length]).toEqual(['None', 0])
})

test('fixed options that come while the list stands open are shown, narrowed to what is typed', async () => {
  const lookup = new Lookup({ data: [] })
  const receive = (...names: string[]) => {
    lookup.source = { data: names.map((text, id) => ({ id, text })) }
    lookup.renew()
    return texts(lookup)
  }
  void lookup.list(undefined)
  expect(receive('Annual', 'Sick')).toEqual(['Annual', 'Sick'])
  lookup.search('st')
  expect(receive('Annual', 'Study')).toEqual(['Study'])
  expect(await lookup.seek('st')).toHaveLength(1)
  lookup.stop()
  expect(receive('Study', 'Stay')).toEqual(['Study'])
})
