import { loadParts } from '../../core/translations.ts'
import { initListingService } from '../../forms/initListingService.ts'
import type { Grid, TableConfig } from '../../forms/tableConfig.ts'
import { entityInfo } from '../../resources/entities.ts'
import SampleCtrl from './SampleCtrl.ts'

/** A listing as master data has them, with the columns and search fields that the service defines. */
export default class DataListingCtrl extends SampleCtrl {
  static override refs = [...SampleCtrl.refs, 'tableConfig']
  tableConfig: TableConfig = {
    tName: 'datalisting',
    tCols: [],
    tSearches: [],
    tOptions: {
      api: { model: 'Debtor', method: 'search' },
      toolBar: { search: true, quickSearch: true },
      colTools: true,
      colToolOptions: { url: '/Accounting/Master/Debtor', urlParam: [{ index: 'dbtr_no' }] },
    },
  }

  protected override async load(): Promise<void> {
    void loadParts('Debtor')
    const listing = initListingService.getListing((await entityInfo('Debtor')).tableName)
    await this.find<Grid>('datalisting')?.search()
    const { columnsConfig, searchesConfig } = await listing
    if (!this.closed) this.tableConfig = { ...this.tableConfig, tCols: columnsConfig, tSearches: searchesConfig }
  }
}
