import { master } from '../master.ts'

export const color = master({
  entity: 'Color',
  table: 'colormst',
  prefix: 'color_',
  columns: {
    color_scheme: { type: 'text' },
    color_rgb: { type: 'text', size: 20, quick: true },
    color_showin_app: { type: 'flag', initial: 1, quick: true },
  },
  readers: ['*'],
})
