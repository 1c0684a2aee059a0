/** What a select list sends when it asks a special call for its options; spread it into the call's input. */
export const selectRequest = {
  limit: 'count?',
  where: 'record?',
  orderColumn: 'text?',
  orderDirection: 'text?',
  attributes: 'texts?',
  search: 'text?',
  /** The chosen key or keys, so that a chosen value always has its text. */
  pk: 'texts?',
} as const
