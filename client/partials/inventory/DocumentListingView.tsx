/*
 * Lists documents with the shared data grid, taking the title from the screen's kind and the
 * table's setup from its tableConfig.
 */
import { observer } from 'mobx-react-lite'
import { KvDataListing } from '../../components/grid/KvDataListing.tsx'
import type DocumentListingCtrl from '../../screens/sales/DocumentListingCtrl.ts'

/** The stored sales documents of one kind. */
export default observer(function DocumentListingView({ screen }: { screen: DocumentListingCtrl }) {
  return <KvDataListing pageTitle={`${screen.kind.title} Listing`} tableConfig={screen.tableConfig} />
})
