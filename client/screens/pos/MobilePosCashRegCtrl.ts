/*
 * Edits a mapping that ties a store to a debtor and an account, either a new one or the one whose
 * mv_no the route carries. Opening the screen copies a stored mapping into the form's record;
 * storing checks that all three choices are made, sends a create or an update, and redirects to
 * the list of mappings. Both steps go by the same number, which is read once when the screen is
 * constructed.
 */
import { PosCashReg } from '../../../common/actions/pos/posCashReg.ts'
import { posRoutes } from '../../../common/actions/pos/posRoutes.ts'
import { PosSaveBill } from '../../../common/actions/pos/posSaveBill.ts'
import { resource } from '../../core/resource.ts'
import { redirect, replace } from '../../core/router.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { mayChange } from '../../core/mayChange.ts'
import { accountChoice, debtorChoice, storeChoice } from './tillChoices.ts'
import { TillForm } from './TillForm.ts'
import { tellSaved, warnAt } from './tillNotices.ts'

/** Ties a store to the debtor that its bills are written to and the account that takes their money. */
export default class MobilePosCashRegCtrl extends TillForm {
  readonly title = 'Store Mapping'
  override button = 'Submit'
  protected override refusal = 'Invalid/Duplicate  Record.'
  readonly fields = [
    storeChoice('store_no', 'ExtendedStoremst', 'getActiveStore'),
    debtorChoice('debtor_no'),
    accountChoice('account_no'),
  ]
  /**
   * A route without mv_no gives NaN here, which becomes undefined and stands for a new mapping, as
   * 0 would too.
   */
  readonly #number = Number(this.context.params.mv_no) || undefined

  override async open(): Promise<void> {
    await super.open()
    if (!this.isOpen) return
    const [store, debtor] = this.fields
    // Not awaited, so that the questions about permissions do not hold up the loading of the
    // mapping below.
    void offerToAdd(store!, 'Store', '/Inventory/Master/Store')
    void offerToAdd(debtor!, 'Debtor', '/Accounting/Master/Debtor')
    if (!this.#number) return
    const [found] = (await whileLoading(() => resource(PosSaveBill).GetStoreMapping({ mv_no: this.#number }))).data
    // The screen may be closed while the answer is under way; going on would let a late answer
    // replace the route that the user has reached since.
    if (this.closed) return
    if (!found) return replace(posRoutes.mappings)
    Object.assign(this.record, { store_no: found.st_no, debtor_no: found.dbtr_no, account_no: found.acct_no })
  }

  protected async store(): Promise<void> {
    // The first gap in the order of the fields is the one warned of. An id of 0 counts as not
    // chosen.
    const missing = this.fields.find(({ id }) => !this.record[id])
    if (missing) return warnAt(this.record, missing.id, `You need to have ${missing.title} selected to proceed!`)
    const mapping = { ...this.record } as Record<'store_no' | 'debtor_no' | 'account_no', number>
    const { storeMapDebtorCreate, storeMapDebtorUpdate } = resource(PosCashReg)
    await whileSaving(() =>
      this.#number ? storeMapDebtorUpdate({ ...mapping, mv_no: this.#number }) : storeMapDebtorCreate(mapping),
    )
    tellSaved(this.#number ? 'Store Debtor Mapping Record Updated.' : 'Store Debtor Mapping Record Saved.')
    redirect(posRoutes.mappings)
  }
}

/** A new company has no store or debtor yet: who may add one does so from here. */
async function offerToAdd({ options }: ColumnDefinition, entity: string, route_path: string) {
  if (await mayChange(route_path))
    options.modal = { name: `${entity}EntryModal`, type: 'slide', path: `core/${entity}ModalEntryView` }
}
