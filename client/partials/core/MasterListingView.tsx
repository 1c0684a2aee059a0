import { observer } from 'mobx-react-lite'
import { KvDataListing } from '../../components/grid/KvDataListing.tsx'
import type MasterListingCtrl from '../../screens/masterdata/MasterListingCtrl.ts'

/** The records of a master-data entity. */
export default observer(function MasterListingView({ screen }: { screen: MasterListingCtrl }) {
  return <KvDataListing pageTitle={screen.entity} tableConfig={screen.tableConfig} />
})
