import { observer } from 'mobx-react-lite'
import type { ReactNode } from 'react'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { Hint } from '../../components/Hint.tsx'
import { t } from '../../core/translations.ts'
import type { Fact } from '../../screens/pos/receipts/readClosing.ts'
import { addressOf, type Letterhead } from '../../screens/pos/receipts/receiptLines.ts'
import type { ReceiptScreen } from '../../screens/pos/ReceiptScreen.ts'
import styles from './Paper.module.css'

interface Props {
  screen: ReceiptScreen<Letterhead>
  title: string
  /** The heading has no brackets, labels or fax. */
  isPlain?: boolean
  children: ReactNode
}

/** A receipt on screen, in English as on paper, under the buttons that print it. */
export const Paper = observer(function Paper({ screen, title, isPlain, children }: Props) {
  const { receipt } = screen
  if (!receipt) return receipt === null && <Hint text="Data not found" />
  const { comp_name, comp_regno, st_tel, st_fax } = receipt
  const lines = isPlain
    ? [comp_regno, ...addressOf(receipt), st_tel]
    : [comp_regno && `(${comp_regno})`, ...addressOf(receipt), st_tel && `Tel:${st_tel}`, st_fax && `Fax:${st_fax}`]
  return (
    <div className={styles.page}>
      <div className={styles.buttons}>
        <KvButton mode="primary" title={t('Reprint')} press={() => void screen.print('printer')} />
        <KvButton title={t('Save in PDF')} press={() => void screen.print('pdf')} />
      </div>
      <article className={styles.paper} lang="en">
        <header>
          <strong>{comp_name}</strong>
          {lines.map((line, place) => line && <div key={place}>{line}</div>)}
          <h1>{title}</h1>
        </header>
        {children}
      </article>
    </div>
  )
})

/** A part of a receipt: labels at the left, values at the right. `strong` names the one that counts most. */
export const Facts = ({ facts, strong }: { facts: readonly Fact[]; strong?: string }) => (
  <dl>
    {facts.map(([label, value]) => (
      <div key={label} data-strong={label === strong || undefined}>
        <dt>{label}</dt>
        <dd>{value}</dd>
      </div>
    ))}
  </dl>
)
