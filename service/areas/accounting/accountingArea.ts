/*
 * Joins the handlers of the cash book, the debtor, creditor and ledger reports and the bill
 * details into one area, and adds the saving rule for cash book entries. The party reports share
 * their list functions, with AR for debtors and AP for creditors. Both bill handlers go through
 * readBill, which checks the caller's right before anything is read.
 */
import { accountingResources } from '../../../common/actions/accounting/accountingResources.ts'
import { accountingRoutes } from '../../../common/actions/accounting/accountingRoutes.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { demand } from '../../entities/rights.ts'
import { defineArea } from '../defineArea.ts'
import { lookUp } from '../periodreports/codeLookUps.ts'
import { type AskedDocument, readDocument } from '../periodreports/listDocuments.ts'
import { purchaseBill, salesBill } from '../sales/documentKinds.ts'
import { accCashBookHandlers } from './accCashBookHandlers.ts'
import { cashEntryRule } from './cashEntryRule.ts'
import { listAging, listProducts, listTransactions } from './partyLists.ts'
import { reportLedgerHandlers } from './reportLedgerHandlers.ts'

/** What accounts staff key, and who owes what. */
export const accountingArea = defineArea({
  resources: accountingResources,
  handlers: {
    AccCashBook: accCashBookHandlers,
    ReportBillDetailBalance: {
      getInvDetailRow: async (call, asked) => ({ data: (await readBill(call, asked)).data }),
      async getInvHeaderRow(call, { hd_transno, hd_type1, hd_type2 }) {
        const key = { inv_link_transno: hd_transno, inv_link_type1: hd_type1, inv_link_type2: hd_type2 }
        // The header comes from the same reading as the lines, so none are asked for, and the data
        // field is taken out of the answer.
        const { data: _lines, ...header } = await readBill(call, { ...key, limit: 0 })
        return header
      },
    },
    ReportCreditor: {
      getRow: lookUp('Creditor', 'crdt_code'),
      searchCreditorAgingListing: (call) => listAging(call, 'AP'),
      searchCreditorProductPurchased: (call, asked) => listProducts(call, 'AP', asked),
      searchCreditorTransactionListing: (call, asked) => listTransactions(call, 'AP', asked),
      // The answer is a list even for a single number; an unknown one gives an empty list, not an
      // error.
      getCreditorByCrdtNo: async ({ db }, { crdt_no }) => ({
        data: await db.rows(sql`
          select crdt_no, crdt_code, crdt_name1, crdt_term, crdt_limit from creditormst where crdt_no = ${crdt_no}`),
      }),
    },
    ReportDebtor: {
      searchDebtorAgingListing: (call) => listAging(call, 'AR'),
      searchDebtorProductPurchased: (call, asked) => listProducts(call, 'AR', asked),
      searchDebtorTransactionListing: (call, asked) => listTransactions(call, 'AR', asked),
    },
    ReportLedger: reportLedgerHandlers,
  },
  rules: {
    MiddleLedgerHeader: cashEntryRule,
  },
})

/**
 * Only AR is read as a sale; any other type counts as a purchase and needs the creditor right. So
 * a caller who may see debtors' aging alone is refused a bill of type AP.
 */
function readBill(call: Call, asked: AskedDocument) {
  const isSale = asked.inv_link_type1 === 'AR'
  demand(call.session.rights.has(accountingRoutes[isSale ? 'Debtor' : 'Creditor'].aging))
  return readDocument(call, isSale ? salesBill : purchaseBill, asked)
}
