/*
 * Gathers the product and tour report calls into one object, keyed by resource name.
 */
import {
  productReports,
  ReportBrand,
  ReportCategory,
  ReportInventoryGroup,
  ReportModel,
  stockDetail,
} from './productReports.ts'
import { ExtendedAgentmst, ExtendedTourguidemst, ReportTourSales, tourStores } from './tourReports.ts'

/**
 * `ReportProduct`, `ReportBillDetailBalance` and `ExtendedMappingValue` are only halves here, so a
 * shallow spread with their other halves would drop one.
 */
export const reportsResources = {
  ExtendedAgentmst,
  ExtendedMappingValue: tourStores,
  ExtendedTourguidemst,
  ReportBillDetailBalance: stockDetail,
  ReportBrand,
  ReportCategory,
  ReportInventoryGroup,
  ReportModel,
  ReportProduct: productReports,
  ReportTourSales,
}
