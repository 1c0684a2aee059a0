/*
 * Searches one side's journals, beginning with today's, and opens the one that is clicked. The
 * side taken from the context supplies the party's column and lookup, the service call and the
 * route, so debtors and creditors share one table. A click on a row runs goDetail, which leads to
 * the entry screen.
 */
import { redirect } from '../../core/router.ts'
import { today } from '../../forms/dates.ts'
import type { Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { dateField, field, moneyColumn, selectField, textColumn } from './fields.ts'
import { sideOf } from './partySides.ts'
import SearchListCtrl, { searching } from './SearchListCtrl.ts'

/** A side's journals; cancelled ones are red. */
export default class JournalListingCtrl extends SearchListCtrl {
  readonly side = sideOf(this.context)
  readonly title = `${this.side.name} Journal`
  /**
   * Bound, because the method is handed over as a plain function and still needs this side's
   * route.
   */
  override readonly clickRow = this.goDetail.bind(this)
  tableConfig: TableConfig = {
    tName: `${this.side.name}Journal_listing`,
    tCols: [
      textColumn(this.side.name, `hd_${this.side.key}`),
      { ...textColumn('Document Type', 'hd_document'), colTranslate: true },
      textColumn('Date', 'transdate'),
      textColumn('Bill Ref.', 'hd_refno1'),
      textColumn('Ref no.2', 'hd_refno2'),
      moneyColumn('Amount', 'hd_amount'),
    ],
    tSearches: [
      selectField('hd_vat_dbcr', this.side.name, this.side.codeSelect),
      dateField('hd_transdate', 'Date', undefined, { isPast: true }),
      field('hd_refno1', 'Bill ref.'),
      field('hd_refno2', 'Ref no.2'),
      field('hd_desc1', 'Remark'),
    ],
    searchValues: { hd_transdate: today() },
    tOptions: {
      toolBar: { ...searching, entry: this.side.routes.journal },
      daily: { day: 'hd_transdate', party: 'hd_vat_dbcr' },
      rowTone: ({ hd_active }) => (hd_active === 9 ? 'error' : undefined),
    },
  }

  /**
   * Limit and offset are taken out here, so the service gets the filters alone.
   */
  protected async ask({ limit: _limit, offset: _offset, ...filters }: SearchRequest) {
    return (await this.side.searchJournal(filters as never)).data
  }

  goDetail({ hd_transno, hd_type1, hd_type2 }: Row): void {
    // The order matters, as the entry screen reads these keys from its path: number 12 of ledger
    // AR and type INV ends in /12/AR/INV.
    redirect([this.side.routes.journal, hd_transno, hd_type1, hd_type2].map(String).join('/'))
  }
}
