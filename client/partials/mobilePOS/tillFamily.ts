import type { FamilyMatcher } from '../../core/registry.ts'

const form = () => import('./TillFormView.tsx')
const list = () => import('./TillListView.tsx')
const listScreen = () => import('../../screens/pos/TillListCtrl.ts')

const templates = new Map<string, () => Promise<unknown>>([
  ['mobilePOS/MobilePOSCashRegisterMaster', form],
  ['mobilePOS/MobilePOSCashReg', form],
  ['mobilePOS/MobilePOSCashRegListing', list],
  ['mobilePOS/MobilePosListing', list],
  ['reports/POSSalesReport/POSSalesClosingReport', list],
  ['reports/POSSalesReport/POSSalesClosingDetailReport', () => import('./ClosingView.tsx')],
  ['MobilePosCashRegListingCtrl', listScreen],
  ['MobilePosListingCtrl', listScreen],
  ['ClosingReportCtrl', listScreen],
])

/** The forms and lists around the till, which share their pages. */
export const tillFamily: FamilyMatcher = (name) => {
  const load = templates.get(name)
  return load && { member: name, load }
}
