import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, sep } from 'node:path'
import { expect, it } from 'vitest'
import type { Resource } from '../../common/actions/action.ts'
import { declared } from '../../common/actions/declared.ts'

it('has no two areas that import each other', () => {
  const files = readdirSync(import.meta.dirname, { recursive: true, encoding: 'utf8' }).filter(
    (file) => file.includes(sep) && file.endsWith('.ts') && !file.endsWith('.test.ts'),
  )
  const uses = new Set<string>()
  for (const file of files) {
    for (const [, target] of readFileSync(join(import.meta.dirname, file), 'utf8').matchAll(/from '(\.[^']+)'/g)) {
      const [user, used] = [file, join(dirname(file), target!)].map((path) => path.split(sep)[0])
      if (user !== used) uses.add(`${user} ${used}`)
    }
  }
  expect(uses).toContain('companies access')
  expect([...uses].filter((use) => uses.has(use.split(' ').toReversed().join(' ')))).toEqual([])
})

it('serves every call that is declared: each resource stands in the list of its area', () => {
  const listed = new Set(
    Object.values<Record<string, Resource>>(declared).flatMap(Object.values).flatMap<unknown>(Object.values),
  )
  // Spelled without a type argument, or the cache of the tests misses new files.
  const files = import.meta.glob('../../common/actions/*/*.ts', { eager: true }) as Record<string, object>
  const isCall = (value: unknown) => Boolean(value && typeof value === 'object' && 'method' in value && 'path' in value)
  const calls = Object.values(files).flatMap((exported) =>
    Object.entries(exported).flatMap(([name, resource]) =>
      Object.entries(Object(resource)).flatMap(([call, value]) =>
        isCall(value) ? [{ name: `${name}.${call}`, value }] : [],
      ),
    ),
  )
  expect(calls.length).toBeGreaterThan(100)
  expect(calls.filter(({ value }) => !listed.has(value)).map(({ name }) => name)).toEqual([])
})
