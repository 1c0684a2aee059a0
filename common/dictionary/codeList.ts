import { stamps } from './columns.ts'
import type { Table } from './table.ts'

/** What tells one code list from another; `key` is the prefix with "no" when absent. */
export type CodeList = Pick<Table, 'entity' | 'table' | 'prefix' | 'title' | 'writers'> & { key?: string }

/** A list without screens of its own: records of a code and names that other forms offer. */
export const codeList = ({
  entity,
  title,
  table,
  prefix,
  key = `${prefix}no`,
  writers = 'calls',
}: CodeList): Table => ({
  entity,
  title,
  table,
  prefix,
  key: [key],
  columns: {
    [key]: { type: 'serial' },
    [`${prefix}code`]: { type: 'code', required: true },
    [`${prefix}name1`]: { type: 'text', required: true },
    [`${prefix}name2`]: { type: 'text' },
    [`${prefix}sorting`]: { type: 'integer' },
    ...stamps(prefix),
  },
  readers: ['*'],
  writers,
})
