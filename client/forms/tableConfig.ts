import type { SearchReply } from '../../common/actions/replies.ts'
import type { ColumnDefinition, GridColumn, LinkParam, Tone } from './definitions.ts'
import type { DailyList } from './leaveDayOut.ts'

export type Row = Record<string, unknown>

/**
 * What a screen says about one of its grids. Screens keep it in a field named `tableConfig`; the grid follows its
 * changes.
 */
export interface TableConfig {
  /** Name under which the screen finds the grid: `this.find<Grid>(tName)`. */
  tName: string
  /** Columns in the order shown. */
  tCols: GridColumn[]
  /** Fields of the search panel. */
  tSearches: ColumnDefinition[]
  /** Search values that stand before the user enters any, field to value. */
  searchValues?: Row
  /** Rows that the screen has already, such as the lines of a document. */
  tRows?: Row[]
  tOptions: TableOptions
}

export interface TableOptions {
  /** Rows come in pages with a pager beneath. True when absent. */
  isPaginated?: boolean
  /** Rows of a page; 10 when absent. */
  rowPerpage?: number
  /** The pager shows at most so many page numbers in place of its arrows; 3 or more. */
  pageButtons?: number
  /** Call that searches, pages and sorts. Without one the grid pages and sorts the rows it was given. */
  api?: TableCall & {
    /** Fields that go with every request. */
    params?: Row[]
    /** Column that the rows are sorted by until a heading is pressed. */
    order?: string
    direction?: 'ASC' | 'DESC'
  }
  /** Shows EXPORT in the search panel: all rows that the search finds, or the given ones. */
  export?: { api: TableCall } | { result: Row[]; header: string[] }
  /** A first column with buttons in every row; one button "edit" unless `actionsBtn` names others. */
  colTools?: boolean
  /** Where "edit" leads: a path followed by one segment per parameter, or a function that gets the row. */
  colToolOptions?: { url: string; urlParam: LinkParam[] } | { url: (row: Row) => void }
  actionsBtn?: { buttons: RowButton[] }
  /** Rows are entered here: they are numbered, and can be added, inserted and removed. */
  isAddRow?: boolean
  /** A search for a party leaves out the day with which the list has opened. */
  daily?: DailyList
  /** Tone of all texts of a row, e.g. "error" for a cancelled document. */
  rowTone?: (row: Row) => Tone | undefined
  toolBar?: ToolBarOptions
  /** False starts with the chart. */
  isTable?: boolean
  /** Stays a table on narrow screens. */
  notCardView?: boolean
  /** Long lists scroll in a frame of their own, under the headings; grids with `isAddRow` always do. */
  isVerticalScroll?: boolean
  /** "blue" tints the table's head and sums. */
  theme?: 'blue'
  /** Translation key in place of "Data not found". */
  emptyText?: string
  /** Shows a footer with the aggregates of the columns. */
  isAggregate?: boolean
}

/** A call found by name, e.g. `{ model: 'Account', method: 'search' }`. */
export interface TableCall {
  model: string
  method: string
}

export interface RowButton {
  name: string
  /** Tooltip and accessible name, a translation key; the name when absent. */
  title?: string
  icon: 'add' | 'edit' | 'insert' | 'remove' | 'print' | 'select' | 'up'
  /** Gets the row; "edit" without one follows `colToolOptions`. */
  action?: (row: Row) => void
  /** It reads what the row's form shows, so only who may open that has the button. */
  readsForm?: true
  /** The button can't be pressed in these rows. */
  isDisabled?: (row: Row) => boolean
}

export interface ToolBarOptions {
  /** Path of the add button, shown to users who may create. */
  entry?: string
  /** A button that opens and closes the search panel. */
  search?: boolean
  /** The search panel is open at the start. */
  searchToggle?: boolean
  /** A box beside that button that searches all texts. */
  quickSearch?: boolean
  /** Buttons that switch to the table and to the chart. */
  table?: boolean
  chart?: boolean
  /** A button that opens and closes the information panel. */
  info?: boolean
  /** The information panel is open at the start. */
  infoToggle?: boolean
  /** The second information panel shows. */
  subInfo?: boolean
  /** A menu of items to tick. `icon` names the icon of its button; a cogwheel when absent. */
  customDropDown?: { icon?: string; lists: ToolBarItem[] }
  /** A menu that prints the table and writes it to a spreadsheet. */
  copyTo?: {
    /** Title of the printout, name of the file. */
    text: string
    /** What the rows are about, as the page tells it above them. */
    about?: () => string
    /** Id of a table that the page draws itself; the grid's own rows when absent. */
    id?: string
    /** Report module (`trm_no`) whose templates the rows can be exported by. */
    templates?: number
  }
}

export interface ToolBarItem {
  id: string
  /** Translation key. */
  display: string
  value: boolean
  disabled?: boolean
  /** Translation key of a heading above it. */
  section?: string
}

/** Rows of a page with the count, and the sums where given, of all rows that the search finds. */
export type FoundRows = SearchReply['data']

/** Rows as a call answers them: a page with its count, or a whole list. */
export type AnsweredRows = SearchReply<object>['data'] | readonly object[]

/** What a search sends: search values by field, or the quick search text as `q`, with page and order. */
export interface SearchRequest extends Row {
  q?: string
  limit?: number
  offset?: number
  orderColumn?: string
  orderDirection?: 'ASC' | 'DESC'
}

/** A change in an editable cell. */
export interface CellChange {
  rowIndex: number
  rowData: Row
  /** The column's field. */
  elmName: string
  value: unknown
}

/** A user's right on each form that a list leads to, by its path: "1" reads, "closed" doesn't open. */
export type FormRights = ReadonlyMap<string, string>

/** What a screen can ask of its grid. */
export interface Grid {
  /** Rows on show. */
  readonly rows: readonly Row[]
  /** Number of all rows found. */
  readonly totalItems: number
  /** Search values that the panel holds, field to value. */
  readonly searchFields: Row
  readonly isLoading: boolean
  /** The user may only read what its rows lead to. */
  readonly isReadOnly: boolean
  /** Shows rows that the screen fetched itself: those of a reply, or a whole list. */
  commitListing(data: AnsweredRows): void
  /** Shows no rows, and that a search brings them; nothing once the user has searched himself. */
  awaitSearch(): void
  /** Shows no add button before `setPermission` tells whether there is one. */
  awaitPermission(): void
  /** Takes the route's right; "1" means read only. No button leads to a form that the user can't use for it. */
  setPermission(permission: string, forms?: FormRights): void
  /**
   * The search that a page opens with, by the values of the search panel; values given here replace them. It does
   * nothing once the user has searched himself.
   */
  search(values?: Row): Promise<void>
  /** Asks for the same page again, if anything was asked. */
  reload(): Promise<void>
  /** Drops the answers that are still under way. */
  close(): void
}
