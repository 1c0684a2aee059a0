import type { ComponentFields } from '../../common/actions/roleControl.ts'

/** Kind of control that shows a field. */
export type ControlType =
  | 'text'
  | 'password'
  | 'passwordChanger'
  | 'textarea'
  | 'date'
  | 'time'
  | 'boolean'
  | 'booleanWithoutAll'
  | 'select'
  | 'switchBox'
  | 'radioEnum'
  | 'radioBox'
  | 'checkbox'
  | 'fileupload'
  | 'approvalStatus'
  | 'range'
  | 'departSelect'
  | 'leaveTableInfo'
  | 'phone'

/** Settings of a control; each control tells which keys it reads. */
export type FieldOptions = Record<string, unknown>

/** One field of a form, a search panel or a panel. */
export interface ColumnDefinition {
  /** Column name: key of the value in the record. */
  id: string
  /** Translation key of the label. */
  title: string
  type: ControlType
  options: FieldOptions
  mandatory?: boolean
  readonly?: boolean
}

/** A group of fields under one heading. */
export interface TabDefinition {
  id: string
  title: string
  /** The group is open when the form appears. */
  active: boolean
  colDefs: ColumnDefinition[]
}

/** One column of a grid. */
export interface GridColumn {
  /** Translation key of the heading. */
  colHead: string
  /** Column name in the rows. */
  colField: string
  /** Definition of the control shown in every row, for columns with one. */
  colComponent?: Omit<ComponentFields, 'cp_options'> & { cp_options: FieldOptions | null }
  /** The heading sorts. */
  ordering?: boolean
  /** Kind of value to format, e.g. "date". */
  colFormat?: string
  /** Date format, e.g. "DD/MM/YYYY". */
  colFormatDate?: string
}

export interface ListingDefinition {
  searchesConfig: ColumnDefinition[]
  columnsConfig: GridColumn[]
}
