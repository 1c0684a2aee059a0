/*
 * Serves several till listings with one screen: the route's member picks an entry of `kinds`,
 * which holds the columns, the search fields and the two requests of that list. `open` asks for
 * the first rows and the form rights beside the permission check, then gives the grid its
 * permission, its dates and its rows, in that order. A search by the user goes through `search`,
 * which also keeps first rows that arrive late from replacing its result.
 */
import { PosCashReg } from '../../../common/actions/pos/posCashReg.ts'
import { posRoutes } from '../../../common/actions/pos/posRoutes.ts'
import { PosSaveBill } from '../../../common/actions/pos/posSaveBill.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { Screen } from '../../core/screen.ts'
import { whileLoading } from '../../core/whileLoading.ts'
import { findFormRights } from '../../forms/findClosed.ts'
import { today } from '../../forms/dates.ts'
import type { ColumnDefinition, GridColumn } from '../../forms/definitions.ts'
import type { Grid, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { debtorChoice, outletChoices, storeChoice } from './tillChoices.ts'

/**
 * A table's configuration together with its requests, so a new list needs only an entry in
 * `kinds`.
 */
interface ListKind extends TableConfig {
  title: string
  search(criteria: object): Promise<{ data: object[] }>
  /** The rows that it opens with, and the company's day where they are that day's. */
  first: () => Promise<{ data: object[]; today?: string }>
}

const column = (colHead: string, colField: string, more?: Partial<GridColumn>): GridColumn => ({
  colHead,
  colField,
  ordering: false,
  ...more,
})
/**
 * The field that is shown is also the one that the link takes as its parameter.
 */
const link = (colHead: string, index: string, colHref: string) =>
  column(colHead, index, { colHref, colHrefParams: [{ index }] })
/**
 * The type matters beyond the display: `#daysAt` picks the fields to prefill by it.
 */
const day = (id: string, title: string): ColumnDefinition => ({
  id,
  title,
  type: 'date',
  mandatory: true,
  options: { dfFormat: 'DD/MM/YYYY', isPast: true },
})
/**
 * One object for two lists, so a change made to it at run time would show in both.
 */
const searched = { isPaginated: false, toolBar: { search: true, searchToggle: true } }
const bills = resource(PosSaveBill)

const kinds: Readonly<Record<string, ListKind>> = {
  MobilePosCashRegListing: {
    title: 'Mobile Pos Store Mapping Listing',
    tName: 'store_mapping_listing',
    tCols: [
      column('Store', 'mv_source_key1'),
      column('Debtor', 'mv_target_key1'),
      column('Bank Account', 'mv_target_key2'),
    ],
    tSearches: [storeChoice('mv_source_key1', 'Store', 'getSelectOptions'), debtorChoice('mv_target_key1')],
    tOptions: {
      isPaginated: false,
      toolBar: { entry: posRoutes.mapping, search: true },
      colTools: true,
      colToolOptions: { url: posRoutes.mapping, urlParam: [{ index: 'mv_no' }] },
    },
    search: bills.GetStoreMapping,
    first: () => bills.GetStoreMapping(),
  },
  MobilePosListing: {
    title: 'Mobile Pos Listing',
    tName: 'pos_listing',
    tCols: [
      column('Transaction Date', 'hd_trandate', { colFormat: 'date', colFormatDate: 'DD/MM/YYYY' }),
      link('Reference No.', 'hd_refno', posRoutes.bill),
      column('Counter', 'hd_counter'),
      column('Store', 'hd_store'),
      column('Bill Amount', 'hd_amount', { colFormat: 'number', colAlign: 'right' }),
      column('Cashier', 'user_login_name'),
    ],
    tSearches: [
      day('hd_trandate', 'Transaction Date'),
      { id: 'hd_refno', title: 'Reference No.', type: 'text', options: {} },
      ...outletChoices('hd_store', 'hd_counter'),
    ],
    tOptions: searched,
    search: bills.GetMobilePosListing,
    // The opening rows come from an action of their own, while the other lists call their search
    // without criteria.
    first: () => bills.GetDefaultMobilePosListing(),
  },
  ClosingReport: {
    title: 'POS Closing Report',
    tName: 'POSClosingReport',
    tCols: [
      link('Report No', 'no_receipt', posRoutes.closing),
      column('Report Time', 'receipt_time'),
      column('Store', 'store'),
      column('Counter', 'cashreg'),
      column('Cashier', 'cashier'),
    ],
    tSearches: [day('DateFrom', 'Date From'), day('DateTo', 'Date to'), ...outletChoices('Store', 'Counter')],
    tOptions: searched,
    search: resource(PosCashReg).getReportListingData,
    first: () => resource(PosCashReg).getReportListingData(),
  },
}

/** The lists of the till: store mappings, bills and closings. */
export default class TillListCtrl extends Screen {
  static refs = ['tableConfig']
  /**
   * Has to stand before the fields below, which read it as they are initialised. A member without
   * an entry in `kinds` fails at the title.
   */
  readonly #kind = kinds[this.context.member!]!
  readonly title = this.#kind.title
  /**
   * Read once, so that `open` can later recognise a date field that still holds the prefilled
   * value.
   */
  readonly #today = today()
  /**
   * A shallow copy: `searchValues` belongs to this screen, but columns, searches and options are
   * still the objects in `kinds`.
   */
  tableConfig: TableConfig = { ...this.#kind, searchValues: this.#daysAt(this.#today) }
  #isSearched = false

  override async open(): Promise<void> {
    const { first, tName } = this.#kind
    this.find<Grid>(tName)?.awaitPermission()
    const coming = askAlongside(first)
    const forms = askAlongside(() => findFormRights(this.tableConfig))
    const opened = await openScreen(this, { part: 'Till', denied: 'page' })
    // Looked up again, for the grid may have been missing at the first call, before the screen was
    // opened.
    const grid = this.find<Grid>(tName)
    if (!opened || !grid) return
    grid.setPermission(opened.permission, await forms)
    const found = await whileLoading(() => coming)
    // The user's own search wins over the opening rows. Otherwise the dates follow the company's
    // day: with the 2nd prefilled and the company still at the 1st, a field at the 2nd moves to
    // the 1st, and one set to the 28th is left alone.
    if (this.#isSearched) return
    // Days that the user has changed meanwhile stay.
    for (const [id, day] of Object.entries(this.#daysAt(found.today ?? this.#today)))
      if (grid.searchFields[id] === this.#today) grid.searchFields[id] = day
    grid.commitListing(found.data)
  }

  async search(criteria: SearchRequest): Promise<object[]> {
    // Set before the request, so `open` gives way even while the search is still under way.
    this.#isSearched = true
    return (await this.#kind.search(criteria)).data
  }

  /**
   * Gives each date field the same day: the closing report gets both `DateFrom` and `DateTo`.
   * Fields of another type are left out.
   */
  #daysAt(date: string) {
    return Object.fromEntries(this.#kind.tSearches.flatMap(({ id, type }) => (type === 'date' ? [[id, date]] : [])))
  }
}
