import { master } from '../master.ts'

export const state = master({
  entity: 'State',
  table: 'statemst',
  prefix: 'stte_',
  columns: { stte_country: { type: 'reference', to: 'Country', quick: true } },
})
