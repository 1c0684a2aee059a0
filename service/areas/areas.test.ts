import { readdirSync, readFileSync } from 'node:fs'
import { dirname, join, sep } from 'node:path'
import { expect, it } from 'vitest'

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
