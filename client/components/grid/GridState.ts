import { computed, isObservable, makeAutoObservable, observable, observableRef, runInAction } from 'mobx'
import { events } from '../../core/events.ts'
import { notyHelper } from '../../core/notices.ts'
import { redirect } from '../../core/router.ts'
import { say } from '../../core/spoken.ts'
import { t } from '../../core/translations.ts'
import { today } from '../../forms/dates.ts'
import type { ColumnDefinition, GridColumn } from '../../forms/definitions.ts'
import type {
  AnsweredRows,
  CellChange,
  FoundRows,
  FormRights,
  Grid,
  Row,
  RowButton,
  SearchRequest,
  TableConfig,
} from '../../forms/tableConfig.ts'
import { findAction } from '../../resources/byName.ts'
import { createRow, defineCellFields } from './cellFields.ts'
import { isEditable } from './isEditable.ts'
import { footerOf, sortRows } from './localRows.ts'
import { buildRowLink } from './rowLink.ts'
import { buildRequest, type Order, type Search } from './searchRequest.ts'

/** What a screen does when its grid is used. Whether it has a search of its own is settled when the grid appears. */
export interface GridOperations {
  /**
   * Searches in place of the call that `api` names, for screens with a search of their own. A plain list is paged
   * and sorted in the grid; after `{ rows, count }` it is asked again for each page and order.
   * `isNew` tells a search from those. Without an answer nothing was asked, and what is shown stays.
   */
  search?: (request: SearchRequest, isNew?: boolean) => Promise<AnsweredRows | undefined>
  clickRow?: (row: Row, index: number) => void
  onUpdateColumn?: (change: CellChange) => void
  /** Gets the rows that are left after a row was removed. */
  onDeleteRow?: (rows: readonly Row[]) => void
}

/** More than an answer may carry. */
const everyRow = 1_000_000

/** Rows, search and rights of one grid. Screens reach it by the grid's name. */
export class GridState implements Grid {
  config: TableConfig
  readonly operations: GridOperations
  /** Rows of the page, or all rows where the grid pages by itself. */
  committed: readonly Row[] = []
  totalItems = 0
  /** The service stopped counting at `totalItems`. */
  hasMore = false
  /** The last answer was a plain list: all rows are here, and nobody is asked for a page or an order. */
  isWhole = false
  /** Sums that the service worked out over all rows found. */
  sums: Record<string, number> | undefined = undefined
  currentPage = 1
  order: Order | undefined = undefined
  searchFields: Row
  /** The day on which the dates among them were chosen for their user. */
  datedOn = today()
  quickSearch = { q: '' }
  isReadOnly = false
  /** Until then the add button keeps its place unseen: it may be closed to the user. */
  isRightKnown = true
  /** What the user may do in the forms that the screen leads to. */
  forms: FormRights = new Map()
  /** Row that was opened last; it stays marked. */
  chosen: Row | undefined = undefined
  /** Row that the cursor is on its way to, after rows were added or removed. */
  wanted: Row | undefined = undefined
  isLoading = false
  /** The first answer is there; until then a placeholder keeps its place. */
  hasAnswer = false
  /** The last search failed, so nothing is known about its rows. */
  hasFailed = false
  /** The user must search before anything is asked. */
  isUnasked = false
  /** First rows that were shown; the columns are as wide as they need and stay so. */
  sample: readonly Row[] = []
  /** False shows the chart. */
  isTable: boolean
  #criteria: Row = {}
  #newestRequest = 0
  /** What is being asked for. */
  #coming: { search: Search; isNew: boolean } | undefined = undefined
  /** The user has searched: the rows that a page opens with come too late to take the place of his. */
  #isSearched = false
  /** Columns that the sample was taken for. */
  #sampled: readonly GridColumn[] = []

  constructor(config: TableConfig, operations: GridOperations = {}) {
    this.config = config
    this.operations = operations
    this.searchFields = { ...config.searchValues }
    this.isTable = config.tOptions.isTable ?? true
    const refs = {
      config: observableRef,
      committed: observableRef,
      sums: observableRef,
      sample: observableRef,
      chosen: observableRef,
      forms: observableRef,
    }
    makeAutoObservable<GridState>(this, { ...refs, wanted: observableRef, operations: false })
    if (config.tRows || config.tOptions.isAddRow) this.commitListing(config.tRows ?? [])
  }

