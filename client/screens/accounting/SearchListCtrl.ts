import { HttpFailure } from '../../core/http.ts'
import { notyHelper } from '../../core/notices.ts'
import type { OpenOptions } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import { openListing } from '../../forms/openListing.ts'
import type { AnsweredRows, Grid, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'

/** The tool bar of a list whose search panel is open from the start. */
export const searching = { search: true, searchToggle: true }

/** What the lists and reports of accounting share: one grid, and a search that is run again on return. */
export default abstract class SearchListCtrl extends Screen {
  static refs = ['side', 'tableConfig']
  abstract readonly title: string
  abstract tableConfig: TableConfig
  /** Lines of text above the rows. */
  facts: string[] = []
  /** What a click on a row does, where rows lead somewhere. */
  readonly clickRow?: (row: Row, index: number) => void
  /** The fields of the last search that a return searches by again. */
  protected readonly replayed: readonly string[] = []
  protected readonly troubleType: 'warning' | 'error' = 'warning'
  protected readonly opening: OpenOptions = {}

  protected abstract ask(request: SearchRequest): Promise<AnsweredRows>

  /** The warning about a search that lacks something. */
  protected troubleOf(_request: SearchRequest): string | false {
    return false
  }

  /** What a list does when there is no search to run again. */
  protected async begin(_grid: Grid): Promise<void> {}

  override async open(): Promise<void> {
    const { path, ...last } = root.pageBack
    const values = this.replayed.flatMap((name) => (last[name] === undefined ? [] : [[name, last[name]]]))
    const isReplayed = path === this.context.path && values.length > 0
    await openListing(this, { part: 'Accounting', ...this.opening }, (grid) =>
      isReplayed ? grid.search(Object.fromEntries(values)) : this.begin(grid),
    )
  }

  async search(request: SearchRequest): Promise<AnsweredRows> {
    const trouble = this.troubleOf(request)
    if (trouble) return this.#warn(trouble, this.troubleType)
    try {
      const rows = await this.ask(request)
      if (this.replayed.length) root.pageBack = { ...request, path: this.context.path }
      return rows
    } catch (failure) {
      // A search that the service refuses is explained in its own words.
      if (failure instanceof HttpFailure && failure.status === 400) throw failure
      return this.#warn('Data not found.')
    }
  }

  #warn(text: string, type: 'warning' | 'error' = 'warning'): Row[] {
    if (!this.closed) notyHelper.notify(t(text), type)
    return []
  }
}
