import { stampNames, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

export const language: Table = {
  entity: 'Language',
  table: 'languagemst',
  prefix: 'lang_',
  key: ['lang_no'],
  columns: {
    lang_no: { type: 'serial', label: 'No.' },
    lang_code: { type: 'code', required: true, quick: true },
    lang_name1: { type: 'text', label: 'Name', required: true, quick: true },
    lang_name2: { type: 'text', quick: true },
    iso_639_1: { type: 'text', size: 2, label: 'ISO 639-1', quick: true },
    iso_639_2: { type: 'text', size: 3, label: 'ISO 639-2', quick: true },
    activation_flag: { type: 'flag', label: 'Active Flag', initial: 1, quick: true },
    lang_sorting: { type: 'integer' },
    ...stamps('lang_'),
  },
  groups: {
    General: ['lang_code', 'lang_name1', 'lang_name2', 'iso_639_1', 'iso_639_2', 'activation_flag'],
    System: ['lang_no', 'lang_sorting', ...stampNames('lang_')],
  },
  list: ['lang_code', 'lang_name1', 'lang_name2', 'iso_639_1', 'iso_639_2', 'activation_flag'],
  search: ['lang_code', 'lang_name1', 'activation_flag'],
  readers: ['*'],
}
