import { master } from '../master.ts'

export const country = master({
  entity: 'Country',
  table: 'countrymst',
  prefix: 'cnty_',
  columns: {
    cnty_start_date: { type: 'date' },
    cnty_target: { type: 'money' },
    cnty_ref: { type: 'text' },
    cnty_status: { type: 'text' },
  },
  list: ['cnty_code', 'cnty_name1', 'cnty_name2', 'cnty_flag'],
})
