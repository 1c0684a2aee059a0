import { notyHelper } from '../../core/notices.ts'
import type { OpenOptions } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { openListing } from '../../forms/openListing.ts'
import type { AnsweredRows, Grid, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import type { Fact, ReportScreen } from '../periodreports/reportScreen.ts'

/** How the screens of a report about products open: with the right of the route that it begins with. */
export const openingOf = (right: string, part: string): OpenOptions => ({
  part: [part, 'PeriodReports'],
  right,
  denied: 'access',
  deniedTo: '/',
})

/** A level of a report about products: one grid, whose search is run again on return. */
export default abstract class ProductReportCtrl extends Screen implements ReportScreen {
  static refs = ['tableConfig']
  abstract readonly title: string
  abstract tableConfig: TableConfig
  /** Route that the report begins with, and the part with its texts. */
  protected abstract readonly route: string
  protected abstract readonly part: string
  /** Nothing is asked before something is chosen in the search. */
  protected readonly needsChoice: boolean = false

  get facts(): readonly Fact[] {
    return []
  }

  get clickRow(): ReportScreen['clickRow'] {
    return undefined
  }

  protected get grid(): Grid | undefined {
    return this.find<Grid>(this.tableConfig.tName)
  }

  protected abstract ask(request: SearchRequest): Promise<AnsweredRows>

  override async open(): Promise<void> {
    await openListing(this, openingOf(this.route, this.part), (grid) => {
      if (root.pageBack.path === this.context.path) return grid.search(this.#choicesOf(root.pageBack))
      return this.needsChoice ? grid.commitListing([]) : grid.search()
    })
  }

  async search(request: SearchRequest): Promise<AnsweredRows> {
    if (this.needsChoice && !Object.keys(this.#choicesOf(request)).length) {
      notyHelper.notify(t('You need to have at least 1 choice to proceed!'), 'warning')
      return []
    }
    const found = await this.ask(request).catch(() => Promise.reject(new Error('Data not found.')))
    if (this.tableConfig.tSearches.length && !this.closed)
      root.pageBack = { ...this.#choicesOf(request), path: this.context.path }
    return found
  }

  #choicesOf(values: Row): Row {
    return Object.fromEntries(this.tableConfig.tSearches.flatMap(({ id }) => (values[id] ? [[id, values[id]]] : [])))
  }
}
