/*
 * Shows one catalogue entry with its picture, its facts, a choice of repacking and the quantity in
 * the cart. The controller supplies the entry, the offers and the record behind the unit field,
 * and the picture, the select and the buttons at the start of the bar call back into it.
 * `Quantity` works on the entry itself, without the controller between them. The only state kept
 * here is whether `Price` shows the minimum.
 */
import { Button } from '@mantine/core'
import { IconInfoCircle } from '@tabler/icons-react'
import { observer } from 'mobx-react-lite'
import { useState } from 'react'
import { ControlButton } from '../../components/controls/ControlButton.tsx'
import { KvField } from '../../components/controls/KvField.tsx'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import { formatNumber } from '../../core/numbers.ts'
import { t } from '../../core/translations.ts'
import type ProductDetailModalCtrl from '../../screens/sales/catalogue/ProductDetailModalCtrl.ts'
import type { ProductEntry } from '../../screens/sales/catalogue/ProductEntry.ts'
import { FactList } from './FactList.tsx'
import { ProductPicture, Quantity } from './ProductTile.tsx'
import styles from './SlidePage.module.css'

/** One product of the catalogue, in a page that slides over its tiles. */
export default observer(function ProductDetailModal({ screen }: { screen: ProductDetailModalCtrl }) {
  const { entry, offers } = screen
  const { product } = entry
  // `unit` is both the id and the text of a choice, so two offers with the same unit could not be
  // told apart.
  const options = {
    data: offers,
    optId: 'unit',
    optText: ['unit'],
    placeholder: 'Select Repacking',
    allowClear: false,
    // No value is handed over: the choice stands in `screen.fields` under `unit`, the record and
    // id that the field below is bound to.
    afterSelected: () => screen.chooseUnit(),
  }
  return (
    <div className={styles.page}>
      <PageHeading title={`${product.prdt_code} - ${entry.name1}`} />
      <ProductPicture entry={entry} press={() => void screen.openPicture()} />
      <FactList
        facts={[
          [t('Barcode'), product.prdt_barcode],
          [t('Price'), <Price key="price" entry={entry} />],
          [t('Description'), entry.name2],
          [t('Store Balance'), `${product.store_balance} ${product.prdt_unit}`],
        ]}
      />
      <KvField
        column={{ id: 'unit', title: 'Repacking', type: 'select', options }}
        record={screen.fields}
        readOnly={!screen.hasRepacking}
      />
      <ButtonBar
        isModal
        start={
          <>
            <Button variant="default" px="sm" onClick={() => screen.closeModal()}>
              {t('Close')}
            </Button>
            <Button variant="subtle" px="xs" color="red" onClick={() => screen.remove()}>
              {t('Remove')}
            </Button>
          </>
        }
      >
        <Quantity entry={entry} />
      </ButtonBar>
    </div>
  )
})

/** The lowest price shows only when it is asked for: the customer may be looking on. */
const Price = observer(function Price({ entry: { offer, product } }: { entry: ProductEntry }) {
  // Hidden again at each mount. While the same `Price` stays mounted, another unit leaves it as it
  // was.
  const [isShown, setShown] = useState(false)
  // A minimum of null or 0 becomes "-". The minimum counts the product's own unit but the price
  // beside it that of the offer, so a price per box can stand next to a minimum per piece.
  const lowest = product.prdt_min_price ? `${formatNumber(product.prdt_min_price)} / ${product.prdt_unit}` : '-'
  return (
    <span className={styles.price}>
      <strong>
        {formatNumber(offer.price)} / {offer.unit}
      </strong>
      <ControlButton
        icon={IconInfoCircle}
        title={t('Minimum price')}
        pressed={isShown}
        press={() => setShown(!isShown)}
      />
      {isShown && <span>{t('Min. Price: ') + lowest}</span>}
    </span>
  )
})
