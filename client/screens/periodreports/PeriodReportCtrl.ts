import { beginningOf, findLevel, type PeriodReport, reportOf } from '../../../common/routes/periodReports.ts'
import { openScreen } from '../../core/openScreen.ts'
import { redirect } from '../../core/router.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import { checkSession } from '../../core/session.ts'
import { applyLanguage, t } from '../../core/translations.ts'
import type { FoundRows, Grid, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { addressOf } from './reportCalls.ts'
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

  /** The level that rows lead to, if any. */
  protected get next(): PeriodReport | undefined {
    const weekdays = this.report.level === 'weekdays' ? undefined : findLevel(this.report, 'weekdays')
    return weekdays ?? findLevel(this.report, 'documents')
  }

  /** Tells that only the bills of the tills are counted, where they are. */
  protected get tillFacts(): Fact[] {
    return this.context.params.pos_sales_only === '1' ? [{ label: '', value: t('POS Sales Only') }] : []
  }

  get clickRow(): ((row: Row, index: number) => void) | undefined {
    const { next } = this
    return next && ((row) => redirect(addressOf(next, { ...row, pos_sales_only: this.context.params.pos_sales_only })))
  }

  /** Asks for the rows beside the right to see them; the service refuses them to whoever lacks it. */
  protected async show(values?: Row): Promise<boolean> {
    const opening = openScreen(this, {
      part: 'PeriodReports',
      right: beginningOf(this.report),
      denied: 'access',
      deniedTo: '/',
    })
    const [isSignedIn] = await Promise.all([checkSession(), applyLanguage()])
    if (isSignedIn && !this.closed) void this.find<Grid>(this.tableConfig.tName)?.search(values)
    return Boolean(await opening)
  }
}
