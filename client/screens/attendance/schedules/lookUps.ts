import { entityResource, type Row } from '../../../core/resource.ts'
import type { ColumnDefinition, ControlType, FieldOptions } from '../../../forms/definitions.ts'

/** All time patterns at once: a page shows dozens of these lists, and a choice then fills its shift without waiting. */
export const readTimePatterns = async (): Promise<Row[]> =>
  (await entityResource('TimePattern', []).getSelectOptions({ orderColumn: 'wpt_name1', orderDirection: 'ASC' })).data

/** A field of a panel. */
export const columnOf = (id: string, title: string, type: ControlType, options: FieldOptions = {}, mandatory = false) =>
  ({ id, title, type, options, mandatory }) satisfies ColumnDefinition

/** The fields `dateFrom` and `dateTo`, each the limit of the other. */
export const periodColumns = (from: string, to: string): ColumnDefinition[] => [
  columnOf('dateFrom', from, 'date', { dfFormat: 'DD/MM/YYYY', dfSyncDateStart: '#dateTo' }, true),
  columnOf('dateTo', to, 'date', { dfFormat: 'DD/MM/YYYY', dfSyncDateEnd: '#dateFrom' }, true),
]
