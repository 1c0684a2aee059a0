import { ApprovalRequest, type SeenRequest } from '../../../common/actions/approval/approvalRequest.ts'
import { fixedTypes, requestGroups } from '../../../common/rules/approvalRequests.ts'
import { resource, type Row } from '../../core/resource.ts'
import { requestedDay } from '../../forms/dateValue.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { field, halfDay, ownFields, period } from './approvalFields.ts'
import ApprovalTransEntryCtrl from './ApprovalTransEntryCtrl.ts'
import { keepInOrder } from './keepInOrder.ts'

/** A request to move a day off to other dates. */
export default class ApprovalChangeDateRequestEntryCtrl extends ApprovalTransEntryCtrl {
  readonly title = 'Change Date'
  protected override readonly approvedText =
    'Document approved. The work schedule stays as it is until its planner changes these days.'

  protected get fields(): ColumnDefinition[] {
    return [
      ownFields.number,
      ownFields.date,
      ...period('aprq_start_date', 'aprq_end_date', 'YYYY-MM-DD', true, requestedDay),
      halfDay('aprq_time_options'),
      field('aprq_objective', 'Objective', { type: 'textarea', mandatory: true }),
      ownFields.applicant,
      ownFields.status,
    ]
  }

  protected start(today: string): Row {
    const approval_group = requestGroups.changeDate
    return {
      approval_group,
      aprq_approval_no: fixedTypes.changeDate,
      aprq_start_date: today,
      aprq_end_date: today,
    }
  }

  override async open(): Promise<void> {
    await super.open()
    keepInOrder(this.approvalRequestHeader, 'aprq_start_date', 'aprq_end_date')
  }

  protected sendApproval(seen: SeenRequest) {
    return resource(ApprovalRequest).approveChangeDate(seen)
  }

  override cancel(): void {
    this.askFirst(() =>
      this.leaveAfter(() => resource(ApprovalRequest).cancelBudgetApprove(this.seen), 'Record deleted.'),
    )
  }
}
