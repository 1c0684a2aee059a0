import {
  ExtendedTemplateHeader,
  type TemplateDetail,
  type TemplateHeader,
  templateRoute,
} from '../../../common/actions/admin/exportTemplate.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { redirect, reload, replace } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { tryCall } from '../../core/tryCall.ts'
import { check, noRules } from '../../forms/validation.ts'
import type ReportExprtListingCtrl from './ReportExprtListingCtrl.ts'

const templates = resource(ExtendedTemplateHeader)

/** One export template, as a page or in a slide over a report's templates. A master opens as the start of a new one. */
export default class ExportTemplateHeaderEntryCtrl extends Screen {
  template: { header: TemplateHeader; details: TemplateDetail[] } | undefined = undefined
  /** The name as it was loaded. */
  title = ''
  isMaster = false
  isReadOnly = false
  readonly isModal = Boolean(this.context.modalName)

  override async open(): Promise<void> {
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
    const { TemplateReportDetails: details, trm_no, trh_name, trh_active, trh_tmp_master } = await coming
    this.isReadOnly = opened.permission === '1'
    this.isMaster = trh_tmp_master === 1
    this.title = trh_name
    const header = { trh_no, trm_no, trh_name: this.isMaster ? '' : trh_name, trh_active, trh_tmp_master: 0 }
    this.template = { header, details }
  }

  async create(): Promise<void> {
    if (!this.#isValid()) return
    await tryCall(async () => {
      const { trh_no } = await templates.createTemplateWithDetails(this.template!)
      await this.#goOn('Record saved.', () => redirect(`${templateRoute}/HeaderEntry/${trh_no}`))
    })
  }

  async update(): Promise<void> {
    if (!this.#isValid()) return
    await tryCall(async () => {
      await templates.updateTemplateWithDetails(this.template!)
      await this.#goOn('Record saved.', reload)
    })
  }

  async delete(): Promise<void> {
    const { header } = this.template!
    await tryCall(async () => {
      await templates.deleteTemplateWithDetails({ header })
      await this.#goOn('Record deleted.', () => redirect(`${templateRoute}/ListHeader/${header.trm_no}`))
    })
  }

  #isValid(): boolean {
    return check(this.template!.header, { ...noRules(), require: ['trh_name'] }) && this.areFieldsValid()
  }

  /** A slide closes over the renewed list; a page leaves as it is told. */
  async #goOn(notice: string, leavePage: () => void) {
    if (this.closed) return
    const text = t(notice)
    if (this.isModal) modalHelper.close(this.context.modalName)
    else leavePage()
    notyHelper.notify(text, 'success', { modal: false })
    if (this.isModal) await (this.context.opener as ReportExprtListingCtrl).loadListing()
  }

  #closeRefused() {
    if (!this.isModal || this.closed) return
    modalHelper.close(this.context.modalName)
    const locationPath = templateRoute
    notyHelper.notify(t('You do not have sufficient permission to view: {{locationPath}}', { locationPath }), 'warning')
  }
}
