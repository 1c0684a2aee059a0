/*
 * Looks up the context's member in requestListings and builds a table configuration from what it
 * finds. The row gives the title and the methods to search and export, and its group leads to the
 * columns, search fields and entry route. The constructor settles all of this, so open() only
 * notes the way back and hands the screen to openListing.
 */
import { entryRoutes } from '../../../common/rules/approvalRequests.ts'
import { root } from '../../core/root.ts'
import { Screen, type ScreenContext } from '../../core/screen.ts'
import { openListing } from '../../forms/openListing.ts'
import type { TableConfig } from '../../forms/tableConfig.ts'
import { listingLayouts } from './listingLayouts.ts'
import { requestListings } from './requestListings.ts'

/** Requests of one kind: the user's own, those that he approves, or all in a report. */
export default class RequestListingCtrl extends Screen {
  static refs = ['tableConfig']
  readonly title: string
  readonly tableConfig: TableConfig

  constructor(context: ScreenContext) {
    super(context)
    // A member without a row in requestListings throws here, as undefined can't be taken apart.
    const [title, group, whose, search, exportAll] = requestListings[context.member!]!
    const { columns, own, others } = listingLayouts[group]
    const url = entryRoutes[group]
    this.title = title
    this.tableConfig = {
      tName: 'approvalRequest_listing',
      tCols: columns,
      tSearches: whose === 'own' ? own : others,
      tOptions: {
        toolBar: { entry: whose === 'own' ? url : undefined, search: true, searchToggle: true },
        colTools: whose !== 'report',
        colToolOptions: { url, urlParam: [{ index: 'aprq_no' }] },
        api: { model: 'ApprovalRequest', method: search },
        export: { api: { model: 'ApprovalRequest', method: exportAll } },
      },
    }
  }

  override async open(): Promise<void> {
    // A report has no row tools, so it leaves the way back as it was.
    if (this.tableConfig.tOptions.colTools) root.pageBack = { path: this.context.path }
    await openListing(this, { part: 'Approvals' })
  }
}
