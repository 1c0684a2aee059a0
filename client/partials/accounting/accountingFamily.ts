/*
 * Maps names of views and controllers to the modules that serve them, so that several names can
 * share one module. Each entry pairs a pattern with a function that imports its module, and
 * familyOf turns the list into the exported matcher. Since the imports stand inside functions,
 * building the list loads none of these modules.
 */
import { familyOf, type Template } from '../../core/registry.ts'

/**
 * Each pattern below has exactly one capturing group, the part in which its names differ. A
 * further alternative must use (?:...), as the one with AgingList does, to keep it so.
 */
const party = '(Debtor|Creditor)'
/**
 * Used for the type slides, both view and controller: "accounting/CashBookModal" leads to
 * TypeSlideView and "CashBookModalCtrl" to TypeSlideCtrl.
 */
const typed = '(CashBook|DebtorJournal|CreditorJournal|ClaimMemo|ReceiptAcknowledge)'

/**
 * A name under "accounting/" or "reports/" stands for a view, a bare one ending in "Ctrl" for a
 * controller. CashBook is missing from the line of KeyingView because its two panels need a view
 * of their own.
 */
const templates: readonly Template[] = [
  [`accounting/${typed}Modal`, () => import('./TypeSlideView.tsx')],
  ['accounting/(DebtorJournal|CreditorJournal|ClaimMemo|ReceiptAcknowledge)', () => import('./KeyingView.tsx')],
  ['accounting/(CashBook|ReceiptAcknowledge)Listing', () => import('../core/MasterListingView.tsx')],
  ['accounting/(DebtorJournal|CreditorJournal|ClaimMemo|DirectRefund)Listing', () => import('./SearchListView.tsx')],
  [`reports/${party}(?:AgingList|TransactionList|ProductPurchased)`, () => import('./SearchListView.tsx')],
  [`reports/${party}Chat`, () => import('./AgingView.tsx')],
  [`reports/${party}Detail`, () => import('./AgingMonthView.tsx')],
  [`${typed}ModalCtrl`, () => import('../../screens/accounting/TypeSlideCtrl.ts')],
  [`${party}JournalCtrl`, () => import('../../screens/accounting/JournalCtrl.ts')],
  [`${party}JournalListingCtrl`, () => import('../../screens/accounting/JournalListingCtrl.ts')],
  ['(ClaimMemo|DirectRefund)ListingCtrl', () => import('../../screens/accounting/ClaimListingCtrl.ts')],
  [`${party}Ctrl`, () => import('../../screens/accounting/AgingCtrl.ts')],
  [`${party}DetailCtrl`, () => import('../../screens/accounting/AgingMonthCtrl.ts')],
  [`${party}ListCtrl`, () => import('../../screens/accounting/AgingListCtrl.ts')],
  [`${party}TransactionListCtrl`, () => import('../../screens/accounting/TransactionListCtrl.ts')],
  [`${party}ProductPurchasedCtrl`, () => import('../../screens/accounting/ProductPurchasedCtrl.ts')],
]

/** The twins for debtors and creditors, the type slides, and the pages that several screens of accounting share. */
export const accountingFamily = familyOf(templates)
