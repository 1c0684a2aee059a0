import dayjs from 'dayjs'
import type { FiguresReply } from '../../../common/actions/periodreports/periodReports.ts'
import { beginningOf } from '../../../common/routes/periodReports.ts'
import { addDays, mondayOf } from '../../../common/rules/businessDays.ts'
import { formatNumber } from '../../core/numbers.ts'
import { replace } from '../../core/router.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import type { FoundRows, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { entityResource } from '../../core/resource.ts'
import PeriodReportCtrl, { type Fact } from './PeriodReportCtrl.ts'
import { askReport } from './reportCalls.ts'

const periodColumns = {
  Today: ['Hour', 'hour'],
  Weekly: ['Week', 'week_display'],
  Monthly: ['Month', 'month_name'],
  Yearly: ['Year', 'year_number'],
} as const

/** Sums by hour, week, month or year, or by the days of a week. */
export default class ReportFiguresCtrl extends PeriodReportCtrl {
  tableConfig: TableConfig
  /** Name of the store, source or salesman. */
  memberName = ''
  /** The company's day. */
  today = ''
  total: number | undefined = undefined

  constructor(context: ScreenContext) {
    super(context)
    const { period, group, level, cut } = this.report
    const isByMember = level === 'figures' && period !== 'Weekly'
    this.tableConfig = {
      tName: `${period.toLowerCase()}_sale_report_${isByMember ? `by_${group.toLowerCase()}` : 'detail'}`,
      tCols: this.#columns(),
      tSearches: [],
      // Three columns fit a phone, where they can be compared and their sums stand beneath.
      tOptions: {
        isPaginated: period === 'Yearly',
        isAggregate: true,
        notCardView: !cut,
        toolBar: { info: true, infoToggle: true },
      },
    }
  }

  #columns(): GridColumn[] {
    const { period, level, cut } = this.report
    const [colHead, colField] = level === 'weekdays' ? ['Day', 'week_day'] : periodColumns[period]
    const amount = (head: string, field: string): GridColumn => ({
      colHead: head,
      colField: field,
      colAlign: 'right',
      colFormat: 'number',
      colAggregate: 'sum',
      ordering: !cut,
      colSize: cut ? undefined : '33%',
    })
    return [
      { colHead, colField, ordering: true, colSize: cut ? undefined : '34%' },
      ...(cut.includes('ByDebtor') ? [{ colHead: 'Customer', colField: 'dbtr' }] : []),
      ...(cut.includes('ByProduct') ? [{ colHead: 'Product', colField: 'prdt' }, amount('Quantity', 'qty')] : []),
      amount('before GST/VAT/TAX', 'nett_sales'),
      amount('with GST/VAT/TAX', 'gross_sales'),
    ]
  }

  override async open(): Promise<void> {
    // An address that ends before its keys leads back to where they are chosen.
    if (!this.#hasKeys) return replace(beginningOf(this.report))
    const { member } = this.group
    const finding =
      member && entityResource(member.entity, [member.key]).getRow({ [member.key]: this.context.params[member.key] })
    finding?.catch(() => undefined)
    if ((await this.show()) && member) this.memberName = String((await finding)![member.name])
  }

  get #hasKeys(): boolean {
    return (this.report.path.match(/(?<=:)\w+/g) ?? []).every((field) => Number(this.context.params[field]))
  }

  override async search(request: SearchRequest): Promise<FoundRows> {
    const { data, today } = await askReport<FiguresReply>(this.report, this.context.params, request)
    this.today = today
    this.total = data.aggr?.gross_sales
    return data as FoundRows & { rows: Row[] }
  }

  override get facts(): readonly Fact[] {
    const { period, level, group, cut } = this.report
    const isOfCompany = group === 'Company'
    const hasToday = level === 'figures' && (period !== 'Weekly' || isOfCompany)
    const hasTotal = cut ? cut === 'ByDebtor' : period === 'Today' || period === 'Weekly'
    const totalLabel = isOfCompany && period === 'Weekly' ? 'Total Order Amount: ' : 'Total Sales Amount: '
    return [
      { label: t(this.group.label), value: this.memberName },
      ...(hasToday
        ? [
            {
              label: t('Today: '),
              value: this.today && `${dayjs(this.today).format(t('MMM D, YYYY'))}, ${t(this.subtitle)}`,
            },
          ]
        : []),
      ...(level === 'weekdays' && this.#hasKeys ? [{ label: t('Date Period: '), value: this.#writeWeek() }] : []),
      ...(hasTotal ? [{ label: t(totalLabel), value: formatNumber(this.total) }] : []),
    ]
  }

  #writeWeek(): string {
    const { week, year } = this.context.params
    // An address may hold anything; the service tells what is wrong with it.
    if (!/^\d{1,2}$/.test(week!) || !/^\d{4}$/.test(year!)) return ''
    const monday = mondayOf({ week: Number(week), year: Number(year) })
    const write = (date: string) => dayjs(date).format(t('ddd, D MMM YYYY'))
    return `${write(monday)} - ${write(addDays(monday, 6))}, ${this.group.member ? t('Weekly') : `W${week}`}`
  }
}
