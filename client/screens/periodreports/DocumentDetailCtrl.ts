import { type OrderReply, ReportOrder } from '../../../common/actions/periodreports/periodReports.ts'
import { modalHelper } from '../../core/modals.ts'
import { openScreen } from '../../core/openScreen.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { checkSession } from '../../core/session.ts'
import type { FoundRows, Grid, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { resource } from '../../core/resource.ts'
import { pageLong } from './pageLong.ts'

/** Lines and amounts of the document whose row was clicked. */
export default class DocumentDetailCtrl extends Screen {
  static refs = ['row', 'reply', 'tableConfig']
  readonly row = root.viewParams as Record<string, string | number | undefined>
  reply: OrderReply | undefined = undefined
  tableConfig: TableConfig = {
    tName: 'inventory_detail',
    tCols: [
      { colHead: 'Item', colField: 'dt_desc' },
      { colHead: 'Qty', colField: 'dt_qty', colAlign: 'right', colFormat: 'number' },
      { colHead: 'Price', colField: 'dt_price', colAlign: 'right', colFormat: 'number' },
    ],
    tSearches: [],
    tOptions: { isPaginated: false, notCardView: true },
  }

  override async open(): Promise<void> {
    const opening = openScreen(this, {
      part: 'PeriodReports',
      right: '/Reports/DebtorReports/DebtorAging',
      denied: 'access',
      deniedTo: '/',
    })
    if ((await checkSession()) && !this.closed) void this.find<Grid>(this.tableConfig.tName)?.search()
    await opening
  }

  async search(request: SearchRequest): Promise<FoundRows> {
    const { inv_link_transno, inv_link_type1, inv_link_type2 } = this.row
    const key = {
      inv_link_transno: Number(inv_link_transno),
      inv_link_type1: String(inv_link_type1),
      inv_link_type2: String(inv_link_type2),
    }
    this.reply = await resource(ReportOrder).getOrderDetailRow({ ...key, limit: 10, ...request })
    this.tableConfig = pageLong(this.tableConfig, this.reply.data.count, 10)
    return this.reply.data
  }

  closeModal(): void {
    modalHelper.close(this.context.modalName)
  }
}
