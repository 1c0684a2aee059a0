import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'

/** Companies whose accounts a company may open. */
export const openCompanyMap: Table = {
  entity: 'OpenCompanyMap',
  title: 'Company Map',
  table: 'open_company_map',
  prefix: 'ocm_',
  key: ['comp_id', 'opa_id'],
  ...grouped({
    General: {
      comp_id: { type: 'reference', to: 'Company', label: 'Company', required: true, quick: true },
      opa_id: { type: 'reference', to: 'OpenAccount', label: 'Open Account', required: true, quick: true },
      ocm_sys_last_mod_date: { type: 'dateTime', readOnly: true },
      ocm_sys_last_mod_user: { type: 'reference', to: 'User', readOnly: true },
    },
  }),
  list: ['comp_id', 'opa_id', 'ocm_sys_last_mod_date', 'ocm_sys_last_mod_user'],
  search: ['comp_id', 'opa_id'],
  display: ['comp_id', 'opa_id'],
}
