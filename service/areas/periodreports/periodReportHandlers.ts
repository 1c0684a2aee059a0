/*
 * Turns the lists of report calls into handlers, one table for orders and one for bills. A handler
 * finds the class of documents, checks that it fits the path, demands the right to that report,
 * and then either lists documents or sums periods. Calls that don't follow this pattern, such as
 * the dates of a week or the lines of an order, are added by name.
 */
import {
  orderCalls,
  type ReportCall,
  type ReportOrder,
  type ReportSales,
  salesCalls,
} from '../../../common/actions/periodreports/periodReports.ts'
import { todayIn, weekOf } from '../../../common/rules/businessDays.ts'
import { beginningOf, type PeriodReport } from '../../../common/routes/periodReports.ts'
import { badRequest } from '../../core/appError.ts'
import type { Call, Handlers } from '../../core/call.ts'
import { demand } from '../../entities/rights.ts'
import { type DocumentKind, purchaseBill, salesBill, salesOrder } from '../sales/documentKinds.ts'
import { describeWeek } from './describePeriod.ts'
import { type AskedDocument, listDocuments, readDocument } from './listDocuments.ts'
import { listPurchases } from './listPurchases.ts'
import type { ReportInput } from './reportInput.ts'
import { spanOf } from './reportSpan.ts'
import { sumPeriods } from './sumPeriods.ts'

/** The reports that a class of documents belongs to. */
const kinds = new Map<string, readonly [PeriodReport['kind'], DocumentKind]>([
  [salesOrder.doc, ['Order', salesOrder]],
  [salesBill.doc, ['Sales', salesBill]],
  [purchaseBill.doc, ['Purchase', purchaseBill]],
])

/** Handlers of calls that differ only in their subject. A call that names no class of documents means `usual`. */
const handlersOf = (calls: readonly ReportCall[], usual: DocumentKind) =>
  Object.fromEntries(
    calls.map((subject) => [
      subject.name,
      (call: Call, input: ReportInput) => {
        const [kind, documents] = kinds.get(input.bilctrl_doc ?? usual.doc) ?? []
        // An order's path refuses bills and the other way round, since the headers differ. Sales
        // and purchases pass here for each other because both are bills; AR-BIL under an order's
        // path ends in a 400.
        if (!kind || !documents || documents.header !== usual.header)
          throw badRequest('There are no such documents.', ['bilctrl_doc'])
        // The right depends on the kind found above, not on the path alone: who may see yearly
        // sales by store gets a 403 when he asks the same call for AP-BIL.
        demand(call.session.rights.has(beginningOf({ ...subject, kind })))
        return subject.level === 'documents'
          ? listDocuments(call, subject, documents, input)
          : sumPeriods(call, subject, documents, input)
      },
    ]),
  )

/** First and last day of a week; of the current one when none is named. */
export const tellWeek = async ({ session, language }: Call, input: { week?: number | null; year?: number | null }) => {
  const today = todayIn(session.company.timeZone)
  const { week, year } = weekOf(today)
  // Week and year are filled in separately, so a week without a year is one of the current week's
  // year. On 1 January 2027 that year is 2026, and week 53 gives Monday, 28 December.
  const [monday] = spanOf({ period: 'Weekly' }, { week: input.week ?? week, year: input.year ?? year }, today)
  return { data: [describeWeek(monday, language)] }
}

const shared = {
  getSalesWeeklyByPeriod: tellWeek,
  getPurchaseTransactionByMonth: listPurchases,
  getPurchaseTransactionByDate: listPurchases,
}

export const reportOrderHandlers = {
  ...shared,
  ...handlersOf(orderCalls, salesOrder),
  getOrderWeeklyByPeriod: tellWeek,
  getOrderDetailRow: (call: Call, asked: AskedDocument) => readDocument(call, salesOrder, asked),
} as Handlers<typeof ReportOrder>

export const reportSalesHandlers = {
  ...shared,
  ...handlersOf(salesCalls, salesBill),
} as Handlers<typeof ReportSales>