  /** Takes the configuration that the screen has put in place of the one before. */
  configure(config: TableConfig): void {
    this.config = config
    this.committed = this.#prepare(this.committed)
  }

  get options() {
    return this.config.tOptions
  }

  /** Columns with cells, the row buttons among them. */
  get columns(): GridColumn[] {
    const shown = this.config.tCols.filter((column) => column.colShow !== false)
    const hasTools = shown.some((column) => column.colField === 'tools')
    const hasButtons = this.options.colTools && this.rowButtons.length > 0
    const isNeeded = (hasButtons || this.options.isAddRow) && shown.length > 0 && !hasTools
    return isNeeded ? [{ colHead: '...', colField: 'tools', colAlign: 'center' }, ...shown] : shown
  }

  /** Fields of the columns that show a control in every row. */
  get cellFields(): ReadonlyMap<string, ColumnDefinition> {
    return defineCellFields(this.config.tCols)
  }

  get rowButtons(): RowButton[] {
    const own = this.options.actionsBtn?.buttons
    const edit: RowButton = { name: 'edit', title: 'Edit', icon: 'edit', action: (row) => this.openRow(row) }
    if (!this.options.isAddRow) {
      const { colToolOptions } = this.options
      const form = colToolOptions && 'urlParam' in colToolOptions ? colToolOptions.url : undefined
      const buttons = own?.map((button) => (button.name === 'edit' ? { ...edit, ...button } : button)) ?? [edit]
      return buttons.filter(({ name, readsForm }) => !form || !this.#isClosed(form) || !(name === 'edit' || readsForm))
    }
    const changes: RowButton[] = this.isReadOnly
      ? []
      : [
          { name: 'insert', title: 'Insert', icon: 'insert', action: (row) => this.insertRow(row) },
          { name: 'remove', title: 'Remove', icon: 'remove', action: (row) => this.deleteRow(row) },
        ]
    return [...(own ?? []), ...changes]
  }

  /** Rows are fetched page by page. */
  get isRemote(): boolean {
    return !this.isWhole && Boolean(this.operations.search ?? this.options.api)
  }

  get isPaginated(): boolean {
    return (this.options.isPaginated ?? true) && !this.options.isAddRow
  }

  /** Where the rows on show stand among all that were found. */
  get told(): string {
    const more = this.hasMore ? '+' : ''
    const told = { page: this.currentPage, pages: `${this.pageCount}${more}`, count: `${this.totalItems}${more}` }
    return t('Page {{page}} of {{pages}} ({{count}} Items)', told)
  }

  get numPerPage(): number {
    return this.options.rowPerpage ?? 10
  }

  get pageCount(): number {
    return Math.max(1, Math.ceil(this.totalItems / this.numPerPage))
  }

  get rows(): readonly Row[] {
    if (this.isRemote || !this.isPaginated) return this.committed
    return this.committed.slice((this.currentPage - 1) * this.numPerPage, this.currentPage * this.numPerPage)
  }

  /** Footer of each column that has one. */
  get footers(): Record<string, number | undefined> {
    const aggregated = this.config.tCols.filter((column) => column.colAggregate)
    return Object.fromEntries(
      aggregated.map((column) => [column.colField, footerOf(column, this.committed, this.sums)]),
    )
  }

  /** Where the add button leads; nothing for who may not add. */
  get addPath(): string | undefined {
    const path = this.options.toolBar?.entry
    const isLocked = !path || this.isReadOnly || this.#isClosed(path) || this.forms.get(path) === '1'
    return isLocked ? undefined : path
  }

  /** What a click on a row does. Where records are added here, too, it opens them. */
  get rowClick(): ((row: Row, index: number) => void) | undefined {
    const form = this.options.toolBar?.entry
    return form && this.#isClosed(form) ? undefined : this.operations.clickRow
  }

  awaitPermission(): void {
    this.isRightKnown = false
  }

  setPermission(permission: string, forms: FormRights = new Map()): void {
    this.isRightKnown = true
    if (permission === '1') this.isReadOnly = true
    this.forms = forms
  }

  #isClosed(form: string) {
    return this.forms.get(form) === 'closed'
  }

