import { expect, test } from 'vitest'
import { pagesAround } from './pagesAround.ts'

test.each([
  [1, 1, [1]],
  [2, 2, [1, 2]],
  [1, 5, [1, 2, 3]],
  [3, 5, [2, 3, 4]],
  [5, 5, [3, 4, 5]],
])('page %i of %i offers %j', (current, pageCount, pages) => {
  expect(pagesAround(current, pageCount, 3)).toEqual(pages)
})
