import type { Column, Table } from './table.ts'

/** Columns and form groups in one: each group of the entry form with its columns. The delete flag has no field. */
export const grouped = (
  groups: Readonly<Record<string, Readonly<Record<string, Column>>>>,
): Required<Pick<Table, 'columns' | 'groups'>> => ({
  columns: Object.assign({}, ...Object.values(groups)),
  groups: Object.fromEntries(
    Object.entries(groups).map(([heading, columns]) => [
      heading,
      Object.keys(columns).filter((name) => !name.endsWith('sys_delete_flag')),
    ]),
  ),
})
