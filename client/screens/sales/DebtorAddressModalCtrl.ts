/*
 * Edits the debtor's name, address and contacts as they stand on the document that opened this
 * modal. The constructor copies them out of the header and `save` writes them back, so nothing
 * reaches the document before that. The opener must be the document's entry screen.
 */
import { modalHelper } from '../../core/modals.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import { isEdited } from '../../forms/edits.ts'
import type DocumentEntryCtrl from './DocumentEntryCtrl.ts'
import { joinAddress } from './entryHeader.ts'

/** Changes the debtor's name and address on one document; his own record stays as it is. */
export default class DebtorAddressModalCtrl extends Screen {
  readonly document: DocumentEntryCtrl
  fields: Record<string, unknown>

  constructor(context: ScreenContext) {
    super(context)
    this.document = context.opener as DocumentEntryCtrl
    const { hd_name1, hd_name2, hd_add1, hd_add2, hd_add3, hd_add4, hd_o_tel, hd_o_fax, hd_attention } =
      this.document.header
    this.fields = { hd_name1, hd_name2, hd_add1, hd_add2, hd_add3, hd_add4, hd_o_tel, hd_o_fax, hd_attention }
  }

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  save(): void {
    const { header, texts } = this.document
    Object.assign(header, this.fields)
    // The page shows these texts and not the header's fields; without this it would go on showing
    // the former address.
    Object.assign(texts, { address: joinAddress(this.fields), phone: this.fields.hd_o_tel })
    modalHelper.close(this.context.modalName)
  }
}
