import { rowsOf } from '../../entities/rowsOf.ts'
import type { Records } from '../../entities/storeRecords.ts'
import { addDays } from '../../../common/rules/businessDays.ts'

/** Banks with their accounts, kinds of business and jobs. Customers must be stored already. */
export const financeRecords = (today: string): Records => ({
  Bank: rowsOf('bank_code bank_name bank_country_no bank_officer', [
    ['TRT', 'Bank Teratai', 'MY', 'Puan Rohana'],
    ['MBK', 'Merbok Savings Bank', 'MY', 'Mr Gan'],
    ['SLT', 'Selat Merchant Bank', 'MY', 'Ms Devi'],
    ['KPT', 'ธนาคารกาหลง', 'TH', 'Khun Suda'],
  ]),
  BankBranch: rowsOf('bb_code bb_name bb_bank_no bb_add1 bb_add2 bb_tel', [
    ['TRT-KL', 'Kuala Lumpur Main', 'TRT', '1 Jalan Teratai', '50450 Kuala Lumpur', '03-5550 0301'],
    ['TRT-KLG', 'Klang', 'TRT', '24 Jalan Pasar Lama', '41000 Klang', '03-5550 0302'],
    ['MBK-PNG', 'George Town', 'MBK', '10 Lebuh Merbok', '10200 George Town', '04-5550 0303'],
    ['KPT-HDY', 'Hat Yai', 'KPT', '5 Soi Ka Long', '90110 Hat Yai', '074-555-0304'],
  ]),
  Account: rowsOf('acct_code acct_name1 acct_group acct_type', [
    ['310-001', 'Bank Teratai, Current', 1, 2],
    ['310-002', 'Merbok Savings Bank, Savings', 1, 2],
    ['310-003', 'Ka Long Bank, Baht', 1, 2],
    ['320-001', 'Outlet Floats', 1, 3],
  ]),
  BankAccount: rowsOf('ba_code ba_desc ba_bank_branch_no ba_type ba_account_no ba_gl_acc_no', [
    ['TRT-CUR', 'Current account for suppliers', 'TRT-KL', 1, '5550-1100-2201', '310-001'],
    ['MBK-SAV', 'Savings', 'MBK-PNG', 2, '5550-3300-4402', '310-002'],
    ['KPT-THB', 'Baht account', 'KPT-HDY', 1, '555-0-12345-6', '310-003'],
  ]).map((account) => ({ ...account, ba_reg_name: 'Kestrova' })),
  BusinessNature: rowsOf('bn_code bn_name1 bn_type', [
    ['GROC', 'Grocery', 'Retail'],
    ['FOOD', 'Restaurants and Catering', 'Service'],
    ['WHOL', 'Wholesale', 'Trade'],
    ['MANU', 'Manufacturing', 'Industry'],
  ]).map((nature) => ({
    ...nature,
    bn_ar_control_acno: '300-000',
    bn_ar_invoice_acno: '500-000',
    bn_ap_control_acno: '400-000',
    bn_ap_invoice_acno: '600-000',
  })),
  Job: rowsOf('jb_code jb_name1 jb_debtor jb_supervisor jb_contract_sum jb_status start end', [
    ['J-101', 'Festive hampers', '300-S009', 'E005', 48000, 1, -25, 40],
    ['J-102', 'Café opening stock', '300-G002', 'E005', 12500, 3, -140, -110],
    ['J-103', 'Canteen supply contract', '300-M006', 'E007', 96000, 1, -200, 165],
    ['J-104', 'Dive centre kiosk', '300-M001', 'E008', 8400, 2, -45, 30],
  ]).map(({ start, end, ...job }) => ({
    ...job,
    jb_start_date: addDays(today, Number(start)),
    jb_target_end_date: addDays(today, Number(end)),
  })),
  RefnoBatchControl: rowsOf('refctrl_batch_no refctrl_class refctrl_type1 refctrl_type2 refctrl_code refctrl_desc', [
    [1, 'GL', 'GL', 'BANK', 'GL-BANK', 'Bank entries'],
    [2, 'AR', 'AR', 'INV', 'AR-INV', 'Debtor invoices'],
    [3, 'AP', 'AP', 'INV', 'AP-INV', 'Creditor invoices'],
  ]),
})
