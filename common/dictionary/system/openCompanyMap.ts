import type { Table } from '../table.ts'

/** Which other companies can be opened from a company. */
export const openCompanyMap: Table = {
  entity: 'OpenCompanyMap',
  title: 'Company Map',
  table: 'open_company_map',
  prefix: 'ocm_',
  key: ['comp_id', 'opa_id'],
  columns: {
    comp_id: { type: 'reference', to: 'Company', label: 'Company', required: true, quick: true },
    opa_id: { type: 'reference', to: 'Company', label: 'Open Company', required: true, quick: true },
    ocm_sys_last_mod_date: { type: 'dateTime', readOnly: true },
    ocm_sys_last_mod_user: { type: 'reference', to: 'User', readOnly: true },
  },
  groups: { General: ['comp_id', 'opa_id'], System: ['ocm_sys_last_mod_date', 'ocm_sys_last_mod_user'] },
  list: ['comp_id', 'opa_id', 'ocm_sys_last_mod_date', 'ocm_sys_last_mod_user'],
  search: ['comp_id', 'opa_id'],
  display: ['comp_id', 'opa_id'],
  modules: ['/SetupUtilities/Accessibility'],
}
