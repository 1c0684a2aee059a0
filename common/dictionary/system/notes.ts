import { codeList } from '../codeList.ts'
import type { Table } from '../table.ts'

/** Values and files attached to records of any kind. */
const notesValues: Table = {
  entity: 'NotesValues',
  table: 'notes_values',
  prefix: 'notes_',
  key: ['notes_no', 'notes_code', 'notes_link_no', 'notes_seq'],
  columns: {
    notes_no: { type: 'integer' },
    /** What is attached, e.g. "Picture_Attachment" of a cash book entry. */
    notes_code: { type: 'text' },
    /** Number of the record that it belongs to. */
    notes_link_no: { type: 'integer', label: 'Record' },
    notes_seq: { type: 'integer', label: 'Sequence' },
    notes_value: { type: 'file' },
    notes_sys_add_date: { type: 'date', readOnly: true },
  },
  indexes: [['notes_code', 'notes_link_no']],
  writers: 'calls',
}

const notesParameters: Table = {
  entity: 'NotesParameters',
  table: 'notes_parameters',
  prefix: 'notes_',
  key: ['notes_no', 'notes_code'],
  columns: {
    notes_no: { type: 'reference', to: 'NotesFunc' },
    notes_code: { type: 'text' },
    notes_name1: { type: 'text' },
    notes_name2: { type: 'text' },
  },
  writers: 'calls',
}

const notesViews: Table = {
  entity: 'NotesViews',
  table: 'notes_views',
  prefix: 'notes_',
  key: ['notes_no', 'notes_page'],
  columns: {
    notes_no: { type: 'reference', to: 'NotesFunc' },
    notes_page: { type: 'text' },
    notes_name1: { type: 'text' },
  },
  writers: 'calls',
}

/** Notes on records: the functions that know notes, their parameters and pages, and what was noted. */
export const notesTables: readonly Table[] = [
  codeList({ entity: 'NotesFunc', title: 'Notes Function', table: 'notes_func', prefix: 'notes_' }),
  codeList({ entity: 'NotesMainpad', title: 'Notes Pad', table: 'notes_mainpad', prefix: 'notespad_' }),
  codeList({ entity: 'NotesPadtype', title: 'Notes Pad Type', table: 'notes_padtype', prefix: 'notespadtype_' }),
  notesParameters,
  notesValues,
  notesViews,
]
