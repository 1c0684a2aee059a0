import type { PeriodReport } from '../../../common/routes/periodReports.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import type { SlideName } from './documentSlides.ts'
import { pick } from './reportGroups.ts'

/** What tells the reports of one kind of documents from those of another. */
export interface ReportKind {
  /** Side and class of its documents, as the service knows them. */
  hd_type1?: string
  bilctrl_doc?: string
  title: string
  /** Stands in the names of its grids. */
  word: string
  /** Label of the total above the figures, and of that above the company's weeks where it differs. None: no total. */
  total?: string
  companyWeeksTotal?: string
  /** What the figures leave out. Whoever pays salesmen by them has to take it off. */
  leftOut?: string
  /** Its level of documents: heading, field with the customer's name, and the slide that shows one. */
  documents?: { title: string; customer: string; slide: SlideName }
  /** Figures lead to the listing of all purchases of their day or month. */
  hasListing?: boolean
  /** The lists offer to count the bills of the tills alone. */
  hasTillSwitch?: boolean
  /** The list of stores leads to that of the sources, and back. */
  hasViewSwitch?: boolean
  /** Columns of a list, heading to field, where they are not those of its group. */
  listColumns?: Partial<Record<PeriodReport['group'], Record<string, string>>>
  /** Search fields of a period's list, where they are not those of its group. */
  searches?: Partial<Record<PeriodReport['period'], ColumnDefinition[]>>
  /** The group whose days of a week go without the week's dates. */
  undatedGroup?: PeriodReport['group']
  /** Field that tells the hour, where it is not the company's. */
  hour?: string
}

const storeOptions = [pick('st_no', 'Store', 'Store', 'getSelectOptions', 'st_code', 'st_code')]

/** Each row here adds the whole family of reports: all groups, periods and levels. */
export const reportKinds: Readonly<Record<PeriodReport['kind'], ReportKind>> = {
  Sales: {
    hd_type1: 'AR',
    bilctrl_doc: 'AR-BIL',
    title: 'Sales Report',
    word: 'sale',
    total: 'Total Sales Amount: ',
    leftOut: 'Before credit notes',
    documents: { title: 'Sales Report Detail', customer: 'customer', slide: 'Debtor' },
    hasTillSwitch: true,
    hasViewSwitch: true,
  },
  Order: {
    hd_type1: 'AR',
    bilctrl_doc: 'AR-ORD',
    title: 'Order Report',
    word: 'sale',
    total: 'Total Sales Amount: ',
    companyWeeksTotal: 'Total Order Amount: ',
    documents: { title: 'Order Report Detail', customer: 'hd_name1', slide: 'Order' },
    hasViewSwitch: true,
    undatedGroup: 'Salesman',
  },
  Purchase: {
    hd_type1: 'AP',
    bilctrl_doc: 'AP-BIL',
    title: 'Purchase Report',
    word: 'purchase',
    total: 'Total Purchase Amount: ',
    hasListing: true,
    hasViewSwitch: true,
    listColumns: { Source: { 'Source Code': 'srce_code', 'Source Name': 'srce_name1' } },
  },
  Overall: {
    title: 'Sales Report',
    word: 'sale',
    listColumns: { Store: { Store: 'st_name1' } },
    searches: { Today: storeOptions, Weekly: storeOptions, Yearly: storeOptions },
    hour: 'add_hour',
  },
}
