import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { KvTextBox } from '../../components/controls/KvTextBox.tsx'
import { t } from '../../core/translations.ts'
import type DocumentEntryCtrl from '../../screens/inventory/DocumentEntryCtrl.ts'
import styles from './DocumentTotals.module.css'

/** What the lines come to, up to the amount to pay. */
export const DocumentTotals = observer(function DocumentTotals({ screen }: { screen: DocumentEntryCtrl }) {
  const { totals, settings, header } = screen
  return (
    <dl className={styles.totals}>
      <Total title="SubTotal">{totals.subTotal.toFixed(2)}</Total>
      {settings.hasBillDiscount && (
        <>
          <Total title="Bill Discount%">
            <KvTextBox
              name="bill_discount_by_percent"
              record={header}
              field="bill_discount_by_percent"
              label={t('Bill Discount%')}
              readOnly={screen.isReadOnly}
              options={{ validation_type: 'decimal', decimals: 2, placeholder: '0', hightlight: true }}
              entered={() => screen.settleDiscount()}
            />
          </Total>
          <Total title="Discount Amount">{totals.total_bill_discount_amt.toFixed(2)}</Total>
        </>
      )}
      {settings.billTax === null ? (
        <Total title="SST/VAT">{totals.vatTotal.toFixed(2)}</Total>
      ) : (
        <>
          <Total title="Tax In%">{settings.billTax.toFixed(2)}</Total>
          <Total title="Tax Amount">{totals.total_SST_amt.toFixed(2)}</Total>
        </>
      )}
      <Total title="Rounding">{totals.roundTotal.toFixed(2)}</Total>
      <Total title="Grand Total" isGrand>
        {totals.netTotal.toFixed(2)}
      </Total>
    </dl>
  )
})

const Total = ({ title, isGrand, children }: { title: string; isGrand?: boolean; children: ReactNode }) => (
  <div data-grand={isGrand}>
    <dt>{t(title)}</dt>
    <dd>{children}</dd>
  </div>
)
