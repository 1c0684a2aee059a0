/*
 * Takes the party and the chosen bar from the route's parameters and fills a grid, a chart and a
 * few lines of facts from them. The grid's search goes through ask, which sets the bars and hands
 * the same answer back for the rows. Alongside it the party and its term are read for the facts,
 * so neither request waits for the other.
 */
import dayjs from 'dayjs'
import { entityResource } from '../../core/resource.ts'
import { awaitTexts, t } from '../../core/translations.ts'
import { spokenFormat } from '../../forms/spokenFormat.ts'
import type { Grid, Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { showDocument } from '../periodreports/documentSlides.ts'
import type { Bar } from '../../forms/bar.ts'
import { dateColumn, moneyColumn, textColumn } from './fields.ts'
import { sideOf } from './partySides.ts'
import SearchListCtrl from './SearchListCtrl.ts'

/** The open documents behind one bar of the aging, or all that are open today; a row opens its bill. */
export default class AgingMonthCtrl extends SearchListCtrl {
  static override refs = [...SearchListCtrl.refs, 'bars']
  readonly side = sideOf(this.context)
  readonly title = `${this.side.name} Aging`
  protected override readonly opening = {
    part: 'Accounting',
    right: this.side.routes.aging,
    denied: 'access',
    deniedTo: '/',
  } as const
  bars: Bar[] = []
  tableConfig: TableConfig = {
    tName: `${this.side.key}_aging_detail`,
    tCols: [
      textColumn('Ref', 'lg_refno1'),
      this.context.params.use_document_date === '1'
        ? dateColumn('Document Date', 'lg_transdate')
        : dateColumn('Accounting Date', 'lg_sysdate'),
      ...(this.side.ledger === 'AR' ? [textColumn('Salesman', 'slmn_display')] : []),
      { ...moneyColumn('Outstanding', 'total'), colAggregate: 'sum' as const },
      { ...moneyColumn('PDC Amount', 'pdc_amount'), colAggregate: 'sum' as const },
    ].map((column) => ({ ...column, ordering: true })),
    tSearches: [],
    tOptions: { isAggregate: true, toolBar: { table: true, chart: true, info: true, infoToggle: true } },
  }

  protected override async begin(grid: Grid): Promise<void> {
    // A missing, zero or unreadable number is falsy here; the grid then gets an empty listing and
    // nothing is asked of the server.
    const party = Number(this.context.params[this.side.key])
    // Started before the texts are awaited, so the rows don't wait for them.
    const searching = party ? grid.search() : grid.commitListing([])
    // The facts are put into words once.
    await awaitTexts()
    if (party) await Promise.all([this.#describe(party), searching])
    else this.facts = [t('No Records')]
  }

  protected async ask(request: SearchRequest) {
    const { data } = await this.side
      .searchMonth({ ...this.context.params, ...request } as never)
      .catch((failure: unknown) => {
        // Bars of an earlier search must not stand beside a failed one; the failure itself still
        // goes on to the caller.
        this.bars = []
        throw failure
      })
    this.bars = data.charts.map(({ lg_refno1, total }) => ({ label: lg_refno1, value: total }))
    return data
  }

  showInvItem(row: Row, index: number): void {
    showDocument(this, this.side.name, { ...row, index })
  }

  /** What can't be read shows as "-"; the documents don't wait for it. */
  async #describe(number: number) {
    const party = await this.side.readParty(number).catch(() => undefined)
    const of = (ending: string) => party?.[`${this.side.prefix}_${ending}`] as string | number | null | undefined
    const terms = entityResource<{ term_code: string }>('Term', ['term_no'])
    const term = of('term') ? await terms.getRow({ term_no: of('term') }).catch(() => undefined) : undefined
    const { chart_year, chart_month, target_due } = this.context.params
    // Months count from 0 in a Date, so year 2024 and month 3 give 1 March 2024. Without a
    // readable year and month the date is invalid, and month becomes false.
    const first = dayjs(new Date(Number(chart_year), Number(chart_month) - 1))
    const month = first.isValid() && first.format(spokenFormat('MMMM, YYYY'))
    const isByDue = month && target_due === 'true'
    const most = Number(of('limit'))
    // Zero, null and an unread limit all end as "No Limit"; a limit of 500 shows as 500.00 under
    // AR and as 500 otherwise.
    const limit = !most ? t('No Limit') : this.side.ledger === 'AR' ? most.toFixed(2) : most
    // Facts that don't apply are false or undefined here, and the filter keeps just the texts.
    this.facts = [
      party ? `${of('code')} - ${of('name1')}` : '-',
      isByDue ? `${t('Due Month')} : ${month}` : month,
      `${t('Term')}: ${term?.term_code ?? '-'}`,
      `${t('Limit')}: ${party ? limit : '-'}`,
      isByDue && `${t('Remark')}: ${t('Target based on due date')}`,
    ].filter((fact) => typeof fact === 'string')
  }
}
