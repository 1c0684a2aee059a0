import {
  endOfList,
  ExtendedFaceWarning,
  FaceWarning,
  type WarningRow,
  type WarningSearch,
  warningPictures,
} from '../../../common/actions/hranalytics/faceWarnings.ts'
import { HttpFailure } from '../../core/http.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import { companyTime } from '../../device/companyTime.ts'
import { toPictureUrl } from '../attendance/clocks/clockPictures.ts'
import { AnalysisScreen } from './AnalysisScreen.ts'
import type FaceWarningReportCtrl from './FaceWarningReportCtrl.ts'

const warnings = resource({ ...FaceWarning, ...ExtendedFaceWarning, ...warningPictures })

/** One warning's photo beside the registered picture: the same person, or not. */
export default class FaceWarningReportModalCtrl extends AnalysisScreen {
  static refs = ['warning']
  warning = root.viewParams as unknown as WarningRow
  readonly #searches = (root.viewParams as { searches: WarningSearch }).searches
  /** The registered picture and the clock's. */
  picture1: string | undefined = undefined
  picture2: string | undefined = undefined
  /** How many warnings the search finds. */
  rows = 0

  override async open(): Promise<void> {
    if (await this.enter({ denied: 'stay' })) await this.#show(() => Promise.resolve(this.warning))
  }

  /** However the review ends, the listing shows what was decided. */
  override close(): void {
    super.close()
    const listing = this.context.opener as FaceWarningReportCtrl | undefined
    if (listing && !listing.closed) void listing.grid?.reload()
  }

  get rawTimeClock(): string {
    return companyTime.show(this.warning.raw_datetime).format('YYYY-MM-DD HH:mm')
  }

  prev(): Promise<void> {
    return this.#show(() => warnings.getRowPrev(this.#place()))
  }

  next(): Promise<void> {
    return this.#show(() => warnings.getRowNext(this.#place()))
  }

  /** Flag 1 dismisses the warning, 0 lets it stand again; then on to the next. */
  adjustFace(flag: 0 | 1): Promise<void> {
    const { face_warning_id } = this.warning
    return this.#show(async () => {
      this.warning = await (flag
        ? warnings.delete({ face_warning_id })
        : warnings.update({ face_warning_id, face_warning_sys_delete_flag: 0 }))
      return warnings.getRowNext(this.#place())
    })
  }

  #place = (warning = this.warning) => ({ faceWarnId: warning.face_warning_id, params: this.#searches })

  /** A warning appears only with its own pictures: nobody decides on those of another. */
  async #show(find: () => Promise<WarningRow>) {
    const found = await this.ask('warning', async () => {
      const warning = await find()
      return {
        warning,
        ...(await warnings.getTimeSheetPicture({ ...this.#place(warning), rawId: warning.raw_time_id })),
      }
    })
    if (!found) return
    const [picture1, picture2] = [found.emp_picture, found.raw_picture].map((one) =>
      one ? toPictureUrl(one, 'jpg') : undefined,
    )
    Object.assign(this, { warning: found.warning, rows: found.rows, picture1, picture2 })
  }

  protected override tell(failure: unknown): void {
    if (!(failure instanceof HttpFailure && failure.data?.statusText === endOfList)) return super.tell(failure)
    const close = { text: t('Close'), press: () => modalHelper.close(this.context.modalName) }
    notyHelper.notify(t(endOfList), 'warning', { buttons: [close] })
  }
}
