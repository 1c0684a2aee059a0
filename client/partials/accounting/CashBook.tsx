/*
 * Lays out a cash book entry in two folding panels inside the shared KeyingForm. Which panel is
 * open lives in screen.panel, and both a press on a title and the Enter key change it there.
 * KeyingForm passes each key to focusNext first, which may open the other panel before it moves
 * the cursor.
 */
import { observer } from 'mobx-react-lite'
import type { KeyboardEvent, ReactNode } from 'react'
import { flushSync } from 'react-dom'
import type { ControlHandle } from '../../components/controls/ControlHandle.ts'
import { KvButton } from '../../components/controls/KvButton.tsx'
import { KvField } from '../../components/controls/KvField.tsx'
import { enterField } from '../../components/enterField.ts'
import { FoldingPanel } from '../../components/entry/FoldingPanel.tsx'
import { onEnter } from '../../components/onEnter.ts'
import { t } from '../../core/translations.ts'
import type CashBookCtrl from '../../screens/accounting/CashBookCtrl.ts'
import type { CashBookPanel } from '../../screens/accounting/CashBookCtrl.ts'
import { shownField } from '../../screens/accounting/fields.ts'
import styles from './KeyingForm.module.css'
import { Attachment, Fields, KeyingForm } from './KeyingForm.tsx'

/** Where Enter leads from each of the typed fields, round and round. */
const nextOf: Readonly<Record<string, readonly [field: string, panel: CashBookPanel]>> = {
  amount_textbox: ['refno_textbox2', 'CASH BOOK'],
  refno_textbox2: ['desc_textarea', 'CASH BOOK'],
  desc_textarea: ['refno_textbox', 'ADVANCE'],
  refno_textbox: ['amount_textbox', 'CASH BOOK'],
}

/**
 * These two are bound to screen.gst and not to screen.row, which is why they are drawn apart from
 * Fields, and are left out once screen.isMoved is set.
 */
const taxFields = [
  shownField('gst_gross_formulartextbox', 'GST Gross Amount', { align: 'right' }),
  shownField('gstamount', 'GST Amount', { align: 'right' }),
]

/** An entry of the cash book in two panels, of which one is open. */
export default observer(function CashBook({ screen }: { screen: CashBookCtrl }) {
  const open = (panel: CashBookPanel) => {
    screen.panel = panel
  }
  const focusNext = (event: KeyboardEvent) => {
    const { name, value } = event.target as HTMLInputElement
    // A key from a control that is not in the table, such as a button, finds no pair and is left
    // to the form.
    const [next, panel] = nextOf[name] ?? []
    if (!next || !panel) return
    onEnter(() => {
      // With an empty amount the cursor is not moved on from here.
      if (name === 'amount_textbox' && !value) return
      // The panel must be drawn open before the cursor can enter a field in it, so the render is
      // forced now. Enter in desc_textarea opens ADVANCE, and refno_textbox then takes the cursor.
      flushSync(() => open(panel))
      enterField(screen.find<ControlHandle>(next)?.element)
    })(event)
  }
  // Pressing the title of the open panel opens the other one, so a press never leaves both closed.
  const panel = (title: CashBookPanel, other: CashBookPanel, children: ReactNode, summary?: string) => (
    <FoldingPanel
      title={t(title)}
      summary={summary}
      isOpen={screen.panel === title}
      toggle={() => open(screen.panel === title ? other : title)}
    >
      <div className={styles.fields}>{children}</div>
    </FoldingPanel>
  )
  return (
    <KeyingForm
      screen={screen}
      kind={screen.course}
      pressed={focusNext}
      start={<KvButton title={t('Close')} press={() => screen.closeCashBook()} />}
    >
      {panel(
        'CASH BOOK',
        'ADVANCE',
        <>
          <Fields screen={screen} fields={screen.fields} />
          <Attachment screen={screen} />
        </>,
      )}
      {panel(
        'ADVANCE',
        'CASH BOOK',
        <>
          <Fields screen={screen} fields={screen.advancedFields} />
          {!screen.isMoved &&
            taxFields.map((column) => <KvField key={column.id} column={column} record={screen.gst} />)}
        </>,
        screen.consequence,
      )}
    </KeyingForm>
  )
})
