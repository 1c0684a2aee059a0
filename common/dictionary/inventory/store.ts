import { numbered, series } from '../columns.ts'
import { master } from '../master.ts'

/** Receipts print a store's address. Number 9999 stays free: in reports it stands for the whole company. */
export const store = master({
  entity: 'Store',
  table: 'storemst',
  prefix: 'st_',
  columns: {
    ...numbered(series('st_address', 4), { type: 'text', quick: true }),
    st_tel: { type: 'phone', quick: true },
    st_fax: { type: 'phone' },
  },
  list: ['st_code', 'st_name1', 'st_address1', 'st_address2', 'st_tel', 'st_flag'],
  keptFor: 'documents',
  readers: ['*'],
})
