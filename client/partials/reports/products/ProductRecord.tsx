/*
 * Shows one product through the mobile view's panels, either as a page or inside a modal. The
 * screen supplies the panels and the product, and closes the modal.
 */
import { observer } from 'mobx-react-lite'
import { KvButton } from '../../../components/controls/KvButton.tsx'
import { ButtonBar } from '../../../components/entry/ButtonBar.tsx'
import { KvMobileView } from '../../../components/grid/KvMobileView.tsx'
import { t } from '../../../core/translations.ts'
import type ProductDetailCtrl from '../../../screens/reports/ProductDetailCtrl.ts'

/** A product to read; a slide has the title already, and needs a way out. */
export default observer(function ProductRecord({ screen }: { screen: ProductDetailCtrl }) {
  // A modal name in the context marks the slide; on a page the title appears and the Close button
  // doesn't.
  const isSlide = Boolean(screen.context.modalName)
  return (
    <>
      <KvMobileView
        panelDefs={screen.panels}
        rowData={screen.product}
        pageTitle={isSlide ? undefined : 'Product Catalog'}
      />
      {isSlide && (
        <ButtonBar isModal start={<KvButton title={t('Close')} press={() => screen.closeModalProductCatalog()} />} />
      )}
    </>
  )
})
