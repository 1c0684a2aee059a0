import { beginningOf, type PeriodReport, reportOf } from '../../../common/routes/periodReports.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import { applyLanguage, t } from '../../core/translations.ts'
import { openListing } from '../../forms/openListing.ts'
import type { FoundRows, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { type ReportGroup, reportGroups } from './reportGroups.ts'
import { type ReportKind, reportKinds } from './reportKinds.ts'
import type { Fact, ReportScreen } from './reportScreen.ts'

/** A level of a report by period: one grid with its heading and the facts about its rows. */
export default abstract class PeriodReportCtrl extends Screen implements ReportScreen {
  static refs = ['report', 'kind', 'group', 'tableConfig']
  readonly report: PeriodReport
  readonly kind: ReportKind
  readonly group: ReportGroup
  abstract tableConfig: TableConfig

  constructor(context: ScreenContext) {
    super(context)
    this.report = reportOf(context.member!)!
    this.kind = reportKinds[this.report.kind]
    this.group = reportGroups[this.report.group]
  }

  get title(): string {
    return this.kind.title
  }

  get subtitle(): string {
    return { Today: "Today's", Weekly: 'Weekly', Monthly: 'Monthly', Yearly: 'Yearly' }[this.report.period]
  }

  get facts(): readonly Fact[] {
    return []
  }

  abstract search(request: SearchRequest, isNew?: boolean): Promise<FoundRows | readonly Row[]>

  /** Tells that only the bills of the tills are counted, where they are. */
  protected get tillFacts(): Fact[] {
    return this.context.params.pos_sales_only === '1' ? [{ label: '', value: t('POS Sales Only') }] : []
  }

  abstract get clickRow(): ReportScreen['clickRow']

  /** Asks for the rows beside the right to see them; the service refuses them to whoever lacks it. */
  protected show(values?: Row): Promise<boolean> {
    const right = beginningOf(this.report)
    return openListing(this, { part: 'PeriodReports', right, denied: 'access', deniedTo: '/' }, async (grid) => {
      // The service writes weeks and months in the language that is current when they are asked for.
      await applyLanguage()
      if (!this.closed) await grid.search(values)
    })
  }
}
