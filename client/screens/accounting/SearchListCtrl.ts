import type { OpenOptions } from '../../core/openScreen.ts'
import { SearchingScreen } from '../../forms/SearchingScreen.ts'
import type { Row } from '../../forms/tableConfig.ts'

/** The tool bar of a list whose search panel is open from the start. */
export const searching = { search: true, searchToggle: true }

/** What the pages of accounting's lists and reports show. */
export default abstract class SearchListCtrl extends SearchingScreen {
  static refs = ['side', 'tableConfig']
  abstract readonly title: string
  /** Lines of text above the rows. */
  facts: string[] = []
  /** What a click on a row does, where rows lead somewhere. */
  readonly clickRow?: (row: Row, index: number) => void
  protected readonly opening: OpenOptions = { part: 'Accounting' }
}
