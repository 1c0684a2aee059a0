import { master } from '../master.ts'

export const brand = master({
  entity: 'Brand',
  table: 'brandmst',
  prefix: 'brnd_',
  columns: {
    brnd_desc1: { type: 'text' },
    brnd_desc2: { type: 'text' },
    brnd_ref: { type: 'text' },
    brnd_showin_app: { type: 'flag', initial: 1, quick: true },
  },
  readers: ['*'],
})
