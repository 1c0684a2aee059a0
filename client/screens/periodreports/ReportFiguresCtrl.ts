import dayjs from 'dayjs'
import type { FiguresReply, PeriodRow } from '../../../common/actions/periodreports/periodReports.ts'
import { beginningOf, findLevel, type PeriodReport } from '../../../common/routes/periodReports.ts'
import { addDays, mondayOf, weekOf } from '../../../common/rules/businessDays.ts'
import { pathFields } from '../../../common/rules/pathFields.ts'
import { formatNumber } from '../../core/numbers.ts'
import { askAlongside } from '../../core/openScreen.ts'
import { entityResource } from '../../core/resource.ts'
import { redirect, replace } from '../../core/router.ts'
import type { ScreenContext } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import { failAsNotFound } from '../../forms/failAsNotFound.ts'
import { spokenFormat } from '../../forms/spokenFormat.ts'
import type { FoundRows, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import PeriodReportCtrl from './PeriodReportCtrl.ts'
import { addressOf, askReport } from './reportCalls.ts'
import { type Fact, todayFact } from './reportScreen.ts'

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
    const { period, cut } = this.report
    this.tableConfig = {
      tName: `${period.toLowerCase()}_${this.kind.word}_report_${this.#nameEnding}`,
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

  get #nameEnding(): string {
    const { kind, group, period, level } = this.report
    const isOfMembersWeeks = period === 'Weekly' && group !== 'Company' && kind !== 'Overall'
    if (level === 'weekdays' || isOfMembersWeeks) return 'detail'
    return group === 'Source' ? 'by_source' : 'by_store'
  }

  #columns(): GridColumn[] {
    const { period, level, cut } = this.report
    const [colHead, usual] = level === 'weekdays' ? ['Day', 'week_day'] : periodColumns[period]
    const colField = (period === 'Today' && this.kind.hour) || usual
    const amount = (head: string, field: string): GridColumn => ({
      colHead: head,
      colField: field,
      colAlign: 'right',
      colFormat: 'number',
      colAggregate: 'sum',
      ordering: !cut,
      colSize: cut ? undefined : '32%',
    })
    return [
      { colHead, colField, ordering: true, colSize: cut ? undefined : '36%' },
      ...(cut.includes('ByDebtor') ? [{ colHead: 'Customer', colField: 'dbtr' }] : []),
      ...(cut.includes('ByProduct') ? [{ colHead: 'Product', colField: 'prdt' }, amount('Quantity', 'qty')] : []),
      amount('before GST/VAT/TAX', 'nett_sales'),
      amount('with GST/VAT/TAX', 'gross_sales'),
    ]
  }

  override async open(): Promise<void> {
    // An address that ends before its keys leads back to where they are chosen.
    if (!this.#hasKeys) return replace(beginningOf(this.report))
    const naming = askAlongside(() => this.#nameMember())
    if (await this.show()) await naming.catch(failAsNotFound)
  }

  async #nameMember() {
    if (!this.group.member) return
    const { entity, key, name } = this.group.member
    const member = await entityResource(entity, [key]).getRow({ [key]: this.context.params[key] })
    this.memberName = String(member[name])
  }

  get #hasKeys(): boolean {
    return pathFields(this.report.path).every((field) => Number(this.context.params[field]))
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
    const hasWeek = level === 'weekdays' && this.#hasKeys && group !== this.kind.undatedGroup
    const label = (isOfCompany && period === 'Weekly' && this.kind.companyWeeksTotal) || this.kind.total
    const path =
      this.kind.hasListing && period === 'Today' && this.today
        ? this.#listingOf({ hd_trandate: this.today })
        : undefined
    return [
      { label: t(this.group.label), value: this.memberName },
      ...(hasToday ? [todayFact(this.today, this.subtitle)] : []),
      ...(hasWeek ? [{ label: t('Date Period: '), value: this.#writeWeek() }] : []),
      ...(hasTotal && label ? [{ label: t(label), value: formatNumber(this.total), path }] : []),
      ...(this.kind.leftOut ? [{ label: '', value: t(this.kind.leftOut) }] : []),
      ...this.tillFacts,
    ]
  }

  override get clickRow(): ((row: Row) => void) | undefined {
    const isListed = this.kind.hasListing && (this.report.level === 'weekdays' || this.report.period === 'Monthly')
    if (isListed) return (row) => redirect(this.#listingOf(row))
    return this.#next && ((row) => this.goDetail(row))
  }

  /** Goes to the days of a week, or to the documents behind a figure. */
  goDetail(row: Row): void {
    const { pos_sales_only } = this.context.params
    redirect(addressOf(this.#next!, { hd_trandate: this.today, ...row, pos_sales_only }))
  }

  get #next(): PeriodReport | undefined {
    const weekdays = this.report.level === 'weekdays' ? undefined : findLevel(this.report, 'weekdays')
    return weekdays ?? findLevel(this.report, 'documents')
  }

  /** Address of the purchases of a day or month. */
  #listingOf({ hd_trandate, month_number, year_number }: Partial<PeriodRow>): string {
    const level = hd_trandate ? `TransactionByDate/${hd_trandate}` : `TransactionByMonth/${month_number}/${year_number}`
    return `/Reports/Purchase/${this.report.group}/${level}`
  }

  #writeWeek(): string {
    const { week, year } = this.context.params
    // An address may hold anything; the service tells what is wrong with it.
    if (!/^\d{1,2}$/.test(week!) || !/^\d{4}$/.test(year!)) return ''
    const monday = mondayOf({ week: Number(week), year: Number(year) })
    if (weekOf(monday).week !== Number(week)) return ''
    const write = (date: string) => dayjs(date).format(spokenFormat('ddd, D MMM YYYY'))
    return `${write(monday)} - ${write(addDays(monday, 6))}, ${this.group.member ? t('Weekly') : t('W{{week}}', { week })}`
  }
}
