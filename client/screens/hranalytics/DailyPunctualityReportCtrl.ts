/*
 * Searches plan days with their clocks and keeps the user's choice of shown columns. Opening
 * restores the stored choice, a search fills `leaves` and `timesheets` together, and the tool
 * bar's drop-down switches single columns. `displayColumns` links the three: the stored choice, a
 * search that finds a second shift and a click in the drop-down all set it.
 */
import dayjs from 'dayjs'
import type { LeaveDayRow, PunctualityListingRow } from '../../../common/actions/hranalytics/reportRows.ts'
import { localDBService } from '../../core/localDBService.ts'
import { t } from '../../core/translations.ts'
import type { ToolBarItem } from '../../forms/tableConfig.ts'
import { refuse } from '../../forms/validation.ts'
import { analyses } from './AnalysisScreen.ts'
import { PanelReportScreen } from './PanelReportScreen.ts'
import { columnChoices, type DisplayColumns } from './punctualityListing.ts'
import { choiceField, thisDay } from './searchFields.ts'

/**
 * One list serves both `readChoice` and the drop-down, so a column added to `columnChoices` turns
 * up in both.
 */
const choices = Object.entries(columnChoices) as [keyof DisplayColumns, string][]

/** The regular shift is always shown, the others where a stored choice says so. */
const readChoice = (stored?: Partial<DisplayColumns> | null) =>
  Object.fromEntries(choices.map(([id]) => [id, id === 'showRegular' || stored?.[id] === true])) as DisplayColumns

/**
 * Clocks count as well as plans: a second check-in without a planned second shift is enough.
 */
const hasSecondShift = (row: PunctualityListingRow) =>
  Boolean(row.ws_normal_start2 || row.time_checkin2 || row.time_checkout2)

/** Every employee's plan days beside his clocks. */
export default class DailyPunctualityReportCtrl extends PanelReportScreen {
  static refs = ['timesheets', 'leaves', 'displayColumns']
  readonly pageTitle: string = 'Daily Punctuality Report'
  readonly tableId = 'dailyPunctualityListing'
  override searches: PanelReportScreen['searches'] = { ...thisDay(), groupBy: 'date' }
  /** Nothing before the first search. */
  timesheets: PunctualityListingRow[] | undefined = undefined
  leaves: LeaveDayRow[] = []
  /**
   * Only the regular shift is on until `open` has read the stored choice.
   */
  displayColumns = readChoice()

  override async open(): Promise<void> {
    // A refused screen reads nothing. A failed read counts as no stored choice, so it can't keep
    // the screen from opening.
    if (await this.enter())
      this.displayColumns = readChoice(await localDBService.getDailyPunctualColumns<DisplayColumns>().catch(() => null))
  }

  protected get toolBar() {
    // `showRegular` is disabled here, which makes `configDailyPunctualTable` ignore it.
    const lists = choices.map(([id, display]) => ({
      id,
      display,
      value: this.displayColumns[id],
      disabled: id === 'showRegular',
    }))
    return { customDropDown: { lists }, copyTo: { id: this.tableId, text: 'Daily Punctuality Report' } }
  }

  protected override get moreFields() {
    const groupings = [
      ['date', 'Date'],
      ['employee', 'Employee'],
    ] as const
    return [choiceField('groupBy', 'Group by', groupings, { placeholder: 'Date' })]
  }

  async search(): Promise<void> {
    if (!this.hasFilled(this.searches, 'dateFrom', 'dateTo')) return
    // The difference counts whole months, and its sign is dropped so that reversed dates are
    // measured too. From 1 January 2031, 31 January 2032 is 12 months and passes; 1 February 2032
    // is 13 and is refused.
    if (Math.abs(dayjs(this.searches.dateTo).diff(this.searches.dateFrom, 'month')) > 12)
      return refuse(this.searches, 'dateTo', t('Date ranges do not over 12 months.'))
    const reply = await this.ask('rows', () => analyses.getDailyPunctuality(this.request))
    // The rows and leaves of the last good search stay together when this one fails or is
    // overtaken.
    if (!reply) return
    this.leaves = reply.ws
    this.timesheets = reply.data as PunctualityListingRow[]
    // Nobody misses the hours of a second shift in a report that doesn't show any.
    if (this.timesheets.some(hasSecondShift)) this.displayColumns = { ...this.displayColumns, showDouble: true }
  }

  configDailyPunctualTable({ id, value, disabled }: ToolBarItem): void {
    if (disabled) return
    // `value` is the state that the item showed, so its opposite is the new one. The whole set is
    // stored, including a `showDouble` that a search has switched on.
    this.displayColumns = { ...this.displayColumns, [id]: !value }
    // The choice holds for the open report, also where the device can't keep it.
    localDBService.setDailyPunctualColumns(this.displayColumns).catch(() => undefined)
  }
}
