import type { DocumentDebtor, DocumentHeader } from '../../../common/actions/sales/inventSalesOrder.ts'
import type { SentHeader } from './documentKinds.ts'

/** What a document says beside its lines, while it is entered. Names and addresses are its own copies. */
export type EntryHeader = Omit<SentHeader, 'hd_customer' | 'bill_discount_by_percent'> & {
  hd_customer: number | null
  bill_discount_by_percent: number | string
  /** Texts of what has been chosen; closed groups show them. */
  _display_hd_type2: string
  _display_hd_customer: string
  _display_hd_salesman: string
}

/** What the user only reads. Another delivery address leaves the debtor's own one in sight. */
export interface DebtorTexts {
  address: string | null
  email: string | null
  phone: string | null
  delivery: string | null
  term: string | null
}

const copied = [
  'hd_name1',
  'hd_name2',
  'hd_add1',
  'hd_add2',
  'hd_add3',
  'hd_add4',
  'hd_area',
  'hd_delto',
  'hd_o_tel',
  'hd_o_fax',
  'hd_attention',
] as const
const typed = ['hd_type2', 'hd_yourno', 'hd_remark', 'hd_userdefine3', 'hd_salesman'] as const

export const newHeader = (today: string): EntryHeader => ({
  hd_type2: '',
  hd_customer: null,
  hd_trandate: today,
  hd_salesman: null,
  bill_discount_by_percent: 0,
  _display_hd_type2: '',
  _display_hd_customer: '',
  _display_hd_salesman: '',
})

/** Takes the debtor out of a document. */
export const forgetDebtor = (): Partial<EntryHeader> => ({
  hd_customer: null,
  _display_hd_customer: '',
  ...Object.fromEntries(copied.map((field) => [field, null])),
})

/** What a document copies of its debtor. */
export const copyDebtor = (debtor: DocumentDebtor): Partial<EntryHeader> => ({
  hd_name1: debtor.dbtr_name1,
  hd_name2: debtor.dbtr_name2,
  hd_add1: debtor.dbtr_address1,
  hd_add2: debtor.dbtr_address2,
  hd_add3: debtor.dbtr_address3,
  hd_add4: debtor.dbtr_address4,
  hd_area: debtor.dbtr_area_no,
  hd_delto: debtor.dbtr_to_address,
  hd_o_tel: debtor.dbtr_off_tel,
  hd_o_fax: debtor.dbtr_fax,
  hd_attention: debtor.dbtr_attention,
})

/** What a stored document says. */
export const readHeader = (stored: DocumentHeader): Partial<EntryHeader> => ({
  ...Object.fromEntries([...copied, ...typed].map((field) => [field, stored[field]])),
  hd_trandate: stored.hd_trandate.slice(0, 10),
  bill_discount_by_percent: stored.hd_percent,
})

type Address = Partial<Pick<DocumentHeader, 'hd_add1' | 'hd_add2' | 'hd_add3' | 'hd_add4'>>

/** The lines that an address has, in one. */
export const joinAddress = ({ hd_add1, hd_add2, hd_add3, hd_add4 }: Address): string | null =>
  [hd_add1, hd_add2, hd_add3, hd_add4].filter(Boolean).join(' ') || null
