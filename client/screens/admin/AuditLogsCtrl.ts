import type { ScreenContext } from '../../core/screen.ts'
import { userTutorial } from '../../core/tutorial/userTutorial.ts'
import type { GridColumn } from '../../forms/definitions.ts'
import { TableListing } from './TableListing.ts'

/** Who has changed what, the newest first. */
export default class AuditLogsCtrl extends TableListing {
  constructor(context: ScreenContext) {
    super(context, {
      tName: 'audit_header',
      table: 'audit_header',
      opening: { part: 'AuditHeader', denied: 'page' },
      api: { model: 'AuditHeader', method: 'search' },
    })
  }

  override async open(): Promise<void> {
    await super.open()
    if (this.tableConfig.tCols.length && !this.closed) await userTutorial.loadNextTutorial()
  }

  /** The long numbers that tie a document's rows together give way to what was changed, from what and when. */
  protected override adjust(column: GridColumn): GridColumn {
    return column.colField === 'id_no' ? { ...column, colSize: '9%' } : column
  }
}
