/*
 * Draws a foldable panel of product tiles and a row of category buttons, both from the `tiles`
 * object that the screen holds. A category button calls `tiles.viewPrdtList` and the heading calls
 * `tiles.showHideSelection`; the component observes `chosen` and `products`, and these decide what
 * is drawn. A tap on a tile hands its `prdt_no` to `screen.selectProduct`. The component keeps no
 * state of its own.
 */
import { IconChevronDown, IconChevronUp, IconPhoto } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { mostTiles } from '../../../common/actions/pos/tillLookUps.ts'
import { showPrice } from '../../../common/rules/showPrice.ts'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import type MobilePosEntryCtrl from '../../screens/pos/MobilePosEntryCtrl.ts'
import { decodeName } from '../../forms/decodeName.ts'
import styles from './ProductSelection.module.css'

/** The tiles of the products, and those of their categories. */
export const ProductSelection = observer(function ProductSelection({ screen }: { screen: MobilePosEntryCtrl }) {
  const { tiles } = screen
  // `products` may be missing while a category is chosen: the panel is then marked busy and stays
  // empty, whereas an empty array says that nothing was found. A list of exactly `mostTiles`
  // entries is taken as cut off, so a category with just that many products shows the hint to scan
  // or search as well.
  const { chosen, products } = tiles
  const Arrow = chosen ? IconChevronUp : IconChevronDown
  // The tiles are keyed by category, so React builds them anew for another one and no scroll
  // position is carried over. A category's name is left out where it differs from the code only in
  // case: "DRINKS" with "Drinks" shows the code alone.
  return (
    <>
      <section className={styles.products}>
        <button type="button" aria-expanded={Boolean(chosen)} onClick={() => void tiles.showHideSelection()}>
          {t('Product Selection')}
          <Arrow size={18} stroke={1.8} aria-hidden />
        </button>
        {chosen && (
          <div key={chosen} className={styles.tiles} aria-busy={!products}>
            {products?.map(({ prdt_no, prdt_code, prdt_name1, prdt_unit, prdt_price, picture }) => (
              <button key={prdt_no} type="button" onClick={() => void screen.selectProduct(prdt_no)}>
                <span className={styles.picture}>
                  {picture ? (
                    <img src={picture} alt="" decoding="async" loading="lazy" />
                  ) : (
                    <IconPhoto size={36} stroke={1.2} aria-hidden />
                  )}
                </span>
                <small>{prdt_unit}</small>
                <span className={styles.name}>
                  {prdt_code}:<wbr />
                  {decodeName(prdt_name1)}
                </span>
                <b>{root.currency + showPrice(prdt_price)}</b>
              </button>
            ))}
            {products?.length === 0 && <p>{t('Data not found')}</p>}
            {products?.length === mostTiles && <p>{t('There are more products. Scan or search them.')}</p>}
          </div>
        )}
      </section>
      <nav className={styles.categories} aria-label={t('Categories')}>
        {tiles.categories.map(({ cate_no, cate_code, cate_name1 }) => (
          <button
            key={cate_no}
            type="button"
            aria-pressed={cate_no === chosen}
            onClick={() => void tiles.viewPrdtList(cate_no)}
          >
            <span>{t(cate_code)}</span>{' '}
            {cate_name1 && cate_name1.toLowerCase() !== cate_code.toLowerCase() && (
              <small>{decodeName(cate_name1)}</small>
            )}
          </button>
        ))}
      </nav>
    </>
  )
})
