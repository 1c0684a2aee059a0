/**
 * Holds the screen addresses that the accounting calls cite in their rights, so changing a string
 * here changes who may call. Debtor and Creditor carry the same keys, which lets a caller index
 * them by a PartyName.
 */
const transaction = '/Accounting/Transaction'

/**
 * The party's name goes in twice: reportsOf('Debtor').aging gives
 * /Reports/DebtorReports/DebtorAging.
 */
const reportsOf = (party: string) => ({
  aging: `/Reports/${party}Reports/${party}Aging`,
  agingList: `/Reports/${party}Reports/${party}AgingList`,
  transactions: `/Reports/${party}Reports/${party}TransactionList`,
  products: `/Reports/${party}Reports/${party}ProductPurchased`,
})

/** The screens of accounting, by which its calls are allowed. */
export const accountingRoutes = {
  cashBook: `${transaction}/CashBook`,
  incomplete: `${transaction}/IncompleteCashBook`,
  receipt: `${transaction}/ReceiptAcknowledge`,
  receipts: `${transaction}/ReceiptAcknowledgeListing`,
  claimMemo: '/Inventory/Transaction/ClaimMemo',
  claimMemos: '/Inventory/Transaction/ClaimMemoListing',
  creditNote: `${transaction}/CreditNote`,
  creditNotes: `${transaction}/CreditNoteListing`,
  Debtor: {
    journal: `${transaction}/DebtorJournal`,
    journals: `${transaction}/DebtorJournalListing`,
    ...reportsOf('Debtor'),
  },
  Creditor: {
    journal: `${transaction}/CreditorJournal`,
    journals: `${transaction}/CreditorJournalListing`,
    ...reportsOf('Creditor'),
  },
}

export type PartyName = 'Debtor' | 'Creditor'
