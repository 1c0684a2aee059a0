import type { Table } from '../table.ts'
import { brand } from './brand.ts'
import { category } from './category.ts'
import { inventoryLists } from './codeLists.ts'
import { color } from './color.ts'
import { deliveryAddress } from './deliveryAddress.ts'
import { inventoryDocumentStatus } from './inventoryDocumentStatus.ts'
import { inventoryGroup } from './inventoryGroup.ts'
import { model } from './model.ts'
import { postCode } from './postCode.ts'
import { product } from './product.ts'
import { productRecords } from './productRecords.ts'
import { repack } from './repack.ts'
import { customerPreplan, productPriceCategory } from './specialPrices.ts'
import { presentStock, stockMovement, stockSummary } from './stock.ts'
import { store } from './store.ts'
import { tourRegistration, tourSalesMapping } from './tours.ts'
import { voucherCustomer } from './voucherCustomer.ts'

export const inventoryTables: readonly Table[] = [
  brand,
  category,
  color,
  customerPreplan,
  deliveryAddress,
  inventoryDocumentStatus,
  inventoryGroup,
  model,
  postCode,
  product,
  ...productRecords,
  productPriceCategory,
  repack,
  presentStock,
  stockMovement,
  stockSummary,
  store,
  tourRegistration,
  tourSalesMapping,
  voucherCustomer,
  ...inventoryLists,
]
