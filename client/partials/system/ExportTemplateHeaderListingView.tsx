import { observer } from 'mobx-react-lite'
import { KvDataListing } from '../../components/grid/KvDataListing.tsx'
import type { TableListing } from '../../screens/admin/TableListing.ts'

export default observer(function ExportTemplateHeaderListingView({ screen }: { screen: TableListing }) {
  return <KvDataListing pageTitle="Template Header" tableConfig={screen.tableConfig} />
})
