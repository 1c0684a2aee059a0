import { stamps } from '../columns.ts'
import type { Table } from '../table.ts'

export const language: Table = {
  entity: 'Language',
  table: 'languagemst',
  prefix: 'lang_',
  key: ['lang_no'],
  columns: {
    lang_no: { type: 'serial' },
    lang_code: { type: 'code', required: true, quick: true },
    lang_name1: { type: 'text', required: true, quick: true },
    ...stamps('lang_'),
  },
  groups: { General: ['lang_code', 'lang_name1'] },
  list: ['lang_code', 'lang_name1'],
  modules: ['/SetupUtilities/DisplaySetting'],
  readers: ['*'],
}
