/*
 * Checks in three languages that the dictionary's label of each imported employee field is a
 * heading the import accepts.
 */
import { expect, test } from 'vitest'
import { tableOf } from '../../dictionary/dictionary.ts'
import { labelOf } from '../../dictionary/labels.ts'
import { labelIn } from '../../dictionary/words/labelIn.ts'
import { importedFields } from './employeeImport.ts'
import { importHeadings } from './importHeadings.ts'

test.each(['en', 'th', 'zh'] as const)(
  'an exported list of employees is headed as the import reads it: %s',
  (language) => {
    const employees = tableOf('Employee')!
    // Keeps the pairs whose label is neither the import's own heading nor an alias, so a failure
    // shows them.
    const unread = Object.entries(importedFields).filter(([heading, field]) => {
      const label = labelIn(language, labelOf(employees, field), field)!
      return ![heading, ...importHeadings[heading as keyof typeof importHeadings]].includes(label)
    })
    expect(unread).toEqual([])
  },
)
