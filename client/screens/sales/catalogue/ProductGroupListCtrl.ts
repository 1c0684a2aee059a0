/*
 * Describes a table as data: its columns, its one search field and the model and method that its
 * rows come from. Opening the screen checks the right first, and only then looks up the grid under
 * the table's name and has it search.
 */
import { openScreen } from '../../../core/openScreen.ts'
import { Screen } from '../../../core/screen.ts'
import type { GridColumn } from '../../../forms/definitions.ts'
import type { Grid, TableConfig } from '../../../forms/tableConfig.ts'

const toggle = (colHead: string, colField: string): GridColumn => ({
  colHead,
  colField,
  colComponent: { cp_type: 'boolean', cp_options: { size: 'small', disable: true } },
})

/** Lists the groups of products, for whoever may see their master records. */
export default class ProductGroupListCtrl extends Screen {
  static refs = ['tableConfig']
  tableConfig: TableConfig = {
    tName: 'productGroup_listing',
    tCols: [
      { colHead: 'No.', colField: 'grpinv_no' },
      { colHead: 'Code', colField: 'grpinv_code' },
      { colHead: 'Name 1', colField: 'grpinv_name1' },
      { colHead: 'Type', colField: 'grpinv_type' },
      toggle('Comission in %', 'grpinv_comission_flag'),
      toggle('Discount in %', 'grpinv_discount_flag'),
      toggle('Active', 'grpinv_flag'),
      { colHead: 'Status', colField: 'grpinv_sys_delete_flag' },
    ],
    tSearches: [{ id: 'grpinv_code', title: 'Code', type: 'text', options: {} }],
    tOptions: { toolBar: { search: true }, api: { model: 'InventoryGroup', method: 'search' } },
  }

  override async open(): Promise<void> {
    // A refused screen sends no search. The grid is looked up by `tName`, so it has to be
    // registered under that same name; while none is there, the optional call does nothing.
    if (await openScreen(this, { part: 'Catalogue', right: '/Inventory/Master/InventoryGroupListing' }))
      await this.find<Grid>(this.tableConfig.tName)?.search()
  }
}
