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
  /** Call that searches in place of the entity's own. */
  api?: TableCall
  /** Call that exports in place of the entity's own. */
  exportApi?: TableCall
}

/** Entities that are only listed: their records are made by the service. */
const listedOnly = new Set(['Tokens'])

/** Lists the records of a master-data entity; rows and the add button lead to its entry screen. */
export default class MasterListingCtrl extends Screen {
  static refs = ['tableConfig']
  /** Name of the entity, e.g. "Account". */
  readonly entity: string
  tableConfig: TableConfig
  /** The forms that its rows may lead to; heads of departments have one of their own. */
  readonly #forms: readonly string[]

  constructor(context: ScreenContext, entity = context.member ?? '', variant: ListingVariant = {}) {
    super(context)
    const { suffix = 'Listing', api, exportApi } = variant
    this.entity = entity
    const entryPath = context.path.slice(0, -suffix.length)
    this.#forms = [entryPath, ...(suffix === 'Listing' ? [] : [`${entryPath}ByDepartment`])]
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
        export: { api: exportApi ?? { model: entity, method: 'export' } },
      },
    }
  }

  override async open(): Promise<void> {
    root.pageBack = { path: this.context.path }
    const listingComing = askAlongside(() => this.fetchListing())
    const starting = askAlongside(() => this.findStart())
    const begin = (grid: Grid) => void starting.then((values) => grid.search(values))
    if (!(await openListing(this, { part: this.entity }, begin))) return
    // What is typed before the start values are there would give way to them, so the search fields come after them.
    const [tableConfig] = await Promise.all([listingComing, starting])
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
    const [{ searchesConfig, columnsConfig }, url]: [ListingDefinition, string | undefined] = await Promise.all([
      initListingService.getListing(tableName),
      this.#findForm(),
    ])
    const { toolBar, colTools } = tableConfig.tOptions
    const tools = {
      toolBar: toolBar && { ...toolBar, ...(toolBar.entry && { entry: url }) },
      colTools: colTools && Boolean(url),
      colToolOptions: { url: url ?? '', urlParam: keys.map((index) => ({ index })) },
    }
    return {
      ...tableConfig,
      tSearches: searchesConfig,
      tCols: columnsConfig,
      tOptions: { ...tableConfig.tOptions, ...tools },
    }
  }

  /** The first form that the user may open. */
  async #findForm(): Promise<string | undefined> {
    if (this.#forms.length === 1) return this.#forms[0]
    const answers = await Promise.all(
      this.#forms.map((route_path) =>
        resource(RoleControl)
          .getRoute({ route_path })
          .then(({ data }) => data.length > 0)
          .catch(() => false),
      ),
    )
    return this.#forms.find((_, place) => answers[place])
  }
}
