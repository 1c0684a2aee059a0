/*
 * Lets the user pick which open documents an entry settles. Each switch writes to screen.newObject
 * under the document's keyField and then reports to screen.knockOff. The total shown in the footer
 * is read back from screen.knockOffAmount, not added up here. The saving buttons come from the
 * screen and wait while the list is absent or the entry is being saved.
 */
import { observer } from 'mobx-react-lite'
import type { AgingDocumentRow } from '../../../common/actions/accounting/reportLedger.ts'
import { signedTotal } from '../../../common/rules/knockOff.ts'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvToggleButton } from '../../components/controls/KvToggleButton.tsx'
import { formatDate } from '../../components/grid/formatCell.ts'
import { Hint } from '../../components/Hint.tsx'
import { formatNumber } from '../../core/numbers.ts'
import { t } from '../../core/translations.ts'
import type KnockOffInvoiceModalCtrl from '../../screens/accounting/KnockOffInvoiceModalCtrl.ts'
import { EntryButtons } from './KeyingForm.tsx'
import styles from './KnockOffInvoiceModal.module.css'

type Props = { screen: KnockOffInvoiceModalCtrl }

/** A debtor's open documents with a switch each, their total, and the ways to save. */
export default observer(function KnockOffInvoiceModal({ screen }: Props) {
  // An absent list and an empty one differ: while it is undefined, neither rows nor the hint
  // appear and the saving buttons are disabled; an empty list shows the hint and leaves them
  // enabled.
  const { invoiceList, entry } = screen
  return (
    <>
      <ul className={styles.documents}>
        {invoiceList?.map((document) => (
          <OpenDocument key={document.keyField} screen={screen} document={document} />
        ))}
      </ul>
      {invoiceList?.length === 0 && <Hint text="No Records" />}
      <footer className={styles.footer}>
        <Totals screen={screen} />
        <EntryButtons buttons={screen.buttons} disabled={!invoiceList || entry.isSaving} />
        <KvButton title={t('Back')} press={() => screen.closeReceiptAcknowledgeModal()} />
      </footer>
    </>
  )
})

/**
 * An observer of its own, so that a new total can redraw these lines without drawing the documents
 * again.
 */
const Totals = observer(function Totals({ screen }: Props) {
  // An empty field becomes 0 by Number(), and the line for the amount is then left out; "250"
  // shows it.
  const received = Number(screen.entry.row.amount_textbox)
  return (
    <dl className={styles.totals}>
      {received !== 0 && <Fact label="Amount" value={formatNumber(received)} />}
      <Fact label="Total Inv. Amount" value={formatNumber(screen.knockOffAmount)} />
    </dl>
  )
})

/** A credit shows with its minus, as it counts in the total. */
const OpenDocument = observer(function OpenDocument({ screen, document }: Props & { document: AgingDocumentRow }) {
  // The keyField of a document serves as React key, as name of the switch and as field in
  // newObject, so it must be unique within the list.
  const day = (date: string) => formatDate(date, 'DD/MM/YYYY', true)
  return (
    <li>
      <dl>
        <Fact label="Ref" value={document.lg_refno1} />
        <Fact label="Outstanding" value={formatNumber(signedTotal(document))} />
        <Fact label="Date" value={day(document.lg_transdate)} />
        <Fact label="Due Date" value={day(document.duedate)} />
        <Fact label="Term" value={document.term_code ?? '-'} />
        <Fact label="Total Days" value={document.days_left} />
        {document.apar_desc1 && <Fact label="Description" value={document.apar_desc1} />}
      </dl>
      <KvToggleButton
        name={document.keyField}
        record={screen.newObject}
        field={document.keyField}
        label={document.lg_refno1}
        changed={(isOn) => screen.knockOff(document, Boolean(isOn))}
      />
    </li>
  )
})

/**
 * The label is translated here, so callers pass the untranslated key; the value is shown as it
 * comes.
 */
const Fact = ({ label, value }: { label: string; value: string | number }) => (
  <div>
    <dt>{t(label)}:</dt> <dd>{value}</dd>
  </div>
)
