import { t } from '../../core/translations.ts'
import type { ColumnDefinition, ControlType, FieldOptions, GridColumn } from '../../forms/definitions.ts'

/** A field of an entry or a search panel. */
export const field = (id: string, title: string, type: ControlType = 'text', options: FieldOptions = {}) =>
  ({ id, title, type, options }) satisfies ColumnDefinition

/** A text that is only shown. */
export const shownField = (id: string, title: string, options?: FieldOptions): ColumnDefinition => ({
  ...field(id, title, 'text', options),
  readonly: true,
})

/** A text that a click selects whole. */
export const textField = (id: string, title: string, placeholder?: string, maxLength = 50) =>
  field(id, title, 'text', { hightlight: true, placeholder: placeholder && t(placeholder), maxLength })

/** An amount as it is typed; a minus swaps the sides of its posting. */
export const amountField = (id: string, title = 'Amount', options: FieldOptions = {}): ColumnDefinition => ({
  ...field(id, title, 'text', {
    validation_type: 'decimal',
    signed: true,
    digits: 12,
    placeholder: t(title),
    ...options,
  }),
  mandatory: true,
})

export const dateField = (id: string, title: string, dfFormat = 'YYYY-MM-DD', options: FieldOptions = {}) =>
  field(id, title, 'date', { dfFormat, ...options })

export const selectField = (id: string, title: string, lookUp: FieldOptions, options: FieldOptions = {}) =>
  field(id, title, 'select', { placeholder: `Select ${title}`, ...lookUp, ...options })

/** For a list that offers nothing before something is typed. */
export const onceTyped = { defaultTrigger: false }

const lookUp = (prefix: string, model: string, modelMethod = 'getSelectOptions', fieldSearch?: string) => ({
  model,
  modelMethod,
  fieldSearch,
  optId: `${prefix}_no`,
  optText: [`${prefix}_code`, `${prefix}_name1`],
  sorting: { column: `${prefix}_code` },
})

const accounts = (method: string) => ({
  ...lookUp('acct', 'AccCashBook', method, 'acct_name1'),
  optText: '{{acct_code}} - {{acct_name1}}',
})

/** Where the select lists of accounting take their options from. */
export const lookUps = {
  /** Whoever may no longer buy must still be able to pay. */
  anyDebtor: { ...lookUp('dbtr', 'InventSalesOrder'), where: { dbtr_acc_active: [0, 1] } },
  debtor: lookUp('dbtr', 'ReportDebtor', 'getRow', 'dbtr_code'),
  creditor: lookUp('crdt', 'ReportCreditor', 'getRow', 'crdt_code'),
  anyCreditor: lookUp('crdt', 'Creditor'),
  /** What is no longer sold can still come back. */
  anyProduct: { ...lookUp('prdt', 'InventSalesOrder', 'getProductOptions', 'prdt_no'), where: { prdt_active: [0, 1] } },
  product: lookUp('prdt', 'ReportProduct', 'getList', 'prdt_code'),
  store: lookUp('st', 'ReportStore', 'getRow', 'st_code'),
  category: lookUp('cate', 'Category'),
  reason: lookUp('reason', 'Reason'),
  bankAccount: accounts('getBankAccCode'),
  cashAccount: accounts('getCashAccCode'),
  journalAccount: accounts('getExpensesAccCode'),
  inputTax: {
    ...lookUp('vat', 'ExtendedTaxGroup', 'getVatOptions'),
    optText: '{{vat_rate}}% - {{vat_name1}}',
    where: { vat_module: 'INPUT' },
  },
}

/** Columns of the lists. */
export const textColumn = (colHead: string, colField: string): GridColumn => ({ colHead, colField })

export const dateColumn = (colHead: string, colField: string): GridColumn => ({
  colHead,
  colField,
  colFormat: 'date',
  colFormatDate: 'DD/MM/YYYY',
})

export const figureColumn = (colHead: string, colField: string): GridColumn => ({
  colHead,
  colField,
  colAlign: 'right',
})

export const moneyColumn = (colHead: string, colField: string): GridColumn => ({
  ...figureColumn(colHead, colField),
  colFormat: 'number',
})
