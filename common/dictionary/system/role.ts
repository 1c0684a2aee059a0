import { stampNames, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

export const role: Table = {
  entity: 'Role',
  table: 'rolemst',
  prefix: 'role_',
  key: ['role_no'],
  columns: {
    role_no: { type: 'serial', label: 'No.' },
    role_name1: { type: 'text', label: 'Name', size: 100, required: true, quick: true },
    role_name2: { type: 'text', label: 'Name 2', quick: true },
    role_note: { type: 'note' },
    /** Of screens that were taken from it: they come back so. */
    role_former_rights: { type: 'note', readOnly: true },
    ...stamps('role_'),
  },
  groups: {
    General: ['role_name1', 'role_name2', 'role_note'],
    System: ['role_no', ...stampNames('role_')],
  },
  list: ['role_name1', 'role_note'],
  search: ['role_name1', 'role_name2'],
  display: ['role_name1'],
  unique: [['role_name1']],
  readers: ['/SetupUtilities/UserSetup/Authorization/RoleAuthorizationListing', '/SetupUtilities/UserSetup/Authorization/RoleAuthorization'],
}
