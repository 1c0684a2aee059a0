import { journalDocumentTypes, journalNames } from '../../../common/rules/journalDocumentTypes.ts'
import { entityResource } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'

/** A type that a new document can have. */
export interface TypeChoice {
  name: string
  code: string
  /** Number and remark of a type that the company words itself. */
  no?: number
  kind?: string | null
}

interface TypeSlide {
  title: string
  /** `path` is that of the entry. */
  read(path: string): TypeChoice[] | Promise<TypeChoice[]>
  /** Where its "Close" leads; the others have no way out but a choice. */
  exit?: string
}

/** A type of our own. Its name is put into words when it is shown: the texts may still be on their way. */
const own = (code: string, text: string): TypeChoice => ({
  code,
  get name() {
    return t(text)
  },
})

const journal = (ledger: 'AR' | 'AP'): TypeSlide => ({
  title: 'Select Document Type',
  read: () => journalDocumentTypes[ledger].map((code) => own(code, journalNames[code])),
})

/** A type that was switched off stays with its documents, and no new one begins with it. */
const inUse = { list_flag: 1 }

const slides = {
  CashBook: {
    title: 'Select Cash Book Type',
    read: () => [own('BANK', 'Bank'), own('CASH', 'Cash')],
    exit: '/Accounting/Transaction',
  },
  DebtorJournal: journal('AR'),
  CreditorJournal: journal('AP'),
  ClaimMemo: {
    title: 'Select Claim Type',
    read: (path) => readListItems(path.includes('Inventory') ? 'claim_memo_inv' : 'claim_memo_acc', inUse),
  },
  ReceiptAcknowledge: { title: 'Select Receive Type', read: () => readListItems('receive_type', inUse) },
} satisfies Record<string, TypeSlide>

export type TypeSlideName = keyof typeof slides

/** The slides that ask a new document's type, by the name of their entry. */
export const typeSlides: Readonly<Record<TypeSlideName, TypeSlide>> = slides

type ListItem = { list_id: number; list_code: string; list_name1: string; list_remark: string | null }

/** The types of one of the company's lists, or only some of them. */
export async function readListItems(
  list_type: string,
  some: { list_id?: number; list_flag?: number } = {},
): Promise<TypeChoice[]> {
  const asked = { list_module: 'zezodozur', list_type, ...some }
  const { data } = await entityResource<ListItem>('ListItem', []).search(asked)
  return data.rows.map((item) => ({
    no: item.list_id,
    code: item.list_code,
    name: item.list_name1,
    kind: item.list_remark,
  }))
}
