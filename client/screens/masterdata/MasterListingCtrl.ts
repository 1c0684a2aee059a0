import { RoleControl } from '../../../common/actions/access/roleControl.ts'
import { askAlongside } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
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
  /** It has a form of its own, for who may not see the entity's; its path lacks "Listing" only. */
  hasOwnForm?: boolean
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
  readonly #hasOwnForm: boolean

  constructor(context: ScreenContext, entity = context.member ?? '', variant: ListingVariant = {}) {
    super(context)
    const { suffix = 'Listing', hasOwnForm = false, api } = variant
    this.entity = entity
    this.#hasOwnForm = hasOwnForm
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
    const { tableConfig } = this
    const { url: usual } = tableConfig.tOptions.colToolOptions as { url: string }
    const [{ searchesConfig, columnsConfig }, url]: [ListingDefinition, string] = await Promise.all([
      initListingService.getListing(tableName),
      this.#hasOwnForm ? this.#findForm(usual) : usual,
    ])
    const colToolOptions = { url, urlParam: keys.map((index) => ({ index })) }
    const toolBar = tableConfig.tOptions.toolBar && {
      ...tableConfig.tOptions.toolBar,
      ...(tableConfig.tOptions.toolBar.entry && { entry: url }),
    }
    return {
      ...tableConfig,
      tSearches: searchesConfig,
      tCols: columnsConfig,
      tOptions: { ...tableConfig.tOptions, toolBar, colToolOptions },
    }
  }

  /** The entity's form, or the listing's own for who may not see that. */
  async #findForm(usual: string): Promise<string> {
    const { data } = await resource(RoleControl)
      .getRoute({ route_path: usual })
      .catch(() => ({ data: [] }))
    return data.length ? usual : this.context.path.replace(/Listing$/, '')
  }
}
