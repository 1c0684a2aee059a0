import { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import { showPrice } from '../../../common/rules/showPrice.ts'
import { askOver } from '../../core/askBetween.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside } from '../../core/openScreen.ts'
import type { EntryId } from '../../core/RequestId.ts'
import { entityResource, resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { reload } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { amountField, lookUps, onceTyped, selectField, shownField, textField } from './fields.ts'
import KeyingCtrl from './KeyingCtrl.ts'
import { partySides } from './partySides.ts'

/** What a debtor claims back: goods at what he paid for them under Inventory, an amount under Accounting. */
export default class ClaimMemoCtrl extends KeyingCtrl<typeof root.ClaimMemoData> {
  /** The claim is for goods. */
  readonly isClaimMemo = this.context.path.includes('Inventory')
  readonly title = this.isClaimMemo ? 'Claim Memo' : 'Credit Note'
  override readonly pictureField = this.isEdit ? undefined : 'pic_upload'
  row: Record<string, any> = { quantity_textbox: '', amount_textbox: '' }
  /** Decimals that the company writes amounts and quantities with. */
  decimals = { amount: 2, quantity: 2 }
  protected readonly typeSlide = 'ClaimMemo'
  protected override readonly typeField = 'claim_type_name'
  /** Unit and price of the pieces that "Quantity" counts; of several invoices the lowest and the highest. */
  piece = ''
  /** The goods whose terms were asked for last. */
  #asked: object | undefined

  get fields() {
    const { amount, quantity } = this.decimals
    const reprice = { afterSelected: () => void this.prdtCalulation() }
    // Whoever throws goods away must not take this for the place to say so.
    const beside = t(partySides.Debtor.owes[Number(this.row.amount_textbox) < 0 ? 'more' : 'less'])
    const goods = [
      selectField('product_selectbox', 'Product', lookUps.anyProduct, reprice),
      amountField('quantity_textbox', 'Quantity', { decimals: quantity, places: quantity, beside: this.piece }),
      shownField('amount_textbox', 'Amount', { align: 'right', decimals: amount, beside }),
    ]
    return [
      shownField(this.typeField, 'Claim Type'),
      selectField('debtor_selectbox', 'Debtor', lookUps.anyDebtor, { ...reprice, ...(!this.isEdit && onceTyped) }),
      ...(this.isClaimMemo ? goods : [amountField('amount_textbox', 'Amount', { beside })]),
      selectField('reason_selectbox', 'Reason', lookUps.reason),
      { ...textField('remark_textbox', 'Remark', 'Remark', 1000), mandatory: true },
    ]
  }

  get buttons() {
    return this.isEdit ? [] : [{ title: 'SAVE', press: () => this.save(), isMain: true }]
  }

  override async open(): Promise<void> {
    await Promise.all([this.isClaimMemo && askAlongside(() => this.#readDecimals()), super.open()])
  }

  /** A view shows what its listing handed over, as it was claimed. */
  protected async read() {
    const claim = root.ClaimMemoData
    return String(claim?.transno) === this.context.params.hd_transno ? claim : undefined
  }

  protected show(claim: typeof root.ClaimMemoData) {
    if (!claim) return false
    this.standing = (claim.reference as string | undefined) ?? ''
    Object.assign(this.row, {
      claim_type_name: claim.claim_type,
      debtor_selectbox: claim.debtor,
      product_selectbox: claim.product,
      quantity_textbox: claim.quantity,
      amount_textbox: Number(claim.amount).toFixed(2),
      reason_selectbox: claim.reason,
      remark_textbox: claim.remark,
    })
    if (this.isClaimMemo) this.piece = nameOfPiece(claim.unit, [claim.price])
    return false
  }

  override changed(field: string): void {
    if (field === 'quantity_textbox') void this.#findTerms()
  }

  /** Begins anew for another debtor or product. */
  async prdtCalulation(): Promise<void> {
    if (!this.isClaimMemo) return
    this.piece = ''
    if (this.row.product_selectbox) this.row.quantity_textbox ||= '1'
    await this.#findTerms()
  }

  /** Finds what this debtor has paid for the goods. More of them may be from an earlier invoice. */
  async #findTerms() {
    this.row.amount_textbox = ''
    const { product_selectbox: cm_product_no, debtor_selectbox: cm_debtor, quantity_textbox: cm_qty } = this.row
    const asked = { cm_product_no, cm_debtor, cm_qty }
    this.#asked = asked
    if (!cm_product_no) return
    try {
      const { unit, prices, amount, isSold } = await resource(AccCashBook).getReturnTerms(asked)
      if (asked !== this.#asked) return
      // A namesake may have bought it, or a set that it was part of.
      this.piece = cm_debtor && !isSold ? `${unit}, ${t('on no invoice')}` : nameOfPiece(unit, prices)
      this.row.amount_textbox = amount.toFixed(2)
    } catch (failure) {
      notyHelper.displayError(failure, t)
    }
  }

  async save(): Promise<void> {
    const { row, isClaimMemo } = this
    const isSound = this.isFreeOf([
      [this.typeField, !this.type && 'You need to select Claim Type to proceed!'],
      ['debtor_selectbox', !row.debtor_selectbox && 'You need to select Debtor to proceed!'],
      ['product_selectbox', isClaimMemo && !row.product_selectbox && 'You need to select Product to proceed!'],
      ['quantity_textbox', isClaimMemo && isNone(row.quantity_textbox) && 'You need to Key in Quantity to proceed!'],
      ['amount_textbox', !isClaimMemo && isNone(row.amount_textbox) && 'You need to Key in Amount to proceed!'],
      ['reason_selectbox', !row.reason_selectbox && 'You need to select Reason to proceed!'],
      ['remark_textbox', !row.remark_textbox && 'You need to Key in Remark to proceed!'],
    ])
    if (!isSound || !this.areFieldsValid()) return
    const claim = {
      cm_type: this.type!.code,
      cm_debtor: row.debtor_selectbox,
      cm_qty: row.quantity_textbox,
      cm_product_no: row.product_selectbox,
      cm_amount: row.amount_textbox,
      cm_reason: row.reason_selectbox,
      cm_remark: row.remark_textbox,
      cm_picture: row.pic_upload,
    }
    const save = (id: EntryId) => askOver(claim, (sent) => resource(AccCashBook).saveClaimMemo(sent, id))
    if (!(await this.send(save))) return
    void this.tellSaved()
    if (!this.closed) reload()
  }

  async #readDecimals() {
    const settings = entityResource<{ glob_no: number; glob_var_value: string }>('GlobalSetting', [])
    const found = await settings.search({ glob_grp_id: 100, glob_no: '8,9', glob_parent: 90_000_000 }).catch(() => {})
    for (const { glob_no, glob_var_value } of found?.data.rows ?? [])
      if (/^\d$/.test(glob_var_value)) this.decimals[glob_no === 8 ? 'amount' : 'quantity'] = Number(glob_var_value)
  }
}

/** "TIN, 4.40" or "TIN, 4.10 – 4.40"; a piece out of a crate may cost a fraction of a cent. */
function nameOfPiece(unit: unknown, prices: readonly unknown[]): string {
  const known = prices.map(Number)
  const [lowest, highest] = [Math.min(...known), Math.max(...known)]
  // A phone's box has no room for more.
  const range = [...new Set([lowest.toFixed(2), highest.toFixed(2)])].join(' – ')
  return `${unit as string}, ${lowest === highest ? showPrice(lowest) : range}`
}

const isNone = (typed: string) => Number(typed) === 0
