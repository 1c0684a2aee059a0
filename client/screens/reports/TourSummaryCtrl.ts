/*
 * Asks for the sales to tours between two dates and leads a row to its details. The road that the
 * context's member names supplies the select fields, the columns and the paths. `open` lets the
 * look-ups run beside the opening of the screen and awaits them before the first report, so that
 * the company's day and any single choice are in `row` by then. Afterwards `generateRecords`
 * completes and checks the dates and hands `row` to the grid, and `search` turns such values into
 * the service's request.
 */
import type { TourChoices } from '../../../common/actions/reports/tourReports.ts'
import { fillPath } from '../../core/encoding.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { call } from '../../core/resource.ts'
import { redirect } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { isDate, today } from '../../forms/dates.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import type { Grid, Row, TableConfig } from '../../forms/tableConfig.ts'
import { askTours, tourRoads } from './tourRoads.ts'

/**
 * The caller's options come last and could replace the format.
 */
const dateField = (id: string, title: string, options: Row): ColumnDefinition => ({
  id,
  title,
  type: 'date',
  options: { dfFormat: 'DD/MM/YYYY', ...options },
})

/** What tours have bought, by day, guide and agency or outlet. */
export default class TourSummaryCtrl extends Screen {
  static refs = ['road', 'fields', 'tableConfig']
  /**
   * Stands above `fields` and `tableConfig`, which are built from it.
   */
  readonly road = tourRoads[this.context.member as keyof typeof tourRoads]
  /** The company's day; the device's until a look-up has told it. */
  #today = today()
  /**
   * Both dates start as the very day in `#today`; by that `#beginOn` recognises that nobody has
   * touched them.
   */
  row: Row = { date_from: this.#today, date_to: this.#today }
  /**
   * The prefix makes up the names of the fields: `st` gives `st_no`, `st_code` and `st_name1`.
   */
  readonly fields: ColumnDefinition[] = [
    { ...dateField('date_from', 'Date From', { dfSyncDateStart: '#date_to' }), mandatory: true },
    dateField('date_to', 'Date To', { dfSyncDateEnd: '#date_from' }),
    ...this.road.choices.map(
      ({ id, title, placeholder, prefix, source }): ColumnDefinition => ({
        id,
        title,
        type: 'select',
        options: { ...source, placeholder, optId: `${prefix}_no`, optText: [`${prefix}_code`, `${prefix}_name1`] },
      }),
    ),
  ]
  readonly tableConfig: TableConfig = {
    tName: 'tour_sales',
    tCols: [
      { colHead: 'Date', colField: 'transdate' },
      { colHead: this.road.member.title, colField: this.road.member.field },
      { colHead: 'Tour Guide', colField: 'tourguide' },
      { colHead: 'Total Sales (RM)', colField: 'totalsales', colAlign: 'right' },
    ],
    tSearches: [],
    tOptions: { isPaginated: false, emptyText: 'No Record(s)', toolBar: { subInfo: true } },
  }

  override async open(): Promise<void> {
    const choosing = askAlongside(() => this.#preselect())
    if (!(await openScreen(this, { part: 'TourSales', denied: 'page' }))) return
    // Without this wait the first report could go out for the device's day and for all outlets.
    await choosing
    await this.generateRecords()
  }

  /** A look-up that fails chooses nothing. */
  #preselect() {
    // `allSettled` never rejects, so a failed look-up can't keep the report from coming.
    return Promise.allSettled(
      this.road.preselected.map(async ({ id, prefix, action }) => {
        // Two records are enough to tell a single one from several.
        const reply = (await call(action, { limit: 2 })) as TourChoices
        this.#beginOn(reply.today)
        // `??=` leaves alone what the user has chosen while the answer was on its way.
        if (reply.data.length === 1) this.row[id] ??= reply.data[0]![`${prefix}_no`]
      }),
    )
  }

  /** Dates that the user has changed meanwhile stay. */
  #beginOn(day: string) {
    // Compares with the old day, so it has to come before `#today` is set. Where two look-ups tell
    // the same day, the second changes nothing.
    if (this.row.date_from === this.#today && this.row.date_to === this.#today)
      Object.assign(this.row, { date_from: day, date_to: day })
    this.#today = day
  }

  async generateRecords(): Promise<void> {
    // Empty texts and null both count as no date and become the company's day.
    this.row.date_from ||= this.#today
    this.row.date_to ||= this.#today
    // What is typed and no date is marked in its field.
    if (!isDate(this.row.date_from) || !isDate(this.row.date_to)) return void this.areFieldsValid()
    await this.find<Grid>(this.tableConfig.tName)?.search(this.row)
  }

  /**
   * A select field without a choice is sent as 0. Agency and outlet may both be given here,
   * because `askTours` passes on only what its action takes.
   */
  search(values: Row): Promise<Row[]> {
    return askTours(this.road, '', {
      datefrom: values.date_from,
      dateto: values.date_to,
      agency: values.touragency_selectbox ?? 0,
      outlet: values.store_selectbox ?? 0,
      tourguide: values.tourguide_selectbox ?? 0,
    })
  }

  /**
   * The path takes its `:date` from the `date` that `askTours` adds to each row, since `transdate`
   * is already written with slashes.
   */
  openDetail(row: Row): void {
    redirect(fillPath(this.road.route + this.road.detailPath, row, false))
  }
}
