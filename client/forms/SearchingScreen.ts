import { HttpFailure } from '../core/http.ts'
import { notyHelper } from '../core/notices.ts'
import type { OpenOptions } from '../core/openScreen.ts'
import { root } from '../core/root.ts'
import { Screen } from '../core/screen.ts'
import { t } from '../core/translations.ts'
import { today } from './dates.ts'
import { failAsNotFound } from './failAsNotFound.ts'
import { followDay } from './followDay.ts'
import { openListing } from './openListing.ts'
import type { AnsweredRows, Grid, SearchRequest, TableConfig } from './tableConfig.ts'

/** A list or report that is one grid, whose last search is run again when the user comes back to it. */
export abstract class SearchingScreen extends Screen {
  abstract tableConfig: TableConfig
  /** The fields of the last search that a return searches by again. */
  protected readonly replayed: readonly string[] = []
  protected readonly troubleType: 'warning' | 'error' = 'warning'
  protected abstract readonly opening: OpenOptions

  protected abstract ask(request: SearchRequest): Promise<AnsweredRows>

  /** The warning about a search that lacks something. */
  protected troubleOf(_request: SearchRequest): string | false {
    return false
  }

  /** What the screen does when there is no search to run again; as a rule it waits for one. */
  protected async begin(grid: Grid): Promise<void> {
    grid.awaitSearch()
  }

  override async open(): Promise<void> {
    const { path, searchedOn, ...last } = root.pageBack
    const names = this.replayed.filter((name) => last[name] !== undefined)
    const values = Object.fromEntries(names.map((name) => [name, last[name]]))
    const isReplayed = path === this.context.path && names.length > 0
    if (isReplayed && searchedOn) followDay(undefined, values, names, searchedOn)
    await openListing(this, this.opening, (grid) => (isReplayed ? grid.search(values) : this.begin(grid)))
  }

  /** Answers nothing when the search lacks something: then what it found before stays. */
  async search(request: SearchRequest): Promise<AnsweredRows | undefined> {
    const trouble = this.troubleOf(request)
    if (trouble) {
      notyHelper.notify(t(trouble), this.troubleType)
      return undefined
    }
    const rows = await this.ask(request).catch((failure: unknown) => {
      // A search that the service refuses is explained in its own words.
      if (failure instanceof HttpFailure && failure.status === 400) throw failure
      return failAsNotFound(failure)
    })
    if (this.replayed.length && !this.closed)
      root.pageBack = { ...request, path: this.context.path, searchedOn: today() }
    return rows
  }
}
