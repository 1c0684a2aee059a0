import type { Row } from '../../core/resource.ts'
import type { EntryDefinition } from '../../forms/initEntryService.ts'
import MasterEntryCtrl from './MasterEntryCtrl.ts'

/**
 * A stored leave budget opens with an empty entitlement: typing one sets it anew, leaving it empty keeps the stored
 * one. Whether fewer days are meant is asked.
 */
export default class ExtApprovalBudgetEntryCtrl extends MasterEntryCtrl {
  protected override async fetchRecord(): Promise<Row> {
    const record = await super.fetchRecord()
    return this.isNew ? record : { ...record, budget_number: null }
  }

  /** Beside an empty box, one day of two could be taken for what is to be added. */
  protected override async fetchEntry(): Promise<EntryDefinition> {
    const entry = await super.fetchEntry()
    if (this.isNew) return entry
    for (const { colDefs } of [...entry.tabDefs, ...entry.quickComponents])
      for (const column of colDefs) if (column.id === 'budget_number') column.options.zero = 'Days in all'
    return entry
  }
}
