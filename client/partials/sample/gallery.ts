/** Everything of the component gallery, so that it is one file to fetch. */
export { default as DataListingCtrl } from '../../screens/sample/DataListingCtrl.ts'
export { default as GridTableCtrl } from '../../screens/sample/GridTableCtrl.ts'
export { default as SampleCtrl } from '../../screens/sample/SampleCtrl.ts'
export { ListingDialog } from './ListingDialog.tsx'
export { SampleDialog } from './SampleDialog.tsx'
export { SampleView } from './SampleView.tsx'
