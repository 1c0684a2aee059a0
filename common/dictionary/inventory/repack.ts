import { stamps, userDefined } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'

/** Units in which a product is sold besides its base unit, e.g. a carton of 24. */
export const repack: Table = {
  entity: 'Repack',
  table: 'repackmst',
  prefix: 'repk_',
  key: ['repk_no'],
  ...grouped({
    General: {
      repk_product_no: { type: 'reference', to: 'Product', label: 'Product', required: true, quick: true, keeps: false },
      repk_unit: { type: 'text', size: 20, required: true, quick: true },
      /** Base units in one of these. */
      repk_qty: { type: 'decimal', required: true, initial: 1, quick: true },
      /** Price of one of these. It has no first value: a unit that nobody has priced would be sold for nothing. */
      repk_price: { type: 'decimal', places: 6, required: true, quick: true },
      repk_recommend_price: { type: 'decimal', mayBeEmpty: true },
      /** The unit that sales documents take first. */
      repk_default: { type: 'flag' },
      repk_flag: { type: 'flag', initial: 1, quick: true },
    },
    'User Defined': { ...userDefined('repk_'), repk_userdefine1: { type: 'text', label: 'Remark' } },
    System: {
      repk_no: { type: 'serial' },
      repk_sorting: { type: 'integer' },
      ...stamps('repk_'),
    },
  }),
  display: ['repk_unit'],
  order: 'repk_sorting',
  unique: [['repk_product_no', 'repk_unit']],
  editors: ['/Inventory/Master/Product'],
  // Whoever reads units may pick products, as the till does.
  readers: [
    '/Inventory/Transaction/CartOrder/ListOfProducts',
    '/Inventory/Transaction/SalesOrder',
    '/Inventory/Transaction/TaxInvoice',
    '/MobilePOS/MobilePosEntry',
  ],
  writers: 'administrators',
}
