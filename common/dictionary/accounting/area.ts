import { master } from '../master.ts'

export const area = master({
  entity: 'Area',
  table: 'areamst',
  prefix: 'area_',
  columns: {
    area_no: { type: 'serial', label: 'No.' },
    area_state: { type: 'reference', to: 'State', quick: true },
    area_group: { type: 'text' },
    area_start_date: { type: 'date' },
    area_target: { type: 'money' },
    area_ref: { type: 'text' },
    area_status: { type: 'text' },
  },
  keptFor: 'documents',
})
