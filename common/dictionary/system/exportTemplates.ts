import { addStamps, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** Reports that can be exported by a template. */
export const templateReportModules: Table = {
  entity: 'TemplateReportModules',
  table: 'tmp_report_modules',
  prefix: 'trm_',
  key: ['trm_no'],
  columns: {
    trm_no: { type: 'serial' },
    trm_name: { type: 'text', required: true },
    trm_file: { type: 'text' },
    trm_active: { type: 'flag', label: 'Active', initial: 1 },
    ...addStamps('trm_'),
    ...stamps('trm_'),
  },
  list: ['trm_no', 'trm_name', 'trm_file', 'trm_active'],
  search: ['trm_name', 'trm_active'],
  unique: [['trm_name']],
  readers: ['*'],
  writers: 'calls',
}

/** Which columns of a report go into a workbook; the master is the pattern of the others. */
export const templateReportHeader: Table = {
  entity: 'TemplateReportHeader',
  table: 'tmp_report_header',
  prefix: 'trh_',
  key: ['trh_no'],
  columns: {
    trh_no: { type: 'serial' },
    trm_no: { type: 'reference', to: 'TemplateReportModules', label: 'Report', required: true, index: true },
    trh_name: { type: 'text', required: true },
    trh_tmp_master: { type: 'flag', label: 'Tmp Master' },
    trh_active: { type: 'flag', label: 'Active', initial: 1 },
    ...addStamps('trh_'),
    ...stamps('trh_'),
  },
  list: ['trh_no', 'trh_name', 'trh_tmp_master', 'trh_active', 'trh_sys_last_mod_date', 'trh_sys_last_mod_user'],
  search: ['trh_name', 'trh_tmp_master', 'trh_active'],
  unique: [['trm_no', 'trh_name']],
  readers: ['*'],
  writers: 'calls',
}

/** One column of a template. */
export const templateReportDetails: Table = {
  entity: 'TemplateReportDetails',
  table: 'tmp_report_details',
  prefix: 'trdt_',
  key: ['trh_no', 'trdt_field_name'],
  columns: {
    trdt_no: { type: 'serial' },
    trh_no: { type: 'reference', to: 'TemplateReportHeader', label: 'Template' },
    trdt_field_name: { type: 'text' },
    trdt_display_name: { type: 'text', required: true },
    trdt_field_sort: { type: 'integer' },
    trdt_active: { type: 'flag', initial: 1 },
    ...addStamps('trdt_'),
    trdt_sys_last_mod_date: { type: 'dateTime', readOnly: true },
    trdt_sys_last_mod_user: { type: 'reference', to: 'User', readOnly: true },
  },
  display: ['trdt_display_name'],
  order: 'trdt_field_sort',
  unique: [['trdt_no']],
  readers: ['*'],
  writers: 'calls',
}