  commitListing(data: AnsweredRows): void {
    this.close() // what is still under way is older than these rows
    this.#criteria = withoutEmpty(this.searchFields)
    this.currentPage = 1
    this.#show(data)
  }

  awaitSearch(): void {
    if (this.#isSearched) return
    this.commitListing([])
    this.isUnasked = true
  }

  async search(values?: Row): Promise<void> {
    if (this.#isSearched) return
    if (values) {
      this.searchFields = { ...values }
      this.datedOn = today()
    }
    await this.#ask({ criteria: withoutEmpty(this.searchFields), page: 1, order: this.order }, true)
  }

  /**
   * The search panel's button: the same values again stay on the page, other values start at the first. False when the
   * search lacked something and nothing was asked.
   */
  async searchByPanel(): Promise<boolean> {
    const criteria = withoutEmpty(this.searchFields)
    const isSame = JSON.stringify(criteria) === JSON.stringify(this.#criteria)
    this.quickSearch.q = ''
    return this.#askForUser(criteria, isSame ? this.currentPage : 1)
  }

  /** Searches when the panel says something else than what was searched for. False when nothing could be asked. */
  async catchUp(): Promise<boolean> {
    const { q: _quick, ...searched } = this.#criteria
    const isSame = JSON.stringify(withoutEmpty(this.searchFields)) === JSON.stringify(searched)
    return (isSame && !this.isUnasked) || this.searchByPanel()
  }

  /** The quick search goes by its text alone. */
  async searchQuickly(): Promise<void> {
    await this.#askForUser(withoutEmpty({ q: this.quickSearch.q.trim() }), 1)
  }

  async reload(): Promise<void> {
    if (!this.isUnasked) await this.#askAlike({})
  }

  async pageChange(page: number): Promise<void> {
    if (this.isRemote) await this.#askAlike({ page })
    else this.currentPage = page
    this.#tell()
  }

  async sortBy(field: string, isAscending: boolean): Promise<void> {
    const order = { field, isAscending }
    if (this.isRemote) {
      await this.#askAlike({ order })
      return
    }
    this.committed = sortRows(this.committed, field, isAscending)
    this.order = order
  }

  /** Every row that the search finds by now, in the order shown, with the sums: others may have added some. */
  async fetchAll(): Promise<FoundRows> {
    // A sheet without rows, and sums of 0, would pass for an answer.
    if (this.isUnasked) throw new Error('There is no table to take.')
    if (!this.isRemote) return { rows: [...this.committed], count: this.totalItems }
    const {
      limit: _limit,
      offset: _offset,
      ...request
    } = this.toRequest({ criteria: this.#criteria, page: 1, order: this.order })
    return toFound((await this.#fetch({ ...request, limit: everyRow, offset: 0 })) ?? [])
  }

  /** What the last search sent; with all rows in place of a page it is what export and print ask for. */
  toRequest(search: Search = { criteria: this.#criteria, page: this.currentPage, order: this.order }): SearchRequest {
    return buildRequest(this.options.api, search, this.isPaginated ? this.numPerPage : undefined)
  }

  close(): void {
    this.#newestRequest++
    if (this.isLoading) events.emit('endLoading')
    this.isLoading = false
    this.#coming = undefined
  }

  clickRow(row: Row, index: number): void {
    this.chosen = row
    this.rowClick?.(row, index)
  }

  /** Follows the row's "edit" button. */
  openRow(row: Row): void {
    const { colToolOptions } = this.options
    if (!colToolOptions) return
    if ('urlParam' in colToolOptions)
      redirect(buildRowLink(colToolOptions.url, colToolOptions.urlParam, row, this.searchFields, this.config.tCols))
    else colToolOptions.url(row)
  }

  addRow(): void {
    this.#putRow(this.committed.length)
  }

  /** Puts an empty row before the given one. */
  insertRow(row: Row): void {
    this.#putRow(this.committed.indexOf(row))
  }

  deleteRow(row: Row): void {
    const index = this.committed.indexOf(row)
    this.wanted = this.committed[index + 1] ?? this.committed[index - 1]
    this.#replaceRows(this.committed.filter((other) => other !== row))
    this.operations.onDeleteRow?.(this.committed)
  }

  /** True for the row that the cursor is on its way to; the other rows are not drawn again for it. */
  leadsTo(row: Row): boolean {
    return computed(() => this.wanted === row).get()
  }

  /** The cursor has reached its row. */
  arrive(): void {
    this.wanted = undefined
  }

  #putRow(index: number) {
    const row = createRow(this.config.tCols)
    this.#replaceRows(this.committed.toSpliced(index, 0, row))
    this.wanted = row
  }

  #replaceRows(rows: Row[]) {
    for (const [index, row] of rows.entries()) row.seq_number = index + 1
    this.committed = rows
    this.totalItems = rows.length
    this.sums = undefined
  }

  async #askForUser(criteria: Row, page: number): Promise<boolean> {
    this.#isSearched = true
    this.#isSearched = await this.#ask({ criteria, page, order: this.order }, true)
    if (this.#isSearched) this.#tell()
    return this.#isSearched
  }

  /** Who hears the page would take the rows before for the answer, also where as many were found. */
  #tell() {
    if (this.isLoading || this.hasFailed || !this.isTable || !this.columns.length) return
    say(this.told)
  }

  /** Another page or order, of a search that is still under way or else of what is on show. */
  async #askAlike(change: Partial<Search>) {
    const shown = { criteria: this.#criteria, page: this.currentPage, order: this.order }
    const { search, isNew } = this.#coming ?? { search: shown, isNew: false }
    await this.#ask({ ...search, ...change }, isNew)
  }

  /** Asks and shows the answer, unless a newer request has overtaken it. False when there was nothing to ask. */
  async #ask(search: Search, isNew = false): Promise<boolean> {
    const request = ++this.#newestRequest
    const isNewest = () => request === this.#newestRequest
    this.#coming = { search, isNew }
    this.isLoading = true
    events.emit('beginLoading')
    try {
      const data = await this.#fetch(this.toRequest(search), isNew)
      if (!data) return false
      if (!isNewest()) return true
      const lastPage = Math.max(1, Math.ceil(toFound(data).count / this.numPerPage))
      if (this.isPaginated && search.page > lastPage) return await this.#ask({ ...search, page: lastPage }, isNew)
      runInAction(() => {
        this.#criteria = search.criteria
        this.currentPage = search.page
        this.order = search.order
        this.#show(data)
      })
    } catch (failure) {
      if (!isNewest()) return true
      if (isNew) this.#showFailed(search.criteria)
      notyHelper.displayError(failure, t)
    } finally {
      // Whoever has overtaken this request ends the loading state.
      if (isNewest()) this.close()
    }
    return true
  }

  /** Rows of the search before would pass for the answer to this one. */
  #showFailed(criteria: Row) {
    runInAction(() => {
      this.#criteria = criteria
      this.#show([])
      this.hasFailed = true
    })
  }

  async #fetch(request: SearchRequest, isNew = false): Promise<AnsweredRows | undefined> {
    if (this.operations.search) return this.operations.search(request, isNew)
    const { model, method } = this.options.api!
    const action = await findAction(model, method)
    if (!action) throw new Error(`${model}.${method}: no such call.`)
    return (await action(request)).data
  }

  /** Cells write into their row, and only the cells of that field are drawn again. */
  #prepare(rows: readonly Row[]): readonly Row[] {
    const canChange = this.options.isAddRow || this.config.tCols.some(isEditable)
    return canChange ? rows.map((row) => (isObservable(row) ? row : observable(row, {}, { deep: false }))) : rows
  }

  #show(data: AnsweredRows) {
    const { rows, count, hasMore = false, aggr } = toFound(data)
    this.isWhole = !('rows' in data)
    const order = this.isWhole && !this.options.isAddRow ? this.order : undefined
    this.committed = this.#prepare(order ? sortRows(rows, order.field, order.isAscending) : rows)
    this.totalItems = count
    this.hasMore = hasMore
    this.sums = aggr
    this.hasAnswer = true
    this.hasFailed = false
    this.isUnasked = false
    if (!this.sample.length || this.#sampled !== this.config.tCols) this.sample = rows.slice(0, 50)
    this.#sampled = this.config.tCols
  }
}

const toFound = (data: AnsweredRows) => ('rows' in data ? data : { rows: [...data], count: data.length }) as FoundRows

const withoutEmpty = (values: Row): Row =>
  Object.fromEntries(
    Object.entries(values).filter(([, value]) => value !== null && value !== undefined && value !== ''),
  )
