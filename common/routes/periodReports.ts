import type { ScreenRow } from './ownScreens.ts'

export type Period = 'Today' | 'Weekly' | 'Monthly' | 'Yearly'

/** One screen of the reports by period. */
export interface PeriodReport {
  /** "Overall" is the sales of a store without any choice beside it; no route leads there. */
  kind: 'Sales' | 'Order' | 'Purchase' | 'Overall'
  group: 'Store' | 'Source' | 'Company' | 'Salesman'
  period: Period
  /** A list leads to the figures of its member, these to the days of a week and to the documents behind a figure. */
  level: 'list' | 'figures' | 'weekdays' | 'documents'
  /** What the figures of a salesman are cut down to: "ByDebtor", "ByProduct", "ByDebtorByProduct" or nothing. */
  cut: string
  /** Location path with its parameters. */
  path: string
}

/**
 * The screens of a level: the periods that have it, its path after the period, its page ("*" stands for period and
 * kind) and its screen after period and kind.
 */
type Level = readonly [level: PeriodReport['level'], periods: string, path: string, page: string, screen: string]

const every = 'Today Weekly Monthly Yearly'

/** From the list, where a store, source or salesman is chosen, to its figures and the days of a week. */
const figures: Record<string, Level[]> = {
  Store: figuresOf('Store', 'store', ':st_no'),
  Source: figuresOf('Source', 'source', ':srce_no'),
  Company: [
    ['figures', every, '', '*ByStoreReport', 'ByCompanyDrillReport'],
    ['weekdays', 'Weekly', '/Detail/:week/:year', '*DetailReport', 'ByCompanyDetailReport'],
  ],
  Salesman: [
    ['list', every, '', 'store/*Report', 'BySalesManReport'],
    ['figures', every, '/BySalesman/:slmn_no', 'store/*ByStoreReport', 'BySalesManDrillReport'],
    ['figures', 'Today', '/BySalesman/ByDebtor/:slmn_no/:dbtor_no', 'store/*ByStoreReport', 'BySalesManByDebtor'],
    [
      'figures',
      'Weekly Monthly Yearly',
      '/BySalesman/ByDebtor/:slmn_no/:dbtr_no',
      'store/*ByStoreReport',
      'BySalesManByDebtor',
    ],
    ['figures', every, '/BySalesman/ByProduct/:slmn_no/:prdt_no', 'store/*ByStoreReport', 'BySalesManByProduct'],
    [
      'figures',
      every,
      '/BySalesman/ByDebtor/ByProduct/:slmn_no/:dbtr_no/:prdt_no',
      'store/*ByStoreReport',
      'BySalesManByDebtorByProduct',
    ],
    [
      'weekdays',
      'Weekly',
      '/BySalesman/Detail/:slmn_no/:week/:year',
      'store/*ByStoreDetailReport',
      'BySalesManDetailReport',
    ],
  ],
}

/** The documents behind a figure of sales and orders. */
const documents: Record<string, Level[]> = {
  Store: documentsOf('Store', 'store'),
  Source: documentsOf('Source', 'source'),
  Company: [
    ['documents', 'Today', '/Detail/:hour', '*DetailReport', 'ByCompanyDrillDetailReport'],
    ['documents', 'Weekly Monthly', '/DetailDrill', '*DetailDrillReport', 'ByCompanyDetailDrillReport'],
  ],
  Salesman: [
    ['documents', 'Today', '/BySalesmanDetail', 'store/*ByStoreDetailReport', 'BySalesManDrillDetailReport'],
    ['documents', 'Weekly Monthly', '/BySalesmanDetail', '*DetailDrillReport', 'BySalesManDrillDetailReport'],
    ...['ByDebtor', 'ByProduct', 'ByDebtorByProduct'].flatMap((cut): Level[] => [
      ['documents', 'Today', `/BySalesman${cut}Detail`, 'store/*ByStoreDetailReport', `BySalesMan${cut}Detail`],
      ['documents', 'Weekly', `/BySalesman${cut}Detail`, '*DetailDrillReport', `BySalesMan${cut}DrillDetailReport`],
      ['documents', 'Monthly', `/BySalesman${cut}Detail`, '*DetailDrillReport', `BySalesMan${cut}Detail`],
    ]),
  ],
}

