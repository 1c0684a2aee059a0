/*
 * Checks how rows become options and how typed text is matched to them: toOption builds an option,
 * hasText tells whether it holds the text, sortByFit ranks a list, and findMeant gives the one
 * option that leaves no doubt, or undefined. The small lists of people, debtors, stamps and others
 * are made once and shared by the cases, which only read or copy them. The last three tables rank
 * lists whose entries differ by size alone.
 */
import { expect, test } from 'vitest'
import { findMeant, hasText, sortByFit, toOption } from './selectOption.ts'

const row = { acct_no: 7, acct_code: 'A1', id: 2, text: 'Plain', zero: 0 }

// The id falls back to row.id when its own field is falsy, so zero: 0 gives 2. A field that the
// row lacks, such as acct_name1, becomes an empty text but keeps its place among the names.
test.each([
  [{ optId: 'acct_no', optText: '{{acct_code}} - {{acct_name1}}' }, 7, 'A1 - ', ['A1', '']],
  [{ optId: 'acct_no', optText: ['acct_code', 'text'] }, 7, 'A1 : Plain', ['A1', 'Plain']],
  [{ optId: 'zero' }, 2, 'Plain', ['Plain']],
  [{}, 2, 'Plain', ['Plain']],
])('%o', (fields, id, text, names) => {
  expect(toOption(row, fields)).toEqual({ id, text, names, row })
})

/**
 * A barcode counts as a code, since its field name ends with "code": 955 is E1's in full (4) but
 * only a part of 9551. E1 as a first name scores 3 and loses to E1 as a code.
 */
const people = [
  { emp_code: 'E10', emp_firstname: 'Farah', emp_lastname: 'Nadia' },
  { emp_code: 'E1', emp_firstname: 'Nadia', emp_barcode: '955' },
  { emp_code: 'E11', emp_firstname: 'E1', emp_barcode: '9551' },
].map((person) => toOption(person, { optText: ['emp_code', 'emp_firstname', 'emp_lastname'] }))

const debtors = ['Cahaya Maju', 'Maju - Utara', 'Maju', 'Maju Jaya'].map((dbtr_name1, at) =>
  toOption({ dbtr_code: `300-A${at}`, dbtr_name1 }, { optText: ['dbtr_code', 'dbtr_name1'] }),
)

/**
 * "my 57 4" is one stamp's exact code (4) and another's only with blanks for hyphens (2). "my-57
 * 4" is neither's exactly: both score 2, and a tie means none.
 */
const stamps = ['MY 57 13', 'MY-57-3', 'MY-57-4', 'MY 57 4', 'MY-57-40'].map((prdt_code) =>
  toOption({ prdt_code, prdt_name1: 'Tiger' }, { optText: ['prdt_code', 'prdt_name1'] }),
)

/** Found by his phone number, which he doesn't show. */
const called = [toOption({ dbtr_code: '7455', dbtr_name1: 'Lim' }, { optText: ['dbtr_code', 'dbtr_name1'] })]

/** Driver 7 has left. */
const drivers = ['C-0003', '17'].map((dbtr_code) =>
  toOption({ dbtr_code, dbtr_name1: 'Tan' }, { optText: ['dbtr_code', 'dbtr_name1'] }),
)

/** Colour 12 is no longer sold. */
const instead = ['T12', '12'].map((prdt_code) => ({
  ...toOption({ prdt_code, prdt_name1: 'Coral' }, { optText: ['prdt_code', 'prdt_name1'] }),
  isInstead: true as const,
}))

// A list of one is settled by isDoubtful: 7001 isn't shown in "7455 : Lim" and has at most six
// digits, so it is refused, while the ten digits of 0137001955 pass. In a longer list the best
// needs a fit of at least 2 and a lead over the next: "nad" only begins Nadia (1) and means
// nobody.
test.each([
  [instead.slice(0, 1), '12', undefined],
  [instead.slice(0, 1), 'coral', 'T12 : Coral'],
  [instead, '12', '12 : Coral'],
  [drivers.slice(1), '7', undefined],
  [drivers.slice(0, 1), '3', 'C-0003 : Tan'],
  [called, '0137001955', '7455 : Lim'],
  [called, '7001', undefined],
  [called, '745', '7455 : Lim'],
  [stamps, 'my 57 3', 'MY-57-3 : Tiger'],
  [stamps, 'my 57 4', 'MY 57 4 : Tiger'],
  [stamps, 'my-57 4', undefined],
  [people, 'e10', 'E10 : Farah Nadia'],
  [people, 'nadia', 'E1 : Nadia'],
  [people, ' E1 ', 'E1 : Nadia'],
  [people, '955', 'E1 : Nadia'],
  [people, 'nad', undefined],
  [people, 'e1 : nad', 'E1 : Nadia'],
  [debtors, 'maju', '300-A2 : Maju'],
  [debtors, '300-a1 : maju', '300-A1 : Maju - Utara'],
  [debtors, '300-A', undefined],
  [debtors, 'maj', undefined],
  [
    [...debtors, toOption({ dbtr_code: 'X', dbtr_name1: ' Maju ' }, { optText: ['dbtr_code', 'dbtr_name1'] })],
    'maju',
    undefined,
  ],
])('of %o "%s" means %s', (options, typed, text) => {
  expect(findMeant(options, typed)?.text).toBe(text)
})

