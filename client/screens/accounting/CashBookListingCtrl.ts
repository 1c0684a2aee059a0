import { accountingRoutes } from '../../../common/actions/accounting/accountingRoutes.ts'
import type { ScreenContext } from '../../core/screen.ts'
import type { TableConfig } from '../../forms/tableConfig.ts'
import MasterListingCtrl from '../masterdata/MasterListingCtrl.ts'

/** The cash book's incomplete entries; a row opens one to complete it. */
export default class CashBookListingCtrl extends MasterListingCtrl {
  constructor(context: ScreenContext) {
    super(context, 'MiddleLedgerHeader')
    this.tableConfig.tName = 'cashBook_listing'
    this.tableConfig.tOptions = {
      api: this.tableConfig.tOptions.api,
      toolBar: { entry: accountingRoutes.cashBook, search: true, searchToggle: true },
      colTools: true,
      colToolOptions: { url: accountingRoutes.cashBook, urlParam: [{ index: 'hd_transno' }] },
    }
  }

  /** An entry is opened by its number alone, not by its table's whole key. */
  override async fetchListing(): Promise<TableConfig> {
    return { ...(await super.fetchListing()), tOptions: this.tableConfig.tOptions }
  }
}
