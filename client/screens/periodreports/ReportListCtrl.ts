import { findLevel } from '../../../common/routes/periodReports.ts'
import { notyHelper } from '../../core/notices.ts'
import { root } from '../../core/root.ts'
import { redirect } from '../../core/router.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { failAsNotFound } from '../../forms/failAsNotFound.ts'
import type { FoundRows, Grid, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import PeriodReportCtrl from './PeriodReportCtrl.ts'
import { addressOf } from './reportCalls.ts'
import { viewSwitch } from './reportGroups.ts'

const tillSwitch: ColumnDefinition = {
  id: 'pos_sales_only',
  title: 'POS Sales Only',
  type: 'booleanWithoutAll',
  options: {},
}

/** The stores, sources or salesmen to choose from. */
export default class ReportListCtrl extends PeriodReportCtrl {
  tableConfig: TableConfig
  /** The first list isn't a search of the user's: it isn't remembered, and needs no choice. */
  #isOpen = false

  constructor(context: ScreenContext) {
    super(context)
    const { kind, group, report } = this
    const columns = kind.listColumns?.[report.group] ?? group.columns
    this.tableConfig = {
      tName: `${report.period.toLowerCase()}_${kind.word}_report`,
      tCols: Object.entries(columns).map(([colHead, colField]) => ({ colHead, colField, ordering: true })),
      tSearches: [
        ...(kind.searches?.[report.period] ?? group.searches),
        ...(kind.hasTillSwitch ? [tillSwitch] : []),
        ...(kind.hasViewSwitch && report.group !== 'Salesman' ? [viewSwitch(report)] : []),
      ],
      tOptions: { toolBar: { search: true, searchToggle: true } },
    }
  }

  override async open(): Promise<void> {
    const { key } = this.group.member!
    const { path, [key]: member, pos_sales_only } = root.pageBack
    const isReturn = path === this.context.path && (member || pos_sales_only)
    await this.show(isReturn ? { [key]: member, pos_sales_only } : undefined)
  }

  override async search(request: SearchRequest, isNew = false): Promise<FoundRows | readonly Row[]> {
    const { key } = this.group.member!
    const isUsers = isNew && this.#isOpen
    this.#isOpen = true
    if (isUsers && this.group.unchosen && !request[key]) {
      notyHelper.notify(t(this.group.unchosen), 'warning')
      return []
    }
    const warning = this.report.kind === 'Overall' && this.report.period === 'Yearly' ? 'Data not found' : undefined
    const found = await this.group.search!(request).catch((failure: unknown) => failAsNotFound(failure, warning))
    if (isUsers && !this.closed) this.#remember({ [key]: request[key], pos_sales_only: flagOf(request) })
    return found
  }

  /** The switch holds as it stands, searched with or not, and stands so again on the way back. */
  override get clickRow() {
    return (row: Row) => {
      const cut = `${row.dbtr_no ? 'ByDebtor' : ''}${row.prdt_no ? 'ByProduct' : ''}`
      const pos_sales_only = flagOf(this.find<Grid>(this.tableConfig.tName)?.searchFields ?? {})
      if (this.kind.hasTillSwitch) this.#remember({ pos_sales_only })
      redirect(addressOf(findLevel(this.report, 'figures', cut)!, { ...row, pos_sales_only }))
    }
  }

  #remember(values: Row) {
    const { path } = this.context
    root.pageBack = { ...(root.pageBack.path === path && root.pageBack), path, ...values }
  }
}

const flagOf = ({ pos_sales_only }: Row) => (pos_sales_only ? 1 : undefined)
