import { type ComponentFields, type ComponentRow, RoleControl } from '../../common/actions/access/roleControl.ts'
import { resource } from '../core/resource.ts'
import { defineColumn, readOptions } from './defineColumn.ts'
import type { ColumnDefinition, FieldOptions, GridColumn, ListingDefinition } from './definitions.ts'

/** Listings as the service defines them. */
export const initListingService = {
  /** Fetches the search fields and grid columns of a server table, e.g. "accountmst". */
  async getListing(tableName: string): Promise<ListingDefinition> {
    const { getSearchList, getDataListing } = resource(RoleControl)
    const input = { tablename: tableName }
    const [searches, columns] = await Promise.all([getSearchList(input), getDataListing(input)])
    return buildListing(searches.data, columns.data)
  },
}

/** Makes the listing from its search rows and column rows. A row that can't be read is left out and reported. */
export const buildListing = (
  searches: readonly ComponentRow[],
  columns: readonly ComponentRow[],
): ListingDefinition => ({
  searchesConfig: readRows(searches, toSearchField),
  columnsConfig: readRows(columns, toGridColumn),
})

function readRows<T>(rows: readonly ComponentRow[], read: (component: ComponentFields) => T): T[] {
  return rows.flatMap(({ Component: component }) => {
    if (!component?.cp_fieldname) return []
    try {
      return [read(component)]
    } catch (failure) {
      console.error(`The column ${component.cp_tablename}.${component.cp_fieldname} can't be read.`, failure)
      return []
    }
  })
}

/** A search field never adds records, can always be emptied and takes parts of an e-mail address. */
function toSearchField({ cp_fieldname, cp_type, cp_options }: ComponentFields): ColumnDefinition {
  const { modal: _, ...options } = readOptions(cp_options)
  if ('allowClear' in options) options.allowClear = true
  if (options.validation_type === 'email') delete options.validation_type
  return defineColumn({ id: cp_fieldname, type: cp_type, options })
}

function toGridColumn(component: ComponentFields): GridColumn {
  const { cp_fieldname, cp_type, cp_options, cp_listing } = component
  const head = { colHead: cp_fieldname, colField: cp_fieldname }
  const options = readOptions(cp_options)
  if (cp_listing === 1)
    return {
      ...head,
      colComponent: {
        ...component,
        cp_options: cp_options === null ? null : defineColumn({ id: '', type: cp_type, options }).options,
      },
    }
  if (cp_type === 'boolean')
    return { ...head, colComponent: { ...component, cp_options: { ...options, size: 'small', disable: true } } }
  return { ...head, ordering: true, ...formatOf(cp_type, options) }
}

/** Dates by their pattern, amounts with two decimals, figures at the right, fixed choices as words. */
function formatOf(type: string, { dfFormat, align, decimals, data }: FieldOptions): Partial<GridColumn> {
  if (typeof dfFormat === 'string') return { colFormat: type, colFormatDate: dfFormat }
  if (data) return { colTranslate: true }
  return { ...(align === 'right' && { colAlign: 'right' }), ...(decimals === 2 && { colFormat: 'number' }) }
}
