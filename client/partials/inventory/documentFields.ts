/*
 * Builds what a sales document needs to draw its fields: for each name a column, the record that
 * holds the value and, for some, a lock or a button beside it. Small builders cover the three
 * sorts: texts that are only shown, fields of the header, and selects, which are header fields
 * with a list. No value is copied, as each field points at `texts` or `header` of the screen.
 * Choices that affect more than their own field call back into the screen.
 */
import type { ColumnDefinition } from '../../forms/definitions.ts'
import type DocumentEntryCtrl from '../../screens/sales/DocumentEntryCtrl.ts'
import type { DocumentField } from '../../screens/sales/entryKinds.ts'

export interface EntryField {
  column: ColumnDefinition
  /**
   * Holds the value under the id of `column`, so the two have to belong together.
   */
  record: Record<string, unknown>
  readOnly?: boolean
  /** A button beside the field changes what it shows. */
  edit?: { title: string; press: () => void }
}

/** Every field that sales documents may have beside their lines. */
export function listFields(screen: DocumentEntryCtrl): Record<DocumentField, EntryField> {
  // `stored`, `settings` and the locks are read when the list is built. A field keeps the
  // `readOnly` of that moment until `listFields` runs again.
  const { kind, header, texts, stored, settings } = screen
  // `id` accepts only keys of `texts`, so a misspelt one fails to compile. The cast merely lets
  // the record pass as a general one.
  const text = (id: keyof typeof texts, title: string): EntryField => ({
    column: { id, title, type: 'text', options: {} },
    record: texts as never,
    readOnly: true,
  })
  const field = (id: DocumentField, title: string, type: ColumnDefinition['type'], options = {}): EntryField => ({
    column: { id, title, type, options },
    record: header,
  })
  // The options come last, so a placeholder among them would win over the default; "Salesman"
  // alone gives "Select Salesman".
  const select = (id: DocumentField, title: string, options: object) =>
    field(id, title, 'select', { placeholder: `Select ${title}`, ...options })
  return {
    // An order may be for a day far ahead: "15/03" typed in December, or in November, is that of the next spring.
    hd_trandate: field('hd_trandate', 'Date', 'date', { dfFormat: 'YYYY-MM-DD', daysBack: 65 }),
    hd_type2: {
      ...select('hd_type2', 'Document Type', {
        model: kind.model,
        modelMethod: 'getBillCtrlDocList',
        where: kind.types,
        optId: 'bilctrl_name',
        optText: ['bilctrl_desc'],
        fieldSearch: 'bilctrl_desc',
        allowClear: false,
        afterSelected: () => screen.lines.checkAgain(),
      }),
      readOnly: kind.isTypeLocked({ isStored: Boolean(stored), hasRepacking: settings.hasRepacking }),
    },
    hd_customer: {
      ...select('hd_customer', 'Debtor', {
        model: kind.model,
        optId: 'dbtr_no',
        optText: ['dbtr_code', 'dbtr_name1'],
        sorting: { column: 'dbtr_code' },
        // A new document lists nothing before something is typed.
        defaultTrigger: stored ? undefined : false,
        // Nothing here waits for the result or catches a failure; `void` drops what the call
        // returns.
        afterSelected: () => void screen.onDebtorSelected(),
      }),
      readOnly: screen.isDebtorLocked,
    },
    address: {
      ...text('address', 'Address'),
      edit: { title: 'Change Address', press: () => screen.changeDebtorAddress() },
    },
    email: text('email', 'Email'),
    phone: text('phone', 'Tel'),
    delivery: {
      ...text('delivery', 'Delivery to Address'),
      edit: { title: 'Change Delivery Address', press: () => screen.changeDelAddress() },
    },
    term: text('term', 'Term'),
    hd_yourno: field('hd_yourno', 'Your Ref.', 'text', { maxLength: 800 }),
    hd_salesman: select('hd_salesman', 'Salesman', {
      model: 'ReportSalesMan',
      modelMethod: 'getRow',
      optId: 'slmn_no',
      optText: ['slmn_code', 'slmn_name1'],
      fieldSearch: 'slmn_no',
      sorting: { column: 'slmn_code' },
      afterSelected: () => void screen.chooseSalesman(),
    }),
    hd_remark: field('hd_remark', 'Remark', 'text', { maxLength: 1000 }),
    hd_userdefine3: select('hd_userdefine3', 'Reason', {
      model: 'ListItem',
      optId: 'list_name1',
      optText: ['list_name1'],
      fieldSearch: 'list_name1',
      sorting: { column: 'list_name1' },
      where: { list_module: 'zezodozur', list_type: 'so_approve_reason' },
    }),
  }
}
