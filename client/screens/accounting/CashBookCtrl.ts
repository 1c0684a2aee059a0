import { AccCashBook, type CashEntry } from '../../../common/actions/accounting/accCashBook.ts'
import { accountingRoutes } from '../../../common/actions/accounting/accountingRoutes.ts'
import { taxOfAmount } from '../../../common/rules/computeTotals.ts'
import { exact } from '../../../common/rules/decimal.ts'
import type { LineTax } from '../../../common/rules/makeLine.ts'
import { standardAccounts } from '../../../common/rules/standardAccounts.ts'
import { rateOf } from '../../../common/rules/taxRate.ts'
import { askOver } from '../../core/askBetween.ts'
import { entityResource, resource } from '../../core/resource.ts'
import { redirect, reload } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { isDate, today } from '../../forms/dates.ts'
import { keepTyped } from '../../forms/typedTexts.ts'
import { mark, noRules } from '../../forms/validation.ts'
import { amountTrouble } from './amountTrouble.ts'
import { amountField, dateField, field, lookUps, onceTyped, selectField, textField } from './fields.ts'
import KeyingCtrl, { type Troubles } from './KeyingCtrl.ts'
import { previewReference } from './previewReference.ts'

const books = resource(AccCashBook)
interface ChosenAccount {
  acct_code: string
  acct_name1: string
  /** 1 is any account but those of a bank or a cash box. */
  acct_type: number
  acct_vatable: number
  acct_input_tax: number | null
}

const accounts = entityResource<ChosenAccount>('Account', ['acct_no'])
const taxGroups = entityResource<Pick<LineTax, 'vat_type' | 'vat_rate'>>('TaxGroup', ['vat_no'])

/** The two panels of the entry, of which one is open. */
export type CashBookPanel = 'CASH BOOK' | 'ADVANCE'

/**
 * Money paid from a bank or cash account, or taken from one to another. What is paid without a journal account and a tax
 * code is kept as incomplete.
 */
export default class CashBookCtrl extends KeyingCtrl<CashEntry> {
  readonly title = 'Cash Book'
  row: Record<string, any> = { trans_date: today(), amount_textbox: '', refno_textbox: '' }
  panel: CashBookPanel = 'CASH BOOK'
  /** The accounts between which the money moves, once they are known. */
  from: ChosenAccount | undefined = undefined
  to: ChosenAccount | undefined = undefined
  /** Percent of the chosen tax code, once it is known. */
  rate: number | undefined = undefined
  /** The entry as it was opened. */
  stored: CashEntry | undefined = undefined
  protected readonly typeSlide = 'CashBook'
  protected override readonly dayField = 'trans_date'
  /** Ends when the tax code of the chosen account has come. */
  #taxComing: Promise<unknown> = Promise.resolve()

  protected override get listing() {
    return accountingRoutes.incomplete
  }

