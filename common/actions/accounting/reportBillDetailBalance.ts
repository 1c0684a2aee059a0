import { action, type } from '../action.ts'
import type { OrderReply } from '../periodreports/periodReports.ts'
import { accountingRoutes as routes } from './accountingRoutes.ts'

/** A sale is shown to who reads the debtors' aging, a purchase to who reads the creditors'. */
const right = { routes: [routes.Debtor.aging, routes.Creditor.aging] }

/** A bill as its slide shows it. */
export const ReportBillDetailBalance = {
  getInvDetailRow: action({
    method: 'GET',
    path: '/api/InventoryDetail/:inv_link_transno/:inv_link_type1/:inv_link_type2',
    right,
    input: {
      inv_link_transno: 'integer',
      inv_link_type1: 'text',
      inv_link_type2: 'text',
      limit: 'count?',
      offset: 'count?',
    },
    reply: type<Pick<OrderReply, 'data'>>(),
  }),
  getInvHeaderRow: action({
    method: 'GET',
    path: '/api/BillHeader/:hd_transno/:hd_type1/:hd_type2',
    right,
    input: { hd_transno: 'integer', hd_type1: 'text', hd_type2: 'text' },
    reply: type<Omit<OrderReply, 'data'>>(),
  }),
}
