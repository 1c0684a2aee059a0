/*
 * Lists the transactions of debtors or creditors with one class: the side, found from the screen's
 * context, supplies the field names, labels, select list and service call. A search is checked for
 * its dates by troubleOf and sent by ask, and a clicked row is shown as a document.
 */
import type { Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { showDocument } from '../periodreports/documentSlides.ts'
import { dateColumn, field, figureColumn, onceTyped, selectField, textColumn } from './fields.ts'
import { monthRange, rangeFields } from './monthRange.ts'
import { sideOf } from './partySides.ts'
import SearchListCtrl, { searching } from './SearchListCtrl.ts'

/** The documents on the accounts of one party or all; a row opens its bill. */
export default class TransactionListCtrl extends SearchListCtrl {
  /**
   * Must stay the first field: initializers run in order, and replayed and tableConfig read it.
   */
  readonly side = sideOf(this.context)
  readonly title = 'Transaction Listing'
  protected override readonly replayed = [`${this.side.prefix}_no`, 'doc_type', 'date_from', 'date_to']
  /**
   * Bound because it is handed on as a plain function, while showInvItem needs this screen.
   */
  override readonly clickRow = this.showInvItem.bind(this)
  /**
   * The document types are numbered from 1 by their place: INV 1, REC or PYM 2, DN 3, CN 4, ALL 5.
   * The initial '1' thus stands for INV.
   */
  tableConfig: TableConfig = {
    tName: 'transaction_listing',
    tCols: [
      dateColumn('Document Date', 'apar_transdate'),
      textColumn('Reference', 'apar_refno1'),
      textColumn('Document Type', 'apar_type2'),
      textColumn('Term', 'term_code'),
      textColumn('Description', 'apar_desc1'),
      figureColumn('Initial / Balance', 'InitialAndBalance'),
      textColumn(`${this.side.name} Name`, `${this.side.prefix}_name1`),
    ],
    tSearches: [
      selectField(`${this.side.prefix}_no`, this.side.name, this.side.listSelect, onceTyped),
      field('APAR_REFNO1', 'Reference'),
      ...rangeFields,
      field('doc_type', 'Document Type', 'radioBox', {
        data: ['INV', this.side.moneyType, 'DN', 'CN', 'ALL'].map((text, place) => ({ text, value: place + 1 })),
      }),
    ],
    searchValues: { ...monthRange(), doc_type: '1' },
    tOptions: { toolBar: searching },
  }

  protected override troubleOf({ date_from, date_to }: SearchRequest) {
    // False means no trouble; one missing date is enough for the message.
    return !(date_from && date_to) && 'You need to set Date From/To to proceed!'
  }

  protected async ask(request: SearchRequest) {
    return (await this.side.searchTransactions(request as never)).data
  }

  showInvItem(row: Row, index: number): void {
    showDocument(this, this.side.name, { ...row, index })
  }
}
