import { observer } from 'mobx-react-lite'
import { KvDataListing } from '../../components/grid/KvDataListing.tsx'
import type { TableListing } from '../../screens/admin/TableListing.ts'

export default observer(function ExportTemplateModuleListingView({ screen }: { screen: TableListing }) {
  return <KvDataListing pageTitle="Export Template Modules" tableConfig={screen.tableConfig} />
})
