/*
 * Describes a searchable, exportable table of approval groups and leaves loading it to
 * openListing. The class holds only configuration: the group is at once the single column, the
 * search field and the key by which a row leads to its entry screen.
 */
import { Screen } from '../../core/screen.ts'
import { openListing } from '../../forms/openListing.ts'
import type { TableConfig } from '../../forms/tableConfig.ts'
import { approvalGroups, select } from './approvalFields.ts'

/**
 * Shared by the toolbar's entry and the row tools, which add approval_grp_no, the parameter the
 * entry screen reads.
 */
const url = '/Approval/Master/ApproverManagement'

/** The kinds of request that have a chain of approvers. */
export default class ApproverManagementListingCtrl extends Screen {
  static refs = ['tableConfig']
  readonly title = 'ApproverManagement'
  readonly tableConfig: TableConfig = {
    tName: 'approverManagement_listing',
    tCols: [{ colField: 'approval_grp_no', colHead: 'Approval Modules', ordering: true, colTranslate: true }],
    tSearches: [select('approval_grp_no', 'Approval Modules', approvalGroups)],
    tOptions: {
      toolBar: { entry: url, search: true, searchToggle: true },
      colTools: true,
      colToolOptions: { url, urlParam: [{ index: 'approval_grp_no' }] },
      api: { model: 'ApprovalApproverControl', method: 'search' },
      export: { api: { model: 'ApprovalApproverControl', method: 'export' } },
    },
  }

  override async open(): Promise<void> {
    await openListing(this, { part: 'Approvals' })
  }
}
