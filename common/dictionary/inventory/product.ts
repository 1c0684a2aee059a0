import { numbered, stamps, userDefined } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'

/** Prices that debtors pay by their price category. */
const categoryPrices = ['A', 'B', 'C', 'D', 'E', 'F'].map((price) => `prdt_price_${price}`)

/** All prices are for one base unit. */
export const product: Table = {
  entity: 'Product',
  table: 'productmst',
  prefix: 'prdt_',
  key: ['prdt_no'],
  ...grouped({
    General: {
      prdt_code: { type: 'code', size: 50, required: true, quick: true },
      prdt_name1: { type: 'text', required: true, quick: true },
      /** Printed beneath the first name where the document type wants it. */
      prdt_name2: { type: 'text' },
      prdt_barcode: { type: 'code', size: 50, quick: true },
      prdt_unit: { type: 'text', size: 20, required: true, quick: true },
      prdt_price: { type: 'money', required: true, initial: 0, quick: true },
      /** Empty: the tax of its group. */
      prdt_vat_group: { type: 'reference', to: 'TaxGroup', only: { vat_module: 'OUTPUT' }, quick: true },
      prdt_taxable: { type: 'flag', initial: 1 },
      prdt_group: { type: 'reference', to: 'InventoryGroup', quick: true },
      prdt_category: { type: 'reference', to: 'Category', quick: true },
      prdt_brand: { type: 'reference', to: 'Brand' },
      prdt_model: { type: 'reference', to: 'Model' },
      prdt_color: { type: 'reference', to: 'Color' },
      prdt_active: { type: 'flag', initial: 1, quick: true },
      prdt_picture: { type: 'picture' },
    },
    Prices: {
      ...numbered(categoryPrices, { type: 'money', mayBeEmpty: true }),
      prdt_min_price: { type: 'money', mayBeEmpty: true },
      prdt_max_price: { type: 'money', mayBeEmpty: true },
      /** The discount and the tax of a whole bill count it in. */
      prdt_discountable: { type: 'flag', initial: 1 },
    },
    'User Defined': userDefined('prdt_'),
    System: {
      prdt_no: { type: 'serial' },
      prdt_sorting: { type: 'integer' },
      ...stamps('prdt_'),
    },
  }),
  list: ['prdt_code', 'prdt_name1', 'prdt_name2', 'prdt_barcode', 'prdt_unit', 'prdt_group', 'prdt_category', 'prdt_brand', 'prdt_price', 'prdt_active'],
  search: ['prdt_code', 'prdt_name1', 'prdt_barcode', 'prdt_group', 'prdt_category', 'prdt_brand', 'prdt_active'],
  // The till finds a product by its barcode.
  unique: [['prdt_code'], ['prdt_barcode']],
  // The catalogue pages by code through the products of one group, category and so on.
  indexes: ['prdt_group', 'prdt_category', 'prdt_brand', 'prdt_model', 'prdt_color'].map((value) => [value, 'prdt_code']),
  // The till's tiles.
  partialIndexes: [[], ['prdt_category']].map((within) => ({ on: [...within, 'prdt_sorting', 'prdt_code'], where: { prdt_active: 1 } })),
  keptFor: 'documents',
  pickers: ['/MobilePOS/MobilePosEntry', '/Inventory/Transaction/ClaimMemo'],
  listers: ['/Reports/Product/Catalog'],
}
