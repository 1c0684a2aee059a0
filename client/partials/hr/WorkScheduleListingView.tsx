export { default } from '../core/MasterListingView.tsx'
