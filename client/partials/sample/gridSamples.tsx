import { Group } from '@mantine/core'
import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvDataListing } from '../../components/grid/KvDataListing.tsx'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { root } from '../../core/root.ts'
import type { Row, TableConfig } from '../../forms/tableConfig.ts'
import type DataListingCtrl from '../../screens/sample/DataListingCtrl.ts'
import type GridTableCtrl from '../../screens/sample/GridTableCtrl.ts'
import type SampleCtrl from '../../screens/sample/SampleCtrl.ts'
import { openDialog } from './SampleDialog.tsx'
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

const askToDelete = ({ dbtr_code }: Row) =>
  notyHelper.notify(`DO YOU WANT TO DELETE #${String(dbtr_code)} ?`, 'warning', {
    buttons: [
      { text: 'DELETE', press: () => notyHelper.notify('The gallery deletes nothing.', 'info') },
      { text: 'NO', press: () => {} },
    ],
  })

const listing: TableConfig = {
  tName: 'listing',
  tCols: [
    { colHead: 'Code', colField: 'dbtr_code', ordering: true },
    { colHead: 'Name', colField: 'dbtr_name1', ordering: true },
    { colHead: 'Telephone', colField: 'dbtr_off_tel' },
  ],
  tSearches: [],
  tOptions: {
    rowPerpage: 15,
    colTools: true,
    toolBar: { copyTo: { text: 'Data Listing' } },
    actionsBtn: {
      buttons: [
        {
          name: 'detail',
          title: 'DETAIL',
          icon: 'select',
          action: ({ dbtr_code }) => openDialog('default', `DETAIL OF #${String(dbtr_code)}`),
        },
        {
          name: 'change',
          title: 'EDIT',
          icon: 'edit',
          action: ({ dbtr_code }) => openDialog('modal', `EDITING #${String(dbtr_code)}`),
        },
        { name: 'delete', title: 'DELETE', icon: 'remove', action: askToDelete },
      ],
    },
  },
}

const OwnRowsSample = observer(({ screen: { company } }: { screen: SampleCtrl }) => {
  if (!company.debtors) return null
  return (
    <>
      <KvGridTable tableConfig={{ ...listing, tRows: company.debtors }} />
      <Group mt="md">
        <KvButton title="Export by a template" press={() => openExport('reports/templates/reportExportListing')} />
        <KvButton title="The same as a button" press={() => openExport('ExportButton')} />
      </Group>
    </>
  )
})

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
  DataListing: { title: 'Listing with Buttons', component: 'KvGridTable, KvActionButtons', Content: OwnRowsSample },
  DataListings: { title: 'Listing of Master Data', isPage: true, Content: ListingSample },
  GridTable: { title: 'Grid Table', component: 'KvGridTable', Content: GridTableSample },
}
