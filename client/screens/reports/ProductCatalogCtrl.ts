/*
 * Sets up the catalogue's search and table on top of ProductReportCtrl, which holds a search back
 * until one of the replayed fields is filled. A permitted search passes through ask, which picks
 * one of two sources, and a click on a row opens the detail route.
 */
import { productReports } from '../../../common/actions/reports/productReports.ts'
import { reportRoutes } from '../../../common/routes/reportRoutes.ts'
import { entityResource, resource } from '../../core/resource.ts'
import { redirect } from '../../core/router.ts'
import type { Row, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { productFields, textColumn } from './productFields.ts'
import ProductReportCtrl, { openingOf } from './ProductReportCtrl.ts'

/** Finds products by what they are sorted into; each leads to its record. */
export default class ProductCatalogCtrl extends ProductReportCtrl {
  readonly title = 'Product Catalog'
  readonly #route = reportRoutes.catalogue
  protected readonly opening = openingOf(this.#route, 'ReportProductProductCatalog')
  protected override readonly needsChoice = true
  tableConfig: TableConfig = {
    tName: 'product_catalog',
    tCols: [textColumn('Code', 'prdt_code'), textColumn('Name', 'prdt_name1')],
    tSearches: productFields,
    tOptions: { toolBar: { table: true, search: true, searchToggle: true } },
  }
  /**
   * Must stand below tableConfig, because fields are initialised in order and this one reads its
   * searches.
   */
  protected override readonly replayed = this.tableConfig.tSearches.map(({ id }) => id)

  protected async ask(request: SearchRequest) {
    // An offset or a chosen order sends the request to the general product search; only a plain
    // first page uses the report's own action.
    const isFirstPage = !request.offset && !request.orderColumn
    const found = isFirstPage
      ? resource(productReports).getProductCatalog(request)
      : entityResource('Product', []).search(request)
    return (await found).data
  }

  override get clickRow() {
    return (row: Row) => redirect(`${this.#route}/Detail/${Number(row.prdt_no)}`)
  }
}
