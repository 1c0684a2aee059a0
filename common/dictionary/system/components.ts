import type { Table } from '../table.ts'

const fieldKey: Table['columns'] = {
  cp_tablename: { type: 'text', label: 'Table' },
  cp_fieldname: { type: 'text', label: 'Field' },
}

/** A company's own way to show a field of a form or list. */
export const component: Table = {
  entity: 'Component',
  table: 'componentmst',
  prefix: 'cp_',
  key: ['cp_tablename', 'cp_fieldname'],
  columns: {
    ...fieldKey,
    cp_type: { type: 'text' },
    cp_options: { type: 'note' },
    cp_mandatory: { type: 'flag' },
    cp_readonly: { type: 'flag', label: 'Read Only' },
    cp_quickmode: { type: 'flag', label: 'Quick Mode' },
    cp_listing: { type: 'flag' },
  },
  display: ['cp_fieldname'],
  writers: 'calls',
}

/** A tab of an entry form. */
export const componentGroup: Table = {
  entity: 'ComponentGroup',
  table: 'component_group',
  prefix: 'cg_',
  key: ['cg_group_no'],
  columns: {
    cg_group_no: { type: 'serial' },
    cg_group_name: { type: 'text', required: true },
  },
  display: ['cg_group_name'],
  writers: 'calls',
}

/** The tab on which a field stands. */
export const componentGroupMap: Table = {
  entity: 'ComponentGroupMap',
  table: 'component_group_map',
  prefix: 'cgm_',
  key: ['cg_group_no', 'cp_tablename', 'cp_fieldname'],
  columns: { cg_group_no: { type: 'reference', to: 'ComponentGroup', label: 'Group' }, ...fieldKey },
  writers: 'calls',
}
