import type { GridColumn, LinkParam } from '../../forms/definitions.ts'
import type { Row } from '../../forms/tableConfig.ts'

/** Path that a row leads to: the address followed by one segment for each parameter that has a value. */
export function buildRowLink(
  url: string,
  params: readonly LinkParam[],
  row: Row,
  searchValues: Row,
  columns: readonly GridColumn[],
): string {
  const segments = params.flatMap(({ index, searchField }) => {
    const value = searchField ? searchValues[index] : row[index]
    if (value === null || value === undefined || value === '') return []
    const isDate = !searchField && columns.some((column) => column.colField === index && column.colFormat === 'date')
    return [isDate ? writeDate(value) : encode(value as string)]
  })
  return [url, ...segments].join('/')
}

const encode = (value: string | number) => encodeURIComponent(value).replaceAll("'", '%27')

/** Business dates come as UTC midnight, so the date in UTC is the one meant. */
const writeDate = (value: unknown) => {
  const date = new Date(value as string)
  return Number.isNaN(date.getTime()) ? encode(value as string) : date.toISOString().slice(0, 10)
}
