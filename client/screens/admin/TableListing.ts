import type { OpenOptions } from '../../core/openScreen.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import { initListingService } from '../../forms/initListingService.ts'
import { openListing } from '../../forms/openListing.ts'
import type { TableConfig, TableOptions } from '../../forms/tableConfig.ts'

/** What tells one such listing from another. */
interface Listing extends TableOptions {
  tName: string
  /** Server table whose search fields and columns it shows. */
  table: string
  opening: OpenOptions
}

/** Lists a table that has no entry form: the service tells its columns, and the search panel stands open. */
export abstract class TableListing extends Screen {
  static refs = ['tableConfig']
  tableConfig: TableConfig
  readonly #table: string
  readonly #opening: OpenOptions

  constructor(context: ScreenContext, { tName, table, opening, ...options }: Listing) {
    super(context)
    this.#table = table
    this.#opening = opening
    const tOptions = { toolBar: { search: true, searchToggle: true }, ...options }
    this.tableConfig = { tName, tCols: [], tSearches: [], tOptions }
  }

  override async open(): Promise<void> {
    await openListing(this, this.#opening, (grid) => Promise.all([grid.search(), this.#define()]))
  }

  async #define() {
    const { searchesConfig, columnsConfig } = await initListingService.getListing(this.#table)
    this.tableConfig = {
      ...this.tableConfig,
      tSearches: searchesConfig,
      tCols: columnsConfig.map((column) => this.adjust(column)),
    }
  }

  /** A column as this listing shows it. */
  protected adjust(column: GridColumn): GridColumn {
    return column
  }
}
