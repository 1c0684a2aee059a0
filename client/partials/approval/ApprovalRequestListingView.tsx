import { observer } from 'mobx-react-lite'
import { KvDataListing } from '../../components/grid/KvDataListing.tsx'
import type { TableConfig } from '../../forms/tableConfig.ts'

interface Props {
  screen: { title: string; tableConfig: TableConfig }
}

/** A listing of requests, or of the chains that decide them. */
export default observer(function ApprovalRequestListingView({ screen }: Props) {
  return <KvDataListing pageTitle={screen.title} tableConfig={screen.tableConfig} />
})
