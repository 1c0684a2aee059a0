/*
 * Checks the finished route table by chosen rows and by rules that hold for all of it. The table
 * is merged from generated master data screens, written lists and menus filled in for empty
 * levels, so a chosen row shows that its source and the order of merging still give the expected
 * page and screen. The other tests hold the master data's keys against the dictionary and look at
 * the paths as a whole.
 */
import { describe, expect, it } from 'vitest'
import { tableOf } from '../dictionary/dictionary.ts'
import { masterData } from './masterData.ts'
import { routes } from './routes.ts'

describe('routes', () => {
  // Rows are filtered and compared as a list, so a path that is absent or there twice fails as
  // well as one with another page or screen. A row added later replaces an earlier one of the same
  // path: generated master data would give the user's entry "UserEntryCtrl", and the expected
  // "ExtUserEntryCtrl" shows that the later row won.
  it.each([
    // master data
    ['/Accounting/Master/Account', 'core/AccountEntryView', 'AccountEntryCtrl'],
    [
      '/HumanResource/Master/EmployeeBranchMap/:cb_no/:emp_id',
      'core/EmployeeBranchMapEntryView',
      'EmployeeBranchMapEntryCtrl',
    ],
    ['/Inventory/Master/CompanyListing', 'core/CompanyListingView', 'CompanyListingCtrl'],
    // master data with screens of their own
    [
      '/HumanResource/Master/LeavePatternAdjustment/:lspt_id',
      'core/LeavePatternAdjustmentEntryView',
      'ExtLeavePatternAdjustmentEntryCtrl',
    ],
    ['/Approval/Master/ApprovalBudget', 'core/ApprovalBudgetEntryView', 'ExtApprovalBudgetEntryCtrl'],
    ['/SetupUtilities/UserSetup/User/:user_no', 'user/UserEntryView', 'ExtUserEntryCtrl'],
    ['/HumanResource/Transaction/WorkScheduleListing', 'hr/WorkScheduleListingView', 'WorkScheduleListingCtrl'],
    // menus
    ['/Accounting', 'core/MenuView', 'CoreMenuCtrl'],
    ['/Reports/Product/TopSelling', 'core/MenuView', 'CoreMenuCtrl'],
    // screens of their own
    ['/Login/:compCustId', 'LoginView', 'LoginCtrl'],
    ['/Accounting/Transaction/CreditNote', 'accounting/ClaimMemo', 'ClaimMemoCtrl'],
    [
      '/Reports/Product/TopSelling/Today/ByStore/:view_by',
      'reports/products/TodayTopSellingByStoreReport',
      'TodayTopSellingByStoreReportCtrl',
    ],
    ['/Reports/CreditorReports/CreditorAging/Month', 'reports/CreditorDetail', 'CreditorDetailCtrl'],
    // period reports: list, figures, days of a week, documents
    ['/Reports/Order/Source/Monthly', 'reports/order/source/MonthlyOrderReport', 'MonthlyOrderBySourceReportCtrl'],
    [
      '/Reports/Purchase/Store/Yearly/ByStore/:st_no',
      'reports/purchase/store/YearlyPurchaseByStoreReport',
      'YearlyPurchaseByStoreDrillReportCtrl',
    ],
    ['/Reports/Sales/Company/Today', 'reports/sales/TodaySalesByStoreReport', 'TodaySalesByCompanyDrillReportCtrl'],
    [
      '/Reports/Sales/Company/Weekly/Detail/:week/:year',
      'reports/sales/WeeklySalesDetailReport',
      'WeeklySalesByCompanyDetailReportCtrl',
    ],
    [
      '/Reports/Sales/Store/Today/ByStoreDetail',
      'reports/sales/store/TodaySalesByStoreDetailReport',
      'TodaySalesByStoreDrillDetailReportCtrl',
    ],
    [
      '/Reports/Order/Source/Monthly/DetailDrill',
      'reports/order/MonthlyOrderDetailDrillReport',
      'MonthlyOrderBySourceDetailDrillReportCtrl',
    ],
    [
      '/Reports/Sales/Salesman/Today/BySalesman/ByDebtor/:slmn_no/:dbtor_no',
      'reports/sales/store/TodaySalesByStoreReport',
      'TodaySalesBySalesManByDebtorCtrl',
    ],
    [
      '/Reports/Order/Salesman/Weekly/BySalesmanByDebtorByProductDetail',
      'reports/order/WeeklyOrderDetailDrillReport',
      'WeeklyOrderBySalesManByDebtorByProductDrillDetailReportCtrl',
    ],
    [
      '/Reports/Purchase/Source/TransactionByDate/:hd_trandate',
      'reports/purchase/MonthlyPurchaseTransactionReport',
      'MonthlyPurchaseTransactionReportCtrl',
    ],
    // gallery
    ['/Sample/Report/PieChart', 'sample/report/PieChartView', 'SampleCtrl'],
    ['/Sample/Component/GridTable', 'sample/component/GridTableView', 'GridTableCtrl'],
  ])('%s shows %s', (path, page, screen) =>
    expect(routes.filter((route) => route.path === path)).toEqual([{ path, page, screen }]),
  )

  it('finds the records of every entity by its key', () => {
    const keys = Object.values(masterData).flatMap(Object.entries)
    // The order of the keys counts, since "cb_no emp_id" becomes "/:cb_no/:emp_id" in the path. An
    // entity that the dictionary doesn't know yields undefined here and fails too.
    expect(keys).toEqual(keys.map(([entity]) => [entity, tableOf(entity)?.key.join(' ')]))
  })

  it('names every path once and opens each path with parameters without them too', () => {
    const paths = new Set(routes.map(({ path }) => path))
    expect(paths.size).toBe(routes.length)
    // Cuts from the first parameter on, so "/Login/:compCustId" needs "/Login"; a path without
    // parameters only meets itself. The route tree leaves out paths with parameters, so a screen
    // gets its row there by the bare path alone.
    expect([...paths].filter((path) => !paths.has(path.replace(/\/:.*/, '')))).toEqual([])
  })
})
