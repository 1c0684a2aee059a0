/*
 * Shows one document in a modal, with its lines in a grid. The kind of document comes from the
 * context's member and picks the slide, which supplies both the right needed and the call that
 * reads the lines. The clicked row comes from the root's view parameters and carries the key of
 * the bill. Each search keeps the whole reply for the view and hands just its data to the grid.
 */
import type { OrderReply } from '../../../common/actions/periodreports/periodReports.ts'
import { modalHelper } from '../../core/modals.ts'
import { root } from '../../core/root.ts'
import { Screen } from '../../core/screen.ts'
import { openListing } from '../../forms/openListing.ts'
import type { FoundRows, SearchRequest, TableConfig } from '../../forms/tableConfig.ts'
import { documentSlides, type SlideName } from './documentSlides.ts'
import { pageLong } from './pageLong.ts'

/** Lines and amounts of the document whose row was clicked. */
export default class DocumentDetailCtrl extends Screen {
  static refs = ['row', 'slide', 'reply', 'tableConfig']
  /**
   * Can read the context because the base class has set it before these fields are filled.
   */
  readonly slide = documentSlides[this.context.member as SlideName]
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
    await openListing(this, { part: 'PeriodReports', right: this.slide.right })
  }

  /** A journal, claim or receipt has no bill behind it. */
  get hasBill(): boolean {
    // All three parts of the key are needed; a transaction number of 0 counts as missing too.
    return Boolean(this.row.inv_link_transno && this.row.inv_link_type1 && this.row.inv_link_type2)
  }

  async search(request: SearchRequest): Promise<FoundRows> {
    // Answers with an empty list without asking the service, as there is no complete key to send.
    if (!this.hasBill) return { rows: [], count: 0 }
    const { inv_link_transno, inv_link_type1, inv_link_type2 } = this.row
    const key = {
      inv_link_transno: Number(inv_link_transno),
      inv_link_type1: String(inv_link_type1),
      inv_link_type2: String(inv_link_type2),
    }
    // The request is spread last, so a limit of its own replaces the 10.
    this.reply = await this.slide.read({ ...key, limit: 10, ...request })
    // Set after each reply, because the config depends on the number of lines found.
    this.tableConfig = pageLong(this.tableConfig, this.reply.data.count, 10)
    return this.reply.data
  }

  closeModal(): void {
    modalHelper.close(this.context.modalName)
  }
}
