import { addStamps, stampNames, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** Other programs that may sign in to this company. */
export const clientApps: Table = {
  entity: 'ClientApps',
  table: 'client_apps',
  prefix: 'ca_',
  key: ['ca_id'],
  columns: {
    ca_id: { type: 'serial', label: 'Id' },
    ca_client_id: { type: 'code', size: 100, label: 'Client Id', required: true, quick: true },
    ca_client_secret: { type: 'secret', quick: true },
    ca_app_name: { type: 'text', required: true, quick: true },
    ca_active_flag: { type: 'flag', initial: 1, quick: true },
    ...addStamps('ca_'),
    ...stamps('ca_'),
  },
  groups: {
    General: ['ca_app_name', 'ca_client_id', 'ca_client_secret', 'ca_active_flag'],
    System: ['ca_id', 'ca_sys_add_date', 'ca_sys_add_user', ...stampNames('ca_')],
  },
  list: ['ca_app_name', 'ca_client_id', 'ca_active_flag', 'ca_sys_add_date', 'ca_sys_add_user'],
  search: ['ca_app_name', 'ca_client_id', 'ca_active_flag'],
  display: ['ca_client_id', 'ca_app_name'],
}
