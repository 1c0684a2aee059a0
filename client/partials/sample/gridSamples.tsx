import { Group } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvDataListing } from '../../components/grid/KvDataListing.tsx'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { modalHelper } from '../../core/modals.ts'
import { root } from '../../core/root.ts'
import type DataListingCtrl from '../../screens/sample/DataListingCtrl.ts'
import type GridTableCtrl from '../../screens/sample/GridTableCtrl.ts'
import { ListingMockUp } from './ListingMockUp.tsx'
import type { SampleGroup } from './sample.ts'
import styles from './samples.module.css'

const GridTableSample = observer(({ screen }: { screen: GridTableCtrl }) =>
  screen.tables.map(({ title, table }) => (
    <section key={title} className={styles.grid}>
      <h2>{title}</h2>
      <code>{JSON.stringify(table.tOptions)}</code>
      <KvGridTable tableConfig={table} />
    </section>
  )),
)

const OwnRowsSample = () => (
  <>
    <ListingMockUp />
    <Group mt="md">
      <KvButton title="Export by a template" press={() => openExport('reports/templates/reportExportListing')} />
      <KvButton title="The same as a button" press={() => openExport('ExportButton')} />
    </Group>
  </>
)

/** Hands rows of the second report over, as a report does. */
function openExport(templateUrl: string) {
  const reportContent = [
    { dt_desc: 'Jasmine Rice 5 kg', qty_sales: 120, nett_sales: 3468.05 },
    { dt_desc: 'Palm Oil 2 kg', qty_sales: 85, nett_sales: 1147.5 },
  ]
  root.viewParams = { reportModule: 2, reportContent }
  modalHelper.showModal({ id: 'reportExportListing', templateUrl, controller: 'ReportExprtListingCtrl' })
}

const ListingSample = observer(({ screen }: { screen: DataListingCtrl }) => (
  <KvDataListing pageTitle="Debtor" tableConfig={screen.tableConfig} />
))

export const gridSamples: SampleGroup = {
  DataListing: {
    title: 'Listing with Buttons',
    heading: 'DATA LISTING',
    component: 'KvGridTable, KvActionButtons',
    Content: OwnRowsSample,
  },
  DataListings: { title: 'Listing of Master Data', isPage: true, Content: ListingSample },
  GridTable: { title: 'Grid Table', component: 'KvGridTable', Content: GridTableSample },
}
