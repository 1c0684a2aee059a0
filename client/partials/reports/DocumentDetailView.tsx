/*
 * Draws a document's facts above its grid of lines, with a Close button beneath. The amounts come
 * from the screen's reply, the names and reference from its row, and the grid searches through the
 * same screen. A hint takes the place of the facts when there is no bill or the reply has no
 * quantity; the grid stays in either case.
 */
import { observer } from 'mobx-react-lite'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { ButtonBar } from '../../components/entry/ButtonBar.tsx'
import { Hint } from '../../components/Hint.tsx'
import { formatNumber } from '../../core/numbers.ts'
import { KvGridTable } from '../../components/grid/KvGridTable.tsx'
import { t } from '../../core/translations.ts'
import type DocumentDetailCtrl from '../../screens/periodreports/DocumentDetailCtrl.ts'
import styles from './DocumentDetailView.module.css'

/** A document in a slide: whose it is, its amounts and its lines. */
export default observer(function DocumentDetailView({ screen }: { screen: DocumentDetailCtrl }) {
  // Read during render, so that the observer redraws the facts when the reply arrives.
  const { row, reply, slide } = screen
  const isSale = slide.party === 'dbtr'
  // An entry is false where it applies to sales alone, and is filtered out before drawing. A
  // missing code or name is dropped before joining, so no stray space remains. The untranslated
  // label is also the key and the test for data-main, so a changed label must change there too.
  const facts: (false | [string, string | number | undefined])[] = [
    [
      isSale ? 'Customer : ' : 'Supplier : ',
      [row[`${slide.party}_code`], row[`${slide.party}_name1`]].filter(Boolean).join(' '),
    ],
    ['Reference : ', row.lg_refno1],
    isSale && ['Salesman : ', row.slmn_display],
    ['Total Qty : ', reply?.data.aggr?.total_qty],
    ['Total GST Amount : ', formatNumber(reply?.hd_vat_amt)],
    ['Total Tax Amount : ', formatNumber(reply?.hd_xtax)],
    ['Total Rounding : ', formatNumber(reply?.hd_round)],
    ['Total Bill Amount : ', formatNumber(reply?.hd_amount)],
    isSale && ['Total Bill Amount Before GST/VAT/TAX : ', formatNumber(reply?.data.aggr?.nett_sales)],
  ]
  return (
    <>
      {!screen.hasBill || (reply && !reply.data.aggr?.total_qty) ? (
        <Hint text="No Records" />
      ) : (
        <dl className={styles.facts}>
          {facts
            .filter((fact) => fact !== false)
            .map(([label, value]) => (
              <div key={label} data-main={label === 'Total Bill Amount : ' || undefined}>
                <dt>{t(label)}</dt>
                <dd>{value}</dd>
              </div>
            ))}
        </dl>
      )}
      <div className={styles.lines}>
        <KvGridTable tableConfig={screen.tableConfig} search={(request) => screen.search(request)} />
      </div>
      <ButtonBar isModal start={<KvButton title={t('Close')} press={() => screen.closeModal()} />} />
    </>
  )
})
