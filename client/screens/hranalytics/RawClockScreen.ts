/*
 * Loads single clock records for a period and holds them for the screens that extend the class,
 * which supply the search fields and the further conditions of the request. Photos take a second
 * path: a cell carries the path of the full picture, and the picture itself is downloaded when the
 * cell is pressed, then kept as a data address for as long as the screen lives.
 */
import type { ActionInput } from '../../../common/actions/action.ts'
import { FileUpload } from '../../../common/actions/files/fileUpload.ts'
import { ReportTimeSheet } from '../../../common/actions/hranalytics/analyses.ts'
import type { RawClockRow } from '../../../common/actions/hranalytics/reportRows.ts'
import { resource } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'
import { fileBufferService } from '../../device/fileBufferService.ts'
import { toPictureUrl } from '../attendance/clocks/clockPictures.ts'
import { isDate, today } from '../../forms/dates.ts'
import { AnalysisScreen } from './AnalysisScreen.ts'
import type { Cell } from './reportTable.ts'

type Request = ActionInput<typeof ReportTimeSheet.getRawTimeSheets>

/** Lists clocks one by one, each with its photo. */
export abstract class RawClockScreen extends AnalysisScreen {
  static refs = ['clocks']
  clocks: RawClockRow[] | undefined = undefined
  /** Address of the photo that is shown in full size. */
  fullPicture: string | undefined = undefined
  abstract searches: { dateFrom: string | null; dateTo: string | null }
  readonly #fetched = new Map<string, string>()

  /** Searches the clocks of the chosen days; what is no date stands for today. */
  protected async showClocks(narrow: () => Request | Promise<Request>): Promise<void> {
    // Each side falls back on its own: a start of 2024-03-04 with an empty end searches from
    // 2024-03-04 to today.
    const [dateFrom, dateTo] = [this.searches.dateFrom, this.searches.dateTo].map((date) =>
      isDate(date) ? date : today(),
    )
    // What narrow returns is spread last, so a date among its keys would win over the two above.
    const reply = await this.ask('rows', async () =>
      resource(ReportTimeSheet).getRawTimeSheets({ dateFrom, dateTo, ...(await narrow()) }),
    )
    // Without a reply the rows of the previous search stay in place.
    if (reply) this.clocks = reply.data
  }

  protected pictureCell({ clock_pict, clock_full_pict }: RawClockRow): Cell {
    if (!clock_full_pict) return { sign: 'person', hint: t('No picture'), tone: 'muted' }
    const small: Cell =
      typeof clock_pict === 'string' ? { sign: 'search' } : { picture: toPictureUrl(clock_pict, 'jpg') }
    return { ...small, hint: t('Show picture'), press: () => void this.clickPicture(clock_full_pict) }
  }

  async clickPicture(path: string): Promise<void> {
    // A failed download stores nothing, so the next press on the same photo asks again.
    if (!this.#fetched.has(path)) {
      const file = await this.ask('picture', () => resource(FileUpload).download({ path }))
      if (!file) return
      this.#fetched.set(path, `data:${file.mimeType};base64,${fileBufferService.convertToImage(file.buffer.data)}`)
    }
    this.fullPicture = this.#fetched.get(path)
  }
}
