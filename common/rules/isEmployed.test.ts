/*
 * Tries hasLeft and isEmployed on the first nine days of a month, so that each boundary day shows
 * in a short text.
 */
import { expect, it } from 'vitest'
import { hasLeft, isEmployed } from './isEmployed.ts'

/**
 * A day of 0 gives null like a missing one, so a row can skip a date.
 */
const march = (day?: number) => (day ? `2031-03-${String(day).padStart(2, '0')}` : null)

it.each([
  ['without dates', [], '1–9', 'never'],
  ['who begins, from his first day on', [4], '4–9', 'never'],
  ['who resigns, up to the day before', [1, 4], '1–3', '4–9'],
  ['who retires', [1, 0, 4], '1–3', '4–9'],
  ['who comes back', [1, 4, 0, 7], '1–3 7–9', '4–6'],
  ['who comes back on the day of his leaving', [1, 4, 0, 4], '1–9', 'never'],
  ['who came back, and leaves again', [1, 6, 0, 3], '1–5', '6–9'],
  ['who comes back and retires', [1, 3, 7, 5], '1–2 5–6', '3–4 7–9'],
])('tells when somebody %s works here', (_, [joined, resigned, retired, rejoined], works, gone) => {
  const worker = {
    emp_datejoined: march(joined),
    emp_dateresigned: march(resigned),
    emp_dateretired: march(retired),
    emp_daterejoined: march(rejoined),
  }
  // Other days become blanks, so "123   789" shrinks to "1–3 7–9".
  const daysOf = (rule: typeof hasLeft) => {
    const days = [1, 2, 3, 4, 5, 6, 7, 8, 9].map((day) => (rule(worker, march(day)!) ? day : ' ')).join('')
    return (
      days
        .replace(/(\d)\d*(\d)/g, '$1–$2')
        .trim()
        .replace(/ +/g, ' ') || 'never'
    )
  }
  // The wrapper is needed for the types: isEmployed also asks for emp_datejoined, which hasLeft's
  // parameter lacks.
  expect([daysOf((_worker, date) => isEmployed(worker, date)), daysOf(hasLeft)]).toEqual([works, gone])
})
