/*
 * Checks how defineColumn turns the service's kinds and JSON options into a control with its
 * settings.
 */
import { expect, test } from 'vitest'
import { defineColumn } from './defineColumn.ts'

// Default rows or formats are used only when the options are empty: '{"editor":true}' gets no
// rows. The number check differs, being merged beneath the given options, so a validation_type of
// their own wins.
test.each([
  ['datetime without options', 'datetime', null, { type: 'date', options: { dfFormat: 'DD/MM/YYYY HH:mm' } }],
  [
    'decimal with options',
    'decimal',
    '{"placeholder":"0"}',
    { type: 'text', options: { placeholder: '0', validation_type: 'number' } },
  ],
  [
    'decimal with a check of its own',
    'decimal',
    '{"validation_type":"decimal"}',
    { type: 'text', options: { validation_type: 'decimal' } },
  ],
  ['text area without options', 'textarea', '{}', { type: 'textarea', options: { rows: 3 } }],
  ['text area with options', 'textarea', '{"editor":true}', { type: 'textarea', options: { editor: true } }],
  [
    'choices as text inside the text',
    'select',
    '{"data":"[{\\"id\\":1}]"}',
    { type: 'select', options: { data: [{ id: 1 }] } },
  ],
  ['a list of options', 'radioEnum', '[{"value":"M"}]', { type: 'radioEnum', options: [{ value: 'M' }] }],
])('%s', (_, type, options, expected) => {
  // Without a title, the id serves as one.
  expect(defineColumn({ id: 'a', type, options })).toEqual({ id: 'a', title: 'a', ...expected })
})
