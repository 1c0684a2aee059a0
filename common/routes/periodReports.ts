import type { ScreenRow } from './ownScreens.ts'

/**
 * A level of a report: the periods that have it, its path after the period, its page ("*" stands for period and kind)
 * and its screen after period and kind.
 */
type Level = readonly [periods: string, path: string, page: string, screen: string]

const every = 'Today Weekly Monthly Yearly'

/** From the list, where a store, source or salesman is chosen, to its figures and the days of a week. */
const figures: Record<string, Level[]> = {
  Store: figuresOf('Store', 'store', ':st_no'),
  Source: figuresOf('Source', 'source', ':srce_no'),
  Company: [
    [every, '', '*ByStoreReport', 'ByCompanyDrillReport'],
    ['Weekly', '/Detail/:week/:year', '*DetailReport', 'ByCompanyDetailReport'],
  ],
  Salesman: [
    [every, '', 'store/*Report', 'BySalesManReport'],
    [every, '/BySalesman/:slmn_no', 'store/*ByStoreReport', 'BySalesManDrillReport'],
    ['Today', '/BySalesman/ByDebtor/:slmn_no/:dbtor_no', 'store/*ByStoreReport', 'BySalesManByDebtor'],
    ['Weekly Monthly Yearly', '/BySalesman/ByDebtor/:slmn_no/:dbtr_no', 'store/*ByStoreReport', 'BySalesManByDebtor'],
    [every, '/BySalesman/ByProduct/:slmn_no/:prdt_no', 'store/*ByStoreReport', 'BySalesManByProduct'],
    [every, '/BySalesman/ByDebtor/ByProduct/:slmn_no/:dbtr_no/:prdt_no', 'store/*ByStoreReport', 'BySalesManByDebtorByProduct'],
    ['Weekly', '/BySalesman/Detail/:slmn_no/:week/:year', 'store/*ByStoreDetailReport', 'BySalesManDetailReport'],
  ],
}

/** The documents behind a figure of sales and orders. */
const documents: Record<string, Level[]> = {
  Store: documentsOf('Store', 'store'),
  Source: documentsOf('Source', 'source'),
  Company: [
    ['Today', '/Detail/:hour', '*DetailReport', 'ByCompanyDrillDetailReport'],
    ['Weekly Monthly', '/DetailDrill', '*DetailDrillReport', 'ByCompanyDetailDrillReport'],
  ],
  Salesman: [
    ['Today', '/BySalesmanDetail', 'store/*ByStoreDetailReport', 'BySalesManDrillDetailReport'],
    ['Weekly Monthly', '/BySalesmanDetail', '*DetailDrillReport', 'BySalesManDrillDetailReport'],
    ...['ByDebtor', 'ByProduct', 'ByDebtorByProduct'].flatMap((cut): Level[] => [
      ['Today', `/BySalesman${cut}Detail`, 'store/*ByStoreDetailReport', `BySalesMan${cut}Detail`],
      ['Weekly', `/BySalesman${cut}Detail`, '*DetailDrillReport', `BySalesMan${cut}DrillDetailReport`],
      ['Monthly', `/BySalesman${cut}Detail`, '*DetailDrillReport', `BySalesMan${cut}Detail`],
    ]),
  ],
}

/** The sales, order and purchase reports by period: path, page and screen. */
export const periodReports: readonly ScreenRow[] = [
  ...['Sales', 'Order'].flatMap((kind) => [...rowsOf(kind, figures), ...rowsOf(kind, documents)]),
  ...rowsOf('Purchase', { Store: figures.Store!, Source: figures.Source!, Company: figures.Company! }),
  ...['Store', 'Source', 'Company'].flatMap((group) =>
    ['TransactionByMonth/:month/:year', 'TransactionByDate/:hd_trandate'].map(
      (level) => [`/Reports/Purchase/${group}/${level}`, 'reports/purchase/MonthlyPurchaseTransactionReport', 'MonthlyPurchaseTransactionReportCtrl'] as const,
    ),
  ),
]

function figuresOf(group: string, folder: string, key: string): Level[] {
  return [
    [every, '', `${folder}/*Report`, `By${group}Report`],
    [every, `/By${group}/${key}`, `${folder}/*By${group}Report`, `By${group}DrillReport`],
    ['Weekly', `/By${group}/Detail/${key}/:week/:year`, `${folder}/*By${group}DetailReport`, `By${group}DetailReport`],
  ]
}

function documentsOf(group: string, folder: string): Level[] {
  return [
    ['Today', `/By${group}Detail`, `${folder}/*By${group}DetailReport`, `By${group}DrillDetailReport`],
    ['Weekly Monthly', '/DetailDrill', '*DetailDrillReport', `By${group}DetailDrillReport`],
  ]
}

function rowsOf(kind: string, groups: Record<string, Level[]>) {
  return Object.entries(groups).flatMap(([group, levels]) =>
    levels.flatMap(([periods, path, page, screen]) =>
      periods.split(' ').map((period) => {
        const name = period + kind
        return [`/Reports/${kind}/${group}/${period}${path}`, `reports/${kind.toLowerCase()}/${page.replace('*', name)}`, `${name}${screen}Ctrl`] as const
      }),
    ),
  )
}
