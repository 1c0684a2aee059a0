import { observer } from 'mobx-react-lite'
import { Chunks } from '../../components/grid/Chunks.tsx'
import { formatNumber } from '../../core/numbers.ts'
import { t } from '../../core/translations.ts'
import { type SalesDocumentLine, tellDelivered } from '../../../common/rules/documentLine.ts'
import type { EntryKind } from '../../screens/sales/entryKinds.ts'
import styles from './DocumentLines.module.css'

interface Props {
  lines: readonly SalesDocumentLine[]
  kind: EntryKind
  open: (line: SalesDocumentLine) => unknown
}

const deliveries = { none: 'Not delivered', partly: 'Partly delivered', fully: 'Delivered' }

/** The lines of a document, a press on one opens it. On narrow screens the same cells make up cards. */
export const DocumentLines = observer(function DocumentLines({ lines, kind, open }: Props) {
  const [unit, quantity, amount, balance] = [t('Unit'), t('Qty'), t(kind.amountTitle), t('Store balance')]
  return (
    <div className={styles.lines}>
      <table>
        <thead>
          <tr>
            <th scope="col">{t('Item')}</th>
            <th scope="col">{unit}</th>
            <th scope="col">{quantity}</th>
            <th scope="col">{amount}</th>
            {kind.hasStock && <th scope="col">{balance}</th>}
          </tr>
        </thead>
        <Chunks as="tbody" rows={lines} list={kind}>
          {(line, index) => (
            // Counted from the oldest, so that a changed line keeps its place in the page, and with it the focus.
            <tr key={lines.length - index} onClick={() => open(line)}>
              <td data-label={t('Item')}>
                <button type="button" aria-haspopup="dialog">
                  {kind.hasDeliveries && line.delivered && (
                    <span
                      role="img"
                      className={styles.mark}
                      data-is={line.delivered}
                      aria-label={t(deliveries[line.delivered])}
                    />
                  )}
                  {nameItem(line)}
                </button>
              </td>
              <td data-label={unit}>{line.prdt_unit}</td>
              <td data-label={quantity}>{line.qty}</td>
              <td data-label={amount}>{formatNumber(line.price)}</td>
              {kind.hasStock && <td data-label={balance}>{`${line.store_balance} ${line.stock_unit}`}</td>}
            </tr>
          )}
        </Chunks>
      </table>
    </div>
  )
})

/** A product with what was said of it. Whoever packs the rest must see how much of it is gone. */
const nameItem = (line: SalesDocumentLine) =>
  [line.prdt_code, nameDelivered(line), line.dt_userdefine1].filter(Boolean).join(' · ')

function nameDelivered(line: SalesDocumentLine): string | false {
  if (!line.alike) return line.delivered === 'partly' && `${t(deliveries.partly)}: ${tellDelivered(line)}`
  const { ordered_qty, delivered_qty } = line.alike
  const [ordered, delivered] = [ordered_qty, delivered_qty].map((qty) => tellDelivered({ ...line, delivered_qty: qty }))
  return t('Lines like this: {{delivered}} of {{ordered}} delivered', { ordered, delivered })
}
