/** Kind of control that shows a field. */
export type ControlType =
  | 'text'
  | 'password'
  | 'passwordChanger'
  | 'textarea'
  | 'date'
  | 'time'
  | 'calendar'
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
  | 'picture'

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

/** The same in a record that is only read. */
export type PanelDefinition = TabDefinition

/** How a text stands out: in a status colour, faint, or bold. */
export type Tone = 'error' | 'warning' | 'success' | 'muted' | 'strong'

/** One column of a grid. Its texts are plain, never markup. */
export interface GridColumn {
  /** Translation key of the heading. */
  colHead: string
  /** Column name in the rows. */
  colField: string
  /** Control shown in every row, for columns with one: its kind and its options. */
  colComponent?: { cp_type: string; cp_options?: FieldOptions | null }
  /** The heading sorts. */
  ordering?: boolean
  /** Kind of value to format: "number" (two decimals, or up to four where it has them), "date" or "datetime". */
  colFormat?: string
  /** Date format, e.g. "DD/MM/YYYY". */
  colFormatDate?: string
  /** The texts are translation keys, as those of fixed choices are. */
  colTranslate?: boolean
  /**
   * Field whose text stands before the column's own where it says something else, such as for whom a shared customer's
   * order is. A narrow column cuts off what comes last.
   */
  colBeside?: string
  /** Tone of the cell in a row; it holds over the row's own. */
  colTone?: (row: Record<string, unknown>) => Tone | undefined
  /** Left when absent. */
  colAlign?: 'center' | 'right'
  /** Width as a style, e.g. "10%". Left out: as wide as its first rows need. */
  colSize?: string
  /** False hides the column everywhere but in the export. */
  colShow?: boolean
  /** Left out on phones where the table stays a table. */
  colHideDevice?: boolean
  /** Explains the column behind a mark beside its heading; a translation key. */
  colToolTipMsg?: string
  /** The cell is a link to this path, followed by the values of `colHrefParams`. */
  colHref?: string
  colHrefParams?: LinkParam[]
  /** Style of that link, e.g. "font-weight: 600". */
  colHrefStyle?: string
  /** The cell is a link that hands its row over. */
  colMethod?: (row: Record<string, unknown>) => void
  /** What the footer shows of the column. */
  colAggregate?: 'sum' | 'count' | 'avg' | 'min' | 'max'
  /** Field that is aggregated in place of `colField`, where the rows hold another one for it. */
  colAggField?: string
}

/** One segment of a path that a row leads to. */
export interface LinkParam {
  /** Field whose value becomes the segment. */
  index: string
  /** The value is the current search value of that field, not the row's. */
  searchField?: boolean
}

export interface ListingDefinition {
  searchesConfig: ColumnDefinition[]
  columnsConfig: GridColumn[]
}
