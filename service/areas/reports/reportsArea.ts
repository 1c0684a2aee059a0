import { reportsResources } from '../../../common/actions/reports/reportsResources.ts'
import { defineArea } from '../defineArea.ts'
import { lookUp } from '../periodreports/codeLookUps.ts'
import { readProduct, searchCatalogue } from './catalogue.ts'
import { readStockOfProduct, searchStock } from './stock.ts'
import { topSellersOf } from './topSellersOf.ts'
import { tourBillRule } from './tourBillRule.ts'
import { listChoices, listOutlets, tourHandlers } from './tourHandlers.ts'

/** What sells, what is in stock where, and what tours have brought. */
export const reportsArea = defineArea({
  resources: reportsResources,
  handlers: {
    ExtendedAgentmst: { getTourAgencyList: listChoices('Agentmst', 'agnt_code') },
    ExtendedMappingValue: { getUserStoreMapping: listOutlets },
    ExtendedTourguidemst: { getTourGuideList: listChoices('Tourguidemst', 'tg_code') },
    ReportBillDetailBalance: { getRow: readStockOfProduct },
    ReportBrand: { getRow: lookUp('Brand', 'brnd_code') },
    ReportCategory: { getRow: lookUp('Category', 'cate_code') },
    ReportInventoryGroup: {},
    ReportModel: { getRow: lookUp('Model', 'modl_code') },
    ReportProduct: {
      getTopSellingByDay: topSellersOf('Today'),
      getTopSellingByWeekly: topSellersOf('Weekly'),
      getTopSellingByMonthly: topSellersOf('Monthly'),
      getTopSellingByYearly: topSellersOf('Yearly'),
      getProductCatalog: searchCatalogue,
      getCatalog: readProduct,
      search: searchStock,
    },
    ReportTourSales: tourHandlers,
  },
  rules: { TourSalesMapping: tourBillRule },
})
