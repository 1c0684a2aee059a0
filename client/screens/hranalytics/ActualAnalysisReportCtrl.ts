/*
 * Searches the clocked days in a range of dates and holds the answer in `report`. Both dates must
 * pass `hasFilled` before anything is asked.
 */
import type { ActualReport } from './actualListing.ts'
import { analyses } from './AnalysisScreen.ts'
import { PanelReportScreen } from './PanelReportScreen.ts'

/** Day by day, who clocked in and out, where, and whose leave began. */
export default class ActualAnalysisReportCtrl extends PanelReportScreen {
  static refs = ['report']
  readonly pageTitle: string = 'Actual Analysis Report'
  readonly tableId = 'actualAnalysisReport'
  report: ActualReport | undefined = undefined

  protected get toolBar() {
    return { copyTo: { id: this.tableId, text: 'Actual Analysis Report' } }
  }

  async search(): Promise<void> {
    if (!this.hasFilled(this.searches, 'dateFrom', 'dateTo')) return
    // A failed or overtaken request answers undefined, and the former report then stays.
    this.report = (await this.ask('rows', () => analyses.actualAnalysisReport(this.request))) ?? this.report
  }
}
