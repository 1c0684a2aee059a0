import type { DocumentDebtor, DocumentHeader } from '../../../common/actions/sales/inventSalesOrder.ts'
import type { DocumentSettings } from '../../../common/rules/documentSettings.ts'
import type { StoredLine } from '../../../common/rules/storedLines.ts'
import type { EntryKind } from './entryKinds.ts'

/** What the lines depend on of the document that they belong to. */
export interface LineBasis {
  readonly kind: EntryKind
  readonly settings: DocumentSettings
  readonly header: { readonly hd_type2: string }
  /** The day whose prices hold. */
  readonly day: string
  readonly debtor: DocumentDebtor | undefined
  /** The document as it was stored last; nothing for a new one. */
  readonly stored: DocumentHeader | undefined
  readonly storedLines: readonly StoredLine[]
  /** Products with a second name get another line that says it. */
  readonly hasSecondNames: boolean
  /** The document has left the screen. */
  readonly closed: boolean
}
