import type { FamilyMatcher } from '../../core/registry.ts'

/** The catalogue's menus share one page, and those of values one screen: "inventory/ProductBrand", "ProductBrandCtrl". */
export const catalogueFamily: FamilyMatcher = (name) => {
  if (/^inventory\/(CartOrder|Product(Group|Category|Brand|Model|Color))$/.test(name))
    return { member: name.replace('inventory/', ''), load: () => import('./CatalogueMenu.tsx') }
  const member = /^(Product(?:Group|Category|Brand|Model|Color))Ctrl$/.exec(name)?.[1]
  return member ? { member, load: () => import('../../screens/sales/catalogue/ValueMenuCtrl.ts') } : undefined
}
