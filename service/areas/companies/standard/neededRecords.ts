import { fixedTypes } from '../../../../common/rules/approvalRequests.ts'
import type { Row } from '../../../core/call.ts'
import type { Records } from '../../../entities/storeRecords.ts'
import { standardAccounts } from '../../../../common/rules/standardAccounts.ts'
import { goodsReturned } from '../../accounting/composeClaim.ts'
import { temporarySeries } from '../../sales/takeNumbers.ts'
import { documentTypes } from './documentTypes.ts'
import { settings } from './settings.ts'
import { tradeLists } from './tradeLists.ts'

/** Records by some of their fields alone. */
export const pick = (rows: readonly Row[] = [], ...fields: string[]): Row[] =>
  rows.map((row) => Object.fromEntries(fields.map((field) => [field, row[field]])))

/**
 * The records that the system itself finds by a number or a code, each with the fields that it is found by. They stay
 * as they are there, also while nothing names them.
 */
export const neededRecords: Records = {
  // The company itself: it heads receipts and reports, and names it at the sign-in.
  Company: [{ comp_id: 1 }],
  Account: Object.values(standardAccounts).map((acct_code) => ({ acct_code })),
  Approval: Object.values(fixedTypes).map((approval_no) => ({ approval_no })),
  BillControl: [
    { bilctrl_doc: temporarySeries.doc, bilctrl_name: temporarySeries.name },
    { bilctrl_doc: 'AR-BIL', bilctrl_name: 'POS' },
    // Without one of its kind no order, invoice or purchase can be saved.
    { bilctrl_doc: 'AR-ORD', bilctrl_name: 'SO' },
    { bilctrl_doc: 'AR-BIL', bilctrl_name: 'INV' },
    { bilctrl_doc: 'AP-ORD', bilctrl_name: 'PO' },
    { bilctrl_doc: 'AP-BIL', bilctrl_name: 'PINV' },
    // Invoices are written in the types that bear this mark.
    { bilctrl_doc: 'AR-BIL', bilctrl_name: 'INV', bilctrl_userdefine1: 'I' },
  ],
  InventoryDocumentStatus: pick(
    documentTypes.InventoryDocumentStatus,
    'idocstat_type1',
    'idocstat_type2',
    'idocstat_code',
  ),
  RefNoStat: pick(documentTypes.RefNoStat, 'sref_type1', 'sref_type2').map((row) => ({ ...row, sref_referer: 'ALL' })),
  ListItem: [{ list_type: 'claim_memo_inv', list_code: goodsReturned }],
  QelSetting: pick(settings.QelSetting, 'qelt_no'),
  PriceCategory: pick(tradeLists.PriceCategory, 'pc_no'),
}
