export const cataloguePath = '/Inventory/Transaction/CartOrder'

/** What products are sorted by, in the order of the values in a product list's address. */
export const attributes = [
  { name: 'ProductGroup', title: 'Product Group', menu: 'ProductList', call: 'getPrdtGroup', prefix: 'grpinv' },
  {
    name: 'ProductCategory',
    title: 'Product Category',
    menu: 'ProductCategoryList',
    call: 'getPrdtCategory',
    prefix: 'cate',
  },
  { name: 'ProductBrand', title: 'Product Brand', menu: 'ProductBrandList', call: 'getPrdtBrand', prefix: 'brnd' },
  { name: 'ProductModel', title: 'Product Model', menu: 'ProductModelList', call: 'getPrdtModel', prefix: 'modl' },
  { name: 'ProductColor', title: 'Product Color', menu: 'ProductColorList', call: 'getPrdtColor', prefix: 'color' },
] as const

/** A line of one of the catalogue's menus. */
export interface MenuEntry {
  title: string
  path: string
}
