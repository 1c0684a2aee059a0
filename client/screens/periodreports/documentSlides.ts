import { accountingRoutes } from '../../../common/actions/accounting/accountingRoutes.ts'
import { ReportBillDetailBalance } from '../../../common/actions/accounting/reportBillDetailBalance.ts'
import type { ActionInput } from '../../../common/actions/action.ts'
import { type OrderReply, ReportOrder } from '../../../common/actions/periodreports/periodReports.ts'
import { modalHelper } from '../../core/modals.ts'
import { type Row, resource } from '../../core/resource.ts'
import { root } from '../../core/root.ts'
import type { Screen } from '../../core/screen.ts'

type Asked = ActionInput<typeof ReportBillDetailBalance.getInvDetailRow>

/** The slides that show a document: whose it is, who may see it and how it is read. */
export const documentSlides = {
  Order: { party: 'dbtr', right: accountingRoutes.Debtor.aging, read: resource(ReportOrder).getOrderDetailRow },
  Debtor: { party: 'dbtr', right: accountingRoutes.Debtor.aging, read: readBill },
  Creditor: { party: 'crdt', right: accountingRoutes.Creditor.aging, read: readBill },
} as const

export type SlideName = keyof typeof documentSlides

/**
 * Opens a document beside a list. The row brings its key as `inv_link_transno`, `inv_link_type1` and `inv_link_type2`,
 * its `lg_refno1`, the party's code and name, and a sale's `slmn_display`.
 */
export function showDocument(opener: Screen, slide: SlideName, row: Row): void {
  root.viewParams = row
  modalHelper.showModal({
    id: `${slide}DetailModalCtrl`,
    title: 'Inventory Detail',
    templateUrl: `reports/${slide}DetailModal`,
    opener,
  })
}

async function readBill(asked: Asked): Promise<OrderReply> {
  const { getInvDetailRow, getInvHeaderRow } = resource(ReportBillDetailBalance)
  const [lines, header] = await Promise.all([
    getInvDetailRow(asked),
    getInvHeaderRow({
      hd_transno: asked.inv_link_transno,
      hd_type1: asked.inv_link_type1,
      hd_type2: asked.inv_link_type2,
    }),
  ])
  return { ...header, ...lines }
}
