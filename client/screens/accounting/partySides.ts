/*
 * Holds two records of the same shape, one per kind of party, so that a screen can serve both by
 * reading names, select lists and service calls from its side. sideOf picks the record by the
 * context's member, which must be exactly Debtor or Creditor, as the cast checks nothing at run
 * time. A key that shared screens read has to exist in both records.
 */
import { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import { accountingRoutes, type PartyName } from '../../../common/actions/accounting/accountingRoutes.ts'
import { ReportCreditor, ReportDebtor } from '../../../common/actions/accounting/partyReports.ts'
import { ReportLedger } from '../../../common/actions/accounting/reportLedger.ts'
import { ReportDebtor as DebtorLookUp } from '../../../common/actions/periodreports/codeLookUps.ts'
import { InventSalesOrder } from '../../../common/actions/sales/inventSalesOrder.ts'
import { type Row, resource } from '../../core/resource.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { lookUps } from './fields.ts'

/**
 * The methods of these four are stored below as bare functions and called through a side, so they
 * must work without their resource as this.
 */
const books = resource(AccCashBook)
const ledger = resource(ReportLedger)
/**
 * Not the class behind findParties: that one has the same name in another module and is imported
 * as DebtorLookUp.
 */
const debtors = resource(ReportDebtor)
const creditors = resource(ReportCreditor)

/** All that tells a debtor's screen from its twin for creditors. */
export const partySides = {
  Debtor: {
    name: 'Debtor',
    /** His field in the aging's calls and addresses. */
    key: 'debtor',
    prefix: 'dbtr',
    ledger: 'AR',
    routes: accountingRoutes.Debtor,
    moneyType: 'REC',
    /** What an amount does to the account. */
    owes: { more: 'Debtor owes more', less: 'Debtor owes less' },
    /** His select list in the journal, in searches by code, and in the two lists of documents and products. */
    entrySelect: lookUps.anyDebtor,
    codeSelect: lookUps.debtor,
    listSelect: lookUps.debtor,
    findParties: resource(DebtorLookUp).getRow,
    // The spread makes a new object even if no debtor comes back, so the result is then an empty
    // row and not undefined.
    readParty: async (dbtr_no: number): Promise<Row | undefined> => ({
      ...(await resource(InventSalesOrder).getDebtor({ dbtr_no })),
    }),
    saveJournal: books.saveDebtorJournal,
    updateJournal: books.updateDebtorJournal,
    searchJournal: books.searchDebtorJournal,
    searchAging: ledger.search,
    searchMonth: ledger.getRow,
    searchAgingList: debtors.searchDebtorAgingListing,
    searchTransactions: debtors.searchDebtorTransactionListing,
    searchProducts: debtors.searchDebtorProductPurchased,
  },
  Creditor: {
    name: 'Creditor',
    key: 'creditor',
    prefix: 'crdt',
    ledger: 'AP',
    routes: accountingRoutes.Creditor,
    moneyType: 'PYM',
    owes: { more: 'You owe more', less: 'You owe less' },
    entrySelect: lookUps.creditor,
    codeSelect: lookUps.creditor,
    listSelect: lookUps.anyCreditor,
    findParties: creditors.getRow,
    // The answer is a list, of which the first row counts; an empty list gives undefined, unlike
    // the debtor's empty row. Callers have to cope with both.
    readParty: async (crdt_no: number): Promise<Row | undefined> =>
      (await creditors.getCreditorByCrdtNo({ crdt_no })).data[0],
    saveJournal: books.saveCreditorJournal,
    updateJournal: books.updateCreditorJournal,
    searchJournal: books.searchCreditorJournal,
    searchAging: ledger.searchCreditor,
    searchMonth: ledger.getRowCreditor,
    searchAgingList: creditors.searchCreditorAgingListing,
    searchTransactions: creditors.searchCreditorTransactionListing,
    searchProducts: creditors.searchCreditorProductPurchased,
  },
} as const

/** The side that a screen of the twins stands for. */
export const sideOf = ({ member }: ScreenContext) => partySides[member as PartyName]
