import type { Table } from '../table.ts'

const readers = ['/SetupUtilities/UserSetup/Authorization/RoleAuthorizationListing']

/** What a role may open. */
export const roleRouteMap: Table = {
  entity: 'RoleRouteMap',
  table: 'roleroutemap',
  prefix: 'rrm_',
  key: ['role_no', 'route_no'],
  columns: {
    role_no: { type: 'reference', to: 'Role', label: 'Role No.' },
    route_no: { type: 'reference', to: 'Route', label: 'Route No.' },
    role_permission: {
      type: 'word',
      label: 'Permission',
      required: true,
      choices: [
        ['1', 'Read Only'],
        ['2', 'Full Rights'],
      ],
      initial: '2',
    },
    rrm_sys_last_mod_date: { type: 'dateTime', readOnly: true },
    rrm_sys_last_mod_user: { type: 'reference', to: 'User', readOnly: true },
  },
  readers,
  writers: 'administrators',
}

/** The roles of a user. */
export const roleUserMap: Table = {
  entity: 'RoleUserMap',
  table: 'roleusermap',
  prefix: 'rum_',
  key: ['role_no', 'user_no'],
  columns: {
    role_no: { type: 'reference', to: 'Role' },
    user_no: { type: 'reference', to: 'User', index: true },
  },
  readers,
  writers: 'calls',
}

/** Fields that are left out for whoever has only roles that name them here. */
export const roleComponentMap: Table = {
  entity: 'RoleComponentMap',
  table: 'rolecomponentmap',
  prefix: 'rcm_',
  key: ['role_no', 'cp_tablename', 'cp_fieldname'],
  columns: {
    role_no: { type: 'reference', to: 'Role' },
    cp_tablename: { type: 'text', label: 'Table' },
    cp_fieldname: { type: 'text', label: 'Field' },
  },
  readers,
  writers: 'administrators',
}
