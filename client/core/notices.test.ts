import { expect, it } from 'vitest'
import { HttpFailure } from './http.ts'
import { notices, notyHelper } from './notices.ts'

const texts: Record<string, string> = { emp_code: 'Code', emp_email: 'Email' }
const translate = (key: string, values: Record<string, unknown> = {}) =>
  (texts[key] ?? key).replace(/{{(\w+)}}/g, (_, name: string) => String(values[name]))

it.each([
  ['{{fields}} has a value that can not be stored.', 'Code, Email has a value that can not be stored.'],
  ['{{emp_code}} is taken.', 'Code is taken.'],
])('fills "%s" with the labels of the refused fields', (error_description, text) => {
  notyHelper.displayError(
    new HttpFailure(400, '', { error_description, fields: ['emp_code', 'emp_email'] }, { method: 'PUT', path: '/' }),
    translate,
  )
  expect(notices.current).toMatchObject({ text, type: 'warning' })
})
