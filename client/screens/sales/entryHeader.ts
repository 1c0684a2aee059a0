import type { DocumentDebtor, DocumentHeader } from '../../../common/actions/sales/inventSalesOrder.ts'
import type { SentHeader } from './entryKinds.ts'

/** What a document says beside its lines, while it is entered. Names and addresses are its own copies. */
export type EntryHeader = Omit<SentHeader, 'hd_customer' | 'bill_discount_by_percent' | 'bill_amt'> & {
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
  /** Name of the place that it is delivered to, which its paper bears. */
  place: string | null
  term: string | null
}

/** What a document copies of its debtor, and goes with him. */
const copied = {
  hd_name1: 'dbtr_name1',
  hd_name2: 'dbtr_name2',
  hd_add1: 'dbtr_address1',
  hd_add2: 'dbtr_address2',
  hd_add3: 'dbtr_address3',
  hd_add4: 'dbtr_address4',
  hd_area: 'dbtr_area_no',
  hd_delto: 'dbtr_to_address',
  hd_o_tel: 'dbtr_off_tel',
  hd_o_fax: 'dbtr_fax',
  hd_attention: 'dbtr_attention',
} as const satisfies Partial<Record<keyof SentHeader, keyof DocumentDebtor>>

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
  ...Object.fromEntries(Object.keys(copied).map((field) => [field, null])),
})

export const copyDebtor = (debtor: DocumentDebtor): Partial<EntryHeader> =>
  Object.fromEntries(Object.entries(copied).map(([field, source]) => [field, debtor[source]]))

/** What a stored document says. A change sends all of it again, so no field that is sent may be missing here. */
export const readHeader = (stored: DocumentHeader): Required<Omit<SentHeader, 'bill_amt'>> => ({
  hd_type2: stored.hd_type2,
  hd_customer: stored.hd_customer,
  hd_trandate: stored.hd_trandate.slice(0, 10),
  hd_yourno: stored.hd_yourno,
  hd_remark: stored.hd_remark,
  hd_userdefine3: stored.hd_userdefine3,
  hd_salesman: stored.hd_salesman,
  hd_delto: stored.hd_delto,
  hd_area: stored.hd_area,
  hd_name1: stored.hd_name1,
  hd_name2: stored.hd_name2,
  hd_add1: stored.hd_add1,
  hd_add2: stored.hd_add2,
  hd_add3: stored.hd_add3,
  hd_add4: stored.hd_add4,
  hd_o_tel: stored.hd_o_tel,
  hd_o_fax: stored.hd_o_fax,
  hd_attention: stored.hd_attention,
  bill_discount_by_percent: stored.hd_percent,
})

type Address = Partial<Pick<DocumentHeader, 'hd_add1' | 'hd_add2' | 'hd_add3' | 'hd_add4'>>

/** The lines that an address has, in one. */
export const joinAddress = ({ hd_add1, hd_add2, hd_add3, hd_add4 }: Address): string | null =>
  [hd_add1, hd_add2, hd_add3, hd_add4].filter(Boolean).join(' ') || null
