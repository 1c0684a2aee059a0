/*
 * Runs its search as soon as the grid begins and, on a click, sends the row's party number on to
 * the month route; the side taken from the context supplies the names, column prefix, request and
 * routes.
 */
import { redirect } from '../../core/router.ts'
import type { Grid, Row, TableConfig } from '../../forms/tableConfig.ts'
import { moneyColumn, textColumn } from './fields.ts'
import { sideOf } from './partySides.ts'
import SearchListCtrl from './SearchListCtrl.ts'

/** The parties with the largest totals of today; a row opens all that is open of one. */
export default class AgingListCtrl extends SearchListCtrl {
  readonly side = sideOf(this.context)
  readonly title = 'List of Top 50 Ageing'
  override readonly clickRow = this.viewDetail.bind(this)
  tableConfig: TableConfig = {
    tName: `${this.side.key}_aging_list`,
    tCols: [
      textColumn(this.side.name, `${this.side.prefix}_info`),
      moneyColumn('Amount', 'total'),
      moneyColumn('PD Cheque Amount', 'pdc_total'),
    ],
    tSearches: [],
    tOptions: { isPaginated: false },
  }

  protected override begin(grid: Grid): Promise<void> {
    return grid.search()
  }

  protected async ask() {
    return (await this.side.searchAgingList()).data
  }

  viewDetail(row: Row): void {
    // The text "undefined" fills the seven segments after the number: party 12 gives
    // /Month/12/undefined/undefined and so on.
    redirect(`${this.side.routes.aging}/Month/${row[`${this.side.prefix}_no`] as number}${'/undefined'.repeat(7)}`)
  }
}
