/*
 * Lists the documents that make up a figure of a report. The base class resolves the report, its
 * kind and its group, and the constructor builds the columns from them. Opening shows the grid,
 * which calls search; that asks the service and stores the member's name, the day and a config
 * fitted to the count. The facts in the heading read these stored values, so they are complete
 * only after a reply.
 */
import type { DocumentsReply } from '../../../common/actions/periodreports/periodReports.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { FoundRows, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import PeriodReportCtrl from './PeriodReportCtrl.ts'
import { showDocument } from './documentSlides.ts'
import { pageLong } from './pageLong.ts'
import { askReport } from './reportCalls.ts'
import { type Fact, todayFact } from './reportScreen.ts'

const amount = (colHead: string, colField: string): GridColumn => ({
  colHead,
  colField,
  colAlign: 'right',
  colFormat: 'number',
})

/** The documents behind a figure. One that is clicked opens beside them. */
export default class ReportDocumentsCtrl extends PeriodReportCtrl {
  tableConfig: TableConfig
  /**
   * Name of the salesman, store or other member that the report is about, taken from the rows
   * found.
   */
  memberName = ''
  /** The day that the documents' hour is of. */
  today = ''

  constructor(context: ScreenContext) {
    super(context)
    const { period, group, cut } = this.report
    // The column before tax is left out in one case only: a weekly report by salesman without a
    // cut. The monthly one by salesman has it, and so has the weekly one with a cut.
    const hasNett = !(group === 'Salesman' && period === 'Weekly' && !cut)
    this.tableConfig = {
      tName: `${period.toLowerCase()}_sale_report_detail`,
      tCols: [
        { colHead: 'Document', colField: 'document' },
        { colHead: 'Date', colField: 'hd_trandate', colFormat: 'date', colFormatDate: 'DD/MM/YYYY' },
        { colHead: 'Customer', colField: this.kind.documents!.customer },
        amount('Amount', 'hd_amount'),
        ...(hasNett ? [amount('Amount Before GST/VAT/TAX', 'nett_sales')] : []),
      ],
      tSearches: [],
      tOptions: { isPaginated: false, toolBar: { info: true, infoToggle: true } },
    }
  }

  override get title(): string {
    return this.kind.documents!.title
  }

  override get subtitle(): string {
    // Only the monthly heading differs from that of the other levels; the other periods keep the
    // inherited one.
    return this.report.period === 'Monthly' ? "Monthly's" : super.subtitle
  }

  override async open(): Promise<void> {
    await this.show()
  }

  override async search(request: SearchRequest): Promise<FoundRows> {
    const { params } = this.context
    // The limit of 500 gives way to one in the request, which is spread after it.
    const { data, count, today } = await askReport<DocumentsReply>(this.report, params, { limit: 500, ...request })
    // Undefined when nothing was found, which is why its fields are read with care below.
    const [first] = data as unknown as (Record<string, string | null> | undefined)[]
    // The reply has no separate field read for the name, so the first row has to supply it. It
    // stays blank for a group without members, for an empty list and for a null name.
    this.memberName = (this.group.member && first?.[this.group.member.name]) ?? ''
    // A day named in the address goes before the one the service reports.
    this.today = params.hd_trandate ?? today
    this.tableConfig = pageLong(this.tableConfig, count, 500)
    return { rows: data as unknown as Row[], count }
  }

  override get facts(): readonly Fact[] {
    return [
      { label: t(this.group.label), value: this.memberName },
      ...(this.report.period === 'Today' ? [todayFact(this.today, this.subtitle)] : []),
      ...this.tillFacts,
    ]
  }

  override get clickRow() {
    return (row: Row, index: number) => this.showInvItem(row, index)
  }

  showInvItem(row: Row, index: number): void {
    // The row's place in the list travels along with its fields, and the kind of report decides
    // which slide shows the document.
    showDocument(this, this.kind.documents!.slide, { ...row, index })
  }
}
