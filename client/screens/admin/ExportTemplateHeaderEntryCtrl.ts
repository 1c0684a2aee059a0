/*
 * Loads one template with its details, lets it be edited, and creates, updates or deletes it. The
 * page and the modal differ only in where the number comes from and where they go afterwards: each
 * public action hands its own next step to the shared save or remove, and both finish in the same
 * closing routine. The actions need a template, so they may run only after opening has succeeded.
 */
import {
  ExtendedTemplateHeader,
  type TemplateDetail,
  type TemplateHeader,
  templateRoute,
} from '../../../common/actions/admin/exportTemplate.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { EntryId } from '../../core/RequestId.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { redirect, reload, replace } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { whileSaving } from '../../core/whileSaving.ts'
import { askToDelete, tellDeleted } from '../../forms/askToDelete.ts'
import { forgetEdits, isEdited } from '../../forms/edits.ts'
import { check, noRules } from '../../forms/validation.ts'
import type ReportExprtListingCtrl from './ReportExprtListingCtrl.ts'

/**
 * The step after a successful save or delete; it gets the header, which after a create holds the
 * new number.
 */
type GoOn = (header: TemplateHeader) => unknown

const templates = resource(ExtendedTemplateHeader)

/** One export template, as a page or in a slide over a report's templates. A master opens as the start of a new one. */
export default class ExportTemplateHeaderEntryCtrl extends Screen {
  template: { header: TemplateHeader; details: TemplateDetail[] } | undefined = undefined
  /** The name as it was loaded. */
  title = ''
  isMaster = false
  isReadOnly = false
  readonly isModal = Boolean(this.context.modalName)
  readonly #requestId = new EntryId('ExportTemplate')

  override get hasChanges(): boolean {
    return isEdited(this)
  }

  override async open(): Promise<void> {
    // A modal has no address of its own, so its number comes from the root's view parameters. A
    // missing or non-numeric one becomes NaN and leads back to the list, as 0 does.
    const trh_no = Number(this.isModal ? root.viewParams.trhNo : this.context.params.trh_no)
    if (!trh_no) return replace(templateRoute)
    const coming = askAlongside(() => templates.getTemplateDetails({ trh_no }))
    const opened = await openScreen(this, {
      part: ['TemplateReportHeader', 'ExportTemplate'],
      right: templateRoute,
      denied: this.isModal ? 'stay' : 'path',
      deniedTo: '/SetupUtilities',
    })
    if (!opened) return this.#closeRefused()
    const { TemplateReportDetails: details, ...stored } = await coming
    const { trm_no, trh_name, trh_active, trh_tmp_master, trh_sys_last_mod_date } = stored
    this.isReadOnly = opened.permission === '1'
    this.isMaster = trh_tmp_master === 1
    this.title = trh_name
    const name = this.isMaster ? '' : trh_name
    // The master flag is cleared, so what is saved from a master is an ordinary template, and its
    // empty name makes the user choose one. The modification date goes back with the save, which
    // lets a stale copy be told from a current one.
    const header = { trh_no, trm_no, trh_name: name, trh_active, trh_tmp_master: 0, trh_sys_last_mod_date }
    this.template = { header, details }
  }

  create(): Promise<void> {
    return this.#save('createTemplateWithDetails', ({ trh_no }) => redirect(`${templateRoute}/HeaderEntry/${trh_no}`))
  }

  update(): Promise<void> {
    // The header in hand still bears the modification date from before the save, so the entry is
    // loaded again instead of being kept.
    return this.#save('updateTemplateWithDetails', reload)
  }

  delete(): void {
    this.#remove(({ trm_no }) => redirect(`${templateRoute}/ListHeader/${trm_no}`))
  }

  addOnModal(): Promise<void> {
    return this.#save('createTemplateWithDetails', () => this.#closeOverList())
  }

  saveOnModal(): Promise<void> {
    return this.#save('updateTemplateWithDetails', () => this.#closeOverList())
  }

  removeOnModal(): void {
    this.#remove(() => this.#closeOverList())
  }

  async #save(action: `${'create' | 'update'}TemplateWithDetails`, goOn: GoOn) {
    const template = this.template!
    // A missing name ends the save here, before the other fields are checked and before any
    // request.
    if (!check(template.header, { ...noRules(), require: ['trh_name'] }) || !this.areFieldsValid()) return
    // If the request fails, the closing routine is not reached: the edits stay marked and the
    // screen stays where it is.
    await tryCall(async () => {
      const header = await whileSaving(() => templates[action](template, this.#requestId))
      await this.#end(header, () => notyHelper.notify(t('Record saved.'), 'success', { modal: false }), goOn)
    })
  }

  #remove(goOn: GoOn) {
    // The header is taken when the question is asked, and the same one is deleted, named in the
    // notice and passed to the next step.
    const { header } = this.template!
    const remove = async () => {
      await whileSaving(() => templates.deleteTemplateWithDetails({ header }))
      await this.#end(header, () => tellDeleted(header.trh_name), goOn)
    }
    askToDelete(header.trh_name, () => tryCall(remove))
  }

  /**
   * Edits are forgotten first, so that the screen no longer counts as changed when the next step
   * leaves it. If the user has closed it during the request, neither notice nor navigation
   * follows, as either would disturb the screen they are on now.
   */
  async #end(header: TemplateHeader, tell: () => void, goOn: GoOn) {
    forgetEdits(this)
    if (this.closed) return
    tell()
    await goOn(header)
  }

  #closeOverList() {
    // The modal closes before the list under it is loaded again, so that the list shows the
    // change. The opener is cast without a check: whatever opens this modal must have
    // loadListing().
    modalHelper.close(this.context.modalName)
    return (this.context.opener as ReportExprtListingCtrl).loadListing()
  }

  #closeRefused() {
    // On a page the refusal is left to openScreen, which gets another path for it; only a modal
    // that is still open has to be closed and explained here.
    if (!this.isModal || this.closed) return
    modalHelper.close(this.context.modalName)
    const locationPath = templateRoute
    notyHelper.notify(t('You do not have sufficient permission to view: {{locationPath}}', { locationPath }), 'warning')
  }
}
