import type { PeriodReport } from '../../../common/routes/periodReports.ts'
import type { SlideName } from './documentSlides.ts'

/** What tells the reports of one kind of documents from those of another. */
export interface ReportKind {
  /** Side and class of its documents, as the service knows them. */
  hd_type1: string
  bilctrl_doc: string
  /** Headings; the documents have one of their own. */
  title: string
  documentsTitle: string
  /** Field of the documents with the customer's name. */
  customer: string
  /** Slide that shows a document. */
  slide: SlideName
}

/** Each row here adds the whole family of reports: all groups, periods and levels. */
export const reportKinds: Readonly<Partial<Record<PeriodReport['kind'], ReportKind>>> = {
  Order: {
    hd_type1: 'AR',
    bilctrl_doc: 'AR-ORD',
    title: 'Order Report',
    documentsTitle: 'Order Report Detail',
    customer: 'hd_name1',
    slide: 'Order',
  },
}