test('a Chinese name is found and meant as people write it, the family name first', () => {
  const [strong, great] = [
    { emp_code: '004', emp_firstname: '王伟强' },
    { emp_code: '001', emp_firstname: '伟', emp_lastname: '王' },
  ].map((person) => toOption(person, { optText: '{{emp_code}} : {{emp_firstname}} {{emp_lastname}}' }))
  expect([strong!, great!].map((option) => hasText(option, '王伟'))).toEqual([true, true])
  // "伟 王" turned round is the full name (3), while 王伟强 only begins with it (1).
  expect(findMeant([strong!, great!], '王伟')).toBe(great)
  // The copy fits just as well, 3 against 3, so neither is meant.
  expect(findMeant([strong!, great!, { ...great! }], '王伟')).toBeUndefined()
})

test('what is called as typed stands first, then what begins so', () => {
  // Maju scores 3. Maju - Utara and Maju Jaya both get 1.5 and keep the order of the list; Cahaya
  // Maju gets 0.5 for the whole word.
  expect(sortByFit(debtors, 'maju').map(({ names }) => names[1])).toEqual([
    'Maju',
    'Maju - Utara',
    'Maju Jaya',
    'Cahaya Maju',
  ])
})

test.each([
  ['white s', 'S'],
  ['shirt whi m', 'M'],
  ['t-shirt white l', 'L'],
  ['white xl', 'XL'],
  ['white 5', '5'],
  ['white 3.5', '3.5'],
])('of one product in all sizes "%s" finds %s first', (typed, size) => {
  // 3.5 stands before 5, so a tie would put it first. "white 5" finds both words in size 5 (0.5)
  // but only "white" in 3.5 (0.25).
  const shirts = ['L', 'M', 'S', 'XL', '3.5', '5'].map((one) =>
    toOption(
      { prdt_code: `TS-${one}`, prdt_name1: `Men's T-Shirt White (${one})` },
      { optText: ['prdt_code', 'prdt_name1'] },
    ),
  )
  expect(sortByFit(shirts, typed)[0]!.row.prdt_code).toBe(`TS-${size}`)
})

test.each([
  ['pipe 2', '2'],
  ['pipe 1/2', '1/2'],
  ['pipe 1-1/2', '1 1/2'],
  ['pvc pipe 1', '1'],
])('of one pipe in all sizes "%s" finds %s inches first', (typed, size) => {
  // "pvc pipe 1" begins the names of 1, 1/2 and 1 1/2 alike (1 each). Only size 1 holds all three
  // words, which makes 1.5 against 1.33 for the others.
  const pipes = ['1 1/2', '1/2', '1', '2 1/2', '2'].map((one) =>
    toOption({ prdt_code: `P${one}`, prdt_name1: `PVC pipe ${one} inch` }, { optText: ['prdt_code', 'prdt_name1'] }),
  )
  expect(sortByFit(pipes, typed)[0]!.row.prdt_code).toBe(`P${size}`)
})

test.each([
  ['cleaner 5l', ' L', '5'],
  ['5l cleaner', ' L', '5'],
  ['cleaner 25l', ' L', '25'],
  ['cleaner 5', 'L', '5'],
  ['cleaner 5 l', 'L', '5'],
  ['cleaner 2.5l', ' L', '2.5'],
  ['cleaner 12', 'A', '12'],
])('of canisters in all sizes "%s" finds, written with "%s", that of %s first', (typed, unit, size) => {
  // "lemon" keeps the typed words from beginning a name, so whole words alone decide: "cleaner 5l"
  // gets 0.375 for 5 L, where the figure counts half, and 0.25 for 25 L.
  const canisters = ['25', '2.5', '12', '5'].map((one) =>
    toOption(
      { prdt_code: `C${one}`, prdt_name1: `Cleaner lemon ${one}${unit}` },
      { optText: ['prdt_code', 'prdt_name1'] },
    ),
  )
  expect(sortByFit(canisters, typed)[0]!.row.prdt_code).toBe(`C${size}`)
})
