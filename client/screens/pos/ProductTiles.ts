import { makeObservable, observable, observableRef } from 'mobx'
import { type TileCategory, type TileProduct, tillProducts } from '../../../common/actions/pos/tillLookUps.ts'
import { addressOf } from '../../core/config.ts'
import { notyHelper } from '../../core/notices.ts'
import { resource } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'

/** The categories of the till, and the products of the chosen one. */
export class ProductTiles {
  categories: readonly TileCategory[] = []
  /** Nothing while the tiles are hidden. */
  chosen: number | 'ALL' | undefined = undefined
  /** Nothing until the first have come. */
  products: readonly TileProduct[] | undefined = undefined
  readonly #seen = new Map<number | 'ALL', readonly TileProduct[]>()

  /** Answers whose prices they have. */
  readonly #debtor: () => number | undefined

  constructor(debtor: () => number | undefined) {
    this.#debtor = debtor
    makeObservable(this, { categories: observableRef, chosen: observable, products: observableRef })
  }

  async loadCategories(): Promise<void> {
    this.categories = (await resource(tillProducts).getPOSPrdtCategoryAll()).data
  }

  /** Shows a category. One that was seen before stands at once, while its prices are read again. */
  async viewPrdtList(category: number | 'ALL'): Promise<void> {
    this.chosen = category
    this.products = this.#seen.get(category)
    const dbtr_no = this.#debtor()
    const { getDefaultProductCategory, getAllProductCategory } = resource(tillProducts)
    try {
      const { data } = await (category === 'ALL'
        ? getDefaultProductCategory({ dbtr_no })
        : getAllProductCategory({ prdt_category: category, dbtr_no }))
      this.#seen.set(category, data.map(toTile))
      if (this.chosen === category) this.products = this.#seen.get(category)
    } catch (failure) {
      notyHelper.displayError(failure, t)
    }
  }

  /** The till stands open for days: once a price has moved, as on the first day of a sale, others may have too. */
  async follow({ prdt_no, prdt_price }: Pick<TileProduct, 'prdt_no' | 'prdt_price'>): Promise<void> {
    const tile = this.products?.find((product) => product.prdt_no === prdt_no)
    if (this.chosen && tile && tile.prdt_price !== prdt_price) await this.viewPrdtList(this.chosen)
  }

  async showHideSelection(): Promise<void> {
    if (this.chosen) this.chosen = undefined
    else await this.viewPrdtList('ALL')
  }
}

const toTile = (product: TileProduct): TileProduct => ({
  ...product,
  picture: product.picture && addressOf(product.picture),
})
