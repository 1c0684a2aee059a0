/*
 * Lists the product lines of a single party, without pages. On opening, begin fills in a party
 * where none is set; troubleOf gives the text for a missing one, and ask fetches the lines and
 * takes the party's code and name from the first of them. The side decides the prefix of the
 * party's columns, the service calls and whether the term is shown.
 */
import { t } from '../../core/translations.ts'
import type { Grid, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { dateColumn, field, figureColumn, lookUps, onceTyped, selectField, textColumn } from './fields.ts'
import { monthRange, rangeFields } from './monthRange.ts'
import { sideOf } from './partySides.ts'
import SearchListCtrl, { searching } from './SearchListCtrl.ts'

/** What one debtor has bought, or one creditor has supplied, line by line. */
export default class ProductPurchasedCtrl extends SearchListCtrl {
  readonly side = sideOf(this.context)
  readonly title = 'Product Purchased'
  /**
   * Has to stand before replayed and the table, whose initialisers read it; a private field can't
   * be read before it is set.
   */
  readonly #partyField = `${this.side.prefix}_no`
  protected override readonly replayed = [this.#partyField, 'prdt_no', 'st_no']
  tableConfig: TableConfig = {
    tName: 'product_purchased',
    tCols: [
      dateColumn('Date', 'hd_date'),
      textColumn('Reference', 'hd_refno'),
      textColumn('Store', 'store'),
      textColumn('Product', 'product'),
      ...(this.side.ledger === 'AR' ? [textColumn('Term', 'term_code')] : []),
      figureColumn('Quantity', 'quantity'),
      figureColumn('Offer Price', 'dt_price'),
    ],
    tSearches: [
      selectField(this.#partyField, this.side.name, this.side.listSelect, onceTyped),
      selectField('prdt_no', 'Product', lookUps.product, onceTyped),
      selectField('st_no', 'Store', lookUps.store, onceTyped),
      field('hd_refno', 'Reference'),
      ...rangeFields,
      selectField('prdt_category', 'Product Category', lookUps.category, {
        placeholder: 'Select Category',
        ...onceTyped,
      }),
    ],
    searchValues: monthRange(),
    tOptions: { isPaginated: false, toolBar: { ...searching, subInfo: true } },
  }

  /** The first party stands ready. */
  protected override async begin(grid: Grid): Promise<void> {
    // Goes first, so that a party already in the search fields after it is kept by the ??= below.
    await super.begin(grid)
    const [first] = (await this.side.findParties({ orderColumn: `${this.side.prefix}_code`, limit: 1 })).data
    // The first is the lowest by code, as one row is asked in that order. With no parties at all
    // the field stays empty, and troubleOf then answers with its text.
    grid.searchFields[this.#partyField] ??= first?.[this.#partyField]
  }

  protected override troubleOf(request: SearchRequest) {
    return !request[this.#partyField] && `You need to select ${this.side.key}!`
  }

  protected async ask(request: SearchRequest) {
    // Emptied before the wait, so a search that fails or finds nothing doesn't leave the previous
    // party's name standing.
    this.facts = []
    const { data } = await this.side.searchProducts(request as never)
    const { name, prefix, ledger } = this.side
    const [first] = data as Record<string, string>[]
    if (first)
      this.facts = [
        `${t(name)}: ${first[`${prefix}_code`]} - ${first[`${prefix}_name1`]}`,
        // Whoever pays his suppliers by what was sold would else pay for that too.
        ...(ledger === 'AR' ? [t('Before discounts and returned goods')] : []),
      ]
    return data
  }
}
