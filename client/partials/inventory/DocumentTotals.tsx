/*
 * Lays out the sums of a document as a list of terms, from the subtotal to the grand total. The
 * figures come ready from screen.totals and are only formatted here. The one input is the bill
 * discount: it writes its percentage into the header, and once entered, _calBillAmount runs on the
 * screen. Settings decide which rows appear, both for the discount and for the tax.
 */
import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { KvTextBox } from '../../components/controls/KvTextBox.tsx'
import { formatNumber } from '../../core/numbers.ts'
import { root } from '../../core/root.ts'
import { t } from '../../core/translations.ts'
import { hintOf } from '../../forms/validation.ts'
import type DocumentEntryCtrl from '../../screens/sales/DocumentEntryCtrl.ts'
import styles from './DocumentTotals.module.css'

/** What the lines come to, up to the amount to pay. */
export const DocumentTotals = observer(function DocumentTotals({ screen }: { screen: DocumentEntryCtrl }) {
  // The tax rows hang on billTax being null, not on it being falsy: null shows the single row with
  // vatTotal, whereas a rate of 0 still shows "0.00" and the row with total_SST_amt. A rate of 6
  // reads "6.00". The discount field is read-only while screen.isFixed holds, yet its rows stay
  // visible.
  const { totals, settings, header } = screen
  return (
    <dl className={styles.totals}>
      <Total title="SubTotal">{formatNumber(totals.subTotal)}</Total>
      {settings.hasBillDiscount && (
        <>
          <Total title="Bill Discount%">
            <KvTextBox
              name="bill_discount_by_percent"
              record={header}
              field="bill_discount_by_percent"
              label={t('Bill Discount%')}
              readOnly={screen.isFixed}
              message={hintOf(header, 'bill_discount_by_percent')}
              options={{ validation_type: 'decimal', decimals: 2, placeholder: '0', isPercent: true }}
              entered={() => screen._calBillAmount()}
            />
          </Total>
          <Total title="Discount Amount">{formatNumber(totals.total_bill_discount_amt)}</Total>
        </>
      )}
      {settings.billTax === null ? (
        <Total title="SST/VAT">{formatNumber(totals.vatTotal)}</Total>
      ) : (
        <>
          <Total title="Tax In%">{settings.billTax.toFixed(2)}</Total>
          <Total title="Tax Amount">{formatNumber(totals.total_SST_amt)}</Total>
        </>
      )}
      <Total title="Rounding">{formatNumber(totals.roundTotal)}</Total>
      <Total title="Grand Total" isGrand>
        {formatNumber(totals.netTotal)}
      </Total>
    </dl>
  )
})

/** The last tells whose money all of them are: the company's, wherever the debtor is. */
const Total = ({ title, isGrand, children }: { title: string; isGrand?: boolean; children: ReactNode }) => (
  <div data-grand={isGrand} aria-live={isGrand ? 'polite' : undefined} aria-atomic={isGrand}>
    <dt>
      {t(title)} {isGrand && root.currency}
    </dt>
    <dd>{children}</dd>
  </div>
)
