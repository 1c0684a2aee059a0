import type { Row, SearchRequest, TableOptions } from '../../forms/tableConfig.ts'

export interface Order {
  field: string
  isAscending: boolean
}

/** A search as it was answered: paging, sorting, export and print stay with it, whatever is typed meanwhile. */
export interface Search {
  criteria: Row
  page: number
  order?: Order
}

/** What a search sends: values, fixed fields, order, and the page where rows come in pages. */
export function buildRequest(
  api: TableOptions['api'],
  { criteria, page, order }: Search,
  limit: number | undefined,
): SearchRequest {
  const column = order?.field ?? api?.order
  const isAscending = order ? order.isAscending : api?.direction !== 'DESC'
  return {
    ...criteria,
    ...Object.assign({}, ...(api?.params ?? [])),
    ...(column && { orderColumn: column, orderDirection: isAscending ? 'ASC' : 'DESC' }),
    ...(limit && { limit, offset: (page - 1) * limit }),
  }
}
