import type { Period } from './periodReports.ts'

/** Where the reports of products, stock and tours begin; who holds such a route may make all calls of its report. */
export const reportRoutes = {
  topSelling: (period: Period) => `/Reports/Product/TopSelling/${period}`,
  catalogue: '/Reports/Product/Catalog',
  stock: '/Reports/Product/StockBalance',
  agencySales: '/Reports/TourSalesReports/TourAgencySales',
  guideSales: '/Reports/TourSalesReports/TourGuideSales',
}
