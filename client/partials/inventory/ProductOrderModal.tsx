/*
 * Shows one cart line in a form: the quantity is edited in `fields`, while price and amount are
 * only read from `figures`. Closing, removing and saving are left to the controller.
 */
import { observer } from 'mobx-react-lite'
import { KvField } from '../../components/controls/KvField.tsx'
import { PageHeading } from '../../components/PageHeading.tsx'
import type ProductOrderModalCtrl from '../../screens/sales/catalogue/ProductOrderModalCtrl.ts'
import { LineForm } from './LineForm.tsx'

/**
 * Spread into all three columns, so that their figures line up at the right. `as const` keeps
 * 'text' a literal type, which would otherwise widen to `string`.
 */
const figure = { type: 'text', options: { align: 'right', inputMode: 'numeric', autocomplete: 'off' } } as const

/** The quantity of one line of the cart, and what it comes to. */
export default observer(function ProductOrderModal({ screen }: { screen: ProductOrderModalCtrl }) {
  const { item, fields, figures } = screen
  return (
    <LineForm close={() => screen.closeModal()} remove={() => screen.delete()} save={() => screen.save()}>
      <PageHeading title={`${item.code} - ${item.name1}`} />
      <KvField column={{ id: 'qty', title: 'Quantity', mandatory: true, ...figure }} record={fields} />
      <KvField column={{ id: 'price', title: 'Product Price', ...figure }} record={figures} readOnly />
      <KvField column={{ id: 'amount', title: 'Product Amount', ...figure }} record={figures} readOnly />
    </LineForm>
  )
})
