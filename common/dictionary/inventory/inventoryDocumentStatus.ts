import { documentClass } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Column, Table } from '../table.ts'

const roles: Column = { type: 'references', to: 'Role' }
const users: Column = { type: 'references', to: 'User' }

/** The states of a document type; a new document starts in the first. */
export const inventoryDocumentStatus: Table = {
  entity: 'InventoryDocumentStatus',
  table: 'invdoc_status',
  prefix: 'idocstat_',
  key: ['idocstat_id'],
  ...grouped({
    General: {
      idocstat_type1: { ...documentClass, label: 'Type 1', required: true, quick: true },
      /** Name of the document type, as its bill control has it. */
      idocstat_type2: { type: 'code', label: 'Type 2', required: true, quick: true },
      /** Documents in the state "New" are numbered from the temporary counter. */
      idocstat_code: { type: 'code', required: true, quick: true },
      idocstat_desc: { type: 'text', quick: true },
      idocstat_sort: { type: 'integer', label: 'Sorting', quick: true },
    },
    Effects: {
      idocstat_dt_active: { type: 'flag', initial: 1 },
      idocstat_dt_neg_active: { type: 'flag', label: 'Detail Negative Active' },
      idocstat_dt_import: { type: 'flag' },
      idocstat_dt_cross_import: { type: 'flag' },
      idocstat_out_of_stock: { type: 'flag' },
      idocstat_post_to_acc: { type: 'flag' },
      idocstat_print_status: { type: 'flag' },
      idocstat_tmp_ref_if_inactive: { type: 'flag', label: 'Temporary Reference If Inactive' },
      idocstat_dt_active_tmp_ref: { type: 'flag', label: 'Detail Active Temporary Reference' },
    },
    Permissions: {
      idocstat_view_groups_allow: roles,
      idocstat_view_users_allow: users,
      idocstat_view_users_deny: users,
      idocstat_add_groups_allow: roles,
      idocstat_add_users_allow: users,
      idocstat_add_users_deny: users,
      idocstat_edit_groups_allow: roles,
      idocstat_edit_users_allow: users,
      idocstat_edit_users_deny: users,
    },
    System: {
      idocstat_id: { type: 'serial' },
    },
  }),
  list: ['idocstat_type1', 'idocstat_type2', 'idocstat_code', 'idocstat_desc', 'idocstat_sort', 'idocstat_dt_active', 'idocstat_post_to_acc'],
  search: ['idocstat_type1', 'idocstat_type2', 'idocstat_code'],
  order: 'idocstat_sort',
  unique: [['idocstat_type1', 'idocstat_type2', 'idocstat_code']],
  keptFor: 'documents',
}
