import { expect, test } from 'vitest'
import { countPlaces } from './countPlaces.ts'

test.each([
  ['no field', [], 0],
  ['an odd number', [1, 1, 1], 4],
  ['a tall one that ends the first column', [1, 1, 2, 1, 1, 1, 1], 8],
  ['a tall one that would be divided', [1, 1, 1, 2, 1, 1, 1], 10],
  ['nothing but a tall one', [3], 6],
])('%s', (_, lines, places) => expect(countPlaces(lines)).toBe(places))