const routed = [
  ...(['Sales', 'Order'] as const).flatMap((kind) => [...levelsOf(kind, figures), ...levelsOf(kind, documents)]),
  ...levelsOf('Purchase', { Store: figures.Store!, Source: figures.Source!, Company: figures.Company! }),
]

const overall: Level[] = [
  ['list', every, '', '*Report', 'Report'],
  ['figures', every, '/ByStore/:st_no', '*ByStoreReport', 'DrillReport'],
  ['weekdays', 'Weekly', '/ByStore/Detail/:st_no/:week/:year', '*DetailReport', 'DetailReport'],
]

/** The overall reports go by two names each. */
const levels = [...routed, ...['Sales', 'Order'].flatMap((word) => levelsOf('Overall', { Store: overall }, word))]

/** The sales, order and purchase reports by period: path, page and screen. */
export const periodReports: readonly ScreenRow[] = [
  ...routed.map(({ report, page, screen }) => [report.path, page, screen] as const),
  ...['Store', 'Source', 'Company'].flatMap((group) =>
    ['TransactionByMonth/:month/:year', 'TransactionByDate/:hd_trandate'].map(
      (level) =>
        [
          `/Reports/Purchase/${group}/${level}`,
          'reports/purchase/MonthlyPurchaseTransactionReport',
          'MonthlyPurchaseTransactionReportCtrl',
        ] as const,
    ),
  ),
]

/**
 * Path of the list, or where a group has none of its figures, that a report begins with. Whoever may open it may see
 * all of the report.
 */
export function beginningOf({ kind, group, period }: Pick<PeriodReport, 'kind' | 'group' | 'period'>): string {
  return kind === 'Overall' ? `/Reports/Sales/${period}` : `/Reports/${kind}/${group}/${period}`
}

/** What a screen of these reports shows, by its name, e.g. "MonthlyOrderByStoreDrillReportCtrl". */
export const reportOf = (screen: string): PeriodReport | undefined =>
  levels.find((level) => level.screen === screen)?.report

/** Another level of a report; nothing where it has none. */
export const findLevel = (
  { kind, group, period, cut }: PeriodReport,
  level: PeriodReport['level'],
  otherCut = cut,
): PeriodReport | undefined =>
  levels.find(
    ({ report }) =>
      report.kind === kind &&
      report.group === group &&
      report.period === period &&
      report.level === level &&
      report.cut === otherCut,
  )?.report

function figuresOf(group: string, folder: string, key: string): Level[] {
  return [
    ['list', every, '', `${folder}/*Report`, `By${group}Report`],
    ['figures', every, `/By${group}/${key}`, `${folder}/*By${group}Report`, `By${group}DrillReport`],
    [
      'weekdays',
      'Weekly',
      `/By${group}/Detail/${key}/:week/:year`,
      `${folder}/*By${group}DetailReport`,
      `By${group}DetailReport`,
    ],
  ]
}

function documentsOf(group: string, folder: string): Level[] {
  return [
    ['documents', 'Today', `/By${group}Detail`, `${folder}/*By${group}DetailReport`, `By${group}DrillDetailReport`],
    ['documents', 'Weekly Monthly', '/DetailDrill', '*DetailDrillReport', `By${group}DetailDrillReport`],
  ]
}

function levelsOf(kind: PeriodReport['kind'], groups: Record<string, Level[]>, word: string = kind) {
  return Object.entries(groups).flatMap(([group, rows]) =>
    rows.flatMap(([level, periods, path, page, screen]) =>
      periods.split(' ').map((period) => {
        const name = period + word
        const [, cut = ''] = /^BySalesMan((?:ByDebtor)?(?:ByProduct)?)/.exec(screen) ?? []
        const report = {
          kind,
          group,
          period,
          level,
          cut,
          path: beginningOf({ kind, group, period } as PeriodReport) + path,
        } as PeriodReport
        return {
          report,
          page: `reports/${word.toLowerCase()}/${page.replace('*', name)}`,
          screen: `${name}${screen}Ctrl`,
        }
      }),
    ),
  )
}
