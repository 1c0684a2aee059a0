import { IconMinus, IconPhotoOff, IconPlus } from '@tabler/icons-react'
import { runInAction } from 'mobx'
import { observer } from 'mobx-react-lite'
import { useEffect } from 'react'
import { ControlButton } from '../../components/controls/ControlButton.tsx'
import { formatNumber } from '../../core/numbers.ts'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import type { ProductEntry } from '../../screens/sales/catalogue/ProductEntry.ts'
import type ProductListCtrl from '../../screens/sales/catalogue/ProductListCtrl.ts'
import styles from './ProductTile.module.css'

/** A product with its stock, its price and how much of it the cart holds. */
export const ProductTile = observer(function ProductTile({
  entry,
  screen,
}: {
  entry: ProductEntry
  screen: ProductListCtrl
}) {
  const { product, name1, offer } = entry
  // Whatever unit is chosen, stock counts the product's own.
  const inStock = (quantity: number) => `${quantity} ${product.prdt_unit}`
  return (
    <li className={styles.tile} data-chosen={entry.isChosen || undefined}>
      <ProductPicture entry={entry} press={() => screen.openDetail(entry)} />
      <h2>
        {product.prdt_code} : {name1}
      </h2>
      <p className={styles.stock}>
        <span>{t('Stock Balance: ') + inStock(product.store_balance)}</span>
        <span>{t('Available Qty: ') + inStock(entry.avail_qty)}</span>
        <span>{t('PO Qty: ') + inStock(product.po_qty)}</span>
      </p>
      <div className={styles.offer}>
        <p>
          {root.currency} {formatNumber(offer.price)} <small>{offer.unit}</small>
        </p>
        <Quantity entry={entry} />
      </div>
    </li>
  )
})

/** The picture of a product as a button. */
export const ProductPicture = ({ entry, press }: { entry: ProductEntry; press: () => void }) => (
  <button type="button" className={styles.picture} aria-label={entry.name1} onClick={press}>
    {entry.picture ? (
      <img src={entry.picture} alt="" decoding="async" loading="lazy" />
    ) : (
      <IconPhotoOff size={32} stroke={1.2} aria-hidden />
    )}
  </button>
)

/** How much of a product the cart holds, between the buttons that change it. */
export const Quantity = observer(function Quantity({ entry }: { entry: ProductEntry }) {
  // A tablet's "back" takes the box away without a blur.
  useEffect(() => () => entry.settleTyped(), [entry])
  return (
    <div className={styles.quantity}>
      <ControlButton beside icon={IconMinus} title={t('Take one off')} press={() => entry.takeOne()} />
      <input
        // A box of the type "number" would drop the comma of "7,5".
        type={root.iOS ? 'tel' : 'text'}
        role="spinbutton"
        aria-valuenow={entry.qty}
        inputMode="numeric"
        autoComplete="off"
        aria-label={`${t('Quantity')}: ${entry.name1}`}
        value={entry.typed ?? entry.qty}
        onFocus={(event) => event.currentTarget.select()}
        onChange={(event) => runInAction(() => (entry.typed = event.currentTarget.value))}
        onKeyDown={({ key, currentTarget }) => {
          if (key === 'Enter') currentTarget.blur()
          if (key === 'ArrowUp') entry.addOne()
          if (key === 'ArrowDown') entry.takeOne()
        }}
        onBlur={() => entry.settleTyped()}
      />
      <ControlButton beside icon={IconPlus} title={t('Add one')} press={() => entry.addOne()} />
    </div>
  )
})
