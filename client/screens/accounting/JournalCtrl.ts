/*
 * Keys or corrects a single journal for a debtor or a creditor, whichever side the context gives.
 * The base class drives it: on opening it either asks the type of a new journal or calls read and
 * then show, which copies the stored record into the row behind the form and answers whether it
 * may still be changed. Saving checks that row, builds the record under the service's column names
 * and hands it to the base's send, which lets no second save start meanwhile. After a stored save
 * the screen reloads.
 */
import type { StoredJournal } from '../../../common/actions/accounting/accCashBook.ts'
import { askOver } from '../../core/askBetween.ts'
import { reload } from '../../core/router.ts'
import { t } from '../../core/translations.ts'
import { today } from '../../forms/dates.ts'
import { nearerDay } from '../../forms/dateValue.ts'
import { amountField, dateField, field, onceTyped, selectField, shownField, textField } from './fields.ts'
import KeyingCtrl from './KeyingCtrl.ts'
import { sideOf } from './partySides.ts'
import { previewReference } from './previewReference.ts'

/** One amount on a debtor's or creditor's account: an invoice, a credit note, or money. */
export default class JournalCtrl extends KeyingCtrl<StoredJournal> {
  static refs = ['side']
  readonly side = sideOf(this.context)
  readonly title = `${this.side.name} Journal`
  override readonly pictureField = 'hd_picture'
  row: Record<string, any> = { hd_transdate: today(), hd_refno1: '', hd_amount: '' }
  isCancelled = false
  protected readonly typeSlide = `${this.side.name}Journal` as const
  protected override readonly dayField = 'hd_transdate'
  readonly #partyField = `${this.side.key}_selectbox`
  #isCustomRefNo1 = 0

  protected override get ownNames() {
    // A refusal of hd_vat_dbcr has to be marked on this side's select. This replaces the base's
    // names altogether, since the other fields of this form are called like their columns.
    return { hd_vat_dbcr: this.#partyField }
  }

  /** "Credit Note" is easily taken for a bill that isn't paid yet. A minus does the opposite. */
  get #effect() {
    // The comparison with 0 binds first, so this is an exclusive or: an INV of 50 gives true !==
    // false, more is owed; an INV of -50 gives true !== true, less; another type of 50 gives false
    // !== false, less.
    const isMore = (this.type?.code === 'INV') !== Number(this.row.hd_amount) < 0
    return this.type && t(this.side.owes[isMore ? 'more' : 'less'])
  }

  get fields() {
    return [
      shownField('documentName', 'Document Type'),
      selectField(
        this.#partyField,
        this.side.name,
        this.side.entrySelect,
        this.isEdit && this.side.ledger === 'AR' ? {} : onceTyped,
      ),
      // A supplier may get a cheque of the months to come.
      dateField('hd_transdate', 'Date', undefined, this.type?.code === 'PYM' ? { ...nearerDay } : { isPast: true }),
      textField('hd_refno1', 'Bill Ref.'),
      textField('hd_refno2', 'Ref No. 2'),
      amountField('hd_amount', 'Amount', { beside: this.#effect }),
      textField('hd_desc1', 'Remark', undefined, 1000),
      field('hd_has_sst', 'Has SST', 'booleanWithoutAll', { on: 'Only noted: no tax is booked' }),
    ]
  }

  get buttons() {
    return this.isCancelled ? [] : [{ title: 'SAVE', press: () => this.save(), isMain: true }]
  }

  protected async read() {
    const { hd_transno, hd_type1, hd_type2 } = this.context.params
    const [stored] = (await this.side.searchJournal({ hd_transno: Number(hd_transno), hd_type1, hd_type2 })).data
    if (!stored) throw new Error('Data not found.')
    return stored
  }

  protected show(stored: StoredJournal) {
    this.selectType({ code: stored.hd_type2, name: t(stored.hd_document) })
    // The form holds the party under its own key and the amount as text, so a stored 0 becomes
    // 0.00 and still counts as filled in when save checks it.
    Object.assign(this.row, stored, { [this.#partyField]: stored.hd_vat_dbcr, hd_amount: stored.hd_amount.toFixed(2) })
    this.isCancelled = stored.hd_active === 9
    if (this.isCancelled) this.standing = t('Cancelled')
    return !this.isCancelled
  }

  async save(): Promise<void> {
    const { row, side } = this
    const isToNumber = !row.hd_refno1 && !this.isEdit
    // Stays 1 for later attempts: the number previewed after a failed check fills the field, and
    // isToNumber is then false.
    if (isToNumber) this.#isCustomRefNo1 = 1
    const isSound = this.isFreeOf([
      [this.#partyField, !row[this.#partyField] && `You need to select ${side.name} to proceed!`],
      ['hd_transdate', !row.hd_transdate && 'You need to select date to proceed!'],
      // A 0 takes back what was keyed by mistake.
      ['hd_amount', (this.isEdit ? !row.hd_amount : !Number(row.hd_amount)) && 'You need to Key in Amount to proceed!'],
    ])
    if (!isSound || !this.areFieldsValid()) {
      // Nobody waits for that: the cursor stands in the field that is to be corrected.
      if (isToNumber) void this.generateJournalRefNo()
      return
    }
    const journal = {
      hd_type1: side.ledger,
      hd_type2: this.type?.code ?? '',
      hd_vat_dbcr: row[this.#partyField],
      hd_transdate: row.hd_transdate,
      hd_amount: row.hd_amount,
      hd_refno1: row.hd_refno1,
      hd_refno2: row.hd_refno2,
      hd_desc1: row.hd_desc1,
      hd_picture: row.hd_picture,
      hd_has_sst: Number(row.hd_has_sst ?? 0),
      hd_sys_last_mod_date: row.hd_sys_last_mod_date,
      isCustomRefNo1: this.#isCustomRefNo1,
    }
    const saved = await this.send((id) =>
      askOver(journal, (sent) =>
        this.isEdit ? side.updateJournal({ hd_transno: row.hd_transno, ...sent }, id) : side.saveJournal(sent, id),
      ),
    )
    // Nothing comes back after a refusal, a declined year or while another save is running; what
    // was typed stays in the form.
    if (!saved) return
    void this.tellSaved(`${saved[0]!.hd_refno1 as string} ${t('Record saved.')}`)
    if (!this.closed) reload()
  }

  /** Shows the number that the document would get, unless something is typed meanwhile. */
  async generateJournalRefNo(): Promise<void> {
    const reference = this.type && (await previewReference(this.side.ledger, this.type.code))
    // The field is looked at only after the wait, so a number typed meanwhile wins. Without a type
    // or a reference it stays empty.
    this.row.hd_refno1 ||= reference ?? ''
  }
}
