import type { OpenOptions } from '../../core/openScreen.ts'
import { SearchingScreen } from '../../forms/SearchingScreen.ts'
import type { Grid, SearchRequest } from '../../forms/tableConfig.ts'
import type { Fact, ReportScreen } from '../periodreports/reportScreen.ts'

/** How the screens of a report about products open: with the right of the route that it begins with. */
export const openingOf = (right: string, part: string): OpenOptions => ({
  part: [part, 'PeriodReports'],
  right,
  denied: 'access',
  deniedTo: '/',
})

/** A level of a report about products. */
export default abstract class ProductReportCtrl extends SearchingScreen implements ReportScreen {
  static refs = ['tableConfig']
  abstract readonly title: string
  /** Nothing is asked before something is chosen in the search. */
  protected readonly needsChoice: boolean = false

  get facts(): readonly Fact[] {
    return []
  }

  get clickRow(): ReportScreen['clickRow'] {
    return undefined
  }

  protected override begin(grid: Grid): Promise<void> {
    return this.needsChoice ? super.begin(grid) : grid.search()
  }

  protected override troubleOf(request: SearchRequest) {
    const isUnchosen = this.needsChoice && !this.replayed.some((name) => request[name])
    return isUnchosen && 'You need to have at least 1 choice to proceed!'
  }
}
