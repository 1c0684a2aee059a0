/*
 * Shows one product in two read-only tabs, opened either by its own route or as a modal. The way
 * it was opened decides where the product number comes from. Opening starts the loading, then
 * opens the screen under the catalogue's right, and reports a missing product last. The tabs take
 * their values from the one product row by column id.
 */
import { productReports } from '../../../common/actions/reports/productReports.ts'
import { reportRoutes } from '../../../common/routes/reportRoutes.ts'
import { modalHelper } from '../../core/modals.ts'
import { notyHelper } from '../../core/notices.ts'
import { askAlongside, openScreen } from '../../core/openScreen.ts'
import { resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import { replace } from '../../core/router.ts'
import { Screen } from '../../core/screen.ts'
import { t } from '../../core/translations.ts'
import type { ColumnDefinition, TabDefinition } from '../../forms/definitions.ts'
import { decodeHtmlEntity } from '../../forms/htmlEntities.ts'
import type { Row } from '../../forms/tableConfig.ts'
import { openingOf } from './ProductReportCtrl.ts'

const text = (id: string, title: string): ColumnDefinition => ({ id, title, type: 'text', options: {} })
const figure = (id: string, title: string) => ({ ...text(id, title), options: { validation_type: 'number' } })

/**
 * All instances share this one array, so a change made through one screen would show in the
 * others.
 */
const panels: TabDefinition[] = [
  {
    id: 'general',
    title: 'General',
    active: true,
    colDefs: [
      text('grpinv_name1', 'Group'),
      text('prdt_code', 'Code'),
      text('prdt_name1', 'Name'),
      text('brnd_name1', 'Brand'),
      text('modl_name1', 'Model'),
      text('cate_name1', 'Category'),
      text('prdt_unit', 'Unit'),
      { ...text('prdt_picture', 'Picture'), type: 'picture' },
      figure('prdt_bal', 'Balance'),
    ],
  },
  {
    id: 'advance',
    title: 'Advance',
    active: false,
    colDefs: [
      text('prdt_code', 'Code'),
      figure('prdt_price', 'Unit Price'),
      ...['A', 'B', 'C', 'D', 'E'].map((level) => figure(`prdt_price_${level}`, `Price ${level}`)),
      figure('prdt_min_price', 'Min. Price'),
      figure('prdt_max_price', 'Max. Price'),
    ],
  },
]

/** One product to read, as a screen of the catalogue or in a slide over the top sellers. */
export default class ProductDetailCtrl extends Screen {
  static refs = ['panels', 'product']
  readonly panels = panels
  product: Row = {}

  /**
   * A missing number becomes NaN, which is refused like 0 and leads back to the catalogue.
   */
  override async open(): Promise<void> {
    const { modalName, params } = this.context
    const prdt_no = Number(modalName ? root.viewParams.prdt_no : params.prdt_no)
    if (!prdt_no) return replace(reportRoutes.catalogue)
    // The loading is handed over before openScreen is awaited, and its result is read only once
    // the screen has opened. If opening is refused, the method ends without a word about the
    // product.
    const coming = askAlongside(() => this.getProductDetail(prdt_no))
    if (!(await openScreen(this, openingOf(reportRoutes.catalogue, 'ReportProductProductCatalog')))) return
    // A user who has left in the meantime gets no warning about a product he no longer looks at.
    if (!(await coming) && !this.closed) notyHelper.notify(t('Data not found.'), 'warning')
  }

  /** Loads and shows a product; false when there is none of that number. */
  async getProductDetail(prdt_no: number): Promise<boolean> {
    const [found] = (await resource(productReports).getCatalog({ prdt_no })).data
    // Texts are decoded because they may hold HTML entities: "A &amp; B" becomes "A & B". Figures
    // pass unchanged. When nothing was found the row becomes empty, so the product shown before
    // doesn't stay.
    this.product = Object.fromEntries(
      Object.entries(found ?? {}).map(([field, value]) => [
        field,
        typeof value === 'string' ? decodeHtmlEntity(value) : value,
      ]),
    )
    return Boolean(found)
  }

  closeModalProductCatalog(): void {
    modalHelper.close(this.context.modalName)
  }
}
