/*
 * Checks that equal notice texts from several answers become one line, 7 and 1 adding up to 8,
 * while an answer without a notice adds nothing.
 */
import { expect, it } from 'vitest'
import { readNotice } from './tellNotice.ts'

it('adds up what the answers of one save count, and names all whom they name', () => {
  const answer = (count: number, names: string) => ({
    notice: [
      { text: 'Away: {{count}} ({{names}}).', values: { count, names } },
      { text: 'Kept: {{count}}.', values: { count } },
    ],
  })
  expect(readNotice(answer(7, 'Ali, Siti …'), {}, answer(1, 'Somchai'))).toEqual([
    'Away: 8 (Ali, Siti …, Somchai).',
    'Kept: 8.',
  ])
})
