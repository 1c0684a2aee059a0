import { master } from '../master.ts'

/** Groups products in the catalogue and at the till. */
export const category = master({
  entity: 'Category',
  table: 'categorymst',
  prefix: 'cate_',
  columns: {
    cate_desc1: { type: 'text' },
    cate_desc2: { type: 'text' },
    cate_ref: { type: 'text' },
    cate_ecom_icon: { type: 'file', label: 'E-commerce Icon' },
    cate_showin_app: { type: 'flag', initial: 1, quick: true },
  },
  list: ['cate_code', 'cate_name1', 'cate_name2', 'cate_showin_app', 'cate_flag'],
  readers: ['*'],
})
