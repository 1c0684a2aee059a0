import type { ColumnDefinition, GridColumn } from '../../forms/definitions.ts'
import { pick } from '../periodreports/reportGroups.ts'

/** What the catalogue and the stock are searched by. */
export const productFields: ColumnDefinition[] = [
  pick('prdt_category', 'Category', 'ReportCategory', 'getRow', 'cate_code', 'cate_code'),
  pick('prdt_group', 'Group', 'InventoryGroup', 'getSelectOptions', 'grpinv_code'),
  { ...pick('prdt_no', 'Product', 'ReportProduct', 'getList', 'prdt_code', 'prdt_code'), title: 'Code' },
  pick('prdt_model', 'Model', 'ReportModel', 'getRow', 'modl_code', 'modl_code'),
  pick('prdt_brand', 'Brand', 'ReportBrand', 'getRow', 'brnd_code', 'brnd_code'),
]

/** A column of texts that sorts. */
export const textColumn = (colHead: string, colField: string): GridColumn => ({ colHead, colField, ordering: true })

/** A column of figures that sorts, with their sum beneath. */
export const sumColumn = (colHead: string, colField: string): GridColumn => ({
  ...textColumn(colHead, colField),
  colAlign: 'right',
  colFormat: 'number',
  colAggregate: 'sum',
})

export const availabilityColumn: GridColumn = {
  ...sumColumn('Availability', 'availability'),
  colToolTipMsg: 'Formula : Balance - Confirmed Sales Order - New Customer Bill + Confirmed Purchase Order',
}
