import type { FamilyMatcher } from '../../core/registry.ts'

/** Sales documents with screens of this family; what tells them apart stands in `entryKinds.ts`. */
const members = ['SalesOrder', 'TaxInvoice']

const templates: Readonly<Record<string, () => Promise<unknown>>> = {
  '': () => import('./DocumentEntryView.tsx'),
  Ctrl: () => import('../../screens/sales/DocumentEntryCtrl.ts'),
  ListModal: () => import('./DocumentLineView.tsx'),
  ModalCtrl: () => import('../../screens/sales/DocumentLineCtrl.ts'),
  Listing: () => import('./DocumentListingView.tsx'),
  ListingCtrl: () => import('../../screens/sales/DocumentListingCtrl.ts'),
}

/**
 * Entry, line and listing of every sales document: pages such as "inventory/SalesOrder", screens such as
 * "SalesOrderCtrl".
 */
export const documentFamily: FamilyMatcher = (name) => {
  const own = name.replace(/^inventory\//, '')
  const member = members.find((known) => own.startsWith(known))
  const load = member && templates[own.slice(member.length)]
  return load ? { member, load } : undefined
}
