import { master } from '../master.ts'

export const postCode = master({
  entity: 'PostCode',
  table: 'postmst',
  prefix: 'post_',
  columns: { post_state: { type: 'reference', to: 'State', quick: true } },
})
