import type { Row } from '../../core/resource.ts'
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
}
