import { name, raw, type Sql, sql } from '../../database/sql.ts'

/** What a grid sends beside its search. */
export interface Paging {
  limit?: number | null
  offset?: number | null
  orderColumn?: string | null
  orderDirection?: string | null
}

/** Order and bounds of a page: by the column asked for, if it is one of `sortable`, and then in the usual order. */
export function pageOf(
  { limit, offset, orderColumn, orderDirection }: Paging,
  sortable: readonly string[],
  usual: Sql,
): Sql {
  const way = raw(orderDirection?.toUpperCase() === 'DESC' ? 'desc nulls last' : 'asc')
  const order = orderColumn && sortable.includes(orderColumn) ? sql`${name(orderColumn)} ${way}, ${usual}` : usual
  return sql`order by ${order} limit ${limit ?? null} offset ${offset ?? 0}`
}
