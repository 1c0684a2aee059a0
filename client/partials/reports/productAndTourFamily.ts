/*
 * Maps name patterns of product and tour reports to the modules that serve them, pages first and
 * then screens. The imports sit inside functions, so a module loads only when its name is asked
 * for.
 */
import { familyOf, type Template } from '../../core/registry.ts'

/**
 * This group captures, while optional endings use (?:...) and don't.
 * "MonthlyTopSellingByStoreReportCtrl" therefore yields "Monthly" alone, just as the name without
 * "ByStore" does.
 */
const period = '(Today|Weekly|Monthly|Yearly)'
const tour = 'Tour(Agency|Guide)Sales'

const templates: readonly Template[] = [
  [`reports/products/${period}TopSelling(?:ByStore)?Report`, () => import('./ReportView.tsx')],
  ['reports/products/(ProductCatalog)', () => import('./ReportView.tsx')],
  ['reports/products/(ProductDetail)(?:Modal)?', () => import('./products/ProductRecord.tsx')],
  ['reports/products/(StockBalance)(?:Detail)?', () => import('./products/StockView.tsx')],
  [`reports/travel/${tour}`, () => import('./travel/TourSummaryView.tsx')],
  [`reports/travel/${tour}(?:Detail|Transaction)`, () => import('./travel/TourLevelView.tsx')],
  [`${period}TopSellingReportCtrl`, () => import('../../screens/reports/TopSellingListCtrl.ts')],
  [`${period}TopSellingByStoreReportCtrl`, () => import('../../screens/reports/TopSellingCtrl.ts')],
  [`${tour}Ctrl`, () => import('../../screens/reports/TourSummaryCtrl.ts')],
  [`${tour}(?:Detail|Transaction)Ctrl`, () => import('../../screens/reports/TourLevelCtrl.ts')],
]

/** The top sellers of four periods, the two roads through the tours, and the pages of catalogue and stock. */
export const productAndTourFamily = familyOf(templates)
