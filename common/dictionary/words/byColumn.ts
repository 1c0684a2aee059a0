/**
 * Gives single columns Thai and Chinese labels of their own, ahead of the general word lists.
 * labelIn looks here by column name first and falls back to translateLabel for a language that an
 * entry leaves out, so an entry needs only the language whose wording differs. Wordings shared by
 * several columns stand as constants before the table, which keeps those columns alike.
 */
const ledgerAccount = { th: 'รหัสบัญชี', zh: '会计科目' }
const bankAccount = { th: 'เลขที่บัญชี', zh: '银行账号' }
/**
 * Names an account in the ledger, unlike bankAccount, which labels the number of an account at a
 * bank.
 */
const bankLedgerAccount = { th: 'รหัสบัญชีธนาคาร', zh: '银行科目' }
const exchangeRate = { th: 'อัตราแลกเปลี่ยน', zh: '汇率' }
/**
 * Without th, a column such as hd_doc gets its Thai label by translating its English text.
 */
const document = { zh: '单据' }
const daysLeft = { zh: '剩余天数' }
const kindOfLeave = { th: 'ประเภทการลา', zh: '假期类型' }

/** Labels of columns whose English word has another meaning elsewhere; they hold over the word lists. */
export const byColumn: Readonly<Record<string, { th?: string; zh?: string }>> = {
  ba_account_no: bankAccount,
  bank_account_no: bankAccount,
  aprq_approval_document: { zh: '附件' },
  aprq_objective: { th: 'เหตุผล' },
  bank_branch_code: { zh: '分行编码' },
  bilctrl_doc: document,
  bill_month: { th: 'รูปแบบเดือน' },
  bill_year: { th: 'รูปแบบปี' },
  budget_approval_no: kindOfLeave,
  budget_balance: daysLeft,
  budget_log_balance: daysLeft,
  crcy_rate: exchangeRate,
  crdt_acno: ledgerAccount,
  crdt_bank_acno: bankLedgerAccount,
  dbtr_acno: ledgerAccount,
  dbtr_bank_acno: bankLedgerAccount,
  dt_acc_no: ledgerAccount,
  emp_catid: { th: 'กลุ่มพนักงาน' },
  emp_jobid: { th: 'ตำแหน่งงาน', zh: '职位' },
  emp_title_name: { zh: '称谓' },
  emp_typeid: { th: 'ประเภทพนักงาน' },
  hd_acc_no: ledgerAccount,
  hd_bank_acc: { th: 'บัญชีธนาคาร/เงินสด', zh: '银行/现金科目' },
  hd_customer: { th: 'ลูกค้า' },
  hd_doc: document,
  hd_pos_change_amount: { th: 'เงินทอน', zh: '找零' },
  hd_rate: exchangeRate,
  lg_acno: ledgerAccount,
  lg_rate: exchangeRate,
  // All the days that the scheme gives, not what is added to others.
  lspt_adjustment: { th: 'จำนวนวันที่ได้รับ', zh: '应享天数' },
  msg_title: { th: 'หัวข้อ', zh: '标题' },
  prdt_picture: { zh: '图片' },
  refctrl_class: { th: 'สมุดบัญชี', zh: '账簿' },
  req_doc: document,
  stl_paid: document,
  tcr_closetime: { zh: '交班时间' },
  tcr_opentime: { th: 'เปิดเมื่อ', zh: '开班时间' },
  vat_acno: ledgerAccount,
  vat_rate: { th: 'อัตราภาษี', zh: '税率' },
}
