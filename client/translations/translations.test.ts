import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { describe, expect, it } from 'vitest'
import { buildRouteTree } from '../../common/routes/routeTree.ts'

const read = (language: string, part: string): Record<string, string> => JSON.parse(readFileSync(join(import.meta.dirname, language, part), 'utf8'))
// The gallery is for developers and stays English.
const routes = buildRouteTree().filter(({ route_path }) => !route_path.startsWith('/Sample'))
const steps = routes.flatMap(({ route_path }) => route_path.split('/').filter(Boolean))
const placeholders = (text: string) => (text.match(/{{.*?}}/g) ?? []).toSorted()

describe.each(['th', 'zh'])('texts in %s', (language) => {
  it.each(readdirSync(join(import.meta.dirname, 'en')))('%s has every text of the English part', (part) => {
    const english = read('en', part)
    const texts = read(language, part)
    expect(Object.keys(english).filter((key) => !texts[key])).toEqual([])
    for (const [key, text] of Object.entries(texts)) expect([key, placeholders(text)]).toEqual([key, placeholders(english[key] ?? key)])
  })

  it('names every route, menu line and step of the trail', () => {
    const menus = read(language, 'Menus.json')
    const lines = routes.filter(({ route_path }) => route_path.endsWith('Listing')).map(({ route_name }) => route_name.replace(' Listing', ''))
    expect([...routes.map(({ route_name }) => route_name), ...lines, ...steps].filter((key) => !menus[key])).toEqual([])
  })
})

it('has English words for every step of the trail', () => {
  const menus = read('en', 'Menus.json')
  expect(steps.filter((step) => /[a-z][A-Z]/.test(step) && !menus[step])).toEqual([])
})
