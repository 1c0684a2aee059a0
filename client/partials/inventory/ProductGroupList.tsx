import { KvDataListing } from '../../components/grid/KvDataListing.tsx'
import type ProductGroupListCtrl from '../../screens/sales/catalogue/ProductGroupListCtrl.ts'

/** The groups of products in a table. */
export default function ProductGroupList({ screen }: { screen: ProductGroupListCtrl }) {
  return <KvDataListing pageTitle="Product Group" tableConfig={screen.tableConfig} />
}
