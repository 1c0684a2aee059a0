/*
 * One controller serves two listings, picked by the context's member, which differ in request,
 * columns and row fields. The chosen entry sets the table up and answers its searches. A clicked
 * row is turned into one common shape, left in root.ClaimMemoData and then opened by its route,
 * where ClaimMemoCtrl reads it from there.
 */
import { AccCashBook } from '../../../common/actions/accounting/accCashBook.ts'
import { accountingRoutes } from '../../../common/actions/accounting/accountingRoutes.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { redirect } from '../../core/router.ts'
import { today } from '../../forms/dates.ts'
import type { Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { dateColumn, dateField, field, figureColumn, lookUps, moneyColumn, selectField, textColumn } from './fields.ts'
import SearchListCtrl, { searching } from './SearchListCtrl.ts'

const listings = {
  ClaimMemo: {
    title: 'Claim Memo',
    tName: 'claimMemo_listing',
    entry: accountingRoutes.claimMemo,
    search: resource(AccCashBook).searchClaimMemo,
    date: 'hd_trandate',
    columns: [textColumn('Product', 'dt_desc'), figureColumn('Qty / Amount', 'qty_amt')],
    // Both versions of claimOf give the same names to differently named columns, so the view needs
    // to know just one shape.
    claimOf: (row: Row) => ({
      transno: row.hd_transno,
      amount: row.hd_amount,
      reason: row.hd_reason_no,
      remark: row.hd_remark,
      product: row.dt_prdcode,
      quantity: row.dt_qty,
      unit: row.dt_unit,
      price: row.dt_price,
    }),
  },
  DirectRefund: {
    title: 'Credit Note',
    tName: 'directRefund_listing',
    entry: accountingRoutes.creditNote,
    search: resource(AccCashBook).searchDirectRefund,
    date: 'apar_transdate',
    columns: [moneyColumn('Amount', 'apar_amount'), textColumn('Reason', 'reason_name1')],
    // No product, quantity, unit or price here: this claim is an amount alone, and the view shows
    // no goods for it.
    claimOf: (row: Row) => ({
      transno: row.apar_transno,
      amount: row.apar_amount,
      reason: row.apar_reason_no,
      remark: row.apar_desc1,
    }),
  },
}

/** Claims for goods, or for amounts; a row opens its view. */
export default class ClaimListingCtrl extends SearchListCtrl {
  /**
   * Must stay above the fields below, whose initial values read it. A member that is no key of
   * listings would already fail at the title.
   */
  readonly #listing = listings[this.context.member as keyof typeof listings]
  readonly title = this.#listing.title
  protected override readonly replayed = ['dbtr_no']
  override readonly clickRow = this.goDetail.bind(this)
  tableConfig: TableConfig = {
    tName: this.#listing.tName,
    tCols: [
      textColumn('Reference', 'reference'),
      textColumn('Type', 'list_name1'),
      dateColumn('Date', this.#listing.date),
      textColumn('Debtor', 'dbtr_display'),
      ...this.#listing.columns,
    ],
    tSearches: [
      dateField('date', 'Date', undefined, { isPast: true }),
      selectField('dbtr_no', 'Debtor', lookUps.debtor),
      field('reference', 'Reference'),
    ],
    searchValues: { date: today() },
    tOptions: {
      toolBar: { ...searching, entry: this.#listing.entry },
      daily: { day: 'date', party: 'dbtr_no' },
    },
  }

  /**
   * Just these three filters are sent; whatever else the request holds is left out.
   */
  protected async ask({ dbtr_no, date, reference }: SearchRequest) {
    return (await this.#listing.search({ dbtr_no, date, reference } as never)).data
  }

  goDetail(row: Row): void {
    const claim = this.#listing.claimOf(row)
    // Set before the redirect, since the view compares this transno with the one in its route and
    // shows nothing stored when they differ.
    root.ClaimMemoData = { ...claim, claim_type: row.list_name1, reference: row.reference, debtor: row.dbtr_no }
    redirect(`${this.#listing.entry}/${claim.transno as number}/AR/CDN`)
  }
}
