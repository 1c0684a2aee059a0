import { expect, it } from 'vitest'
import type { ErrorReply } from '../../common/actions/replies.ts'
import { HttpFailure } from './http.ts'
import { notices, notyHelper } from './notices.ts'

const translate = (key: string, values: Record<string, unknown> = {}) =>
  key.replace(/{{(\w+)}}/g, (_, name: string) => String(values[name]))
const refusal = {
  fields: ['emp_code', 'emp_email', 'secret'],
  labels: { emp_code: 'Code', emp_email: 'Email' },
  limit: 20,
}

it.each<[string, string, Partial<ErrorReply>?]>([
  ['{{fields}} is taken.', 'Code, Email is taken.'],
  ['{{emp_code}} is taken.', 'Code is taken.'],
  ['{{fields}}: At most {{limit}} letters.', 'Code, Email: At most 20 letters.'],
  ['{{fields}}: At most {{limit}} letters.', 'At most 20 letters.', { fields: ['secret'] }],
  ['This value is too long.', 'Code, Email: This value is too long.'],
  ['This value is no code.', 'Email: This value is no code.'],
  ['A code has 20 letters.', 'A code has 20 letters.'],
  ['Not now.', 'Not now.', { fields: undefined }],
])('fills or precedes "%s" with the labels of the refused fields: %s', (error_description, text, more) => {
  const answer = { ...refusal, error_description, ...more }
  notyHelper.displayError(new HttpFailure(400, '', answer, { method: 'PUT', path: '/' }), translate)
  expect(notices.current).toMatchObject({ text, type: 'warning' })
})

it('leaves a refusal as long as it takes to read, and a success its own time', () => {
  const times = (['error', 'success'] as const).flatMap((type) =>
    [40, 41, 100].map((length) => {
      notyHelper.notify('x'.repeat(length), type, { timeout: 1300 })
      return notices.current?.timeout
    }),
  )
  expect(times).toEqual([3000, 4000, 6000, 1300, 1300, 1300])
})
