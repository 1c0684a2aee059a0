import { rowsOf } from '../../../entities/rowsOf.ts'
import type { Records } from '../../../entities/storeRecords.ts'

/** What documents and products choose from. */
export const tradeLists: Records = {
  Term: rowsOf('term_code term_name1 term_days', [
    ['COD', 'Cash on Delivery', 0],
    ['7D', '7 Days', 7],
    ['14D', '14 Days', 14],
    ['30D', '30 Days', 30],
    ['45D', '45 Days', 45],
    ['60D', '60 Days', 60],
    ['90D', '90 Days', 90],
  ]),
  PaymentMethod: rowsOf('pm_code pm_name1', [
    ['CASH', 'Cash'],
    ['CHEQUE', 'Cheque'],
    ['TRANSFER', 'Bank Transfer'],
    ['CARD', 'Credit Card'],
  ]),
  TypeOfPayment: rowsOf('tpop_code tpop_name1 tpop_nature tpop_sorting', [
    ['CASH', 'Cash', 1, 1],
    ['CARD', 'Credit Card', 3, 2],
    ['VOUCHER', 'Voucher', 6, 3],
  ]),
  CreditCardMaster: rowsOf('ccard_code ccard_name1 ccard_sorting', [
    ['CREDIT', 'Credit Card', 1],
    ['DEBIT', 'Debit Card', 2],
    ['EWALLET', 'E-Wallet', 3],
  ]),
  // The numbers tell the price: 1 the list price, 2 to 7 the prices A to F.
  PriceCategory: rowsOf('pc_no pc_code pc_name1 pc_sorting', [
    [1, 'LIST', 'List Price', 1],
    [2, 'A', 'Dealer', 2],
    [3, 'B', 'Wholesale', 3],
    [4, 'C', 'Chain Store', 4],
    [5, 'D', 'Food Service', 5],
    [6, 'E', 'Member', 6],
    [7, 'F', 'Staff', 7],
  ]),
  Reason: rowsOf('reason_code reason_name1 reason_sorting', [
    ['DMG', 'Damaged Goods', 1],
    ['EXP', 'Expired Goods', 2],
    ['WRG', 'Wrong Item Delivered', 3],
    ['SHT', 'Short Delivery', 4],
    ['PRC', 'Price Difference', 5],
    ['OTH', 'Other', 6],
  ]),
  ListItem: rowsOf('list_type list_code list_name1 list_remark list_sorting', [
    ['receive_type', 'CHQ', 'Cheque', 'Cheque', 1],
    ['receive_type', 'CSH', 'Cash', 'Cash', 2],
    ['receive_type', 'TRF', 'Bank Transfer', 'Transfer', 3],
    ['claim_memo_inv', 'RTN', 'Goods Returned', '', 1],
    ['claim_memo_inv', 'DMG', 'Damaged Goods', '', 2],
    ['claim_memo_inv', 'EXP', 'Expired Goods', '', 3],
    ['claim_memo_acc', 'PRC', 'Price Difference', '', 1],
    ['claim_memo_acc', 'RBT', 'Rebate', '', 2],
    ['claim_memo_acc', 'DSP', 'Display Fee', '', 3],
    ['so_approve_reason', 'LMT', 'Over Credit Limit', '', 1],
    ['so_approve_reason', 'URG', 'Urgent Delivery', '', 2],
    ['so_approve_reason', 'PRM', 'Promotion', '', 3],
  ]),
  CommissionRateGroup: rowsOf('crg_code crg_name1', [
    ['STD', 'Standard'],
    ['KEY', 'Key Accounts'],
  ]),
  Task: rowsOf('task_code task_name1', [
    ['DEL', 'Delivery'],
    ['INS', 'Installation'],
    ['SVC', 'Service'],
  ]),
  Collection: rowsOf('cllt_code cllt_name1', [
    ['REG', 'Regular'],
    ['SEA', 'Seasonal'],
  ]),
  Msicitem: rowsOf('msic_item_code msic_item_name1', [
    ['00000', 'Not Applicable'],
    ['47111', 'Provision stores'],
    ['47112', 'Supermarket'],
    ['47113', 'Mini market'],
    ['47114', 'Convenience stores'],
  ]),
}
