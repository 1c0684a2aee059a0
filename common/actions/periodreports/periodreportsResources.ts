/*
 * Collects the resources of the period reports into one object, keyed by name.
 */
import { ReportDebtor, ReportProduct, ReportStore } from './codeLookUps.ts'
import { ReportOrder, ReportSales } from './periodReports.ts'

export const periodreportsResources = {
  ReportDebtor,
  ReportOrder,
  ReportProduct,
  ReportSales,
  ReportStore,
}