  protected override get ownNames() {
    return { ...super.ownNames, hd_bank_acc: this.#moneyField }
  }

  /** Money that only changes its place, as from the cash box to the bank, bears no tax. */
  get isMoved(): boolean {
    return (this.to?.acct_type ?? 1) !== 1
  }

  /** A minus takes the money the other way, as interest comes from a bank. */
  get isReceived(): boolean {
    return Number(this.row.amount_textbox) < 0
  }

  /** Only then it counts in the books. */
  get isComplete(): boolean {
    return Boolean(this.row.expenses_acc_selectbox && (this.isMoved || this.row.taxcode_selectbox))
  }

  /** What is said beside the title: the kind of money, or from where to where it moves. */
  get course(): string {
    const way = [this.from, this.to].map((account) => account?.acct_name1)
    return [
      this.isMoved && this.from ? (this.isReceived ? way.reverse() : way).join(' → ') : this.type?.name,
      this.standing,
    ]
      .filter(Boolean)
      .join(' · ')
  }

  /** What is said beside the second panel: advances, bills and refunds paid here would be paid once more. */
  get consequence(): string {
    const isPaidBack = this.to?.acct_code === standardAccounts.salesReturns && !this.isReceived
    return [
      this.row.creditor_selectbox && t("Not taken off this creditor's bills"),
      !this.isComplete && t('Without these it is not in the books yet'),
      this.isComplete && isPaidBack && t("Not taken off any debtor's credit"),
    ]
      .filter(Boolean)
      .join(' · ')
  }

  get fields() {
    const named = { afterSelected: () => void this.#readFrom() }
    return [
      dateField('trans_date', 'Date', 'DD/MM/YYYY', { isPast: true }),
      this.type?.code === 'CASH'
        ? selectField('cash_acc_selectbox', 'Cash Account', lookUps.cashAccount, named)
        : selectField('bank_acc_selectbox', 'Bank Account', lookUps.bankAccount, named),
      amountField('amount_textbox', 'Amount', { beside: t(this.isReceived ? 'Received' : 'Paid (− received)') }),
      textField('refno_textbox2', 'Ref No 2', 'Ref No.2'),
      field('desc_textarea', 'Description', 'textarea', { rows: 4, maxLength: 1000 }),
    ]
  }

  get advancedFields() {
    return [
      selectField('expenses_acc_selectbox', 'Journal Account', lookUps.journalAccount, {
        where: { acct_no: { $ne: this.row[this.#moneyField] ?? 0 } },
        afterSelected: () => void this.chooseAccount(),
      }),
      selectField('creditor_selectbox', 'Creditor', lookUps.anyCreditor, {
        optText: '{{crdt_code}}:{{crdt_name1}}',
        ...(!this.isEdit && onceTyped),
      }),
      textField('refno_textbox', 'Ref No 1', 'Ref No.1'),
      ...(this.isMoved
        ? []
        : [
            selectField('taxcode_selectbox', 'Tax Code', lookUps.inputTax, {
              afterSelected: () => void this.chooseTax(),
            }),
          ]),
    ]
  }

  /** The amount typed includes its tax. While it is the stored one so is the tax, whatever the rate is by now. */
  get gst() {
    const { row, stored } = this
    const amount = exact(this.rate === undefined ? 0 : row.amount_textbox)
    const isStored = stored?.hd_tax_group === row.taxcode_selectbox && amount.eq(exact(stored?.hd_amount))
    const tax = isStored
      ? exact(stored?.hd_vat_amt)
      : taxOfAmount({ amount, vat_rate: this.rate, vat_type: 'Include' }).round(2)
    return { gst_gross_formulartextbox: amount.minus(tax).toFixed(2), gstamount: tax.toFixed(2) }
  }

  get buttons() {
    return [{ title: 'Save', press: () => this.addCashBookEntry(), isMain: true }]
  }

  protected async read() {
    const { data } = await books.getMiddleLedgerHeader({ hd_transno: Number(this.context.params.hd_transno) })
    const [stored] = data.rows
    if (!stored) throw new Error('Data not found.')
    return stored
  }

  protected show(stored: CashEntry) {
    this.stored = stored
    this.selectType({ code: stored.hd_type2, name: t(stored.hd_type2 === 'CASH' ? 'Cash' : 'Bank') })
    Object.assign(this.row, {
      hd_transno: stored.hd_transno,
      hd_sys_last_mod_date: stored.hd_sys_last_mod_date,
      trans_date: stored.hd_transdate.slice(0, 10),
      [this.#moneyField]: stored.hd_bank_acc,
      amount_textbox: stored.hd_amount.toFixed(2),
      refno_textbox: stored.hd_refno1 ?? '',
      refno_textbox2: stored.hd_refno2,
      desc_textarea: stored.hd_desc1,
      expenses_acc_selectbox: stored.hd_expenses_acc,
      creditor_selectbox: stored.hd_vat_dbcr,
      taxcode_selectbox: stored.hd_tax_group,
      pic_upload: stored.hd_picture,
    })
    void this.#readRate()
    void this.#readFrom()
    this.#taxComing = this.#readTo()
    if (stored.hd_posting) this.standing = t('Completed')
    return !stored.hd_posting
  }

  override showField(field: string): void {
    this.panel = this.advancedFields.some(({ id }) => id === field) ? 'ADVANCE' : 'CASH BOOK'
  }

  /** An account that bears tax brings its tax code along. */
  async chooseAccount(): Promise<void> {
    const taking = this.#takeTax()
    this.#taxComing = taking
    if (await taking) await this.chooseTax()
  }

  /** True unless another account, or a tax code, is chosen before the answer comes. */
  async #takeTax(): Promise<boolean> {
    const { taxcode_selectbox: before } = this.row
    const account = await this.#readTo()
    if (!account || before !== this.row.taxcode_selectbox) return false
    this.row.taxcode_selectbox = account.acct_vatable === 1 && !this.isMoved ? account.acct_input_tax : null
    return true
  }

  async chooseTax(): Promise<void> {
    await Promise.all([this.#readRate(), this.generateCashBookRefNo()])
  }

  /** Shows the number that a complete entry would get; one that somebody typed stays. */
  async generateCashBookRefNo(): Promise<void> {
    const isWanted = () => this.isComplete && /^$|[BC]TEMP/.test(this.row.refno_textbox)
    const reference = this.type && isWanted() && (await previewReference('GL', this.type.code))
    if (reference && isWanted() && !this.isSaving) this.row.refno_textbox = reference
  }

  async addCashBookEntry(): Promise<void> {
    const { row } = this
    // Without its tax code a complete entry would be kept as incomplete.
    await whileLoading(() => this.#taxComing)
    const troubles: Troubles = [
      ['trans_date', row.trans_date && !isDate(row.trans_date) && 'Invalid date'],
      [
        'amount_textbox',
        row.amount_textbox ? amountTrouble(row.amount_textbox) : 'You need to key in amount to proceed!',
      ],
      [this.#moneyField, !row[this.#moneyField] && 'You need to have bank/cash account selected to proceed!'],
    ]
    if (troubles.some(([, trouble]) => trouble)) {
      // Their fields stand in the first panel, and exist only while it is open.
      this.panel = 'CASH BOOK'
      await Promise.resolve()
    }
    // A transfer bears no tax, whatever was typed for one.
    if (this.isMoved) keepTyped(row, 'taxcode_selectbox')
    // Also a text whose panel is closed may name no account.
    if (!this.isFreeOf(troubles) || mark(row, noRules()) || !this.areFieldsValid()) return
    const header = {
      hd_type2: this.type?.code ?? '',
      hd_transdate: row.trans_date || today(),
      hd_amount: row.amount_textbox,
      hd_refno1: row.refno_textbox,
      hd_refno2: row.refno_textbox2,
      hd_desc1: row.desc_textarea,
      hd_tax_group: (!this.isMoved && row.taxcode_selectbox) || 0,
      hd_vat_dbcr: row.creditor_selectbox,
      hd_sys_last_mod_date: row.hd_sys_last_mod_date,
    }
    const [middleTransno, bankcashAcc, expensesAcc] = [
      row.hd_transno ?? 0,
      row[this.#moneyField],
      row.expenses_acc_selectbox,
    ]
    const midLgHeader = {
      ...header,
      hd_bank_acc: bankcashAcc,
      hd_expenses_acc: expensesAcc,
      hd_picture: row.pic_upload,
    }
    const notesValues = row.pic_upload ? { notes_code: 'Picture_Attachment', notes_value: row.pic_upload } : {}
    const cashbookDetail = { middleTransno, bankcashAcc, expensesAcc }
    const isComplete = this.isComplete
    const saved = await this.send((id) => {
      const entry = { lgHeader: header, cashbookDetail, notesValues }
      if (isComplete) return askOver(entry, (sent) => books.create(sent, id))
      return this.isEdit
        ? askOver({ midLgHeader, cashbookDetail }, (sent) => books.updateMiddle(sent, id))
        : askOver({ midLgHeader }, (sent) => books.createMiddle(sent, id))
    })
    if (!saved) return
    const kept = this.isEdit ? 'Incomplete Bill Record Updated.' : 'Record Saved To Incompleted Bill.'
    const number = saved[0]!.hd_refno1 as string
    // Another entry was faster, and the number that stood here may be on the voucher already.
    const isRenumbered = isComplete && header.hd_refno1 && header.hd_refno1 !== number
    void this.tellSaved(`${isRenumbered ? `${number} ` : ''}${t(isComplete ? 'Record Saved.' : kept)}`, 3500)
    if (this.closed) return
    if (this.isEdit) redirect(isComplete ? accountingRoutes.cashBook : accountingRoutes.incomplete)
    else reload()
  }

  closeCashBook(): void {
    history.back()
  }

  get #moneyField() {
    return this.type?.code === 'CASH' ? 'cash_acc_selectbox' : 'bank_acc_selectbox'
  }

  async #readFrom() {
    this.from = undefined
    this.from = (await this.#read(this.#moneyField)) ?? this.from
  }

  async #readTo() {
    this.to = undefined
    const account = await this.#read('expenses_acc_selectbox')
    this.to = account ?? this.to
    return account
  }

  /** The account that a field names, unless another is chosen before the answer comes. */
  async #read(field: string): Promise<ChosenAccount | undefined> {
    const acct_no = this.row[field]
    const account = acct_no && (await accounts.getRow({ acct_no }).catch(() => undefined))
    return account && acct_no === this.row[field] ? account : undefined
  }

  async #readRate() {
    const vat_no = this.row.taxcode_selectbox
    this.rate = undefined
    const group = vat_no && (await taxGroups.getRow({ vat_no }).catch(() => undefined))
    if (group && vat_no === this.row.taxcode_selectbox) this.rate = rateOf(group)
  }
}
