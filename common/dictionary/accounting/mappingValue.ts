import { stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** What belongs to a store: for the point of sale a debtor and a bank account, for tours its user and guide. */
export const mappingValue: Table = {
  entity: 'MappingValue',
  title: 'Store Mapping',
  table: 'mapping_value',
  prefix: 'mv_',
  key: ['mv_no'],
  columns: {
    mv_no: { type: 'serial' },
    mv_source_key1: { type: 'reference', to: 'Store', label: 'Store', required: true, index: true },
    mv_target_key1: { type: 'reference', to: 'Debtor', label: 'Debtor' },
    mv_target_key2: { type: 'reference', to: 'Account', label: 'Bank Account' },
    mv_user_no: { type: 'reference', to: 'User', label: 'User', index: true, readOnly: true },
    mv_tg_no: { type: 'reference', to: 'Tourguidemst', label: 'Tour Guide' },
    ...stamps('mv_'),
  },
  display: ['mv_source_key1'],
  readers: ['/MobilePOS/MobilePOSStoreMapping', '/MobilePOS/MobilePOSStoreMappingListing'],
  writers: 'calls',
}
