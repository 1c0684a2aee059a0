/*
 * Checks the structure of the service, once by the text of its sources and once by its loaded
 * modules. The first test turns the relative imports between areas into pairs and strips pairs
 * until only circles could be left. The second gathers the call objects that the action modules
 * export and looks each up among those reachable from `declared`. Both first assert that they have
 * found something, since a path or pattern that matches nothing would otherwise let the empty
 * results pass.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, sep } from 'node:path'
import { expect, it } from 'vitest'
import type { Resource } from '../../common/actions/action.ts'
import { declared } from '../../common/actions/declared.ts'

it('has no areas that import each other, in a circle of any length', () => {
  const files = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' }).filter(
    (file) => file.includes(sep) && file.endsWith('.ts') && !file.endsWith('.test.ts'),
  )
  const imports = new Set<string>()
  for (const file of files) {
    for (const [, target] of readFileSync(join(import.meta.dirname, file), 'utf8').matchAll(/from '(\.[^']+)'/g)) {
      // The first folder of a path is its area: `companies/x.ts` with `../access/y.ts` joins to
      // `access/y.ts` and gives "companies access". A path that leaves this folder gives `..`,
      // which uses nobody and so drops out below.
      const [user, used] = [file, join(dirname(file), target!)].map((path) => path.split(sep)[0])
      if (user !== used) imports.add(`${user} ${used}`)
    }
  }
  expect(imports).toContain('companies access')
  let uses = [...imports].map((one) => one.split(' '))
  // In a circle each user is used, and each that is used uses somebody. Without the others more may drop out.
  for (let before = 0; before !== uses.length; ) {
    before = uses.length
    // With a→b and b→c, the first pass drops both: nobody uses a, and c uses nobody. The loop ends
    // when a pass removes nothing.
    uses = uses.filter(([one, other]) => uses.some(([, used]) => used === one) && uses.some(([user]) => user === other))
  }
  expect(uses).toEqual([])
})

it('serves every call that is declared: each resource stands in the list of its area', () => {
  const listed = new Set(
    Object.values<Record<string, Resource>>(declared).flatMap(Object.values).flatMap<unknown>(Object.values),
  )
  // Spelled without a type argument, or the cache of the tests misses new files.
  const files = import.meta.glob('../../common/actions/*/*.ts', { eager: true }) as Record<string, object>
  // A call is told by its shape, so helpers and constants that the same modules export are passed
  // over.
  const isCall = (value: unknown) => Boolean(value && typeof value === 'object' && 'method' in value && 'path' in value)
  const calls = Object.values(files).flatMap((exported) =>
    Object.entries(exported).flatMap(([name, resource]) =>
      Object.entries(Object(resource)).flatMap(([call, value]) =>
        isCall(value) ? [{ name: `${name}.${call}`, value }] : [],
      ),
    ),
  )
  expect(calls.length).toBeGreaterThan(100)
  // Membership is by identity: a copy of a call with the same method and path would count as
  // unlisted.
  expect(calls.filter(({ value }) => !listed.has(value)).map(({ name }) => name)).toEqual([])
})
