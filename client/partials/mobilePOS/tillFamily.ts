import { familyOf } from '../../core/registry.ts'

/** The forms, lists and payments of the till, which share their pages. */
export const tillFamily = familyOf([
  ['mobilePOS/(MobilePOSCashReg)', () => import('./TillFormView.tsx')],
  ['mobilePOS/(MobilePOSCashRegListing|MobilePosListing)', () => import('./TillListView.tsx')],
  ['mobilePOS/(mobilePOSCreditCardModal)', () => import('./mobilePOSPaymentModal.tsx')],
  ['reports/POSSalesReport/(POSSalesClosingReport)', () => import('./TillListView.tsx')],
  ['reports/POSSalesReport/(POSSalesClosingDetailReport)', () => import('./ClosingView.tsx')],
  ['(MobilePosCashRegListing|MobilePosListing|ClosingReport)Ctrl', () => import('../../screens/pos/TillListCtrl.ts')],
])
