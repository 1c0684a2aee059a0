import { type AgingDocumentRow, monthKeys, ReportLedger } from '../../../common/actions/accounting/reportLedger.ts'
import { sumKnockOff } from '../../../common/rules/knockOff.ts'
import { guardLeaving } from '../../core/leaving.ts'
import { modalHelper } from '../../core/modals.ts'
import { resource } from '../../core/resource.ts'
import { Screen } from '../../core/screen.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { noteEdit } from '../../forms/edits.ts'
import type ReceiptAcknowledgeCtrl from './ReceiptAcknowledgeCtrl.ts'
import { type SaveOption, saveButtons } from './ReceiptAcknowledgeCtrl.ts'

/** The debtor's open documents, of which the receipt beneath settles those that are switched on. */
export default class KnockOffInvoiceModalCtrl extends Screen {
  static refs = ['entry', 'invoiceList', 'buttons']
  readonly entry = this.context.opener as ReceiptAcknowledgeCtrl
  readonly buttons = saveButtons((option) => this.save(option))
  invoiceList: AgingDocumentRow[] | undefined = undefined
  /** The switches by the documents' keys. */
  newObject: Record<string, boolean> = {}

  get knockOffAmount(): number {
    return sumKnockOff(this.entry.knockOff)
  }

  override async open(): Promise<void> {
    // Whoever leaves by mistake loses the slide only, not the receipt.
    guardLeaving(this, {
      holds: ({ screen }) => screen !== 'ReceiptAcknowledgeCtrl',
      instead: () => this.closeReceiptAcknowledgeModal(),
    })
    const { row, stored, knockOff } = this.entry
    const undated = Object.fromEntries(monthKeys.map((key) => [key, 'undefined']))
    const asked = { ...undated, debtor: row.debtor_selectbox, target_due: 'true', knockOff: 1, ra_no: stored?.ra_no }
    const { rows } = (await whileLoading(() => resource(ReportLedger).getRow(asked as never))).data
    if (this.closed) return
    // What somebody else has settled meanwhile is no longer chosen.
    const chosen = knockOff.filter(({ keyField, total }) =>
      rows.some((one) => one.keyField === keyField && one.total === total),
    )
    this.entry.setKnockOff(chosen)
    for (const { keyField } of chosen) this.newObject[keyField] = true
    this.invoiceList = rows
  }

  knockOff(document: AgingDocumentRow, isOn: boolean): void {
    noteEdit(this.entry, this.entry.row, 'knockOffAmount')
    const others = this.entry.knockOff.filter(({ keyField }) => keyField !== document.keyField)
    this.entry.setKnockOff(isOn ? [...others, document] : others)
    this.newObject[document.keyField] = isOn
  }

  /** A receipt without an amount takes the total of its documents, unless that is money to pay back. */
  async save(option: SaveOption): Promise<void> {
    const { amount_textbox: typed, desc_textarea: description } = this.entry.row
    const amount = Number(typed) ? typed : Math.max(0, this.knockOffAmount).toFixed(2)
    const isSound = this.entry.isFreeOf([
      [
        'amount_textbox',
        !Number(amount) && !this.entry.mayBeZero && (this.entry.leftover || 'Amount cannot be empty!'),
      ],
      ['desc_textarea', description === undefined && 'Description cannot be empty!'],
    ])
    if (isSound) await this.entry.store(option, amount, 'feed')
  }

  closeReceiptAcknowledgeModal(): void {
    modalHelper.close(this.context.modalName)
  }
}
