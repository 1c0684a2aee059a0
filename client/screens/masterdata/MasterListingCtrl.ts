import { askAlongside } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import type { ListingDefinition } from '../../forms/definitions.ts'
import { initListingService } from '../../forms/initListingService.ts'
import { openListing } from '../../forms/openListing.ts'
import type { Grid, Row, TableCall, TableConfig } from '../../forms/tableConfig.ts'
import { entityInfo } from '../../resources/entities.ts'

/** How a listing differs from the family's. */
export interface ListingVariant {
  /** End of its path that is cut to get the entry path; "Listing" when absent. */
  suffix?: string
  /** Call that searches in place of the entity's own. */
  api?: TableCall
}

/** Entities that are only listed: their records are made by the service. */
const listedOnly = new Set(['Tokens'])

/** Lists the records of a master-data entity; rows and the add button lead to its entry screen. */
export default class MasterListingCtrl extends Screen {
  static refs = ['tableConfig']
  /** Name of the entity, e.g. "Account". */
  readonly entity: string
  tableConfig: TableConfig

  constructor(context: ScreenContext, entity = context.member ?? '', { suffix = 'Listing', api }: ListingVariant = {}) {
    super(context)
    this.entity = entity
    const entryPath = context.path.slice(0, -suffix.length)
    const hasEntry = !listedOnly.has(entity)
    this.tableConfig = {
      tName: `${entity.charAt(0).toLowerCase()}${entity.slice(1)}_listing`,
      tCols: [],
      tSearches: [],
      tOptions: {
        toolBar: { entry: hasEntry ? entryPath : undefined, search: true, quickSearch: true },
        colTools: hasEntry,
        colToolOptions: { url: entryPath, urlParam: [] },
        api: api ?? { model: entity, method: 'search' },
        export: { api: { model: entity, method: 'export' } },
      },
    }
  }

  override async open(): Promise<void> {
    root.pageBack = { path: this.context.path }
    const listingComing = askAlongside(() => this.fetchListing())
    const begin = (grid: Grid) => void this.findStart().then((values) => grid.search(values))
    if (!(await openListing(this, { part: this.entity }, begin))) return
    const tableConfig = await listingComing
    if (!this.closed) this.tableConfig = tableConfig
  }

  /** Search values that the list opens with; none when absent. */
  protected async findStart(): Promise<Row | undefined> {
    return undefined
  }

  /** The listing with its search fields and columns. */
  async fetchListing(): Promise<TableConfig> {
    const { tableName, keys } = await entityInfo(this.entity)
    const { searchesConfig, columnsConfig }: ListingDefinition = await initListingService.getListing(tableName)
    const { tableConfig } = this
    const { url } = tableConfig.tOptions.colToolOptions as { url: string }
    const colToolOptions = { url, urlParam: keys.map((index) => ({ index })) }
    return {
      ...tableConfig,
      tSearches: searchesConfig,
      tCols: columnsConfig,
      tOptions: { ...tableConfig.tOptions, colToolOptions },
    }
  }
}
