import { stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** Settings of the company, read by number or by name. */
export const qelSetting: Table = {
  entity: 'QelSetting',
  title: 'Company Setting',
  table: 'qel_setting',
  prefix: 'qelt_',
  key: ['qelt_no'],
  columns: {
    qelt_no: { type: 'serial' },
    qelt_name: { type: 'text', required: true },
    /** Name of the setting, or of the group of settings that it belongs to. */
    qelt_action_field: { type: 'text', label: 'Field', index: true },
    qelt_action_value: { type: 'text', label: 'Value' },
    /** Value of a setting that is a password; everybody may read the others. */
    qelt_secret: { type: 'secret' },
    qelt_define1: { type: 'text', label: 'User Defined 1' },
    qelt_flag: { type: 'text', size: 1 },
    ...stamps('qelt_'),
  },
  display: ['qelt_name'],
  unique: [['qelt_name']],
  readers: ['*'],
  writers: 'administrators',
}

/** Settings of the documents, found by group, number and parent. */
export const globalSetting: Table = {
  entity: 'GlobalSetting',
  table: 'global_setting',
  prefix: 'glob_',
  key: ['glob_grp_id', 'glob_no', 'glob_parent'],
  columns: {
    glob_grp_id: { type: 'integer', label: 'Group' },
    glob_no: { type: 'integer' },
    glob_parent: { type: 'integer' },
    glob_name: { type: 'text' },
    glob_var_value: { type: 'text', label: 'Value' },
  },
  display: ['glob_name'],
  readers: ['*'],
  writers: 'administrators',
}
