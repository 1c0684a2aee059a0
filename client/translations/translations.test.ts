/*
 * Holds the JSON texts of the language folders against the English ones, the client's source, the
 * route tree and the service's refusals. Checks for missing texts gather the keys that have none
 * and expect an empty list, so a failure names them. Parts are found by reading the folders, so a
 * new English part is checked without being listed here.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { buildRouteTree } from '../../common/routes/routeTree.ts'
import { findRefusals } from '../testing/findRefusals.ts'

const read = (language: string, part: string): Record<string, string> =>
  JSON.parse(readFileSync(join(import.meta.dirname, language, part), 'utf8'))
const routes = buildRouteTree()
// The gallery is for developers and stays English; only its routes are named where roles are granted.
const steps = routes
  .flatMap(({ route_path: path }) => (path.startsWith('/Sample') ? [] : path.split('/').slice(1)))
  .filter(Boolean)
/** Kinds of notice; the open page's own texts go before those of the frame. */
const isNews = (key: string) => / (Request|Attendance|Message|Delivered)$/.test(key)
/**
 * Sorted, because a translation may put them in another order: "{{b}} of {{a}}" gives {{a}},
 * {{b}}. Repeats stay and count.
 */
const placeholders = (text: string) => (text.match(/{{.*?}}/g) ?? []).toSorted()

describe.each(['th', 'zh'])('texts in %s', (language) => {
  it.each(readdirSync(join(import.meta.dirname, 'en')))('%s has every text of the English part', (part) => {
    const english = read('en', part)
    const texts = read(language, part)
    // An empty text counts as missing too.
    expect(Object.keys(english).filter((key) => !texts[key])).toEqual([])
    // A key without an English entry is its own English text, so its placeholders are read from
    // the key.
    for (const [key, text] of Object.entries(texts))
      expect([key, placeholders(text)]).toEqual([key, placeholders(english[key] ?? key)])
  })

  it('calls what the bell tells alike over every page', () => {
    const frame = read(language, 'Frame.json')
    const told = ['Pending', 'Approved', 'Reject', 'Taken back by', ...Object.keys(frame).filter(isNews)]
    const others = readdirSync(join(import.meta.dirname, language)).map((part) => read(language, part))
    // The four fixed keys alone would pass unnoticed if isNews matched nothing; this asks for at
    // least five more.
    expect(told.length).toBeGreaterThan(8)
    // A page without the key falls back to the frame's text and so agrees.
    expect(told.filter((key) => others.some((texts) => (texts[key] ?? frame[key]) !== frame[key]))).toEqual([])
  })

  it('answers a question alike over every page', () => {
    const told = readdirSync(join(import.meta.dirname, language)).map((part) => read(language, part))
    // One text per answer is left only if the pages agree; an answer found nowhere fails as well.
    const answers = ['Yes', 'No'].map((key) => [...new Set(told.flatMap((texts) => texts[key] ?? []))])
    expect(answers).toEqual([[expect.any(String)], [expect.any(String)]])
  })

  it('names every route, menu line and step of the trail', () => {
    const menus = read(language, 'Menus.json')
    // A listing named "User Listing" also needs the bare "User".
    const lines = routes
      .filter(({ route_path }) => route_path.endsWith('Listing'))
      .map(({ route_name }) => route_name.replace(' Listing', ''))
    expect([...routes.map(({ route_name }) => route_name), ...lines, ...steps].filter((key) => !menus[key])).toEqual([])
  })
})

it.each(readdirSync(join(import.meta.dirname, 'th')))('%s has the same texts in Thai and Chinese', (part) => {
  expect(Object.keys(read('th', part)).toSorted()).toEqual(Object.keys(read('zh', part)).toSorted())
})

const readAll = (language: string): Record<string, string> =>
  Object.assign({}, ...readdirSync(join(import.meta.dirname, language)).map((part) => read(language, part)))

it('has every text that the client asks for by name, those of seldom seen states and titles of fields too', () => {
  const client = join(import.meta.dirname, '..')
  // Finds literals only: t('Yes') gives "Yes", and textField('emp_code', 'Code') gives "Code", as
  // a second argument must begin with a capital.
  const text =
    /(?:\b(?:t|textOf)\(\s*|\btitle: |\b(?:select|text|columnOf|\w*[fF]ield)\('\w+', (?=.[A-Z]))(['"])((?!\1)[^\\]+?)\1/g
  const asked = readdirSync(client, { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.tsx?$/.test(file) && !/\.test\.|\bsample\b/.test(file))
    .flatMap((file) => [...readFileSync(join(client, file), 'utf8').matchAll(text)])
    .map((found) => found[2]!)
  const texts = readAll('th')
  // Proves that the pattern still finds something, since an empty list would pass the next line.
  expect(asked).toContain('This page could not be shown')
  expect(asked.filter((key) => !texts[key])).toEqual([])
})

it.each(['en', 'th', 'zh'])('tells in %s why the service refused', (language) => {
  const texts = readAll(language)
  const refusals = findRefusals().map(({ text }) => text)
  expect(refusals).toContain('Data can not be blank.')
  expect(refusals.filter((text) => !texts[text])).toEqual([])
})

it('has English words for every step of the trail', () => {
  const menus = read('en', 'Menus.json')
  // Only joined words such as "SetupUtilities" need an entry; "Setup" passes without one.
  expect(steps.filter((step) => /[a-z][A-Z]/.test(step) && !menus[step])).toEqual([])
})
